import { Component, computed, inject } from '@angular/core';
import { demanderRetraite, peutDeclarerRetraite } from '@app/shared/fonds/retraite';
import { SortieContratsComponent } from '@app/shared/fonds/sortie-contrats.component';
import { VersRetraiteComponent } from '@app/shared/fonds/vers-retraite.component';
import { DemandesRequest, DemandesService, DemandesState, getDemandesParActivite } from '@app/core/demandes';
import { DispositifsState } from '@app/core/dispositifs';
import { IndividuState } from '@app/core/individu';
import { SalarieContributionRequest, type SalarieDto, SalarieState } from '@app/core/entreprise/salaries.state';
import { transformDateToIso } from '@app/core/utils/dates';
import { DemandeEnCoursComponent } from '@app/shared/identite/demande-en-cours.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { ChangementsService } from '../dossier/changements.service';
import { SuiteChangementComponent } from '../dossier/suite-changement.component';
import { DateRetraiteFormComponent, type SaisieRetraite } from './date-retraite-form.component';

/** Where the saver works or worked, and the date of retirement. */
@Component({
  selector: 'app-profil-entreprises-page',
  imports: [
    ChargeComponent,
    CloneurPermDirective,
    DemandeEnCoursComponent,
    SuiteChangementComponent,
    TradComponent,
    SortieContratsComponent,
    VersRetraiteComponent,
  ],
  providers: [ChangementsService],
  templateUrl: './entreprises-page.component.html',
  host: { class: 'colonne' },
})
export class EntreprisesPageComponent {
  private readonly store = inject(Store);
  private readonly demandesService = inject(DemandesService);
  protected readonly changements = inject(ChangementsService);

  protected readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly demandes = this.store.selectSignal(DemandesState.getDemandes);
  private readonly salaries = this.store.selectSignal(SalarieState.salarieDto);

  protected readonly principal = this.store.selectSignal(SalarieState.principal);
  /** The main employer first. */
  protected readonly emplois = computed(() => {
    const rang = (emploi: SalarieDto) => Number(emploi !== this.principal());
    return [...(this.salaries() ?? [])].sort((a, b) => rang(a) - rang(b));
  });
  protected readonly demande = computed(() => getDemandesParActivite(this.demandes() ?? []).dateRetraite);
  protected readonly canDeclarer = this.store.selectSignal(peutDeclarerRetraite);
  protected readonly isContratSeul = this.store.selectSignal(IndividuState.isMono83);
  protected readonly cartes = this.store.selectSignal(DispositifsState.getCartes);

  protected readonly load = () => this.store.dispatch(new SalarieContributionRequest());
  protected readonly loadRetraite = () => this.store.dispatch(demanderRetraite());

  constructor() {
    this.changements.tag('mon_statut_professionnel');
  }

  protected declarerRetraite() {
    return this.changements.changer<SaisieRetraite>({
      nom: 'mise_a_jour_statut',
      formulaire: DateRetraiteFormComponent,
      peutDoubler: true,
      preparer: async ({ dateRetraite, papiers: { idLotUpload } }) => {
        // A request that was given up for lost, or comes from another tab, may be there by now.
        await firstValueFrom(this.store.dispatch(new DemandesRequest()));
        if (this.demande()) {
          this.changements.suite.set('deja');
          return undefined;
        }
        const change = { dateRetraite: transformDateToIso(dateRetraite), idLotUpload };
        return this.demandesService.declarerRetraite(change, this.individu()!.codeEntreprise);
      },
    });
  }
}
