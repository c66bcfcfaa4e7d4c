import { inject, Injectable } from '@angular/core';
import { getEtapesRachat, type Operation, opRachatToTimeline } from '@app/core/operation';
import { RachatService, type SimulationRachat } from '@app/core/rachat';
import { transformDateToIso } from '@app/core/utils/dates';
import {
  type ContexteOperations,
  ContexteOperationService,
} from '@app/shared/operation/detail/contexte-operation.service';
import { map, type Observable, switchMap } from 'rxjs';
import { getDemandeSimulable, type OrdreRachat } from './ordre';
import { getPrevision, type Prevision, type SuiviRachat } from './prevision';

/** Asks what an order comes to, and how it goes on. */
@Injectable({ providedIn: 'root' })
export class PrevisionService {
  private readonly service = inject(RachatService);
  private readonly contexte = inject(ContexteOperationService);

  simuler({ demande }: OrdreRachat): Observable<SimulationRachat> {
    return this.service.simuler(getDemandeSimulable(demande));
  }

  prevoir(ordre: OrdreRachat): Observable<Prevision> {
    return this.simuler(ordre).pipe(
      switchMap((simulation) => {
        const { operationsIndividuellesDto: operations } = simulation;
        return this.contexte.load(operations).pipe(
          map((contextes) => {
            const suivis = operations.map((operation) => this.suivre(operation, contextes, ordre.isSansPapiers));
            return getPrevision(ordre, simulation, suivis);
          }),
        );
      }),
    );
  }

  /** The stages of an operation that the order will make, and when its money is there. */
  private suivre(operation: Operation, contextes: ContexteOperations, isSansPapiers: boolean): SuiviRachat {
    const tenu = this.contexte.getContexteRachat(operation, contextes);
    // Without the papers nobody knows when what they free leaves.
    const isAProuver = operation.typeAvoirs === 'INDISPO' && isSansPapiers;
    const contexte = { ...tenu, isInconnu: tenu.isInconnu || isAProuver, fromSimulation: true };
    const statut = opRachatToTimeline(operation, contexte.ds, contexte.warningIban, contexte.mtRetentionRachat);
    const etapes = getEtapesRachat(operation, statut, contexte);
    const jour = etapes.at(-1)?.lignes.at(0)?.date;
    const sansDate =
      (isAProuver && 'papiers') ||
      (statut.hasAlerteRetentionRachat && 'verification') ||
      (!jour && ((statut.reglementEnCreance && 'dette') || (statut.isSeuil && 'seuil') || 'inconnue'));
    return { operation, etapes, arrivee: sansDate ? { sansDate } : { jour: transformDateToIso(jour!) } };
  }
}
