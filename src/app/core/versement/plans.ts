import {
  checkVV,
  type Dispositif,
  type DispositifMetier,
  filtreDispositifVVAutorise,
  getNewArrayDispos,
  ordreDispositifs,
  ordreSupports,
  type PositionFonds,
} from '../dispositifs';
import { isEpargneRetraite, isEpargneSalariale } from '../utils/dispositifs';
import { type LigneRepartition } from '../utils/repartition';
import { type Frequence, type TypeVersement } from './versement.model';

/** What the employer opens to payments, by plan: also funds that the saver does not hold. */
export type Offre = Record<string, PositionFonds[]>;

const isOuvert = ({ vvautoriseC, statutFonds, fondsVerrouille }: PositionFonds) =>
  !!vvautoriseC && statutFonds === 'Actif' && !fondsVerrouille;

/** The plans that take payments, each with the funds that do. */
export function getPlansOuverts(plans: readonly Dispositif[], offre: Offre): Dispositif[] {
  const ouverts = plans
    .filter((plan) => filtreDispositifVVAutorise(plan) && (plan.flagVVE || plan.flagVVP))
    .map((plan) => {
      const tenus = plan.positionsSalarieFondsDto;
      const autres = (offre[plan.idDispositif] ?? []).filter(
        (f) => !tenus.some(({ idFonds }) => idFonds === f.idFonds),
      );
      return { ...plan, positionsSalarieFondsDto: [...tenus, ...autres].filter(isOuvert) };
    });
  return ordreSupports(ouverts);
}

/** The saver's retirement contracts: those without a number here take no payment. */
export interface Contrats {
  estActif: boolean;
  numeros: readonly string[];
}

const isContratOuvert = (plan: Dispositif, { estActif, numeros }: Contrats) =>
  plan.sousTypeLegal !== 'PERCOL' &&
  estActif &&
  [plan.codeDispositifMetier, plan.numeroContratPER].some((numero) => !!numero && numeros.includes(numero));

/** Groups what serves the purpose of a payment, in the order in which it is shown. */
export function getPlans(ouverts: readonly Dispositif[], type: TypeVersement, contrats: Contrats): DispositifMetier[] {
  const sert = (plan: Dispositif) => {
    if (plan.dispositifArt83 && !isContratOuvert(plan, contrats)) return false;
    if (type === 'versement-es') return isEpargneSalariale(plan.typeDispositif);
    if (type === 'versement-er') return isEpargneRetraite(plan.typeDispositif);
    return !!plan.flagVVE && plan.positionsSalarieFondsDto.some(({ flagAbondableVV }) => flagAbondableVV);
  };
  return ordreDispositifs(getNewArrayDispos(ouverts.filter(sert)), type);
}

/** Its own rules, fees and fixed split come from the contract behind it. */
export const isContrat = ({ dispositifArt83, isAssurantiel }: DispositifMetier) => !!dispositifArt83 || isAssurantiel;

/** The pockets that take the payment; some plans have one for what is deducted from the income, one for what is not. */
export function getPoches({ listDispos }: DispositifMetier, frequence: Frequence, deductible?: boolean): Dispositif[] {
  const ouvertes = listDispos.filter((plan) => checkVV(plan, frequence));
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

/** A fund that can take money, or a piloted plan as a whole. */
export interface LigneSupport extends LigneRepartition {
  idDispositif: string;
  idFonds: string;
  libelleFonds: string;
  /** What is held there already. */
  mtBrut: number;
  /** Absent for a piloted plan. */
  fonds?: PositionFonds;
  pilote?: Dispositif;
}

export function getSupports(poches: readonly Dispositif[], type: TypeVersement): LigneSupport[] {
  return poches.flatMap((poche): LigneSupport[] => {
    const { idDispositif, seuilSouscriptionParFonds: min, positionsSalarieFondsDto: fonds } = poche;
    if (poche.modeGestionDispositif === 'PILOTE') {
      const [premier] = fonds;
      if (!premier) return [];
      const libelle = poche.libelleDispositifMetier ?? poche.libelleDispositif;
      const { idFonds, libelleFonds } = premier;
      return [
        {
          cle: `${idDispositif}-pilote`,
          libelle,
          idDispositif,
          idFonds,
          libelleFonds,
          mtBrut: poche.mtBrut,
          min,
          pilote: poche,
        },
      ];
    }
    const seuls = type === 'abondement' && !isEpargneRetraite(poche.typeDispositif);
    return fonds
      .filter(({ flagAbondableVV }) => flagAbondableVV || !seuls)
      .map((fond) => ({
        cle: `${idDispositif}-${fond.idFonds}`,
        libelle: fond.libelleFonds,
        idDispositif,
        idFonds: fond.idFonds,
        libelleFonds: fond.libelleFonds,
        mtBrut: fond.mtBrut,
        min,
        fonds: fond,
      }));
  });
}

/** A piloted plan takes money only once the saver has said how it is to be run. */
export function isProfilComplet({ profilePilotageDto, typePilotage }: Dispositif): boolean {
  if (!profilePilotageDto?.profilDeRisque) return false;
  return !!profilePilotageDto.dateHorizonPlacement || typePilotage === 'Gestion profilée';
}

/** Until when the money is locked: at least this year, or retirement. */
export function getBlocage({ typeDispositif, dureeBlocage }: DispositifMetier, aujourdhui: Date) {
  if (isEpargneRetraite(typeDispositif)) return 'retraite';
  return dureeBlocage ? aujourdhui.getUTCFullYear() + dureeBlocage : undefined;
}
