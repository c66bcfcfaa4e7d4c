import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { ConfigState } from '@app/core/config';
import { type Consentement, IndividuConsentementsRequest, IndividuState, IndividuWesaveEnum } from '@app/core/individu';
import { isOuvert, OrganisationEnum, OrganisationRequest, OrganisationState } from '@app/core/organisation';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '@app/shared/dialog/validation-dialog.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { loadNamespaces } from '@app/shared/texte/namespaces';
import { Store } from '@ngxs/store';
import { LexivoProvider, LexivoState } from '@vek/texts';
import { optionnel } from '@app/core/utils/optionnel';
import { firstValueFrom, forkJoin, from } from 'rxjs';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { ChangementsService, ECHEC_ACCORD } from '../dossier/changements.service';
import { SuiteChangementComponent } from '../dossier/suite-changement.component';
import { ConsentementComponent } from './consentement.component';
import { getGroupes, type GroupeConsentements } from './groupes';
import { IndividuProvider } from '@app/core/individu/individu.provider';

const { ACTIVATION_COMMUNICATION_PAR_CONSENTEMENT: COMMUNICATION } = OrganisationEnum;
const { CONSENTEMENT_AGREGATEUR_WESAVE: AGREGATEUR } = IndividuWesaveEnum;
const RELEVES = 'abonnementReleveElectronique';

/** Statements on paper come back. */
const DESABONNEMENT: Validation = {
  title: 'profil#ui.page.profil.pref_contact.desabonner_titre',
  text: 'profil#ui.page.profil.pref_contact.desabonner_texte',
  confirm: 'profil#ui.page.profil.pref_contact.desabonner',
};

/** How the account keeper may write to the saver, and about what. */
@Component({
  selector: 'app-profil-contact-page',
  imports: [
    ChargeComponent,
    CloneurPermDirective,
    ConsentementComponent,
    RouterLink,
    SuiteChangementComponent,
    TradComponent,
  ],
  providers: [ChangementsService],
  templateUrl: './preferences-page.component.html',
  host: { class: 'colonne' },
})
export class PreferencesPageComponent {
  private readonly store = inject(Store);
  private readonly dialogs = inject(Dialogs);
  private readonly provider = inject(IndividuProvider);
  protected readonly changements = inject(ChangementsService);
  private readonly lexivo = inject(LexivoProvider);
  private readonly destroyRef = inject(DestroyRef);
  private rendreMots?: () => void;

  private readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly communication = this.store.selectSignal(OrganisationState.getParamOrga(COMMUNICATION));
  private readonly consentements = this.store.selectSignal(IndividuState.consentements);
  private readonly lng = this.store.selectSignal(LexivoState.activeLng);

  protected readonly profil = computed(() => this.individu()!.individuProfilDto);
  protected readonly isAbonne = computed(() => this.profil().abonnementReleveElectronique === 'Y');
  protected readonly releves = computed(() => ({ nomProduit: 'releve_electronique', statut: this.isAbonne() }));
  /** Where nobody knows whether they count here, those that were given can still be withdrawn. */
  protected readonly groupes = computed(() =>
    isOuvert(this.communication()) ? getGroupes(this.consentements()).filter(({ consents }) => consents.length) : [],
  );
  /** Told where letters come in another language than French, or the application is read in one. */
  protected readonly codeLangue = computed(() => {
    const { codeLangue = 'FRA' } = this.individu()!;
    return codeLangue !== 'FRA' || this.lng() !== 'fr-FR' ? codeLangue : undefined;
  });
  /** The home shows other accounts only where the employer offers it. */
  protected readonly getTexte = ({ nomProduit }: Consentement) =>
    nomProduit === AGREGATEUR && !this.individu()?.flagWesave ? '_indisponible' : '_text';
  /** The group whose consents are listed one by one. */
  protected readonly ouvert = signal<string | undefined>(undefined);

  protected readonly load = () => from(this.loadMots());
  protected readonly loadConsentements = () =>
    forkJoin([
      this.store.dispatch(new IndividuConsentementsRequest()),
      optionnel(this.store.dispatch(new OrganisationRequest(COMMUNICATION))),
    ]);

  constructor() {
    this.destroyRef.onDestroy(() => this.rendreMots?.());
    this.changements.tag('mes_preferences_contact');
  }

  /** An edition may have words of its own for this page. */
  private async loadMots(): Promise<void> {
    const tcc = this.store.selectSnapshot(ConfigState.config)!.tcc;
    const isLoaded = await firstValueFrom(loadNamespaces(this.lexivo, [tcc]));
    this.rendreMots?.();
    if (isLoaded && !this.destroyRef.destroyed) this.rendreMots = this.lexivo.surcharger('profil', tcc);
  }

  /** Leaving the electronic statements is asked twice. */
  protected async changerReleves() {
    const isAbonne = this.isAbonne();
    if (
      isAbonne &&
      !(await this.dialogs.open<boolean, Validation>(ValidationDialogComponent, { data: DESABONNEMENT }))
    ) {
      return;
    }
    this.changements.appliquer(
      this.provider.sendPreference(RELEVES, isAbonne ? 'N' : 'Y'),
      'ui.page.error.prefcontact',
    );
  }

  protected changerGroupe({ gamme, consents, statut }: GroupeConsentements) {
    this.enregistrer(
      gamme,
      consents.map((consentement) => ({ ...consentement, statut: !statut })),
    );
  }

  /** Turns the displayed answer over: a legitimate interest that was never answered is refused. */
  protected changer(consentement: Consentement) {
    this.enregistrer(consentement.codeProduit, { ...consentement, statut: !consentement.statut });
  }

  private enregistrer(nom: string, consentements: Consentement | Consentement[]) {
    this.changements.appliquer(this.provider.updateConsentements(consentements), ECHEC_ACCORD, nom);
  }
}
