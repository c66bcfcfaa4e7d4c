import { inject, Injectable } from '@angular/core';
import {
  getEtapesRachat,
  getNetConnu,
  getOrdreSeuil,
  getStatutRachat,
  getTypes,
  isComptabilisee,
  isSansPapiers,
  type Operation,
  OperationService,
} from '@app/core/operation';
import { type Dette, RachatService, type SimulationRachat } from '@app/core/rachat';
import { transformDateToIso } from '@app/core/utils/dates';
import { getSomme } from '@app/core/utils/money';
import {
  type ContexteOperations,
  ContexteOperationService,
} from '@app/shared/operation/detail/contexte-operation.service';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { filter, map, type Observable, switchMap } from 'rxjs';
import { cleOf } from './avoirs';
import { getDemandeSimulable, type OrdreRachat } from './ordre';
import { getPhraseRetrait } from './phrase';
import {
  type Arrivee,
  getAttente,
  getPartEmployeur,
  getPrevisionRachat,
  type PrevisionRachat,
  type SuiviRachat,
} from './prevision';

/** Until when each fund waits for its price, where its operation tells. */
const dater = (ordre: OrdreRachat, operations: readonly Operation[]): OrdreRachat => ({
  ...ordre,
  seuils: ordre.seuils.map((attendu) => {
    const attentes = operations.flatMap((operation) => getOrdreSeuil(operation) ?? []);
    const sienne = attentes.find(({ idDispositif, idFonds }) => cleOf(idDispositif, idFonds) === attendu.cle);
    return { ...attendu, fin: sienne?.datePeremption };
  }),
});

type Paiement = ReturnType<typeof getStatutRachat>['paiements'][number];

/** What was lent to an employer may come weeks later than the rest. */
function getArrivee({ jour, arrivee, sansDate, isPrete, paye }: Paiement): SuiviRachat['arrivee'] {
  if (sansDate === 'papiers' && isPrete) return { sansDate: 'employeur' };
  if (sansDate === 'papiers' && paye === 'cheque') return { sansDate: 'papiers_cheque' };
  if (sansDate) return { sansDate };
  return { jour: transformDateToIso((paye ? jour : arrivee)!), paye };
}

/** Asks what an order comes to, and how it goes on. */
@Injectable({ providedIn: 'root' })
export class PrevisionRachatService {
  private readonly service = inject(RachatService);
  private readonly operations = inject(OperationService);
  private readonly contexte = inject(ContexteOperationService);
  private readonly format = inject(FormatPipe);

  simuler({ demande }: OrdreRachat): Observable<SimulationRachat> {
    return this.service.simuler(getDemandeSimulable(demande)).pipe(
      map(({ operationsIndividuellesDto: operations, ...simulation }) => ({
        ...simulation,
        operationsIndividuellesDto: operations.map((une) => ({
          ...une,
          montantNet: une.montantNet ?? getNetConnu(une),
        })),
      })),
    );
  }

  prevoir(ordre: OrdreRachat): Observable<PrevisionRachat> {
    return this.simuler(ordre).pipe(
      switchMap((simulation) => this.completer(dater(ordre, simulation.operationsIndividuellesDto), simulation)),
    );
  }

  /** Why the payments of a regular withdrawal will not arrive as usual, or that nobody knows whether they will. */
  getAttente(dettes: readonly Dette[] | undefined): Observable<Arrivee['sansDate']> {
    const paiement: Operation = {
      idOpeInd: '',
      idEnt: '',
      codeLibelleComm: 'RACH_PROG',
      type: 'RACH_AE',
      statut: 'FIN_SAISIE',
      typeAvoirs: 'DISPO',
      reglements: [
        { type: 'VIROUT', nomBeneficiaire: '', bban: ' ' },
        ...(dettes ?? []).map(({ nomCreancier: nomBeneficiaire, montant }) => ({
          type: 'CREANCE' as const,
          nomBeneficiaire,
          montant,
        })),
      ],
    };
    return this.contexte.load([paiement]).pipe(
      map((contextes) => {
        const contexte = { ...this.contexte.getContexteRachat(paiement, contextes), fromSimulation: true };
        const raison = getStatutRachat(paiement, contexte).raisons.find(({ arrivee }) => arrivee);
        return raison?.arrivee ?? (dettes ? undefined : 'inconnue');
      }),
    );
  }

  /** The recorded withdrawal, from the operations themselves. Nothing where they don't tell it. */
  relire(ordre: OrdreRachat, ids: readonly string[]): Observable<PrevisionRachat> {
    return this.operations.getOperations({ typeOI: getTypes('retrait'), offset: 0, limit: 20 }).pipe(
      map((operations) =>
        ids
          .flatMap((id) => operations.find(({ idOpeInd }) => idOpeInd === id) ?? [])
          // Until its parts are sold, a withdrawal has an estimate.
          .map((une) => ({ ...une, montantNet: getNetConnu(une) })),
      ),
      filter(
        (siennes) =>
          siennes.length === ids.length &&
          siennes.every(({ montantBrut, montantNet }) => montantBrut !== undefined && montantNet !== undefined),
      ),
      switchMap((siennes) => {
        const payees = getAttente(ordre) === 'partie' ? siennes.filter((une) => !getOrdreSeuil(une)) : siennes;
        const montantNet = getSomme(payees.map((une) => une.montantNet));
        // The papers may have come since.
        const actuel = { ...dater(ordre, siennes), isSansPapiers: ordre.isSansPapiers && siennes.some(isSansPapiers) };
        return this.completer(actuel, { montantNet, operationsIndividuellesDto: payees }).pipe(
          map(({ effet, ...prevision }) => ({
            ...prevision,
            operations: siennes,
            effet: siennes.every(isComptabilisee) ? { ...effet, isFait: true, dates: undefined } : effet,
          })),
        );
      }),
    );
  }

  private completer(ordre: OrdreRachat, simulation: SimulationRachat): Observable<PrevisionRachat> {
    const { operationsIndividuellesDto: operations } = simulation;
    return this.contexte.load(operations).pipe(
      map((contextes) => {
        const suivis = operations.map((operation) => this.suivre(operation, contextes, ordre.isSansPapiers));
        const prevision = getPrevisionRachat(ordre, simulation, suivis);
        const phrase = getPhraseRetrait(prevision, this.format);
        const impotsValeurs = { montant: this.format.transform(ordre.imposable, 'amount') };
        const { reguliers, courriers } = ordre;
        return { ...prevision, effet: { ...prevision.effet, phrase, impotsValeurs, reguliers, courriers } };
      }),
    );
  }

  /** The stages of an operation that the order will make, and when its money is there. */
  private suivre(operation: Operation, contextes: ContexteOperations, manque: boolean): SuiviRachat {
    const contexte = {
      ...this.contexte.getContexteRachat(operation, contextes),
      fromSimulation: true,
      isSansPapiers: manque,
    };
    const statut = getStatutRachat(operation, contexte);
    const etapes = getEtapesRachat(operation, contexte);
    const [premier, second] = statut.paiements;
    const { sansDate } = premier;
    const employeur = getPartEmployeur([operation])?.montant;
    return {
      operation,
      etapes,
      reste: second && employeur ? { ...getArrivee(second), montant: employeur } : undefined,
      arrivee: getArrivee(premier),
      // Who must send papers first may have birth data to complete as well.
      isInconnu: contexte.isInconnu && (sansDate === 'inconnue' || !!contexte.isOfacInconnu),
      isVariable: !sansDate && statut.isVariable,
    };
  }
}
