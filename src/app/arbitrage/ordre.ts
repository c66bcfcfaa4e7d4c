import { getPrecisionParts, getReste, getSomme, repartirVentes } from '@app/core/utils/money';
import { type Mouvement } from '@app/core/operation/mouvement';
import { type EcheanceArbitrable } from '@app/core/fonds/avoirs-eligibles.service';
import { type InstructionDispositif } from './arbitrage.model';

/** A fund that gives, with the due dates in play. */
export interface FondsSource {
  idFonds: string;
  precisionParts?: number;
  echeances: readonly EcheanceArbitrable[];
}

/** A fund that receives some euros. */
export interface LigneCible {
  idDispositif: string;
  idFonds: string;
  montant: number;
}

interface Options {
  /** Tells the parts of each due date. */
  avecEcheances: boolean;
  /** The source is a piloted plan as a whole. */
  pilote?: boolean;
}

/**
 * The parts to sell so that every target gets its euros. Parts are counted in their smallest unit, so that nothing is
 * lost to rounding: the due dates of a line add up to its parts, all lines of a fund to what it gives, and that is never
 * more than it holds. Who moves all moves exactly what is held, also where a holding has more decimals than its fund.
 */
export function getInstructionsArbitrage(
  idDispositifSource: string,
  sources: readonly FondsSource[],
  cibles: readonly LigneCible[],
  { avecEcheances, pilote = false }: Options,
): InstructionDispositif[] {
  const demande = cents(cibles.reduce((somme, { montant }) => somme + montant, 0));
  const disponible = sources.reduce((somme, source) => somme + montantOf(source), 0n);
  const isTotal = demande >= disponible;
  const prix = sources.map(getPrixPart);
  const plusFin = prix.indexOf(Math.min(...prix.filter(Boolean)));
  const ventes = repartirVentes(
    Number(demande) / 100,
    prix,
    sources.map((source) => Number(montantOf(source)) / 100),
  );
  const fonds = sources.flatMap((source, s) => {
    const unite = 10 ** getPrecisionParts(source);
    const tenues = source.echeances.map(({ nbPartsArbitrable }) =>
      BigInt(Math.floor(getSomme([nbPartsArbitrable * unite], 6))),
    );
    const miettes = source.echeances.map(({ nbPartsArbitrable }, e) =>
      isTotal ? getReste(nbPartsArbitrable, [Number(tenues[e]) / unite], DECIMALES) : 0,
    );
    const total = tenues.reduce((somme, parts) => somme + parts, 0n);
    const vendues = isTotal ? total : montantOf(source) && arrondi(total * cents(ventes[s]), montantOf(source));
    let restes = repartirUnites(vendues, tenues);
    const reparties = repartirUnites(
      vendues,
      cibles.map(({ montant }) => cents(montant)),
    );
    // The cheapest parts see to it that each target gets some: that changes least of what was chosen.
    return (s === plusFin ? auMoinsUne(reparties) : reparties).map((parts, i) => {
      const parEcheance = repartirUnites(parts, restes);
      restes = restes.map((reste, e) => reste - parEcheance[e]);
      const nbParts = parEcheance.map((unites, e) =>
        getSomme([Number(unites) / unite, i === cibles.length - 1 ? miettes[e] : 0], DECIMALES),
      );
      return {
        idDispositif: cibles[i].idDispositif,
        instruction: {
          idSource: source.idFonds,
          idCible: cibles[i].idFonds,
          nbParts: getSomme(nbParts, DECIMALES),
          echeances: source.echeances
            .map(({ dateEcheance }, e) => ({ dateEcheance, nbParts: nbParts[e] }))
            .filter(({ nbParts }) => avecEcheances && (nbParts || !pilote)),
        },
      };
    });
  });
  return [...new Set(cibles.map(({ idDispositif }) => idDispositif))].map((idCible) => ({
    idSource: idDispositifSource,
    idCible,
    fonds: fonds
      .filter(({ idDispositif, instruction }) => idDispositif === idCible && instruction.nbParts)
      .map(({ instruction }) => instruction),
  }));
}

/**
 * The euros that the order moves into each target, by "plan-fund": its parts at their price. The lines of a fund share
 * what it sells, so that nothing is lost to rounding.
 */
export function getMontantsVendus(
  instructions: readonly InstructionDispositif[],
  sources: readonly (FondsSource & { vl?: number })[],
): Record<string, number> {
  const vendues: Record<string, number> = {};
  const montants: Record<string, number> = {};
  for (const { idCible: plan, fonds } of instructions) {
    for (const { idSource, idCible, nbParts } of fonds) {
      const { echeances, vl } = sources.find(({ idFonds }) => idFonds === idSource)!;
      const tenues = getSomme(
        echeances.map(({ nbPartsArbitrable }) => nbPartsArbitrable),
        DECIMALES,
      );
      const prix = vl ?? getSomme(echeances.map(({ mntArbitrable }) => mntArbitrable)) / tenues;
      const avant = vendues[idSource] ?? 0;
      vendues[idSource] = getSomme([avant, nbParts], DECIMALES);
      const cle = `${plan}-${idCible}`;
      montants[cle] = getSomme([montants[cle], getSomme([vendues[idSource] * prix]), -getSomme([avant * prix])]);
    }
  }
  return montants;
}

/** What a switch sells, by due date, and buys. */
export function getMouvement(
  instructions: readonly InstructionDispositif[],
  sources: readonly FondsSource[],
): Mouvement {
  const lignes = instructions.flatMap(({ idSource: idDispositif, idCible, fonds }) =>
    fonds.map(({ idSource: idFonds, idCible: idFondsCible, nbParts, echeances }) => {
      const tenues = sources.find((source) => source.idFonds === idFonds)?.echeances ?? [];
      const parts = getSomme(
        tenues.map(({ nbPartsArbitrable }) => nbPartsArbitrable),
        DECIMALES,
      );
      const ventes = tenues.map(({ dateEcheance, nbPartsArbitrable, mntArbitrable }) => {
        // Without chosen days all of them give in proportion.
        const vendue = echeances.find((une) => une.dateEcheance === dateEcheance)?.nbParts ?? 0;
        const part = echeances.length ? vendue / nbPartsArbitrable : nbParts / parts;
        return { idDispositif, idFonds, echeance: dateEcheance, montant: mntArbitrable * part };
      });
      const montant = getSomme(ventes.map((vente) => vente.montant));
      return { ventes, achat: { idDispositif: idCible, idFonds: idFondsCible, montant } };
    }),
  );
  return { ventes: lignes.flatMap(({ ventes }) => ventes), achats: lignes.map(({ achat }) => achat) };
}

/** More than any holding has. */
const DECIMALES = 10;

const cents = (montant: number) => BigInt(Math.round(montant * 100));
/** The nearest whole number of a positive fraction. */
const arrondi = (numerateur: bigint, denominateur: bigint) => (2n * numerateur + denominateur) / (2n * denominateur);
const montantOf = ({ echeances }: FondsSource) =>
  echeances.reduce((somme, { mntArbitrable }) => somme + cents(mntArbitrable), 0n);
/** The price of its smallest part. */
const getPrixPart = (source: FondsSource) =>
  Number(montantOf(source)) /
  100 /
  source.echeances.reduce((parts, { nbPartsArbitrable }) => parts + nbPartsArbitrable, 0) /
  10 ** getPrecisionParts(source);

/** Shares whole units out by weight; what rounding leaves goes, one by one, to those who lost most by it. */
function repartirUnites(total: bigint, poids: readonly bigint[]): bigint[] {
  const somme = poids.reduce((a, b) => a + b, 0n);
  if (!somme) return poids.map(() => 0n);
  const parts = poids.map((poid) => (total * poid) / somme);
  const manque = Number(total - parts.reduce((a, b) => a + b, 0n));
  const perdants = poids
    .map((poid, i) => ({ i, perte: (total * poid) % somme }))
    .sort((a, b) => (a.perte === b.perte ? a.i - b.i : a.perte > b.perte ? -1 : 1));
  for (const { i } of perdants.slice(0, manque)) parts[i] += 1n;
  return parts;
}

/** A line that rounding left empty takes a unit from the largest. */
function auMoinsUne(parts: bigint[]): bigint[] {
  const result = [...parts];
  result.forEach((part, i) => {
    const plusGrande = result.reduce((trouvee, autre, j) => (autre > result[trouvee] ? j : trouvee), 0);
    if (part || result[plusGrande] < 2n) return;
    result[plusGrande] -= 1n;
    result[i] = 1n;
  });
  return result;
}
