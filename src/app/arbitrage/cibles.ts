import { type Plan } from '@app/core/dispositifs/dispositifs.model';
import { nommerPlan, nommerSansEmployeur } from '@app/core/dispositifs/noms';
import { getPoche } from '@app/core/dispositifs/poches';
import { type Nature } from '@app/core/dispositifs/types';
import { type FondsOffert } from '@app/core/fonds/fonds-offerts';
import { groupBy } from '@app/core/utils/lists';
import { getPrixMinimal } from '@app/core/utils/money';
import { type DispositifCible, type DispositifEligible, type Source } from './arbitrage.model';

/** Plans that share a business code, to which money can go. */
export interface Cible extends Nature {
  code: string;
  libelle: string;
  entreprise: string;
  fonds: FondsCible[];
  /** The least that one of them takes. */
  min: number;
  /** Piloted plans, which take money as a whole. */
  pilotes: Plan[];
}

/** A fund of a target plan, or the first of a piloted one, which stands for all of it. */
export type FondsCible = FondsOffert & {
  idDispositif: string;
  /** The plan that buys it, with its pocket. */
  nomPlan: string;
  /** The price of its smallest part, where it is known. */
  min: number;
  /** Its pocket, as texts' keys, where its name tells none. */
  notes?: string[];
  /** Funds whose documents the saver reads before he agrees: for a piloted plan, all that it places money in. */
  aLire: FondsOffert[];
};

/** The plan may be new to the saver: then its type tells its family. */
export const getNature = (
  { idDispositif, typeDeDispositif }: Pick<DispositifCible, 'idDispositif' | 'typeDeDispositif'>,
  plans: readonly Plan[],
): Nature => ({
  typeDispositif: typeDeDispositif,
  codeRegroupement: plans.find((plan) => plan.idDispositif === idDispositif)?.codeRegroupement,
});

/** Each pocket of a plan under the law of 2019 is taxed in its own way: one without a name of its own is told by its kind. */
export function getNotesPoche(
  cible: Pick<DispositifCible, 'idDispositif' | 'codeDispositifMetier' | 'naturePoche'>,
  plans: readonly Plan[],
): string[] | undefined {
  const plan = plans.find(({ idDispositif }) => idDispositif === cible.idDispositif);
  const hasPoches = plans.some(
    (plan) => plan.codeDispositifMetier === cible.codeDispositifMetier && plan.flagDeployePacte,
  );
  if (!hasPoches || !cible.naturePoche || plan?.nomExact !== plan?.nom) return undefined;
  return [`arbitrage#ui.page.arbitrage.recap.dispo_pacte_${getPoche(cible).toLowerCase()}`];
}

/** What the saver's plans, or the employers' offer, tell of a fund. */
type Connu = Pick<FondsCible, 'min' | 'urlFicheFonds' | 'horizonPlacement' | 'vlGarantie'>;

function getConnus(plans: readonly Plan[], offerts: readonly FondsOffert[]): ReadonlyMap<string, Connu> {
  const positions = [...plans.flatMap(({ positionsSalarieFondsDto }) => positionsSalarieFondsDto), ...offerts];
  return new Map(
    Object.entries(groupBy(positions, 'idFonds')).map(([id, memes]) => {
      const connu = memes.find(({ vl }) => vl);
      const urlFicheFonds = memes.find((fonds) => fonds.urlFicheFonds)?.urlFicheFonds;
      const horizonPlacement = memes.find((fonds) => fonds.horizonPlacement)?.horizonPlacement;
      const vlGarantie = memes.find((fonds) => fonds.vlGarantie)?.vlGarantie;
      return [id, { min: getPrixMinimal(connu?.vl, connu), urlFicheFonds, horizonPlacement, vlGarantie }];
    }),
  );
}

/**
 * Answers the plans that take so much of a fund, or of a piloted plan. `offerts`: funds that tell their prices and documents.
 * Those of a line are worked out once, whatever the amount.
 */
export function chercherCibles(
  eligibles: readonly DispositifEligible[],
  plans: readonly Plan[],
  offerts: readonly FondsOffert[] = [],
) {
  const connus = getConnus(plans, offerts);
  const toutes = new Map<string, Omit<Cible, 'min'>[]>();
  /** A plan offers the same funds whatever is sold: of a large account, hundreds of lines lead to dozens of plans. */
  const faits = new Map<string, FondsCible[]>();
  const lireFonds = (dispositif: DispositifCible, isPoche: boolean) => {
    const cle = [isPoche, dispositif.idDispositif, ...dispositif.fonds.map(({ id }) => id)].join('/');
    const fonds = faits.get(cle) ?? getFonds(dispositif, plans, connus, isPoche);
    faits.set(cle, fonds);
    return fonds;
  };
  return (source?: Pick<Source, 'idDispositif' | 'idFonds'>, montant = Infinity): Cible[] => {
    const cle = [source?.idDispositif, source?.idFonds].join('/');
    const siennes = toutes.get(cle) ?? getCibles(eligibles, plans, lireFonds, source);
    toutes.set(cle, siennes);
    return (
      siennes
        .map((cible) => {
          const fonds = cible.fonds.filter(({ min }) => min <= montant);
          return { ...cible, fonds, min: Math.min(...fonds.map(({ min }) => min)) };
        })
        // Without a fund to buy, a plan takes nothing.
        .filter(({ fonds }) => fonds.length)
    );
  };
}

function getCibles(
  eligibles: readonly DispositifEligible[],
  plans: readonly Plan[],
  lireFonds: (dispositif: DispositifCible, isPoche: boolean) => FondsCible[],
  source?: Pick<Source, 'idDispositif' | 'idFonds'>,
): Omit<Cible, 'min'>[] {
  const fonds = eligibles.find(({ idDispositif }) => idDispositif === source?.idDispositif)?.fonds ?? [];
  const offre = source?.idFonds ? fonds.find(({ id }) => id === source.idFonds) : fonds.at(0);
  const dispositifs = offre?.dispositifsCible.dispositifs ?? [];
  return [...new Set(dispositifs.map(({ codeDispositifMetier }) => codeDispositifMetier))].map((code) => {
    const siens = dispositifs.filter(({ codeDispositifMetier }) => codeDispositifMetier === code);
    const [premier] = siens;
    const nature = getNature(premier, plans);
    const seul = siens.length === 1 && plans.find(({ idDispositif }) => idDispositif === premier.idDispositif);
    return {
      code,
      libelle: seul ? nommerSansEmployeur(seul, plans) : premier.libelleDispositifMetier,
      entreprise: premier.libelleEntreprise,
      ...nature,
      fonds: siens.flatMap((dispositif) => lireFonds(dispositif, siens.length > 1)),
      pilotes: siens.flatMap((dispositif) => getPilote(dispositif, plans) ?? []),
    };
  });
}

/** A pocket that the order will open is managed as the others of its plan: until then nobody can choose its risk. */
function getPilote(
  { pilote, idDispositif, codeDispositifMetier: code }: DispositifCible,
  plans: readonly Plan[],
): Plan | undefined {
  if (!pilote) return undefined;
  const autre = plans.find((plan) => plan.codeDispositifMetier === code && plan.gestion === 'pilote');
  return (
    plans.find((plan) => plan.idDispositif === idDispositif) ??
    (autre && { ...autre, idDispositif, grillesPilotageDto: [] })
  );
}

/** A piloted plan in which the saver has nothing has no risk yet, and nobody could tell into which funds money goes. */
export const sansPilotesNouveaux = (eligibles: readonly DispositifEligible[], plans: readonly Plan[]) =>
  eligibles.map((eligible) => ({
    ...eligible,
    fonds: eligible.fonds.map((fond) => ({
      ...fond,
      dispositifsCible: {
        dispositifs: fond.dispositifsCible.dispositifs.filter((cible) => !cible.pilote || getPilote(cible, plans)),
      },
    })),
  }));

/** Pockets of one plan offer the same funds: those stand under its name. */
function getFonds(
  dispositif: DispositifCible,
  plans: readonly Plan[],
  connus: ReadonlyMap<string, Connu>,
  isPoche: boolean,
): FondsCible[] {
  const { idDispositif, pilote, fonds, libelleDispositifMetier, libelleEntreprise: nomEntreprise } = dispositif;
  const plan = plans.find((autre) => autre.idDispositif === idDispositif);
  const offerts = fonds.map(({ id, libelle, periodiciteVl, ...fond }) => ({
    ...fond,
    idDispositif,
    idFonds: id,
    libelleFonds: libelle,
    periodiciteVlFonds: periodiciteVl,
    ...(connus.get(id) ?? { min: getPrixMinimal() }),
  }));
  const nomPlan = plan?.nomExact ?? nommerPlan({ ...dispositif, nomEntreprise }, plans);
  const commun = {
    idDispositif,
    nomPlan,
    groupe: isPoche ? plan?.nomExact : undefined,
    notes: getNotesPoche(dispositif, plans),
  };
  if (!pilote) return offerts.map((fond) => ({ ...fond, ...commun, aLire: [fond] }));
  return offerts.slice(0, 1).map((premier) => ({
    ...premier,
    ...commun,
    libelleFonds: libelleDispositifMetier,
    min: Math.max(...offerts.map(({ min }) => min)),
    // What is told of a single fund says nothing of a plan that moves between several.
    SRRI: undefined,
    horizonPlacement: undefined,
    urlFicheFonds: undefined,
    vlGarantie: undefined,
    aLire: offerts,
  }));
}

/** Where all goes unless the saver asks for more: to the only plan, or it stays in the one that it comes from. */
export const getCibleProposee = (cibles: readonly Cible[], codeDepart?: string) =>
  cibles.length === 1 ? cibles[0] : cibles.find(({ code }) => code === codeDepart);
