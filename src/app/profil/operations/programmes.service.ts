import { computed, inject, Injectable, signal } from '@angular/core';
import { DemandesRequest, DemandesState, employeurRejoint, isPourRente } from '@app/core/demandes';
import { plansTransferables } from '@app/core/demandes/plans-transferables';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { EntrepriseState, GetALLEntrepriseRequest } from '@app/core/entreprise';
import { SalarieContributionRequest, SalarieState } from '@app/core/entreprise/salaries.state';
import { nomEmployeur } from '@app/core/entreprise/nom-employeur';
import { IndividuState } from '@app/core/individu';
import { OperationService } from '@app/core/operation';
import { ordresOuverts } from '@app/core/operation/ordres-ouverts';
import {
  getMinimumManquant,
  getTires,
  isContratTire,
  isPartage,
  isProgrammeOffert,
  isVerse,
  limiterProgrammes,
  LimitesProgrammeService,
  type PositionsProgramme,
  type ProgrammeLimite,
  RachatService,
} from '@app/core/rachat';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { loadPlansEnLigne, plansEnLigne } from '@app/core/versement/ouverture';
import { isRegulierOuvert } from '@app/core/versement/plans';
import {
  getEmployeurVerse,
  getPlansVerses,
  type VersementProgramme,
  VersementService,
} from '@app/core/versement/versement.service';
import { forkJoin, map, type Observable, tap } from 'rxjs';
import { type OperationProgrammee, toRetrait, toVersement, type TypeProgramme } from './programmes';

/** Payments and withdrawals that come back regularly. They stand without the names of plans and employers. */
@Injectable({ providedIn: 'root' })
export class ProgrammesService {
  private readonly store = inject(Store);
  private readonly versements = inject(VersementService);
  private readonly rachats = inject(RachatService);
  private readonly operations = inject(OperationService);
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly entreprises = this.store.selectSignal(EntrepriseState.getAllEntreprises);
  private readonly emplois = this.store.selectSignal(SalarieState.salarieDto);
  private readonly enLigne = this.store.selectSignal(plansEnLigne);
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly ordresOuverts = this.store.selectSignal(ordresOuverts);

  private readonly limites = inject(LimitesProgrammeService);
  private readonly positions = signal<readonly PositionsProgramme[] | undefined>(undefined);
  /** The least that has to be available for a new regular withdrawal, where there is less. What is not known closes nothing. */
  readonly manque = computed(() => {
    const [limites, positions, plans] = [this.limites.limites(), this.positions(), this.plans()];
    return limites && positions && plans && getMinimumManquant(limites, positions, plans);
  });

  getAll(type: TypeProgramme): Observable<OperationProgrammee[]> {
    if (type === 'versement') {
      // Who works abroad, or has just come, pays nothing in for now.
      const emplois$ = optionnel(this.store.dispatch(new SalarieContributionRequest()));
      return forkJoin([this.versements.getVVP(), loadPlansEnLigne(this.store), emplois$]).pipe(
        map(([versements]) => versements.map((versement) => toVersement(versement, this.plans() ?? []))),
      );
    }
    const plans$ = optionnel(this.store.dispatch(new NewDispositifRequest())).pipe(map(() => this.plans()));
    const entreprises$ = optionnel(this.store.dispatch(new GetALLEntrepriseRequest()));
    const ordres$ = optionnel(this.operations.getEnCours());
    // Whether the account that they are paid to is checked, and what is asked for that may empty their plans.
    const demandes$ = optionnel(this.store.dispatch([new DemandesRequest(), new SalarieContributionRequest()]));
    const versements$ = optionnel(this.versements.getVVP());
    // What it takes to begin again.
    const offre$ = forkJoin([
      optionnel(this.limites.load()),
      optionnel(this.rachats.getPositionsProgramme()).pipe(tap((positions) => this.positions.set(positions))),
    ]);
    return forkJoin([this.rachats.getProgrammes(), plans$, ordres$, versements$, entreprises$, demandes$, offre$]).pipe(
      map(([programmes, plans, ordres, versements]) => {
        const nommer = this.store.selectSnapshot(nomEmployeur);
        const demandes = this.store.selectSnapshot(DemandesState.getDemandes) ?? [];
        const rejoint = this.store.selectSnapshot(employeurRejoint);
        const transferables = this.store.selectSnapshot(plansTransferables);
        const individu = this.store.selectSnapshot(IndividuState.individu);
        /** What is there pays all that was asked for: nothing is taken of what comes in. */
        const isCouvert = ({ nombreOccurrencesDemande, isFerme }: ProgrammeLimite) =>
          !!nombreOccurrencesDemande && !isFerme;
        const getDemandee = (programme: ProgrammeLimite) => {
          if (demandes.some(isPourRente) && isContratTire(programme, plans ?? [])) return 'rente';
          if (!rejoint) return undefined;
          if (programme.idEnt === rejoint) return isCouvert(programme) ? undefined : 'transfert_recu';
          return getTires(programme, transferables).length ? 'transfert' : undefined;
        };
        return limiterProgrammes(programmes, plans, ordres).map((limite, i) => {
          const isAlimente = !isCouvert(limite) && isVerse(limite, plans ?? [], versements ?? [], individu);
          const { montantRestant, nombreOccurrencesDemande } = programmes[i];
          // While there is something for the next one, what comes in may pay all that was asked for.
          const isEntier = isAlimente && limite.montantRestant > 0 && nombreOccurrencesDemande;
          const programme = isEntier ? { ...limite, montantRestant, nombreOccurrencesDemande } : limite;
          return toRetrait(programme, nommer(programme.idEnt), {
            isPartage: isPartage(programmes[i], programmes, plans ?? []),
            isVerse: isAlimente,
            isInconnu: !plans || !ordres || !versements,
            demandee: getDemandee(limite),
          });
        });
      }),
    );
  }

  /** The plans name payments, and may come later. */
  readonly nommer = (operation: OperationProgrammee): OperationProgrammee =>
    operation.versement ? toVersement(operation.versement, this.plans() ?? []) : operation;

  /** Regular withdrawals are open to the saver, whatever is left for a new one. */
  isRetraitOffert(): boolean {
    const plans = this.plans();
    const isOffert = !plans || isProgrammeOffert(this.individu(), plans, this.entreprises());
    return isOffert && this.ordresOuverts().includes('rachat');
  }

  /** What is stopped can begin anew. What is not known closes nothing. */
  isRenouvelable({ versement, retrait }: OperationProgrammee): boolean {
    if (retrait) return this.isRetraitOffert() && !this.manque();
    const ouverts = this.plansReguliers();
    const plans = versement ? getPlansVerses(versement) : [];
    const isOuvert = !ouverts || plans.every((id) => ouverts.some(({ idDispositif }) => idDispositif === id));
    return isOuvert && this.ordresOuverts().includes('versement');
  }

  /** Where regular payments can begin today; absent while the plans are not known. */
  private readonly plansReguliers = computed(() =>
    this.enLigne()?.filter((plan) => {
      const isSien = ({ idEntreprise }: { idEntreprise: string }) => idEntreprise === plan.idEntreprise;
      return isRegulierOuvert(plan, this.entreprises().find(isSien), this.emplois()?.find(isSien));
    }),
  );
  /** Who has none can begin. */
  isPremierOffert(type: TypeProgramme): boolean {
    if (type === 'retrait') return !!this.plans() && this.isRetraitOffert() && !this.manque();
    return !!this.plansReguliers()?.length && this.ordresOuverts().includes('versement');
  }

  /** What could not be asked for about them. */
  getInconnus(operations: readonly OperationProgrammee[]): string[] {
    const isFinInconnue = operations.some(({ retrait }) => retrait?.isInconnu);
    const isSansNom = !this.plans() && operations.some(({ versement }) => versement);
    // Who stops payments for others has to know that these can begin.
    const isSuiteInconnue = operations.some(
      (une) => une.versement && this.isRenouvelable(une) && !this.isOffreConnue(une.versement),
    );
    return [
      ...(isFinInconnue ? ['profil#ui.page.profil.operations_programmes.fin_inconnue'] : []),
      ...(isSansNom ? ['profil#ui.page.profil.operations_programmes.entreprise_inconnue'] : []),
      ...(isSuiteInconnue ? ['profil#ui.page.profil.operations_programmes.suite_inconnue'] : []),
    ];
  }
  private isOffreConnue(versement: VersementProgramme): boolean {
    const id = getEmployeurVerse(versement, this.plans());
    return !!this.plans() && !!this.emplois() && this.entreprises().some(({ idEntreprise }) => idEntreprise === id);
  }

  delete({ type, idOperation }: OperationProgrammee): Observable<unknown> {
    return type === 'versement' ? this.versements.deleteVVP(idOperation) : this.rachats.deleteProgramme(idOperation);
  }
}
