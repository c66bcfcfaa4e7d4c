import { Component, computed, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { siFait } from '@app/core/envoi';
import { type Consentement, IndividuConsentementsRequest, IndividuState, IndividuWesaveEnum } from '@app/core/individu';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '@app/shared/dialog/validation-dialog.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Store } from '@ngxs/store';
import { ANALYSE, getAbonnement, getAccesAnalyse, getPrix } from '@app/core/individu/abonnements';
import { AbonnementsService } from '@app/core/individu/abonnements.service';
import { catchError, map, of, switchMap, tap } from 'rxjs';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { ChangementsService, ECHEC_ACCORD } from '../dossier/changements.service';
import { SuiteChangementComponent } from '../dossier/suite-changement.component';
import { ConsentementComponent } from './consentement.component';
import { IndividuProvider } from '@app/core/individu/individu.provider';

const { CONSENTEMENT_AGREGATEUR_WESAVE: AGREGATEUR } = IndividuWesaveEnum;
const PROFILAGE = 'profilage';
const BILAN_RETRAITE = /^CONSENTEMENT-BRI-/;

const ARRET: Validation = {
  title: 'profil#ui.page.profil.consentements.arreter_titre',
  text: 'profil#ui.page.profil.consentements.arreter_texte',
  confirm: 'profil#ui.page.profil.consentements.arreter',
};

/** Consents beside letters: profiling, partners, the retirement assessment and its subscription. */
@Component({
  selector: 'app-profil-consentements-page',
  imports: [
    AttenteComponent,
    ChargeComponent,
    CloneurPermDirective,
    ConsentementComponent,
    FormatPipe,
    SuiteChangementComponent,
    TradComponent,
  ],
  providers: [ChangementsService],
  templateUrl: './consentements-page.component.html',
  host: { class: 'colonne' },
})
export class ConsentementsPageComponent {
  private readonly store = inject(Store);
  private readonly dialogs = inject(Dialogs);
  private readonly provider = inject(IndividuProvider);
  private readonly abonnements = inject(AbonnementsService);
  protected readonly changements = inject(ChangementsService);

  protected readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly entreprise = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);
  private readonly consentements = this.store.selectSignal(IndividuState.consentements);

  protected readonly profilage = computed(() =>
    this.entreprise()?.habilitationEntreprise.flagAdiWeb
      ? { nomProduit: PROFILAGE, statut: !!this.individu()?.flagProfilage }
      : undefined,
  );
  protected readonly agregateur = computed(() => this.find(AGREGATEUR));
  protected readonly tom = computed(() => this.find('CONSENTEMENT-TOM'));
  protected readonly bilan = computed(() =>
    this.consentements().filter(({ nomProduit }) => BILAN_RETRAITE.test(nomProduit)),
  );
  protected readonly offres = rxResource({ stream: () => this.abonnements.getAbonnements() });
  /** The paid analysis, once the saver has ordered it. */
  protected readonly abonnement = computed(() =>
    this.offres.hasValue() ? getAbonnement(this.offres.value(), ANALYSE) : undefined,
  );
  /** Of the next year, unless the employer pays it. */
  protected readonly prix = computed(() =>
    this.offres.hasValue() && this.individu()?.priseEnChargeNiv2 !== 'ENTREPRISE'
      ? getPrix(this.offres.value(), ANALYSE)
      : undefined,
  );
  /** None, or one that was refused, is told only to who can order it. */
  protected readonly isAnalyse = computed(() => {
    const offres = this.offres.hasValue() ? this.offres.value() : [];
    const { libelleStatut = 'REJETE' } = this.abonnement() ?? {};
    const { flagSimulateurBri: isOffert = true } = this.entreprise()?.habilitationEntreprise ?? {};
    return libelleStatut !== 'REJETE' || (isOffert && !!getAccesAnalyse(offres, this.individu()));
  });
  protected readonly isVide = computed(
    () =>
      !this.profilage() &&
      !this.agregateur() &&
      !this.tom() &&
      !this.bilan().length &&
      this.offres.status() === 'resolved' &&
      !this.abonnement(),
  );

  protected readonly loadConsentements = () => this.store.dispatch(new IndividuConsentementsRequest());
  protected readonly loadEntreprise = () =>
    this.store.dispatch(new GetEntrepriseRequest(this.individu()!.idEntreprise));

  constructor() {
    this.changements.tag('mes_consentements');
  }

  protected changerProfilage() {
    const changement = this.provider.putProfilage(!this.profilage()?.statut);
    this.changements.appliquer(changement, 'ui.page.error.prefcontact', PROFILAGE);
  }

  protected changer(consentement: Consentement) {
    this.changements.appliquer(
      this.provider.updateConsentements({ ...consentement, statut: !consentement.statut }),
      ECHEC_ACCORD,
      consentement.nomProduit,
    );
  }

  /**
   * Stops the subscription. It can be used to the end of the period that is paid; only the assessment itself offers it
   * anew.
   */
  protected async arreter(event: Event) {
    event.preventDefault();
    if (!(await this.dialogs.open<boolean, Validation>(ValidationDialogComponent, { data: ARRET }))) return;
    const arret = { produitAbonnement: ANALYSE, valeur: false, statut: 'DESABONNE' } as const;
    const isArrete = await this.changements.appliquer({
      envoyer: () =>
        this.abonnements.updateAbonnement(arret).pipe(
          tap(() =>
            this.offres.update((offres) =>
              offres?.map((offre) =>
                offre.nomProduit === ANALYSE ? { ...offre, libelleStatut: arret.statut } : offre,
              ),
            ),
          ),
          // It is stopped, also where that can't be read again.
          switchMap(() => this.relireOffres().pipe(catchError(() => of(undefined)))),
        ),
      chercher: siFait(() =>
        this.relireOffres().pipe(map((offres) => getAbonnement(offres, ANALYSE)?.libelleStatut !== 'ABONNE')),
      ),
    });
    if (isArrete) this.changements.suite.set('accepte');
  }

  private relireOffres() {
    return this.abonnements.getAbonnements().pipe(tap((offres) => this.offres.set(offres)));
  }

  private find(nom: string) {
    return this.consentements().find(({ nomProduit }) => nomProduit === nom);
  }
}
