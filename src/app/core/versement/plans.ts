import {
  checkVV,
  type Dispositif,
  type DispositifMetier,
  filtreDispositifVVAutorise,
  getNewArrayDispos,
  isAssurantiel,
  ordreDispositifs,
  ordreSupports,
  type PositionFonds,
} from '../dispositifs';
import { type Entreprise } from '../entreprise/entreprise.model';
import { getJour } from '../utils/dates';
import { isEpargneRetraite, isEpargneSalariale } from '../dispositifs/familles';
import { type FondsOffert } from '../fonds';
import { type Frequence, type TypeVersement } from './versement.model';

/** The funds that the employer opens to payments, by plan: also those that the saver does not hold. */
export type Offre = Record<string, PositionFonds[]>;

const isOuvert = ({ vvautoriseC, statutFonds, fondsVerrouille }: PositionFonds) =>
  !!vvautoriseC && statutFonds === 'Actif' && !fondsVerrouille;

/** The plan takes payments, of one frequency at least. */
export const isPlanOuvert = (plan: Dispositif) => filtreDispositifVVAutorise(plan) && !!(plan.flagVVE || plan.flagVVP);

/** The plans that take payments, each with the funds that do. */
export function getPlansOuverts(plans: readonly Dispositif[], offre: Offre): Dispositif[] {
  const ouverts = plans.filter(isPlanOuvert).map((plan) => {
    const tenus = plan.positionsSalarieFondsDto;
    const autres = (offre[plan.idDispositif] ?? []).filter((f) => !tenus.some(({ idFonds }) => idFonds === f.idFonds));
    return { ...plan, positionsSalarieFondsDto: [...tenus, ...autres].filter(isOuvert) };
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

export const isContratOuvert = (plan: Dispositif, { isAutorise, numeros }: Contrats) =>
  plan.sousTypeLegal !== 'PERCOL' &&
  isAutorise &&
  [plan.codeDispositifMetier, plan.numeroContratPER].some((numero) => !!numero && numeros.includes(numero));

/** A plan that is partly piloted is two choices: money goes into one part or the other. A contract decides for itself. */
function separerPilotes(ouverts: readonly Dispositif[]): Dispositif[] {
  const codeOf = ({ codeDispositifMetier, codeDispositif }: Dispositif) => codeDispositifMetier ?? codeDispositif;
  const libres = new Set(ouverts.filter((plan) => !isPilote(plan)).map(codeOf));
  return ouverts.map((plan) => {
    const code = codeOf(plan);
    return {
      ...plan,
      codeDispositifMetier: isPilote(plan) && !plan.dispositifArt83 && libres.has(code) ? `${code}-pilote` : code,
    };
  });
}

const isPilote = ({ modeGestionDispositif }: Dispositif) => modeGestionDispositif === 'PILOTE';

/** Groups what serves the purpose of a payment, in the order in which it is shown. */
export function getPlansVersement(
  ouverts: readonly Dispositif[],
  type: TypeVersement,
  contrats: Contrats,
): DispositifMetier[] {
  const sert = (plan: Dispositif) => {
    if (plan.dispositifArt83 && !isContratOuvert(plan, contrats)) return false;
    if (type === 'versement-es') return isEpargneSalariale(plan.typeDispositif);
    if (type === 'versement-er') return isEpargneRetraite(plan.typeDispositif);
    return !!plan.flagVVE && plan.positionsSalarieFondsDto.some(({ flagAbondableVV }) => flagAbondableVV);
  };
  return ordreDispositifs(getNewArrayDispos(separerPilotes(ouverts.filter(sert))), type);
}

/** A contract has rules, fees and a fixed split of its own. */
export const isContrat = ({ dispositifArt83, isAssurantiel }: DispositifMetier) => !!dispositifArt83 || isAssurantiel;

/** None of its funds takes money. A contract and an insured plan share a payment out themselves. */
export const isVerrouille = (plan: Dispositif) =>
  !plan.positionsSalarieFondsDto.length && !plan.dispositifArt83 && !isAssurantiel(plan);

/** The plan takes such payments, and would take this one if its funds did. */
export const isFermePourLeMoment = (plan: DispositifMetier, frequence: Frequence) =>
  !getPoches(plan, frequence).length && plan.listDispos.some((poche) => checkVV(poche, frequence));

/** The pockets that take the payment; some plans have one for what is deducted from the income, one for what is not. */
export function getPoches({ listDispos }: DispositifMetier, frequence: Frequence, deductible?: boolean): Dispositif[] {
  const ouvertes = listDispos.filter((plan) => checkVV(plan, frequence) && !isVerrouille(plan));
  const volontaires = ouvertes.filter(({ naturePoche }) => naturePoche === 'VVDF' || naturePoche === 'VVNDF');
  if (!volontaires.length) return ouvertes;
  const nature = deductible ? 'VVDF' : 'VVNDF';
  return deductible === undefined ? volontaires : volontaires.filter(({ naturePoche }) => naturePoche === nature);
}

/** Whether the saver may have the payment deducted, or not. Two answers are a question; none: it never lowers taxes. */
export function getChoixDeductible(
  plan: DispositifMetier,
  frequence: Frequence,
  avecNonDeductible: boolean,
): boolean[] {
  if (isContrat(plan)) {
    return plan.flagDeployePacte && (avecNonDeductible || plan.isAssurantiel) ? [true, false] : [true];
  }
  const natures = getPoches(plan, frequence).map(({ naturePoche }) => naturePoche);
  return [true, false].filter((deductible) => natures.includes(deductible ? 'VVDF' : 'VVNDF'));
}

/** A fund that can take money. */
export type Support = FondsOffert & { idDispositif: string };

/** Where money can go: the funds, or the piloted plan as a whole, for which its first fund stands. */
export function getSupports(
  poches: readonly Dispositif[],
  type: TypeVersement,
): { fonds: Support[]; pilote?: Dispositif } {
  const pilote = poches.find(isPilote);
  const fonds = (pilote ? [pilote] : poches).flatMap((poche) => {
    const seuls = type === 'abondement' && !isEpargneRetraite(poche.typeDispositif);
    return poche.positionsSalarieFondsDto
      .filter(({ flagAbondableVV }) => flagAbondableVV || !seuls)
      .map((f) => ({
        ...f,
        idDispositif: poche.idDispositif,
        min: poche.seuilSouscriptionParFonds,
        typeParcours: 'VV' as const,
      }));
  });
  return { fonds: pilote ? fonds.slice(0, 1) : fonds, pilote };
}

const RETRAITE = '2100';

/** How long new money is locked: until retirement, or for some years. */
export const getDureeBlocage = ({
  typeDispositif,
  dureeBlocage,
}: Pick<DispositifMetier, 'typeDispositif' | 'dureeBlocage'>) =>
  isEpargneRetraite(typeDispositif) ? 'retraite' : dureeBlocage || undefined;

/**
 * Until when: those years begin with the day whose price counts. They end on the day of the year on which the plan frees
 * what it holds already.
 */
export function getBlocageVersement(
  { listDispos, ...plan }: Pick<DispositifMetier, 'typeDispositif' | 'dureeBlocage' | 'listDispos'>,
  placement: Date,
): string | undefined {
  const duree = getDureeBlocage(plan);
  if (typeof duree !== 'number') return duree;
  const echeances = listDispos
    .flatMap(({ positionsSalarieFondsDto }) => positionsSalarieFondsDto)
    .flatMap(({ positionSalarieFondsEchDto }) => positionSalarieFondsEchDto ?? [])
    .map(({ dtEcheance }) => dtEcheance?.slice(0, 10) ?? '');
  const jour = getJour(placement);
  const connue = echeances.filter((echeance) => echeance > jour && !echeance.startsWith(RETRAITE)).at(0) ?? jour;
  return `${placement.getUTCFullYear() + duree}${connue.slice(4)}`;
}
