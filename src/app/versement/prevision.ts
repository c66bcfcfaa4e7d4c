import { type DejaRegulier } from '@app/core/operation/deja-regulier';
import { getMoyen, isEnLigne, isLent, isPreleve } from '@app/core/operation/reglements';
import { type Plan } from '@app/core/dispositifs/dispositifs.model';
import { type DispositifMetier, grouperPlans } from '@app/core/dispositifs/dispositifs-metier';
import { COMMANDES } from '@app/core/envoi/commande';
import { type EffetOrdre, getRisque, isJuste, type Prevision } from '@app/core/flux/effet';
import { getCleFonds } from '@app/core/fonds/fonds-offerts';
import { addDaysToDate, addWorkingDaysToDate, getAVenir, getJour, getLatest } from '@app/core/utils/dates';
import { getSeul, groupBy } from '@app/core/utils/lists';
import { getReste, getSomme } from '@app/core/utils/money';
import { type Repartition, RIEN_REPARTI } from '@app/core/utils/repartition';
import { type SimulationAbondement } from '@app/core/versement/abondement.model';
import {
  getInstructionsVersement,
  getPartsVersement,
  getPartsContrat,
  type PartSupport,
} from '@app/core/versement/ordre';
import { type InitVersementPer } from '@app/core/versement/per.service';
import {
  getBlocageApproche,
  getBlocageFonds,
  getDureeBlocage,
  getPoches,
  getSupports,
  isSplitFixe,
  type Retraite,
  type Support,
} from '@app/core/versement/plans';
import { getCodeVersement, type MontantPlan, type ReponsesVersement } from '@app/core/versement/versement.model';
import { type LigneVersement, type ModeReglement } from '@app/core/versement/versement.service';

/** A plan that takes money, with what goes where. */
export interface PlanChoisi extends MontantPlan {
  plan: DispositifMetier;
  parts: PartSupport[];
}

/** Forecast of a payment, with the lines of the request that does just that. */
export interface PrevisionVersement extends Prevision {
  choisis: readonly PlanChoisi[];
  instructions: LigneVersement[];
  /** False when a plan or a fund that was chosen takes no money any more. */
  isReparti: boolean;
  /** The day on which all of it is placed, given today; of regular payments the first one. */
  placement?: string;
  /** Regular payments into the same plans, which go on beside a new one. */
  deja?: DejaRegulier;
}

/** Money that goes into a fund; a contract may not tell into which. */
export interface PlacementVersement {
  idDispositif: string;
  idFonds?: string;
  libelle?: string;
  SRRI?: number;
  montant: number;
  /** What it cost, where several places of the payment cost something. */
  frais?: number;
  /** The employer's. */
  isAjout?: boolean;
  /** The day whose price counts. */
  jour?: string;
}

/** The plan has left no choice, and its page was passed. */
export const isPasse = (repartition?: Repartition) => !!repartition && !Object.keys(repartition.lignes).length;

const getPochesChoisies = (
  { rythme }: ReponsesVersement,
  { plan, deductible }: Pick<PlanChoisi, 'plan' | 'deductible'>,
) => getPoches(plan, rythme?.frequence ?? 'unique', deductible);

export const getSupportsPlan = (reponses: ReponsesVersement, choisi: Pick<PlanChoisi, 'plan' | 'deductible'>) =>
  getSupports(getPochesChoisies(reponses, choisi), reponses.type ?? 'versement-es');

/** The plans that were given an amount, in the order in which they are shown. `getSeul`: the fund that takes all, unasked. */
export function getChoisis(
  reponses: ReponsesVersement,
  plans: readonly DispositifMetier[],
  inits: Readonly<Record<string, InitVersementPer>>,
  getSupportSeul: (choisi: Pick<PlanChoisi, 'plan' | 'deductible'>) => Support | undefined,
): PlanChoisi[] {
  const getPartsPlan = (plan: DispositifMetier, montant: MontantPlan) => {
    const init = inits[montant.code];
    if (isSplitFixe(plan)) {
      const [poche] = getPochesChoisies(reponses, { plan, ...montant });
      return init && poche ? getPartsContrat(montant, init, poche.idDispositif) : [];
    }
    const { fonds } = getSupportsPlan(reponses, { plan, ...montant });
    const reparti = reponses.supports?.[montant.code] ?? RIEN_REPARTI;
    const seul = isPasse(reparti) ? getSupportSeul({ plan, ...montant }) : undefined;
    return getPartsVersement(montant, fonds, seul ? toutDans(seul, montant.montant) : reparti);
  };
  return plans.flatMap((plan) => {
    const montant = reponses.montants?.find(({ code }) => code === plan.codeDispositifMetier);
    return montant ? [{ ...montant, plan, parts: getPartsPlan(plan, montant) }] : [];
  });
}

const toutDans = (fonds: Support, montant: number): Repartition => ({
  unite: 'euros',
  lignes: { [getCleFonds(fonds)]: montant },
});

/** All money that was shared out still goes somewhere. A contract whose money goes in its own way has no lines. */
export const isVersementReparti = ({ montants = [], supports }: ReponsesVersement, choisis: readonly PlanChoisi[]) =>
  montants.length === choisis.length &&
  choisis.every(
    ({ code, plan, montant, parts }) =>
      plan.isContrat || !supports?.[code] || getSomme(parts.map(({ brut }) => brut)) === montant,
  );

export interface Donnees {
  reponses: ReponsesVersement;
  choisis: readonly PlanChoisi[];
  dispositifs: readonly Plan[];
  individu?: Retraite;
  /** Where the money comes from: an account that is debited, a cheque, a card, or the employer. */
  source: string;
  isParEntreprise?: boolean;
  /** The employer's top-up; absent where there is none. */
  abondement?: SimulationAbondement;
  isAjoutInconnu?: boolean;
  /** The day of the next price, by fund. */
  jours?: ReadonlyMap<string, string | undefined>;
  isJourInconnu?: boolean;
}

/** From what is open now, and what it costs now. */
export function getPrevisionVersement(donnees: Donnees): PrevisionVersement {
  const { reponses, choisis, dispositifs, source, abondement, jours } = donnees;
  const { reglement, rythme } = reponses;
  const isRegulier = rythme?.frequence === 'programme';
  const montant = getSomme(choisis.map((choisi) => choisi.montant));
  const verses = choisis.flatMap(getPlacements);
  const isFraisPartage = verses.filter(({ frais }) => frais).length > 1;
  const placements: PlacementVersement[] = [
    ...verses.map((place) => ({ ...place, frais: isFraisPartage ? place.frais : undefined })),
    ...(abondement?.listeAbondementSimulationDetails ?? []).map(({ idDispositif, idFonds, mtAbondementNet }) => ({
      idDispositif,
      idFonds,
      montant: mtAbondementNet,
      isAjout: true,
    })),
  ].map((placement) => ({ ...placement, jour: getDernierPrix(placement, { choisis, dispositifs, jours }) }));
  const placement = getPlacement(placements);
  // Each regular payment has its own year, and nobody knows in which one a cheque comes.
  const annee = isRegulier || isLent(reglement?.mode) ? undefined : placement?.slice(0, 4);
  const deduits = choisis.filter(({ deductible }) => deductible).length;
  const part = deduits === choisis.length ? 'deduit' : 'en_partie';
  const impots = deduits ? (annee ? part : (`${part}_inconnu` as const)) : 'non';
  const isDebit = isPreleve(reglement?.mode);
  const contrat = choisis.find(({ plan }) => plan.isContrat)?.plan;
  const effet: EffetOrdre = {
    depart: {
      type: donnees.isParEntreprise ? 'entreprise' : isDebit ? 'prelevement' : 'versement',
      montant,
      libelle: source,
    },
    ajout: abondement?.mtAbondementBrut
      ? { montant: abondement.mtAbondementBrut, net: abondement.mtAbondementNet }
      : undefined,
    frais: getSomme(choisis.map(({ frais }) => frais)),
    impots: `versement#ui.page.versement.recap.impots.${impots}`,
    impotsValeurs: { annee },
    // Regular payments into a contract are stopped by phone: their pages say so.
    annulable: contrat ? (isRegulier ? undefined : 'non') : getAnnulable(placements, jours, reglement?.mode),
    // What a card pays has no day before the bank has confirmed it.
    ...(isDebit
      ? placer(placements, donnees)
      : placer(
          placements.map(({ jour: _, ...place }) => place),
          { ...donnees, jours: undefined },
        )),
  };
  // A top-up of a plan that nobody knows can't be shown.
  if (abondement && isVersementReparti(reponses, choisis) && !isJuste(effet)) {
    return getPrevisionVersement({ ...donnees, abondement: undefined, isAjoutInconnu: true });
  }
  const instructions = getInstructionsVersement(choisis.flatMap(({ parts }) => parts));
  const pilotes = dispositifs.filter(({ gestion }) => gestion === 'pilote');
  return {
    montant,
    effet,
    commande: contrat
      ? COMMANDES.contrat(contrat.idContratPER ?? '', getCodeVersement(reponses.rythme?.frequence), montant)
      : COMMANDES.versement(
          montant,
          reglement?.mode ?? '',
          instructions,
          pilotes.map(({ idDispositif }) => idDispositif),
        ),
    choisis,
    instructions,
    isReparti: isVersementReparti(reponses, choisis),
    inconnus: { ajout: donnees.isAjoutInconnu, jours: donnees.isJourInconnu },
    placement,
  };
}

/** The funds that are bought with what goes into one: a piloted plan, for which it stands, buys all of its own. */
export function getFondsAchetes(
  { idDispositif, idFonds }: Pick<PlacementVersement, 'idDispositif' | 'idFonds'>,
  { choisis, dispositifs }: Pick<Donnees, 'choisis' | 'dispositifs'>,
): string[] {
  const plans = [...choisis.flatMap(({ plan }) => plan.listDispos), ...dispositifs];
  const plan = plans.find((autre) => autre.idDispositif === idDispositif);
  const tous = plan?.gestion === 'pilote' && !plan.isContrat ? plan.positionsSalarieFondsDto : [];
  return [...new Set([...(idFonds ? [idFonds] : []), ...tous.map((fonds) => fonds.idFonds)])];
}

/** The days of the prices at which they are bought. */
const getPrix = (
  place: Pick<PlacementVersement, 'idDispositif' | 'idFonds'>,
  { jours, ...donnees }: Pick<Donnees, 'choisis' | 'dispositifs' | 'jours'>,
) => getFondsAchetes(place, donnees).map((id) => jours?.get(id));

/** The last day whose price counts, where all are known. */
function getDernierPrix(...demande: Parameters<typeof getPrix>): string | undefined {
  const siens = getPrix(...demande);
  return siens.every(Boolean) ? getLatest(siens) : undefined;
}

/**
 * The first of all prices ends it: for a piloted plan, whose last one is told, that may be an earlier day. What a card pays at
 * once tells no price, and nobody knows when a cheque comes.
 */
function getAnnulable(
  placements: readonly PlacementVersement[],
  jours: Donnees['jours'],
  mode?: ModeReglement,
): EffetOrdre['annulable'] {
  const [premier] = [...(jours?.values() ?? [])].map((jour = '') => jour).sort();
  const isPlusTard = placements.length && placements.every(({ jour }) => jour && jour > premier);
  const isAvant = premier && (isEnLigne(mode) || (isPreleve(mode) && isPlusTard));
  return isAvant ? getAVenir(getJour(addDaysToDate(premier, -1))) : 'avant_achat';
}

/** A payment is placed once its last price is known: the year of that day counts for taxes and for the top-up. */
function getPlacement(placements: readonly PlacementVersement[]): string | undefined {
  const prix = placements.filter(({ montant }) => montant).map(({ jour }) => jour);
  return prix.length && prix.every(Boolean) ? getJour(addWorkingDaysToDate(getLatest(prix)!, 1)) : undefined;
}

function getPlacements({ plan, parts, montant, frais }: PlanChoisi): PlacementVersement[] {
  // An insurer's fee is that of the whole.
  const getCout = (brut: number, net: number) => (isSplitFixe(plan) ? 0 : getReste(brut, [net]));
  if (parts.length) {
    return parts.map(({ net, brut, ...part }) => ({ ...part, montant: net, frais: getCout(brut, net) }));
  }
  // A contract may not say how it shares a payment out.
  return plan.isContrat
    ? [{ idDispositif: plan.listDispos[0].idDispositif, montant: getSomme([montant, -frais]) }]
    : [];
}

/** Where the money arrives, until when it is locked there, and how risky it is. */
function placer(
  placements: readonly PlacementVersement[],
  donnees: Donnees,
): Pick<EffetOrdre, 'arrivees' | 'risque' | 'dates'> {
  const { choisis, dispositifs, individu, reponses } = donnees;
  const places = placements.filter(({ montant }) => montant);
  const achat = getSeul(places.map(({ jour }) => jour));
  // As it is held: what takes no payment tells its days too.
  const getBlocage = (poche: Plan, siens: readonly PlacementVersement[]) => {
    const plan = dispositifs.find(({ idDispositif }) => idDispositif === poche.idDispositif) ?? poche;
    // Each regular payment is locked for as long, until a day of its own.
    if (reponses.rythme?.frequence === 'programme') return getDureeBlocage(plan, individu);
    return getMoyen(reponses.reglement?.mode)?.argent === 'attendu'
      ? getBlocageApproche(plan, dispositifs, individu)
      : getBlocageFonds(
          plan,
          dispositifs,
          individu,
          siens.flatMap((place) => getPrix(place, donnees)),
        );
  };
  const plans = choisis.map(({ plan }) => plan);
  const connus = new Set(plans.flatMap(({ listDispos }) => listDispos).map(({ idDispositif }) => idDispositif));
  // A payment can earn its top-up in a plan that the saver did not choose.
  const autres = dispositifs.filter(
    ({ idDispositif }) => !connus.has(idDispositif) && places.some((place) => place.idDispositif === idDispositif),
  );
  const arrivees = [...plans, ...grouperPlans(autres)].flatMap((plan) => {
    return plan.listDispos.flatMap((poche) => {
      const { idDispositif, gestion } = poche;
      const siens = places.filter((place) => place.idDispositif === idDispositif);
      if (!siens.length) return [];
      // A piloted plan stands for its funds, which change by themselves.
      const pilote = gestion === 'pilote' && !plan.isContrat ? poche : undefined;
      const prix = siens.every(({ jour }) => jour) ? getLatest(siens.map(({ jour }) => jour)) : undefined;
      return {
        type: 'place' as const,
        idDispositif,
        // It decides which of its parts gets the money, and may open that first.
        libelle: plan.isContrat ? plan.nom : poche.nomExact,
        profil: pilote?.profilePilotageDto?.profilDeRisque,
        ajout: pilote && getAjout(siens),
        frais: pilote && getFrais(siens),
        montant: getSomme(siens.map(({ montant }) => montant)),
        jour: pilote && prix,
        fonds: pilote
          ? undefined
          : getFonds(siens, plan).map((fonds) => ({ ...fonds, jour: achat ? undefined : fonds.jour })),
        blocage: getBlocage(poche, siens) ?? 'regles',
        isAssure: plan.isAssurantiel,
      };
    });
  });
  const fonds = arrivees.map((arrivee) => arrivee.fonds);
  const risque = fonds.every(Boolean) ? getRisque(fonds.flatMap((f) => f ?? [])) : undefined;
  return { arrivees, risque: risque ? { avant: risque, apres: risque } : undefined, dates: { achat } };
}

const getAjout = (placements: readonly PlacementVersement[]) =>
  getSomme(placements.map(({ montant, isAjout }) => (isAjout ? montant : 0)));

const getFrais = (placements: readonly PlacementVersement[]) =>
  getSomme(placements.map(({ frais }) => frais)) || undefined;

/** Each fund that the saver, the employer or both pay into is one line. */
function getFonds(placements: readonly PlacementVersement[], { listDispos }: DispositifMetier) {
  const lignes = placements.flatMap((place) =>
    place.idFonds ? [{ ...place, cle: `${place.idDispositif}-${place.idFonds}` }] : [],
  );
  return Object.values(groupBy(lignes, 'cle')).map((siens) => {
    const [{ idDispositif, idFonds = '', libelle, SRRI, jour }] = siens;
    const tenu = listDispos
      .find((dispositif) => dispositif.idDispositif === idDispositif)
      ?.positionsSalarieFondsDto.find((fonds) => fonds.idFonds === idFonds);
    return {
      idFonds,
      libelleFonds: libelle ?? tenu?.libelleFonds ?? '',
      SRRI: SRRI ?? tenu?.SRRI,
      montant: getSomme(siens.map(({ montant }) => montant)),
      ajout: getAjout(siens),
      frais: getFrais(siens),
      jour,
    };
  });
}
