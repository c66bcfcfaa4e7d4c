import { Component, computed, inject, signal } from '@angular/core';
import { EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { siFait } from '@app/core/envoi';
import { type Consentement, IndividuConsentementsRequest, IndividuState, IndividuWesaveEnum } from '@app/core/individu';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '@app/shared/dialog/validation-dialog.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Store } from '@ngxs/store';
import { type Abonnement, AbonnementsService } from '@app/core/individu/abonnements.service';
import { catchError, forkJoin, map, of, switchMap, tap } from 'rxjs';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { ChangementsService } from '../dossier/changements.service';
import { SuiteChangementComponent } from '../dossier/suite-changement.component';
import { ConsentementComponent } from './consentement.component';
import { IndividuProvider } from '@app/core/individu/individu.provider';

const { CONSENTEMENT_AGREGATEUR_WESAVE: AGREGATEUR } = IndividuWesaveEnum;
const BILAN_RETRAITE = /^CONSENTEMENT-BRI-/;
const ANALYSE = 'ABONNEMENT-BRI-ANALYSE';

const ARRET: Validation = {
  title: 'profil#ui.page.profil.consentements.arreter_titre',
  text: 'profil#ui.page.profil.consentements.arreter_texte',
  confirm: 'profil#ui.page.profil.consentements.arreter',
};

/** Consents beside letters: profiling, partners, the retirement assessment and its subscription. */
@Component({
  selector: 'app-profil-consentements-page',
  imports: [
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

  private readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly entreprise = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);
  private readonly consentements = this.store.selectSignal(IndividuState.consentements);

  protected readonly profilage = computed(() =>
    this.entreprise()?.habilitationEntreprise.flagAdiWeb
      ? { nomProduit: 'profilage', statut: !!this.individu()?.flagProfilage }
      : undefined,
  );
  protected readonly agregateur = computed(() => this.find(AGREGATEUR));
  protected readonly tom = computed(() => this.find('CONSENTEMENT-TOM'));
  protected readonly bilan = computed(() =>
    this.consentements().filter(({ nomProduit }) => BILAN_RETRAITE.test(nomProduit)),
  );
  /** The paid analysis, once the saver has ordered it. */
  protected readonly abonnement = signal<Abonnement | undefined>(undefined);
  protected readonly isVide = computed(
    () => !this.profilage() && !this.agregateur() && !this.tom() && !this.bilan().length && !this.abonnement(),
  );

  private readonly loadAbonnement = () =>
    this.abonnements
      .getAbonnements()
      .pipe(
        tap((liste) =>
          this.abonnement.set(liste.find(({ nomProduit, statut }) => nomProduit === ANALYSE && statut !== undefined)),
        ),
      );

  protected readonly load = () =>
    forkJoin([
      this.store.dispatch([
        new IndividuConsentementsRequest(),
        new GetEntrepriseRequest(this.individu()!.idEntreprise),
      ]),
      this.loadAbonnement(),
    ]);

  constructor() {
    this.changements.tag('mes_consentements');
  }

  protected changerProfilage() {
    this.changements.appliquer(this.provider.putProfilage(!this.profilage()?.statut));
  }

  protected changer(consentement: Consentement) {
    this.changements.appliquer(this.provider.updateConsentements({ ...consentement, statut: !consentement.statut }));
  }

  /**
   * Stops the subscription. It can be used to the end of the period that is paid; only the assessment itself offers it
   * anew.
   */
  protected async arreter(event: Event) {
    event.preventDefault();
    if (!(await this.dialogs.open<boolean, Validation>(ValidationDialogComponent, { data: ARRET }))) return;
    const arret = { produitAbonnement: ANALYSE, valeur: false, statut: 'DESABONNE' } as const;
    this.changements.appliquer({
      envoyer: () =>
        this.abonnements.updateAbonnement(arret).pipe(
          tap(() => this.abonnement.update((tenu) => tenu && { ...tenu, libelleStatut: arret.statut })),
          // It is stopped, also where that can't be read again.
          switchMap(() => this.loadAbonnement().pipe(catchError(() => of(undefined)))),
        ),
      chercher: siFait(() => this.loadAbonnement().pipe(map(() => this.abonnement()?.libelleStatut !== 'ABONNE'))),
    });
  }

  private find(nom: string) {
    return this.consentements().find(({ nomProduit }) => nomProduit === nom);
  }
}
