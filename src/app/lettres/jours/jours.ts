import { type FondsOffert, getCleFonds, getFondsChoisis } from '@app/core/fonds/fonds-offerts';
import { attendReponse } from '@app/core/operation/etat';
import { getArrondis, getRepartition, getReste, getSomme } from '@app/core/utils/money';
import { type Repartition } from '@app/core/utils/repartition';
import { type ChoixJours, isSansReponse, type LigneInstruction } from '@app/core/operation/lettres';
import { type Operation } from '@app/core/operation/operation.model';
import { type Enjeu } from '../lettre';
import { getPourcentages } from '../pourcentages';

/** Days of the saver, and those that the employer adds. */
export interface Jours {
  jours: number;
  joursAbd: number;
}

/** The most days that a single plan takes, without the employer's. */
const PLAFOND_PLAN_SEUL = 10;

export const getMaximumJours = (transferables: number, nbPlans: number) =>
  nbPlans === 1 ? Math.min(transferables, PLAFOND_PLAN_SEUL) : transferables;

export const getTotalJours = ({ jours, joursAbd }: Jours) => getSomme([jours, joursAbd]);

const CADRES: Record<string, string> = { CET: 'cet', 'Compte Epargne Temps': 'cet', CONGES_PAYES: 'cp', RTT: 'rtt' };

/** Where the days come from, as the ends of texts name it. */
export const getCadre = (operation?: Operation) => CADRES[operation?.operationCollective?.cadre ?? ''] ?? 'autre';

/** `isFerme`: no plan takes any of them. */
export function getEnjeuJours(operation: Operation, exercice?: string, isFerme = false): Enjeu {
  const cle = 'transfert-cet#ui.page.transfert.accueil.';
  const cadre = getCadre(operation);
  const lignes: Enjeu['lignes'] = [
    { key: `${cle}joursdetenus`, valeur: operation.cetNbJoursCumules, format: 'jours' },
    { key: `${cle}mtglobal`, valeur: operation.cetMontantGlobalValorise, format: 'amount' },
    { key: `${cle}exercice`, valeur: exercice },
  ];
  const compter = (key: string, jours?: number) => ({ key, valeur: jours || undefined, format: 'jours' as const });
  if (attendReponse(operation) || isSansReponse(operation)) {
    const { cetNbJoursTransferables: siens, cetNbJoursTransferablesAbd: ajoutes } = operation;
    // The employer may offer days where the saver has none.
    if (siens === 0 && ajoutes) return { jours: ajoutes, libelle: `${cle}issus`, lignes };
    // Once its deadline has passed, none of them can be placed.
    const libelle = `${cle}jours_${isFerme || isSansReponse(operation) ? 'transferes' : 'transferables'}_${cadre}`;
    return { jours: siens, libelle, lignes: [compter(`${cle}issus`, ajoutes), ...lignes] };
  }
  const { cetNbJoursSaisi: jours = 0, cetNbJoursAbdSaisi: joursAbd = 0 } = operation;
  return {
    jours: getTotalJours({ jours, joursAbd }),
    libelle: 'transfert-cet#transfert-cet.choisis',
    lignes: [
      compter(`${cle}jours_transferes_${cadre}`, jours),
      compter('transfert-cet#transfert-cet.choix.abondement', joursAbd),
      ...lignes,
    ],
  };
}

/** The value of each plan's days; nothing where a day has no price. The values make that of all days. */
export function getValeurs(joursParPlan: readonly number[], tauxJournalier?: number): (number | undefined)[] {
  if (!tauxJournalier) return joursParPlan.map(() => undefined);
  return getRepartition(getArrondis(getSomme(joursParPlan) * tauxJournalier, 2), joursParPlan);
}

export interface PlanJours {
  jours: number;
  /** In euros, where a day has a price. */
  valeur?: number;
  repartition: Repartition;
  fonds: readonly FondsOffert[];
}

/** The order: in euros when every plan was shared out so, else in percent of the whole, exactly 100. */
export function getOrdreJours({ jours, joursAbd }: Jours, plans: readonly PlanJours[]): ChoixJours {
  const isEnEuros = plans.every(({ valeur, repartition }) => valeur && repartition.unite === 'euros');
  const lignes = plans.flatMap((plan) =>
    plan.fonds.flatMap((fonds) => {
      const part = plan.repartition.lignes[getCleFonds(fonds)];
      if (!(part > 0)) return [];
      const total = plan.repartition.unite === 'euros' ? (plan.valeur ?? 1) : 100;
      return [{ idDispositif: fonds.idDispositif ?? '', idFonds: fonds.idFonds, poids: (plan.jours * part) / total }];
    }),
  );
  const valeurs = isEnEuros
    ? plans.flatMap(({ valeur, repartition, fonds }) =>
        getFondsChoisis(valeur, repartition, fonds).map(({ montant }) => montant),
      )
    : getPourcentages(lignes.map(({ poids }) => poids));
  const instructions = lignes.map(({ idDispositif, idFonds }, i): LigneInstruction => ({
    idDispositif,
    idFonds,
    valeur: valeurs[i],
  }));
  return {
    valType: isEnEuros ? 'montant' : 'pourcentage',
    instructions: joursAbd
      ? [...instructions, ...instructions.map((ligne) => ({ ...ligne, origineAvoirs: 'ABD' as const }))]
      : instructions,
    nombreJours: jours,
    nombreJoursAbd: joursAbd,
  };
}

/**
 * The amounts of an order, fund by fund, in euros: the saver's days and those of the employer are shared out apart, and
 * make the value of all.
 */
export function getMontantsJours({ instructions, nombreJours, nombreJoursAbd }: ChoixJours, tauxJournalier: number) {
  const parts = instructions.filter(({ origineAvoirs }) => !origineAvoirs).map(({ valeur }) => valeur);
  const valeur = getArrondis(nombreJours * tauxJournalier, 2);
  const total = getArrondis((nombreJours + nombreJoursAbd) * tauxJournalier, 2);
  const [propres, ajoutes] = [valeur, getReste(total, [valeur])].map((montant) => getRepartition(montant, parts));
  return propres.map((montant, i) => getSomme([montant, ajoutes[i]]));
}
