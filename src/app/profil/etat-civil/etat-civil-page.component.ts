import { Component, computed, inject, signal, type TemplateRef, viewChild } from '@angular/core';
import { isNaissanceAttendue } from '@app/core/individu/naissance';
import { DemandesRequest, DemandesState, getDemandesParActivite } from '@app/core/demandes';
import { IndividuRequest, IndividuState } from '@app/core/individu';
import { isOuvert, OrganisationEnum, OrganisationRequest, OrganisationState } from '@app/core/organisation';
import { SalarieContributionRequest, SalarieState } from '@app/core/entreprise/salaries.state';
import { DemandeEnCoursComponent } from '@app/shared/identite/demande-en-cours.component';
import { DonneesPersoComponent } from '@app/shared/identite/donnees-perso.component';
import { EtatCivilComponent } from '@app/shared/identite/etat-civil.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { optionnels } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { forkJoin } from 'rxjs';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { ChangementsService } from '../dossier/changements.service';
import { SuiteChangementComponent } from '../dossier/suite-changement.component';
import { getDroits } from './droits';
import { EtatCivilFormComponent, type SaisieEtatCivil } from './etat-civil-form.component';
import { NaissanceFormComponent, type SaisieNaissance, toDonneesFiscales } from './naissance-form.component';
import { IndividuProvider } from '@app/core/individu/individu.provider';

const { ACTIVATION_MAJ_NOM_PRENOM_2_PIECES_JUSTIF: DEUX_PAPIERS, ACTIVATION_OFAC: OFAC } = OrganisationEnum;

/** The saver's name, and birth where the law asks for it. */
@Component({
  selector: 'app-profil-etat-civil-page',
  imports: [
    ChargeComponent,
    DemandeEnCoursComponent,
    DonneesPersoComponent,
    EtatCivilComponent,
    FormatPipe,
    InconnusComponent,
    SuiteChangementComponent,
    TelephoneComponent,
    TradComponent,
    TranslatePipe,
  ],
  providers: [ChangementsService],
  templateUrl: './etat-civil-page.component.html',
  host: { class: 'colonne' },
})
export class EtatCivilPageComponent {
  private readonly store = inject(Store);
  private readonly provider = inject(IndividuProvider);
  protected readonly changements = inject(ChangementsService);

  private readonly record = this.store.selectSignal(IndividuState.individu);
  protected readonly individu = computed(() => this.record()!);
  private readonly liste = this.store.selectSignal(DemandesState.getDemandes);
  protected readonly demandes = computed(() => getDemandesParActivite(this.liste() ?? []));
  private readonly deuxPapiers = this.store.selectSignal(OrganisationState.getParamOrga(DEUX_PAPIERS));
  private readonly ofac = this.store.selectSignal(OrganisationState.getParamOrga(OFAC));
  private readonly emploi = this.store.selectSignal(SalarieState.principal);
  private readonly emplois = this.store.selectSignal(SalarieState.salarieDto);
  protected readonly isOfacActif = computed(() => isOuvert(this.ofac()));
  protected readonly isNaissanceAttendue = computed(() => isNaissanceAttendue(this.individu()));
  /** Who may change what could not be asked for. */
  protected readonly isSansDroits = computed(() => !this.deuxPapiers() || !this.emplois());
  protected readonly droits = computed(() =>
    getDroits(this.individu(), this.deuxPapiers()?.valeur, this.emploi()?.statut),
  );

  protected readonly identite = signal<SaisieEtatCivil['identite'] | undefined>(undefined);
  protected readonly naissance = signal<SaisieNaissance['naissance'] | undefined>(undefined);
  private readonly apercuEtatCivil = viewChild.required<TemplateRef<unknown>>('apercuEtatCivil');
  private readonly apercuNaissance = viewChild.required<TemplateRef<unknown>>('apercuNaissance');

  protected readonly load = () => this.store.dispatch(new IndividuRequest(true));
  /** What is being changed, and who may change what. */
  protected readonly loadDroits = () =>
    forkJoin([
      this.store.dispatch(new DemandesRequest()),
      optionnels([
        this.store.dispatch(new OrganisationRequest(DEUX_PAPIERS, OFAC)),
        this.store.dispatch(new SalarieContributionRequest()),
      ]),
    ]);

  constructor() {
    this.changements.tag('mon_etat_civil');
  }

  protected changerEtatCivil() {
    return this.changements.changer<SaisieEtatCivil>({
      nom: 'mon_etat_civil',
      formulaire: EtatCivilFormComponent,
      code: 'MAJ_ETAT_CIVIL',
      preparer: ({ identite, papiers: { idLotUpload } }) => this.provider.updateEtatCivil({ idLotUpload, ...identite }),
      apercu: ({ identite }) => {
        this.identite.set(identite);
        return this.apercuEtatCivil();
      },
    });
  }

  protected changerNaissance() {
    return this.changements.changer<SaisieNaissance>({
      nom: 'donnees_personnelles',
      formulaire: NaissanceFormComponent,
      code: 'MAJ_OFAC',
      preparer: (saisie) => this.provider.updateDonneesFiscales(toDonneesFiscales(saisie)),
      apercu: ({ naissance }) => {
        this.naissance.set(naissance);
        return this.apercuNaissance();
      },
    });
  }
}
