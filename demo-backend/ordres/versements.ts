/*
 * Takes payments into savings plans, once or regularly, and records them on the saver. verser
 * checks the request, records the operation through enregistrerVersement and, when there is a
 * frequency, has programmer store the payments to come. The checks come first because what follows
 * writes to the saver: orders, top-up allowance, requests and programmes. Fees and net amounts
 * come from investir in each of these steps, so what is announced, charged and placed agrees.
 */
import { randomUUID } from 'node:crypto';
import { MOIS, type Periodicite } from '../../libs/common/periodicite.ts';
import type { Frais, Operation } from '../../src/app/core/operation/operation.model.ts';
import type {
  LigneVersement,
  Versement,
  VersementCree,
  VersementProgramme,
} from '../../src/app/core/versement/versement.service.ts';
import { abonder, consommer, estParti, prelevementsOf } from '../argent/abondement.ts';
import { prochaineVl } from '../argent/fonds.ts';
import { fraisDe } from '../argent/frais.ts';
import { ligneReguliere, partager, round, somme } from '../argent/portefeuille.ts';
import { minuit, prochaineEcheance, veille } from '../commun/jours.ts';
import { Refus } from '../commun/refus.ts';
import type { Plan, Saver } from '../commun/saver.ts';
import { BORDEREAU, demandesOf } from '../courrier/demandes.ts';
import { raconter } from '../courrier/journal.ts';
import { parametresOf } from '../reglages/parametres.ts';
import { Ordre } from './ordres.ts';
import { nommerCompte } from './rachats.ts';

const FRAIS = 'OI-VVDF-TRAITEMENT';

/** The net amount of each line once the fee of its plan is taken, and all fees. */
function investir(saver: Saver, instructions: readonly LigneVersement[]) {
  // Keyed by the line object itself, so two lines with the same plan and fund keep separate
  // amounts.
  const nets = new Map<LigneVersement, number>();
  // The Set names each plan once, so that its fee is worked out on the sum of its lines.
  const frais = [...new Set(instructions.map(({ idDispositif }) => idDispositif))].map((id) => {
    const lignes = instructions.filter(({ idDispositif }) => idDispositif === id);
    const valeurs = lignes.map(({ valeur }) => valeur);
    const cout = fraisDe(saver, id, somme(valeurs));
    // What is left is shared in proportion to the lines: 0.25 and 0.25 less a fee of 0.01 give
    // 0.49, placed as 0.25 and 0.24. Sharing the remainder, instead of rounding each line alone,
    // keeps the sum exact.
    for (const [i, part] of partager(somme([...valeurs, -cout]), valeurs).entries()) nets.set(lignes[i], part);
    return cout;
  });
  // Goes through the instructions again to give the lines back in the caller's order, not grouped
  // by plan.
  return { lignes: instructions.map((ligne) => ({ ...ligne, net: nets.get(ligne) ?? 0 })), frais: somme(frais) };
}

/**
 * One entry for the fees of all plans together, and an empty list when they come to zero, so that
 * no row of 0 is shown.
 */
export function fraisOf(saver: Saver, instructions: readonly LigneVersement[]): Frais[] {
  const montantTTC = investir(saver, instructions).frais;
  return montantTTC ? [{ nomProduit: FRAIS, type: 'FRAIS', montantTTC }] : [];
}

/**
 * The plan has to match both the identifier and the employer. Regular payments are allowed by
 * flagVVP and single ones by flagVVE; an unknown plan gets the same refusal as a closed one.
 */
function planOf({ plans }: Saver, { idDispositif }: LigneVersement, idEnt: string, programme: boolean): Plan {
  const plan = plans.find((autre) => autre.idDispositif === idDispositif && autre.idEntreprise === idEnt);
  const isOuvert = plan?.flagDispositifVVautoriseC && plan.flagDispositifActif;
  if (!plan || !isOuvert || !(programme ? plan.flagVVP : plan.flagVVE))
    throw new Refus(422, 'Ce plan est fermé.', 'This plan is closed.');
  return plan;
}

/**
 * Compares the identifier alone, not the employer, and so serves for lines, plans and programmes
 * alike.
 */
const isMemePlan =
  ({ idDispositif }: Pick<LigneVersement, 'idDispositif'>) =>
  (autre: Pick<LigneVersement, 'idDispositif'>) =>
    autre.idDispositif === idDispositif;

function verifier(saver: Saver, versement: Versement, programme: boolean) {
  const { montant, instructions, idEnt, idInd, typeReglement, codeFrequence } = versement;
  // A parameter that is missing, zero or not a number means no ceiling. An amount equal to the
  // ceiling passes.
  const plafond = Number(parametresOf(saver).PLAFOND_VVIND_WEBSAL_AUTORISE_SAISIE) || Infinity;
  if (montant > plafond) throw new Refus(412, { code: 412, message: { montant: plafond } });
  if (idInd !== saver.individu.id) throw new Refus(422, 'Ce versement est pour une autre personne.');
  // Written as !(valeur > 0) so that NaN is refused too, which valeur <= 0 would let through. An
  // amount that rounding would change is refused as well.
  if (!instructions.length || instructions.some(({ valeur }) => !(valeur > 0) || round(valeur) !== valeur)) {
    throw new Refus(422, 'Un montant manque.');
  }
  if (somme(instructions.map(({ valeur }) => valeur)) !== montant)
    throw new Refus(422, 'Les montants ne font pas le total.');
  for (const ligne of instructions) {
    const { typeGestionnaire, seuilSouscriptionParFonds = 0 } = planOf(saver, ligne, idEnt, programme);
    // An insurer shares out by itself what its plan takes.
    const siennes = typeGestionnaire === 'ASSURANCE' ? instructions.filter(isMemePlan(ligne)) : [ligne];
    if (somme(siennes.map(({ valeur }) => valeur)) < seuilSouscriptionParFonds)
      throw new Refus(
        422,
        `Au moins ${seuilSouscriptionParFonds} € par fonds.`,
        `At least ${seuilSouscriptionParFonds}\u00a0€ in each fund.`,
      );
  }
  // A frequency and a regular payment go together: either one without the other is refused, and a
  // regular payment has to be a debit.
  if (programme !== !!codeFrequence || (programme && typeReglement !== 'PRELEV')) {
    throw new Refus(422, 'Ce mode de paiement ne va pas avec ce rythme.');
  }
  const compte = saver.individu.ibanDto?.find(({ flux }) => flux === 'PREL');
  // The account needs a mandate as well. Regular payments that the employer funds are exempt,
  // since nothing is taken from the saver.
  if (typeReglement === 'PRELEV' && !(programme && isPayeurRegulier(saver, idEnt)) && !compte?.mandatDto)
    throw new Refus(422, 'Aucun compte à prélever.', 'There is no account to debit.');
}

/** The employer pays what the saver places regularly. */
export const isPayeurRegulier = ({ entreprises }: Saver, idEnt: string) =>
  entreprises?.[idEnt]?.parametrageVvp?.payeurVvp === 'Entreprise';

/** What the saver pays regularly needs an account to debit: neither that nor its mandate ends before it is stopped. */
export function refuserSiPreleve(saver: Saver, status: number) {
  const { versementsProgrammes = [], plans } = saver;
  const isPreleve = versementsProgrammes.some((programme) => {
    // The employer is looked up through the plan when the programme doesn't name it. One programme
    // paid by the saver is enough to refuse.
    const employeur = programme.idEntreprise ?? plans.find(isMemePlan(programme))?.idEntreprise;
    return !isPayeurRegulier(saver, employeur ?? '');
  });
  if (isPreleve)
    throw new Refus(
      status,
      'Des versements réguliers sont encore prélevés sur ce compte : arrêtez-les avant.',
      'Regular payments are still taken from this account: stop them first.',
    );
}

/** The request that waits for a cheque; its document is the slip that goes with it. */
function demanderCheque(saver: Saver): string {
  const id = randomUUID();
  demandesOf(saver).push({ id, statut: 'INIT', codeProduit: BORDEREAU, activites: [] });
  return id;
}

/** Pays into savings plans. */
export function verser(saver: Saver, versement: Versement, programme: boolean): VersementCree {
  verifier(saver, versement, programme);
  const operation = enregistrerVersement(saver, versement, programme);
  const { codeFrequence, idEnt } = versement;
  // Stays undefined for a single payment, and the answer then has no next date.
  const prochaine = codeFrequence && programmer(saver, operation.idOpeInd, versement, codeFrequence);
  return {
    idOpeInd: operation.idOpeInd,
    statut: operation.statut,
    idEnt,
    idDS: operation.idDS,
    dateProchainInvestissement: prochaine?.dateProchainInvestissement,
    instructions: operation.instructions?.map(({ dateVlExecution }) => ({ dateVlExecution })),
  };
}

/** Records a payment, with what the employer adds. */
export function enregistrerVersement(
  saver: Saver,
  {
    montant,
    instructions,
    idEnt,
    typeReglement,
  }: Pick<Versement, 'montant' | 'instructions' | 'idEnt' | 'typeReglement'>,
  programme: boolean,
): Operation {
  const { lignes, frais } = investir(saver, instructions);
  const ordre = new Ordre(saver);
  for (const { idDispositif, idFonds, net } of lignes) {
    // A line whose fee takes all of it has nothing to buy.
    if (net) ordre.acheter({ idDispositif, idFonds, montant: net, origineAvoirs: 'VV' });
  }
  // The employer adds to payments that are made once.
  const isAbonde = !programme && !estParti(saver, idEnt);
  // The top-up is worked out on the amounts before fees. An empty list lets the code below run
  // unchanged when none is due.
  const ajout = abonder(saver, isAbonde ? instructions : []);
  for (const { idDispositif, idFonds, mtAbondementNet: montant } of ajout.listeAbondementSimulationDetails) {
    if (montant) ordre.acheter({ idDispositif, idFonds, montant, origineAvoirs: 'ABD' });
  }
  // abonder leaves the allowance as it is; without this step the next payment could earn the same
  // amount again.
  consommer(saver, ajout);

  const idDS = typeReglement === 'CHQIN' ? demanderCheque(saver) : undefined;
  const mode = typeReglement || 'PRELEV';
  const compte = saver.individu.ibanDto?.find(({ flux }) => flux === 'PREL')?.iban;
  const debit = mode === 'PRELEV' && compte ? { particularite: 'INDIV', ...nommerCompte(compte) } : {};
  // The plan of the first line gives the employer's name. Without a name, the saver is recorded as
  // the payer.
  const payeur =
    programme && isPayeurRegulier(saver, idEnt) && saver.plans.find(isMemePlan(instructions[0]))?.nomEntreprise;
  // Levies are the top-up before less after, for example 10 - 9.03 = 0.97, and are listed with the
  // fees. montantNet deducts the fees alone, so 11 paid with 0.02 of fees gives 10.98.
  return ordre.enregistrer({
    type: 'SOUS',
    codeLibelleComm: 'VV',
    casDeGestion: 'VVIND',
    idEnt,
    idDS,
    frais: [
      ...fraisOf(saver, instructions),
      ...prelevementsOf(somme([ajout.mtAbondementBrut, -ajout.mtAbondementNet])),
    ],
    montantBrut: montant,
    montantNet: somme([montant, -frais]),
    montantBrutAbondement: isAbonde ? ajout.mtAbondementBrut : undefined,
    montantNetAbondement: ajout.mtAbondementNet,
    reglements: [
      payeur
        ? { type: mode, particularite: 'ENTREPRISE', nomBeneficiaire: payeur, montant }
        : { type: mode, ...debit, nomBeneficiaire: `${saver.individu.prenom} ${saver.individu.nom}`, montant },
    ],
  });
}

/** When the next one is placed: at the first price from its day on. A plan that takes nothing any more has no fund for it. */
export function getProchain(
  idFonds: string | undefined,
  codeFrequence: Periodicite,
  premier: string,
  apres = premier,
): string {
  // Due dates are counted from the first placement, so a late price doesn't shift the ones that
  // follow.
  const echeance = prochaineEcheance(premier, MOIS[codeFrequence], apres);
  // Searching from the day before lets a price on the due day itself count. For the fund 106 of
  // the tests, first placed on 12 March 2027, 12 April is due and the price of 16 April is used.
  return minuit(idFonds ? prochaineVl(idFonds, veille(echeance)).execution : echeance);
}

function programmer(
  saver: Saver,
  idOperation: string,
  { montant, instructions, idEnt }: Versement,
  codeFrequence: Periodicite,
) {
  // The fund of the first line sets the date for all the lines.
  const [{ idFonds }] = instructions;
  const premier = prochaineVl(idFonds).execution;
  // montantNet holds the full amount paid, before fees, while the lines of vvpInstruction carry
  // what is left after them.
  const programme: VersementProgramme = {
    idOperation,
    idDispositif: instructions[0].idDispositif,
    idEntreprise: idEnt,
    montantNet: montant,
    codeFrequence,
    dateProchainInvestissement: getProchain(idFonds, codeFrequence, premier),
    vvpInstruction: investir(saver, instructions).lignes.map(({ idDispositif, idFonds, net }) =>
      ligneReguliere(
        saver.plans.find((plan) => plan.idDispositif === idDispositif)!,
        idFonds,
        net,
      ),
    ),
  };
  // premier is stored beside the programme because later due dates count from it; the object
  // returned doesn't have it.
  saver.versementsProgrammes = [...(saver.versementsProgrammes ?? []), { ...programme, premier }];
  raconter(saver, 'EVT-IND-VVP-MISE-EN-PLACE', montant, {
    entiteRattachement: 'OPERATION_PROG',
    idEntiteRattachement: idOperation,
    natureEntite: 'VVP',
  });
  return programme;
}
