import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { catchError, forkJoin, map, type Observable, of, switchMap } from 'rxjs';
import { DispositifsState, NewDispositifRequest } from '../dispositifs';
import { EntrepriseState, GetALLEntrepriseRequest } from '../entreprise';
import { loadEmployeurs } from '../entreprise/employeurs';
import { IndividuContratsPerRequest, IndividuState } from '../individu';
import { isContratArbitrable } from '../operation/ordres-ouverts';
import { ActivationsService, OrganisationEnum } from '../organisation';
import { filterContratsPer } from '../individu/contrats-per';
import { optionnel } from '../utils/optionnel';
import { type Compartiment, type ContratArbitrable } from './arbitrage-per.model';
import { ArbitragePerService } from './arbitrage-per.service';

export interface ContratsArbitrables {
  contrats: ContratArbitrable[];
  /** Some contracts could not be loaded: a missing one may exist. */
  isIncomplet: boolean;
}

/** The retirement contracts inside which the saver may switch, with their compartments. */
@Injectable({ providedIn: 'root' })
export class ContratsArbitrablesService {
  private readonly store = inject(Store);
  private readonly activations = inject(ActivationsService);
  private readonly service = inject(ArbitragePerService);

  load(): Observable<ContratsArbitrables> {
    const contrats$ = this.isOuvert().pipe(
      switchMap((isOuvert) => (isOuvert ? this.loadContrats() : of({ contrats: [], isIncomplet: false }))),
    );
    return optionnel(contrats$).pipe(map((contrats) => contrats ?? { contrats: [], isIncomplet: true }));
  }

  private isOuvert(): Observable<boolean> {
    return forkJoin([
      this.activations.forRetraite(OrganisationEnum.ACTIVATION_ARBITRAGE_PER),
      optionnel(this.store.dispatch(new GetALLEntrepriseRequest())).pipe(switchMap(() => this.loadAutres())),
    ]).pipe(
      map(([isActif]) => {
        const plans = this.store.selectSnapshot(DispositifsState.allDispositifs) ?? [];
        const entreprises = this.store.selectSnapshot(EntrepriseState.getAllEntreprises);
        const principale = this.store.selectSnapshot(IndividuState.individu)?.idEntreprise;
        return isActif && isContratArbitrable(entreprises, plans, principale);
      }),
    );
  }

  /** The employers that their list leaves out; all of them where it does not answer. */
  private loadAutres(): Observable<unknown> {
    return optionnel(this.store.dispatch(new NewDispositifRequest())).pipe(switchMap(() => loadEmployeurs(this.store)));
  }

  /** A contract that fails does not stop the others. */
  private loadContrats(): Observable<ContratsArbitrables> {
    return this.store.dispatch(new IndividuContratsPerRequest()).pipe(
      switchMap(() => {
        const contrats = filterContratsPer(false, this.store.selectSnapshot(IndividuState.contratsPer)!);
        if (!contrats.length) return of([]);
        return forkJoin(
          contrats.map((contrat) =>
            this.service.getCompartiments(contrat).pipe(
              map((compartiments): ContratArbitrable => ({ ...contrat, compartiments })),
              catchError(() => of(undefined)),
            ),
          ),
        );
      }),
      map((contrats) => ({
        // Without a compartment there is nothing to switch.
        contrats: contrats
          .filter((contrat) => contrat !== undefined)
          .filter(({ compartiments }) => compartiments.length),
        isIncomplet: contrats.includes(undefined),
      })),
    );
  }
}

/** Why no switch can start in a compartment: "en_cours", "N" or "T"; empty when nothing stands against it. */
export function getEmpechementCompartiment({ arbitrageEnCours, flagChgModeGestion = '' }: Compartiment) {
  if (arbitrageEnCours) return 'en_cours';
  return ['N', 'T'].includes(flagChgModeGestion) ? flagChgModeGestion : '';
}
