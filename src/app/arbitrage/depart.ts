import { getCartes } from '@app/core/dispositifs/cartes';
import { nommerSansEmployeur } from '@app/core/dispositifs/noms';
import { getFamille } from '@app/core/dispositifs/types';
import { isArbitrageAutorise } from '@app/core/operation/ordres-ouverts';
import { type Plan, type PositionFonds } from '@app/core/dispositifs/dispositifs.model';
import { type Entreprise } from '@app/core/entreprise/entreprise.model';
import { type AvoirsEligibles, type FondsArbitrable } from '@app/core/fonds/avoirs-eligibles.service';
import { getJour, getLatest } from '@app/core/utils/dates';
import { calculPartsWithPrecision, getArrondisInf, getPrixMinimal, getReste, getSomme } from '@app/core/utils/money';
import { type DispositifEligible, type Source } from './arbitrage.model';
import { getNature, getNotesPoche } from './cibles';

/** A plan to move from, with all that belongs to it. */
export interface Depart {
  /** The business code and the pocket of the plan. */
  cle: string;
  libelle: string;
  /** Its name, where its employer does not stand beside it. */
  nom: string;
  entreprise: string;
  /** Its pocket, as texts' keys, where its name tells none. */
  notes?: string[];
  isRetraite: boolean;
  /** All that it holds, in euros. */
  montant: number;
  dispositifs: DispositifEligible[];
}

/** A line that can be moved: a fund, or a piloted plan as a whole. */
export interface LigneSource {
  cle: string;
  idDispositif: string;
  /** Absent for a piloted plan. */
  idFonds?: string;
  libelle: string;
  fonds: (FondsArbitrable & Pick<Partial<PositionFonds>, 'SRRI' | 'vl' | 'vlGarantie' | 'periodiciteVlFonds'>)[];
  /** All that is held of it, in euros. */
  montant: number;
}

const hasCible = ({ fonds }: DispositifEligible) =>
  fonds.some(({ dispositifsCible }) => dispositifsCible.dispositifs.some((cible) => cible.fonds.length));

/** The plans from which money can go to some fund, where the employer lets it, in the order of the home. */
export function getDeparts(
  eligibles: readonly DispositifEligible[],
  plans: readonly Plan[],
  entreprises: readonly Pick<Entreprise, 'idEntreprise' | 'habilitationEntreprise'>[],
): Depart[] {
  const offerts = eligibles.filter(
    (eligible) =>
      isArbitrageAutorise(entreprises, eligible.idEntreprise) &&
      (eligible.flagArbitrage || eligible.flagTransfert) &&
      hasCible(eligible),
  );
  const departs = new Map<string, Depart>();
  for (const dispositif of offerts) {
    const { codeDispositifMetier: code, naturePoche = '', libelleNaturePoche: poche } = dispositif;
    const plan = plans.find(({ idDispositif }) => idDispositif === dispositif.idDispositif);
    const cle = `${code}/${naturePoche}`;
    const nommer = (nom = '', exact = nom) => (poche && exact === nom ? `${nom} - ${poche}` : exact);
    const depart = departs.get(cle) ?? {
      cle,
      libelle: nommer(plan?.libelleDispositifMetier, plan && nommerSansEmployeur(plan, plans)),
      nom: nommer(plan?.nom, plan?.nomExact),
      entreprise: dispositif.libelleEntreprise,
      notes: getNotesPoche(dispositif, plans),
      isRetraite: getFamille(getNature(dispositif, plans)) === 'er',
      montant: 0,
      dispositifs: [],
    };
    departs.set(cle, {
      ...depart,
      montant: getSomme([depart.montant, plan?.mtBrut]),
      dispositifs: [...depart.dispositifs, dispositif],
    });
  }
  const codes = getCartes([...plans]).map(({ codeDispositifMetier }) => codeDispositifMetier);
  const rangOf = ({ dispositifs: [{ codeDispositifMetier }] }: Depart) => codes.indexOf(codeDispositifMetier);
  return [...departs.values()].sort((a, b) => rangOf(a) - rangOf(b));
}

/** The lines of a plan: each of its funds, or all of a piloted one. */
export function getLignesSource(
  depart: Depart | undefined,
  avoirs: readonly AvoirsEligibles[],
  plans: readonly Plan[],
  nommerPilote: (profil?: string) => string,
): LigneSource[] {
  return (depart?.dispositifs ?? []).flatMap(({ idDispositif, pilote }): LigneSource[] => {
    const plan = plans.find((autre) => autre.idDispositif === idDispositif);
    const positions = plan?.positionsSalarieFondsDto ?? [];
    const fonds = (avoirs.find((tenus) => tenus.idDispositif === idDispositif)?.fonds ?? []).map((fond) => {
      const position = positions.find(({ idFonds }) => idFonds === fond.idFonds);
      const { SRRI, vl, vlGarantie, periodiciteVlFonds, mtBrut: montant = fond.mntArbitrable } = position ?? {};
      return { ...fond, SRRI, vl, vlGarantie, periodiciteVlFonds, montant };
    });
    if (!pilote) {
      return fonds.map(({ montant, ...fond }) => ({
        cle: `${idDispositif}-${fond.idFonds}`,
        idDispositif,
        idFonds: fond.idFonds,
        libelle: fond.libelleFonds,
        fonds: [fond],
        montant,
      }));
    }
    const montant = getSomme(positions.map(({ mtBrut }) => mtBrut));
    const libelle = nommerPilote(plan?.profilePilotageDto?.profilDeRisque);
    return fonds.length ? [{ cle: `${idDispositif}-pilote`, idDispositif, libelle, fonds, montant }] : [];
  });
}

export const getLigne = (lignes: readonly LigneSource[], source?: Source) =>
  lignes.find(({ idDispositif, idFonds }) => idDispositif === source?.idDispositif && idFonds === source.idFonds);

/** The due dates of a fund that may give: all, unless some days were chosen. */
export const enJeu = ({ echeances }: FondsArbitrable, jours: readonly string[]) =>
  jours.length ? echeances.filter(({ dateEcheance }) => jours.includes(getJour(dateEcheance))) : echeances;

export function getMontantArbitrable({ fonds }: Pick<LigneSource, 'fonds'>, jours: readonly string[]): number {
  const enVente = fonds.map(({ vl, ...fond }) => ({ vl, echeances: enJeu(fond, jours) }));
  // Some due dates got their cent by rounding: parts that are worth less bring nothing when they are sold alone.
  const isSansValeur = enVente.every(
    ({ vl, echeances }) =>
      vl !== undefined && !getSomme(echeances.map(({ nbPartsArbitrable }) => nbPartsArbitrable * vl)),
  );
  return isSansValeur
    ? 0
    : getSomme(enVente.flatMap(({ echeances }) => echeances.map(({ mntArbitrable }) => mntArbitrable)));
}

/** The parts that an amount of one fund stands for, cut as a hint is; a piloted plan has several prices. */
export function getPartsSource(ligne: LigneSource, jours: readonly string[], montant = 0) {
  if (!ligne.idFonds) return undefined;
  const parts = getSomme(
    enJeu(ligne.fonds[0], jours).map(({ nbPartsArbitrable }) => nbPartsArbitrable),
    6,
  );
  return calculPartsWithPrecision(montant, parts, getMontantArbitrable(ligne, jours), ligne.fonds[0], getArrondisInf);
}

/** What the parts are worth that can't be moved, and until when at the latest, where each of them has a day. */
export function getRetenu({ fonds }: Pick<LigneSource, 'fonds'>) {
  const retenus = fonds.map((fond) => ({ ...fond, parts: getReste(fond.nbPartsTotal, [fond.nbPartsArbitrable], 6) }));
  const montant = getSomme(retenus.map(({ parts, vl = 0 }) => Math.max(0, parts) * vl));
  const fins = retenus
    .filter(({ parts }) => parts > 0)
    .flatMap(({ blocages, operationsEnCours }) => [
      ...blocages.map(({ dtFinContrainte }) => dtFinContrainte),
      ...operationsEnCours.map(() => undefined),
    ]);
  return montant > 0 ? { montant, jusque: fins.every(Boolean) ? getLatest(fins) : undefined } : undefined;
}

/** The smallest part of the dearest fund, or all where that is less: less can't be moved. */
export const getMinimumSource = ({ fonds }: Pick<LigneSource, 'fonds'>, montant: number) =>
  Math.min(
    montant,
    Math.max(
      0.01,
      ...fonds.map((fond) => getPrixMinimal(fond.mntArbitrable / (fond.nbPartsArbitrable || Infinity), fond)),
    ),
  );
