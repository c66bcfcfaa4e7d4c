import { randomUUID } from 'node:crypto';
import type { Evenement, Operation } from '../../src/app/core/operation/operation.model.ts';
import { somme } from '../argent/portefeuille.ts';
import { heure } from '../commun/jours.ts';
import type { Saver } from '../commun/saver.ts';

/** Answers to the employer's letters that can be given anew. */
export const A_MODIFIER: Record<string, Evenement['codeAlerteActive']> = {
  INT: 'BO-A-MODIFIER',
  RSP: 'BO-A-MODIFIER',
  VVENT: 'CET-A-MODIFIER',
  ECHLEG: 'ECHLEG-A-MODIFIER',
};

/** What the journal tells: asked, carried out, cancelled, paid back, or the price did not come. */
type Etape = 'DEMANDE' | 'COMPTA' | 'ANNULATION' | 'REMBOURSEMENT' | 'PEREMPTION';

/** The journal calls a letter by its name. */
export const getCodeEvenement = ({ type, casDeGestion, canalValidation }: Operation, quoi: Etape) =>
  // Nobody has chosen what holds without an answer.
  `EVT-OPE-${A_MODIFIER[casDeGestion ?? ''] ? casDeGestion : type}-${quoi}${canalValidation === 'DEFAUT' ? '-DEFAUT' : ''}`;

/** Nothing that the journal tells of it can be changed any more. */
export function clore(saver: Saver, { idOpeInd }: Operation) {
  for (const evenement of saver.evenements ?? []) {
    if (evenement.idEntiteDeclenchement === idOpeInd) evenement.codeAlerteActive = undefined;
  }
}

/** Tells the journal what became of an operation. */
export function noter(saver: Saver, operation: Operation, quoi: Etape) {
  const { idOpeInd, montantNet, montantNetEstime, casDeGestion = '', operationAnnulable, reglements = [] } = operation;
  // Advice that is followed already moves nothing.
  const isSansMouvement = operation.type === 'ARB' && !operation.instructions?.length;
  const getRegle = (types: RegExp) =>
    somme(reglements.map(({ type, montant = 0 }) => (types.test(type) ? montant : 0)));
  // All that had come goes back, without fees.
  const net = quoi === 'REMBOURSEMENT' ? getRegle(/OUT$/) : (montantNet ?? montantNetEstime);
  const dettes = getRegle(/^CREANCE$/);
  // What pays debts does not arrive: where that is all, it is told as such.
  const recu = net && somme([net, -dettes]);
  const isPourDettes = dettes > 0 && !recu;
  const ajout = quoi === 'COMPTA' && !A_MODIFIER[casDeGestion] && operation.montantNetAbondement;
  // Only the last answer can be changed.
  clore(saver, operation);
  const cas = isPourDettes ? '-DETTE' : isSansMouvement ? '-RIEN' : ajout ? '-AJOUT' : '';
  raconter(saver, getCodeEvenement(operation, quoi) + cas, isPourDettes ? dettes : recu, {
    entiteDeclenchement: 'OPERATION_IND',
    idEntiteDeclenchement: idOpeInd,
    codeAlerteActive: quoi === 'DEMANDE' && operationAnnulable ? A_MODIFIER[casDeGestion] : undefined,
    ...(ajout && { data: JSON.stringify({ MT_NET: recu, MT_AJOUT: ajout }) }),
  });
}

/** Adds a line to the journal, about an amount. */
export function raconter(saver: Saver, codeProduit: string, montant?: number, changes?: Partial<Evenement>) {
  const evenement: Evenement = {
    id: randomUUID(),
    categoriePortail: 'OPERATION',
    creDate: heure(),
    codeProduit,
    flagFiltrageOiWebSal: true,
    data: JSON.stringify({ MT_NET: montant }),
    ...changes,
  };
  saver.evenements = [evenement, ...(saver.evenements ?? [])];
}
