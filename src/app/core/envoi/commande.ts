import { getGestion } from '../dispositifs/plan';
import { type Signe, type Trace } from '../flux';
import { type Instruction, type Operation, type OperationPerResume } from '../operation';
import { getGenre, getOrdrePer } from '../operation/genres';
import { getPageBulletin } from '../operation/lettres';
import { getCotes, getPartsInstruction } from '../operation/reglements';
import { groupBy } from '../utils/lists';
import { getSomme } from '../utils/money';

/** A fund in an order. `montant`: its parts or euros, where the order names them. */
interface Ligne {
  idDispositif: string;
  idFonds?: string;
  montant?: number;
}

/** Decimals of parts; euros have fewer. */
const DECIMALES = 4;

/**
 * The new operations that together make the signed order. Only the order itself is compared, no figure that the back end
 * works out. Undefined where nobody can tell: more operations fit than the order makes, or only some of them are there.
 */
export function getSiennes(nouvelles: readonly Trace[], { commande }: Signe = {}): readonly Trace[] | undefined {
  if (!commande) return nouvelles;
  // An operation that does not tell what it is may be the signed one.
  if (nouvelles.some((trace) => !trace.commande)) return undefined;
  const siennes = nouvelles.filter((trace) => trace.commande?.every((ligne) => commande.includes(ligne)));
  const trouvees = siennes.flatMap((trace) => trace.commande);
  const isEntiere = trouvees.length === commande.length && new Set(trouvees).size === commande.length;
  return isEntiere || !siennes.length ? siennes : undefined;
}

/** The parts or euros of each fund. A piloted plan shares them out by itself, and counts as one. */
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

/** The texts that name an order: the same for the signed one and for its operations. */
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
const enParts = (ligne: Instruction) => ({ ...ligne, montant: getPartsInstruction(ligne) });

/** The order that an operation carries out; undefined where its record has a hole. */
function getCommande(operation: Operation) {
  const { casDeGestion, typeAvoirs, montantBrut = 0, reglements = [] } = operation;
  // A letter of the employer is no order, and has no instructions before its answer.
  if (getPageBulletin(operation)) return [`${casDeGestion}`];
  const instructions = (operation.instructions ?? []).filter(({ origineAvoirs }) => origineAvoirs !== 'ABD');
  if (!instructions.length) return undefined;
  const pilotes = instructions
    .filter((i) => getGestion(i.modeDeGestion) === 'pilote')
    .map(({ idDispositif }) => idDispositif);
  if (casDeGestion === 'DIVEP') return COMMANDES.conseil(instructions.at(0)?.idDispositif);
  const { ordre } = getGenre(operation);
  if (ordre === 'versement')
    return COMMANDES.versement(montantBrut, reglements.at(0)?.type ?? '', instructions, pilotes);
  if (ordre === 'retrait') return COMMANDES.retrait(typeAvoirs, instructions.map(enParts));
  if (ordre !== 'arbitrage') return undefined;
  const { ventes, achats } = getCotes(instructions.map(enParts));
  return COMMANDES.arbitrage(ventes, achats, pilotes);
}

export const toTracePer = (operation: OperationPerResume): Trace => {
  const { referenceOperation: idOpeInd, idContrat, numAffilie, typeReferenceOperation } = operation;
  const { codeRegroupementOperation: code, montantOperation: montant } = operation;
  // A switch is ordered in shares, and its amount follows the prices.
  const commande = COMMANDES.contrat(idContrat, code, getOrdrePer(code) === 'versement' ? montant : undefined);
  return { idOpeInd, idContrat, numAffilie, typeReferenceOperation, commande };
};

/** An operation as `Envois` looks for it. */
export const toTrace = (operation: Operation): Trace => {
  const { idOpeInd, idEnt, idDS, referenceDS } = operation;
  return { idOpeInd, idEnt, idDS, referenceDS, commande: getCommande(operation) };
};
