import { isEpargneSalariale } from '../dispositifs/familles';
import { groupBy } from '../utils/lists';
import { getArrondis, getSomme } from '../utils/money';
import { type Instruction, type Operation } from './operation.model';

/** A figure of a line; the employer's share stands apart from the saver's. */
export interface Chiffre {
  valeur: number;
  type: 'amount' | 'nb_parts' | 'percent';
  isAbondement?: boolean;
}

/** The price that was applied on a day, and the parts that it gave. */
export interface PrixApplique {
  date: string;
  vl: number;
  parts?: number;
  partsAbondement?: number;
}

/** What a fund gives or receives. */
export interface LigneMouvement {
  nomFonds: string;
  /** The employer's top-up is in it. */
  isAbonde: boolean;
  chiffres: Chiffre[];
  prix: PrixApplique[];
}

/** What leaves or enters one pocket of a plan. */
export interface GroupeMouvement {
  sens: 'source' | 'cible';
  nomDispositif: string;
  typeDispositif: string;
  modeDeGestion?: string;
  naturePoche?: string;
  /** Relocked savings stay for five years. */
  blocageCinqAns?: boolean;
  lignes: LigneMouvement[];
  total: number;
}

export type Affichage = 'montant' | 'parts';

/** The instructions of one fund, summed. Figures may come as text. */
interface Cumul {
  premiere: Instruction;
  montant: number;
  abondement: number;
  parts: number;
  partsAbondement: number;
  pourcentage: number;
  instructions: Instruction[];
}

const PARTS = 6;
const COMPTES_SORTANTS = ['CHQOUT', 'VIROUT'];
/** What is paid out of a bonus was in no plan. */
const PRIMES = ['INT', 'RSP'];
const sum = (instructions: Instruction[], field: keyof Instruction, decimals = 2) =>
  getSomme(
    instructions.map((instruction) => Number(instruction[field] ?? 0)),
    decimals,
  );
const totalOf = (cumuls: Cumul[]) => getSomme(cumuls.flatMap(({ montant, abondement }) => [montant, abondement]));

/** Money moves between funds; otherwise it comes in, or is paid out. */
export const isEntreFonds = ({ instructions = [], casDeGestion }: Operation) =>
  casDeGestion !== 'SECURIS' && instructions.some(({ indicateurArbitrage }) => !!indicateurArbitrage);

/** What an operation does, plan by plan and fund by fund. */
export function getMouvements(operation: Operation, affichage: Affichage = 'parts'): GroupeMouvement[] {
  const { instructions = [], casDeGestion } = operation;
  if (!isEntreFonds(operation)) return getPlacements(operation, affichage);
  const sources = instructions.filter(({ indicateurArbitrage }) => indicateurArbitrage === 'Source');
  const cibles = instructions.filter(({ indicateurArbitrage }) => indicateurArbitrage === 'Cible');
  return [
    ...(casDeGestion === 'GAG_CASH'
      ? []
      : getPoches(sources).map((poche) => toGroupe(poche, 'source', operation, affichage))),
    ...(casDeGestion === 'PER_CASH'
      ? []
      : getPoches(cibles)
          .flatMap((poche) => Object.values(groupBy(poche, 'type')))
          .map((poche) => toGroupe(poche, 'cible', operation, affichage))),
  ];
}

/** A plan has pockets, and each its own management: none stands under the heading of another. */
function getPoches(instructions: Instruction[]): Instruction[][] {
  return Object.values(groupBy(instructions, 'idDispositif')).flatMap((plan) =>
    Object.values(groupBy(plan, 'naturePoche')).flatMap((poche) => Object.values(groupBy(poche, 'modeDeGestion'))),
  );
}

/** One line for each fund. Those without an id are not known to be the same. */
function getCumuls(instructions: Instruction[], isPropre = (_: Instruction) => true): Cumul[] {
  const idOf = ({ idFonds, codeFonds, idInstruction }: Instruction) => idFonds ?? codeFonds ?? `/${idInstruction}`;
  const fonds = groupBy(
    instructions.map((instruction) => ({ id: idOf(instruction), instruction })),
    'id',
  );
  return Object.values(fonds).map((lignes) => {
    const toutes = lignes.map(({ instruction }) => instruction);
    const propres = toutes.filter(isPropre);
    const abondements = toutes.filter((instruction) => !isPropre(instruction));
    return {
      premiere: toutes[0],
      montant: sum(propres, 'montantNet'),
      abondement: getSomme([sum(propres, 'montantAbondementNet'), sum(abondements, 'montantNet')]),
      parts: sum(propres, 'nombreDeParts', PARTS),
      partsAbondement: getSomme(
        [sum(propres, 'nombreDePartsAbdt', PARTS), sum(abondements, 'nombreDeParts', PARTS)],
        PARTS,
      ),
      pourcentage: sum(toutes, 'pourcentage'),
      instructions: toutes,
    };
  });
}

const enTete = ([premiere]: Instruction[]) => ({
  nomDispositif: premiere.nomDispositif || premiere.libelleDispositifMetier || '',
  typeDispositif: premiere.typeDispositif,
  modeDeGestion: premiere.modeDeGestion,
  naturePoche: premiere.naturePoche,
});

function toGroupe(
  instructions: Instruction[],
  sens: GroupeMouvement['sens'],
  operation: Operation,
  affichage: Affichage,
): GroupeMouvement {
  const [{ type, typeDispositif }] = instructions;
  const nbPartsSource = Number(operation.specifiqueEcheanceLegale?.nbPartsSource ?? 0);
  // A legal maturity says which share of its parts goes where.
  const cumuls = getCumuls(instructions).map((cumul) =>
    operation.type === 'ECHLEG' && sens === 'cible'
      ? { ...cumul, parts: getArrondis((cumul.pourcentage * nbPartsSource) / 100, 4) }
      : cumul,
  );
  return {
    sens,
    ...enTete(instructions),
    blocageCinqAns: sens === 'cible' && type === 'REINV' && isEpargneSalariale(typeDispositif),
    lignes: cumuls.map((cumul) => toLigne(cumul, getChiffres(cumul, affichage))),
    total: totalOf(cumuls),
  };
}

const toLigne = (cumul: Cumul, chiffres: Chiffre[]): LigneMouvement => ({
  nomFonds: cumul.premiere.nomFonds ?? '',
  isAbonde: cumul.abondement > 0,
  chiffres,
  prix: getPrix(cumul),
});

/** Money that comes in, or is paid out. */
function getPlacements(operation: Operation, affichage: Affichage): GroupeMouvement[] {
  const { casDeGestion = '', type, instructions = [], reglements = [] } = operation;
  const sort = COMPTES_SORTANTS.includes(reglements[0]?.type) || (type === 'TRSF' && casDeGestion === 'PER_CASH');
  const sens = PRIMES.includes(casDeGestion) || !(sort || type.startsWith('RACH')) ? 'cible' : 'source';
  return getPoches(instructions).map((poche) => {
    const cumuls = getCumuls(poche, ({ origineAvoirs }) => origineAvoirs !== 'ABD');
    const lignes = cumuls.map((cumul) => {
      const ligne = toLigne(cumul, getChiffres(cumul, affichage, casDeGestion));
      return { ...ligne, isAbonde: ligne.isAbonde && casDeGestion !== 'GAG_TITR' };
    });
    const nomDispositif = poche[0].libelleDispositifMetier || poche[0].nomDispositif || '';
    return { sens, ...enTete(poche), nomDispositif, lignes, total: totalOf(cumuls) };
  });
}

function getChiffres(cumul: Cumul, affichage: Affichage, casDeGestion?: string): Chiffre[] {
  const { montant, abondement, parts, partsAbondement, pourcentage } = cumul;
  if (casDeGestion === 'GAG_TITR' && affichage === 'parts') {
    const total = getSomme([montant, abondement]);
    return total
      ? [{ valeur: total, type: 'amount' }]
      : present([{ valeur: getSomme([parts, partsAbondement], PARTS), type: 'nb_parts' }]);
  }
  if (affichage === 'parts') {
    return present([
      { valeur: montant, type: 'amount' },
      { valeur: parts, type: 'nb_parts' },
      { valeur: partsAbondement, type: 'nb_parts', isAbondement: true },
    ]);
  }
  // Where the saver paid nothing, 0 says so beside what the employer added.
  if (montant || abondement) {
    const ajout = present([{ valeur: abondement, type: 'amount', isAbondement: true }]);
    return [{ valeur: montant, type: 'amount' }, ...ajout];
  }
  return present([{ valeur: pourcentage, type: 'percent' }]);
}

const present = (chiffres: Chiffre[]) => chiffres.filter(({ valeur }) => !!valeur);

/** The prices that were applied, by day. */
function getPrix({ instructions }: Cumul): PrixApplique[] {
  const appliques = instructions
    .map((instruction) => ({ jour: instruction.dateVlReel || instruction.dateVlExecution || '', instruction }))
    .filter(({ jour, instruction }) => jour && Number(instruction.vlReel) && Number(instruction.nombreDeParts));
  return Object.entries(groupBy(appliques, 'jour'))
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([date, lignes]) => {
      const duJour = lignes.map(({ instruction }) => instruction);
      const abondements = duJour.filter(({ origineAvoirs }) => origineAvoirs === 'ABD');
      const propres = duJour.filter(({ origineAvoirs }) => origineAvoirs !== 'ABD');
      return {
        date,
        vl: Number(duJour[0].vlReel),
        parts: sum(propres, 'nombreDeParts', PARTS),
        partsAbondement: getSomme(
          [sum(abondements, 'nombreDeParts', PARTS), sum(propres, 'nombreDePartsAbdt', PARTS)],
          PARTS,
        ),
      };
    });
}
