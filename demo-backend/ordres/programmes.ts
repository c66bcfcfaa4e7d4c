import type { InstructionRachat, RachatProgramme } from '../../src/app/core/rachat/rachat.model.ts';
import { MOIS, type Periodicite } from '../../libs/common/periodicite.ts';
import { getRestant, retirerUneFois } from '../../libs/common/retrait-regulier.ts';
import { fondsOf, idFondsDe } from '../argent/fonds.ts';
import { fraisDe } from '../argent/frais.ts';
import { fondsOuverts, isDisponible, partager, round, somme } from '../argent/portefeuille.ts';
import { jour, joursOuvresApres, minuit, prochaineEcheance } from '../commun/jours.ts';
import { modifier } from '../commun/modifier.ts';
import type { Plan, Saver } from '../commun/saver.ts';
import { raconter } from '../courrier/journal.ts';
import { enRoute, planOf } from './ordres.ts';
import { isOppose, positionsOf, racheter } from './rachats.ts';
import { enregistrerVersementPer } from './versements-per.ts';
import { enregistrerVersement, getProchain } from './versements.ts';

/** How the savings of a plan are taxed, as a regular withdrawal names it. */
export const naturesOf = ({ typeDispositif, naturePoche = 'ES' }: Pick<Plan, 'typeDispositif' | 'naturePoche'>) =>
  ['PERCO', 'PERCOI'].includes(typeDispositif) ? ['RETRAITE', naturePoche] : ['COURT_TERME'];

/** A regular withdrawal draws on this plan: never on a retirement contract. */
export function isTire(
  natureFiscale: string,
  plan: Pick<Plan, 'typeDispositif' | 'naturePoche'> & Partial<Pick<Plan, 'codeRegroupement'>>,
): boolean {
  if (plan.codeRegroupement === 'RC') return false;
  const [nature, poche] = naturesOf(plan);
  if (natureFiscale === 'RETRAITE_VVDF') return poche === 'VVDF';
  if (natureFiscale === 'RETRAITE_HVVDF') return nature === 'RETRAITE' && poche !== 'VVDF';
  return [nature, poche].includes(natureFiscale);
}

/** Asks for the payments and withdrawals that come back regularly, each time that their day comes. */
export function lancerProgrammes(saver: Saver) {
  for (const programme of saver.versementsProgrammes ?? []) {
    // A payment is there the day before its price.
    while (programme.dateProchainInvestissement.slice(0, 10) <= joursOuvresApres(jour(), 1)) verser(saver, programme);
  }
  for (const operation of saver.operationsPer ?? []) {
    const { idDispositif, prochain } = operation;
    const plan = saver.plans.find((autre) => autre.idDispositif === idDispositif);
    if (!plan || !prochain || prochain.jour > joursOuvresApres(jour(), 1)) continue;
    operation.prochain = undefined;
    enregistrerVersementPer(saver, plan, prochain.versement, prochain.jour);
  }
  // Nothing leaves an account under opposition: its withdrawals wait.
  const finis = (isOppose(saver) ? [] : (saver.rachatsProgrammes ?? [])).filter((programme) => {
    let isFini = false;
    while (!isFini && programme.dateProchaineExecution.slice(0, 10) <= jour()) isFini = !retirer(saver, programme);
    return isFini;
  });
  for (const { montant } of finis) raconter(saver, 'EVT-IND-RACH-PROG-FIN', montant);
  saver.rachatsProgrammes = saver.rachatsProgrammes?.filter((programme) => !finis.includes(programme));
}

function verser(saver: Saver, programme: NonNullable<Saver['versementsProgrammes']>[number]) {
  const { idDispositif, montantNet: montant, vvpInstruction = [], codeFrequence } = programme;
  const lignes = vvpInstruction.length ? vvpInstruction : [{ idDispositif, nomFonds: '', montantNet: montant }];
  // The lines tell what is placed; the debit is shared out before fees.
  const montants = partager(
    montant,
    lignes.map(({ idDispositif, montantNet = 0 }) => montantNet / (1 - fraisDe(saver, idDispositif, 100) / 100)),
  );
  const instructions = lignes.map((ligne, i) => ({
    idDispositif: ligne.idDispositif,
    idFonds: idFondsDe(ligne.nomFonds) ?? fondsOuverts(planOf(saver, ligne.idDispositif))[0],
    valeur: montants[i],
  }));
  // What a plan takes no more is not debited.
  if (instructions.every(({ idDispositif, idFonds }) => fondsOuverts(planOf(saver, idDispositif)).includes(idFonds))) {
    const { idEntreprise: idEnt } = planOf(saver, idDispositif);
    const versement = { montant, instructions, idEnt, typeReglement: 'PRELEV' } as const;
    const operation = enregistrerVersement(saver, versement, true);
    // It comes by itself: nobody has sent it in.
    modifier(operation, { codeLibelleComm: 'VV_PROG', canalValidation: undefined });
  }
  const prochain = programme.dateProchainInvestissement.slice(0, 10);
  programme.premier ??= prochain;
  programme.dateProchainInvestissement = getProchain(
    instructions[0].idFonds,
    codeFrequence as Periodicite,
    programme.premier,
    prochain,
  );
}

/**
 * An ordinary withdrawal of what is available, from all funds in proportion, whatever prices have made of that. Answers whether
 * others follow.
 */
function retirer(saver: Saver, programme: RachatProgramme): boolean {
  const { idEnt, frequence, natureFiscale, dateProchaineExecution } = programme;
  const fonds = positionsOf(saver, { idEnt })
    .dispositifs.filter((plan) => isTire(natureFiscale, plan))
    .flatMap(({ idDispositif, fonds }) => fonds.map((tenu) => ({ ...tenu, idDispositif })))
    .filter(({ mtBrutDispo }) => mtBrutDispo > 0);
  const tenus = fonds.map(({ mtBrutDispo }) => mtBrutDispo);
  const plans = saver.plans.filter((plan) => plan.idEntreprise === idEnt && isTire(natureFiscale, plan));
  const attendus = plans.flatMap(({ idDispositif }) => enRoute(saver, idDispositif).filter(isDisponible));
  const isFerme = plans.some(({ avoirs, fondsSansRetrait = [] }) =>
    avoirs.some((avoir) => isDisponible(avoir) && fondsSansRetrait.includes(avoir.idFonds)),
  );
  const attendu = somme(attendus.map(({ montant }) => montant));
  const regulier = { ...programme, montantRestant: getRestant(programme) };
  const { paye, reste, isSuivi } = retirerUneFois(regulier, somme(tenus), attendu, isFerme);
  programme.montantRestant = reste;
  const montants = partager(paye, tenus, { reste: 'chacun' });
  const execution = dateProchaineExecution.slice(0, 10);
  const premiere = `${execution.slice(0, 8)}15`;
  programme.dateProchaineExecution = minuit(prochaineEcheance(premiere, MOIS[frequence], execution));
  const instructions = fonds.flatMap(({ idDispositif, idFonds, nbPartsDispo, mtBrutDispo }, i): InstructionRachat[] => {
    const { precisionParts } = fondsOf(idFonds);
    const voulues = round((nbPartsDispo * montants[i]) / mtBrutDispo, precisionParts || 4);
    const nbParts = montants[i] === mtBrutDispo ? nbPartsDispo : voulues;
    return nbParts ? [{ idDispositif, idFonds, idEnt, nbParts, montant: montants[i], avoirs: 'DISPO' }] : [];
  });
  if (!instructions.length) return isSuivi;
  racheter(saver, { type: 'PARTIEL', avoirs: 'DISPO', instructions }, 'programme');
  programme.nombreRachatsGeneres = (programme.nombreRachatsGeneres ?? 0) + 1;
  return isSuivi;
}
