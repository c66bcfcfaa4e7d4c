import { type Signe, type Trace } from '../flux';
import { type Instruction, type Operation, type OperationPerResume } from '../operation';
import { getPageBulletin } from '../operation/bulletin.model';
import { groupBy } from '../utils/lists';
import { getSomme } from '../utils/money';

/** A fund in an order, with the parts or the euros that the saver asked for, where the order names them. */
interface Ligne {
  idDispositif: string;
  idFonds?: string;
  montant?: number;
}

/** Of parts; euros have fewer. */
const DECIMALES = 4;

/**
 * What is new, and together makes the order that was signed: what was ordered is compared, never what the back end works
 * out. Undefined where more fits than the order makes, or only a part of it is there: nobody can tell then.
 */
export function getSiennes(nouvelles: readonly Trace[], { commande }: Signe = {}): readonly Trace[] | undefined {
  if (!commande) return nouvelles;
  // One of them does not tell what it is.
  if (nouvelles.some((trace) => !trace.commande)) return undefined;
  const siennes = nouvelles.filter((trace) => trace.commande?.every((ligne) => commande.includes(ligne)));
  const trouvees = siennes.flatMap((trace) => trace.commande);
  const isEntiere = trouvees.length === commande.length && new Set(trouvees).size === commande.length;
  return isEntiere || !siennes.length ? siennes : undefined;
}

/** What each fund gets or gives. A piloted plan shares it out by itself, and counts as one. */
export function getParFonds(lignes: readonly Ligne[], pilotes: readonly string[] = []): string[] {
  const places = lignes.map(({ idDispositif, idFonds = '', montant }) => ({
    cle: pilotes.includes(idDispositif) ? idDispositif : `${idDispositif}-${idFonds}`,
    montant,
  }));
  return Object.entries(groupBy(places, 'cle'))
    .map(
      ([cle, siennes]) =>
        `${cle}: ${getSomme(
          siennes.map(({ montant }) => montant),
          DECIMALES,
        )}`,
    )
    .sort();
}

/** What is ordered, in the same words from what is signed and from its operations. */
export const COMMANDES = {
  /** The euros that are paid, how, and into which funds. */
  versement: (montant: number, moyen: string, fonds: readonly Ligne[], pilotes?: readonly string[]) => [
    `${montant} ${moyen} ${getParFonds(fonds.map(sansMontant), pilotes).join()}`,
  ],
  /** The parts that are sold, and the funds that are bought. */
  arbitrage: (vendus: readonly Ligne[], achetes: readonly Ligne[], pilotes?: readonly string[]) => [
    `${getParFonds(vendus).join()} > ${getParFonds(achetes.map(sansMontant), pilotes).join()}`,
  ],
  /** The parts of each fund: each employer's savings make an operation of their own. */
  retrait: (avoirs: Operation['typeAvoirs'], vendus: readonly Ligne[]) =>
    getParFonds(vendus).map((ligne) => `${avoirs} ${ligne}`),
  conseil: (idDispositif = '') => [`DIVEP ${idDispositif}`],
  contrat: (idContrat: string, code: string, montant?: number) => [`${idContrat} ${code} ${montant ?? ''}`],
};

const sansMontant = ({ idDispositif, idFonds }: Ligne): Ligne => ({ idDispositif, idFonds });
const enParts = ({ nombreDeParts, ...ligne }: Instruction) => ({ ...ligne, montant: nombreDeParts });

/** What the saver ordered with an operation: undefined where its record has a hole. */
function getCommande(operation: Operation) {
  const { type, casDeGestion, typeAvoirs, montantBrut = 0, reglements = [] } = operation;
  // A letter comes without any.
  if (getPageBulletin(operation)) return [`${casDeGestion}`];
  const instructions = (operation.instructions ?? []).filter(({ origineAvoirs }) => origineAvoirs !== 'ABD');
  if (type === 'autre' || !instructions.length) return undefined;
  const pilotes = instructions.filter((i) => i.modeDeGestion === 'Piloté').map(({ idDispositif }) => idDispositif);
  if (casDeGestion === 'DIVEP') return COMMANDES.conseil(instructions.at(0)?.idDispositif);
  if (type === 'SOUS') return COMMANDES.versement(montantBrut, reglements.at(0)?.type ?? '', instructions, pilotes);
  if (type !== 'ARB') return COMMANDES.retrait(typeAvoirs, instructions.map(enParts));
  const sensOf = (sens: Instruction['indicateurArbitrage']) =>
    instructions.filter(({ indicateurArbitrage }) => indicateurArbitrage === sens).map(enParts);
  return COMMANDES.arbitrage(sensOf('Source'), sensOf('Cible'), pilotes);
}

export const toTracePer = (operation: OperationPerResume): Trace => {
  const { referenceOperation: idOpeInd, idContrat, numAffilie, typeReferenceOperation } = operation;
  const { codeRegroupementOperation: code, montantOperation: montant } = operation;
  const commande = COMMANDES.contrat(idContrat, code, montant);
  return { idOpeInd, idContrat, numAffilie, typeReferenceOperation, commande };
};

/** The references of an operation, and what it orders. */
export const toTrace = (operation: Operation): Trace => {
  const { idOpeInd, idEnt, idDS, referenceDS } = operation;
  return { idOpeInd, idEnt, idDS, referenceDS, commande: getCommande(operation) };
};
