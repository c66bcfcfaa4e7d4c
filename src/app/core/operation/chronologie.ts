import { isParDefaut } from './lettres';
import { getEtat, isAcceptee } from './etat';
import { type Action, type Instruction, type Operation } from './operation.model';
import { isPourTiers, isRetrait } from './reglements';

/** A text with the figures that it names: `{{date}}`, `{{fin}}`, `{{limite}}`, `{{montant}}`, `{{reste}}`, `{{parts}}`, `{{reference}}`. */
export interface LigneEtape {
  key: string;
  date?: Date | string;
  fin?: Date | string;
  /** A deadline may have an hour. */
  limite?: string;
  montant?: number;
  /** Of a part, in place of an amount: it has more decimals. */
  prix?: number;
  reste?: number;
  parts?: number;
  reference?: string;
  /** What goes on beside it. */
  aussi?: LigneEtape;
  /** What the saver can do about it. */
  action?: Action;
}

/** A stage of an operation: its title, then details. */
export interface EtapeOperation {
  titre: LigneEtape;
  lignes: LigneEtape[];
  atteinte: boolean;
  enAttente?: boolean;
  /** The stage waits for a price that the saver chose. */
  seuil?: boolean;
  seuilPasse?: boolean;
}

export const TIMELINE = 'ui.component.operation_timeline.';

/** What an event frees waits for the papers that prove it. */
export const isSansPapiers = (operation: Operation) =>
  isRetrait(operation) && operation.typeAvoirs !== 'DISPO' && !operation.dateNumerisation && !isAcceptee(operation);

/** Money that was available before: the account of the notary who gets it comes with the papers of an event. */
export const isDispoNotaire = (operation: Operation) => isPourTiers(operation) && operation.typeAvoirs === 'DISPO';

/** The order that waits for a price stands on the operation's own instruction. */
export function getOrdreSeuil({ idOpeInd, instructions = [] }: Operation): Instruction | undefined {
  const propre = instructions.find((instruction) => instruction.idOpeInd === idOpeInd);
  return propre?.sensDeclenchement ? propre : undefined;
}

/** The price that the saver chose has not been seen yet: no day can be told. */
export const isSeuilAttendu = (operation: Operation) => {
  const seuil = getOrdreSeuil(operation);
  return !!seuil && !seuil.dateVlExecution;
};

/** The price did not come in time. What was cancelled has no instruction left. */
export const isPerimee = (operation: Operation) =>
  operation.statut === 'ANNULE' && getOrdreSeuil(sansAnnulations(operation)) !== undefined;

/** The operation without its cancelled instructions. */
export const sansAnnulations = (operation: Operation): Operation => ({
  ...operation,
  instructions: operation.instructions?.filter(({ statut }) => statut !== 'ANNULE'),
});

/** The stage at which the saver asked: recorded, then accepted, or cancelled. Nothing has a reference before it is recorded. */
export function getEtapeDemande(
  operation: { statut: string } & Partial<Pick<Operation, 'dateDeLaDemande' | 'idOpeInd' | 'canalValidation'>>,
): EtapeOperation {
  const { dateDeLaDemande, idOpeInd } = operation;
  const isDefaut = isParDefaut(operation);
  const lu = getEtat(operation.statut);
  const etat = lu === 'annulee' ? lu : isAcceptee(operation) ? 'acceptee' : 'enregistree';
  return {
    titre: { key: `ui.etat.${isDefaut ? 'defaut' : etat}` },
    lignes: [
      ...(dateDeLaDemande && !isDefaut ? [{ key: `${TIMELINE}date_demande`, date: dateDeLaDemande }] : []),
      ...(idOpeInd ? [{ key: `${TIMELINE}reference`, reference: idOpeInd }] : []),
    ],
    atteinte: !!idOpeInd,
  };
}
