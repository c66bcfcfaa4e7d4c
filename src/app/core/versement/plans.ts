import { getFinBlocage } from '@vek/common';
import {
  checkVV,
  type Plan,
  type DispositifMetier,
  filtreDispositifVVAutorise,
  grouperPlans,
  isDeduite,
  isVolontaire,
  ordreDispositifs,
  ordreSupports,
  type PositionFonds,
} from '../dispositifs';
import { type Entreprise } from '../entreprise/entreprise.model';
import { type SalarieDto } from '../entreprise/salaries.state';
import { type Individu } from '../individu/individu.model';
import { type Blocage } from '../flux/effet';
import { addDaysToDate, getAujourdhui, getJour } from '../utils/dates';
import { getPrixMinimal } from '../utils/money';
import { isRetraite } from '../dispositifs/echeances';
import { getFamille, getTypePlan, type Nature } from '../dispositifs/types';
import { type FondsOffert, prendArgent } from '../fonds/fonds-offerts';
import { type Frequence, type TypeVersement } from './versement.model';

/** The funds that the employer opens to payments, by plan: also those that the saver does not hold. */
export type Offre = Record<string, PositionFonds[]>;

/** Contributions are the company's, and where a plan has pockets for what savers pay in, so are its others. */
const isPocheEntreprise = (plan: Plan, plans: readonly Plan[]) =>
  !plan.isContrat &&
  !isVolontaire(plan) &&
  (plan.naturePoche === 'CO' ||
    plans.some((autre) => autre.codeDispositifMetier === plan.codeDispositifMetier && isVolontaire(autre)));

/** The plans, or their pockets, that take payments, of one frequency at least. */
export const getVersables = (plans: readonly Plan[]) =>
  plans.filter(
    (plan) => filtreDispositifVVAutorise(plan) && !!(plan.flagVVE || plan.flagVVP) && !isPocheEntreprise(plan, plans),
  );

/** Each with the funds that take payments. */
export function getPlansOuverts(plans: readonly Plan[], offre: Offre): Plan[] {
  const ouverts = getVersables(plans).map((plan) => {
    const tenus = plan.positionsSalarieFondsDto;
    const autres = (offre[plan.idDispositif] ?? []).filter((f) => !tenus.some(({ idFonds }) => idFonds === f.idFonds));
    return { ...plan, positionsSalarieFondsDto: [...tenus, ...autres].filter((fonds) => prendArgent(fonds, 'VV')) };
  });
  return ordreSupports(ouverts);
}

/** An employer opens each frequency online by itself. */
export const isFrequenceOuverte = (
  { flagVVEInternet, flagVVPInternet }: Pick<Entreprise, 'flagVVEInternet' | 'flagVVPInternet'>,
  frequence: Frequence,
) => (frequence === 'unique' ? flagVVEInternet : flagVVPInternet) === 'Y';

/** The saver's retirement contracts: those without a number here take no payment. */
export interface Contrats {
  isAutorise: boolean;
  numeros: readonly string[];
}

export const isContratOuvert = (plan: Plan, { isAutorise, numeros }: Contrats) =>
  plan.sousTypeLegal !== 'PERCOL' &&
  isAutorise &&
  [plan.codeDispositifMetier, plan.numeroContratPER].some((numero) => !!numero && numeros.includes(numero));

/**
 * A pocket that is partly piloted is two choices: money goes into one part or the other. A contract decides for itself,
 * and between the pockets of a plan the saver chooses by what is deducted.
 */
const separerPilotes = (ouverts: readonly Plan[]): Plan[] =>
  ouverts.map((plan) => {
    const { codeDispositifMetier: code, naturePoche } = plan;
    const isPartage =
      plan.gestion === 'pilote' &&
      !plan.isContrat &&
      ouverts.some(
        (autre) =>
          autre.codeDispositifMetier === code && autre.naturePoche === naturePoche && autre.gestion !== 'pilote',
      );
    return isPartage ? { ...plan, codeDispositifMetier: `${code}-pilote` } : plan;
  });

/** What can't be read closes nothing. */
export const isPourPlusTard = (jour = '') => !isNaN(Date.parse(jour)) && getJour(jour) > getJour(getAujourdhui());

/** The saver can pay nothing in with this employer for now. */
export const isEmploiFerme = (emploi?: Pick<SalarieDto, 'sousStatut' | 'dtAccessVV'>) =>
  emploi?.sousStatut === 'EXPATRIE' || isPourPlusTard(emploi?.dtAccessVV);

/** Of the plans that take payments online, whether regular ones can begin there today. What is not known closes nothing. */
export const isRegulierOuvert = (plan: Plan, employeur?: Entreprise, emploi?: SalarieDto) =>
  checkVV(plan, 'programme') &&
  (!employeur || isFrequenceOuverte(employeur, 'programme')) &&
  !isPourPlusTard(plan.dtAccessEntVV) &&
  !isEmploiFerme(emploi);

/** Plans that open later are left out, unless their employer has no other: then their day is told. */
function sansFuturs(plans: readonly Plan[]): Plan[] {
  const ouverts = plans.filter(({ dtAccessEntVV }) => !isPourPlusTard(dtAccessEntVV));
  const employeurs = ouverts.filter((plan) => !isVerrouille(plan)).map(({ idEntreprise }) => idEntreprise);
  return plans.filter((plan) => ouverts.includes(plan) || !employeurs.includes(plan.idEntreprise));
}

/** Groups what serves the purpose of a payment, in the order in which it is shown. */
export function getPlansVersement(
  ouverts: readonly Plan[],
  type: TypeVersement,
  contrats: Contrats,
): DispositifMetier[] {
  const sert = (plan: Plan) => {
    if (plan.isContrat && !isContratOuvert(plan, contrats)) return false;
    const famille = getFamille(plan) ?? 'es';
    if (type === 'versement-es') return famille === 'es';
    if (type === 'versement-er') return famille === 'er';
    return !!plan.flagVVE && plan.positionsSalarieFondsDto.some(({ flagAbondableVV }) => flagAbondableVV);
  };
  return ordreDispositifs(grouperPlans(separerPilotes(sansFuturs(ouverts.filter(sert)))), type);
}

/** A contract has rules, fees and a fixed split of its own. */
export const isSplitFixe = ({ isContrat, isAssurantiel }: DispositifMetier) => !!isContrat || isAssurantiel;

/** None of its funds takes money. A contract and an insured plan share a payment out themselves. */
export const isVerrouille = (plan: Plan) =>
  !plan.positionsSalarieFondsDto.length && !plan.isContrat && !plan.isAssurantiel;

/** The plan takes such payments, and would take this one if its funds did. */
export const isFermePourLeMoment = (plan: DispositifMetier, frequence: Frequence) =>
  !getPoches(plan, frequence).length && getPochesVisees(plan, frequence).length > 0;

/**
 * The pockets that the payment is for, be their funds open or not; some plans have one for what is deducted from the income,
 * one for what is not.
 */
export function getPochesVisees(
  { listDispos, isContrat }: DispositifMetier,
  frequence: Frequence,
  deductible?: boolean,
) {
  const visees = listDispos.filter((plan) => checkVV(plan, frequence));
  const isAuChoix = !isContrat && deductible !== undefined && listDispos.some(isVolontaire);
  return isAuChoix ? visees.filter((plan) => isDeduite(plan) === deductible) : visees;
}

/** Those that take it. */
export const getPoches = (...demande: Parameters<typeof getPochesVisees>) =>
  getPochesVisees(...demande).filter((poche) => !isVerrouille(poche));

/** Whether the saver may have the payment deducted, or not. Two answers are a question; none: it never lowers taxes. */
export function getChoixDeductible(
  plan: DispositifMetier,
  frequence: Frequence,
  avecNonDeductible: boolean,
): boolean[] {
  if (plan.isContrat) return plan.flagDeployePacte && avecNonDeductible ? [true, false] : [true];
  const poches = getPoches(plan, frequence).filter(isVolontaire);
  return [true, false].filter((deductible) => poches.some((poche) => isDeduite(poche) === deductible));
}

/** A fund that can take money. */
export type Support = FondsOffert & { idDispositif: string };

/** Where money can go: the funds, or the piloted plan as a whole, for which its first fund stands. */
export function getSupports(poches: readonly Plan[], type: TypeVersement): { fonds: Support[]; pilote?: Plan } {
  const pilote = poches.find(({ gestion }) => gestion === 'pilote');
  const prixDe = (fonds: PositionFonds) => getPrixMinimal(fonds.vl, fonds);
  const fonds = (pilote ? [pilote] : poches).flatMap((poche) => {
    const seuls = type === 'abondement' && getFamille(poche) !== 'er';
    return poche.positionsSalarieFondsDto
      .filter(({ flagAbondableVV }) => flagAbondableVV || !seuls)
      .map((f) => ({
        ...f,
        idDispositif: poche.idDispositif,
        // Pockets of one plan offer the same funds: those stand under its name.
        groupe: poches.length > 1 ? poche.nomExact : undefined,
        // A piloted plan pays into each of its funds.
        min: Math.max(
          poche.seuilSouscriptionParFonds ?? 0,
          ...(pilote ? poche.positionsSalarieFondsDto : [f]).map(prixDe),
        ),
        typeParcours: 'VV' as const,
        aLire: pilote?.positionsSalarieFondsDto,
      }));
  });
  return { fonds: pilote ? fonds.slice(0, 1) : fonds, pilote };
}

/** Retirement plans lock nothing for a saver whose retirement is proven. */
export type Retraite = Pick<Individu, 'flagRetraiteJustifiee'>;

type PlanBloquant = Nature & Pick<Plan, 'dureeBlocage'> & Partial<Pick<Plan, 'isContrat' | 'codeDispositifMetier'>>;

/**
 * How long new money is locked: until retirement, for some years, or not at all once that has come: "disponible". A contract
 * stays locked until it is paid as an annuity: "rente"; where no number of years tells it, "regles".
 */
export function getDureeBlocage({ dureeBlocage, isContrat, ...nature }: PlanBloquant, epargnant?: Retraite) {
  if (getTypePlan(nature.typeDispositif).isSansDuree) return 'regles';
  if (getFamille(nature) !== 'er') return dureeBlocage || undefined;
  const groupe = nature.codeRegroupement ?? getTypePlan(nature.typeDispositif).groupe;
  if (!epargnant?.flagRetraiteJustifiee) return 'retraite';
  return isContrat || groupe === 'RC' ? 'rente' : 'disponible';
}

/** The same of several plans; absent where it differs. */
export function getDureeCommune(plans: readonly PlanBloquant[], epargnant?: Retraite) {
  const durees = new Set(plans.map((plan) => getDureeBlocage(plan, epargnant)));
  return durees.size === 1 ? [...durees][0] : undefined;
}

export const isBloque = (blocage?: Blocage) => !!blocage && blocage !== 'disponible';

/**
 * Until when: those years begin with the day whose price counts. They end on the day of the year on which the plan, in all
 * its parts, frees what it holds already: where it has several such days, nobody knows which, and the years are told. So they
 * are where it has none, unless the day of the price is known.
 */
export function getBlocageVersement(
  plan: PlanBloquant,
  tenus: readonly Plan[],
  epargnant: Retraite | undefined,
  placement: Date,
  isJourConnu = true,
): Blocage | undefined {
  const duree = getDureeBlocage(plan, epargnant);
  if (typeof duree !== 'number') return duree;
  const echeances = tenus
    .filter(({ codeDispositifMetier }) => codeDispositifMetier === plan.codeDispositifMetier)
    .flatMap(({ positionsSalarieFondsDto }) => positionsSalarieFondsDto)
    .flatMap(({ positionSalarieFondsEchDto }) => positionSalarieFondsEchDto ?? [])
    .map(({ dtEcheance }) => dtEcheance?.slice(0, 10) ?? '');
  const jour = getJour(placement);
  const connues = echeances.filter((echeance) => echeance > jour && !isRetraite(echeance));
  const joursDuPlan = new Set(connues.map((echeance) => echeance.slice(5)));
  if (joursDuPlan.size > 1) return duree;
  const fin = getFinBlocage(jour, duree, connues.at(0));
  return isJourConnu || joursDuPlan.has(fin.slice(5)) ? fin : duree;
}

/** Where several funds have their prices on these days: the years are told unless all come to the same end. */
export function getBlocageFonds(
  plan: PlanBloquant,
  tenus: readonly Plan[],
  epargnant: Retraite | undefined,
  jours: readonly (string | undefined)[],
  isJourConnu?: boolean,
): Blocage | undefined {
  const duree = getDureeBlocage(plan, epargnant);
  const fins = jours.map((jour) =>
    jour ? getBlocageVersement(plan, tenus, epargnant, new Date(jour), isJourConnu) : duree,
  );
  return new Set(fins).size === 1 ? fins[0] : duree;
}

/** Of a cheque or a card, whose day is not known: the plan's day is told where it counts both today and in a month. */
export const getBlocageApproche = (
  plan: PlanBloquant,
  tenus: readonly Plan[],
  epargnant?: Retraite,
): Blocage | undefined =>
  getBlocageFonds(
    plan,
    tenus,
    epargnant,
    [0, 31].map((jours) => getJour(addDaysToDate(getAujourdhui(), jours))),
    false,
  );
