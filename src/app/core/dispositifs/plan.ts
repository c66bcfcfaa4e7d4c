import { withLists } from '@vek/calls';
import { getSommeConnue } from '../utils/money';
import { type Dispositif, type Gestion, type Plan, type PositionFonds } from './dispositifs.model';
import { RETRAITE } from './echeances';
import { nommerPlan, nommerPoche } from './noms';
import { getTypePlan } from './types';

/** Records name it in their own ways. A code that nobody knows lets the saver choose; without one, the contract decides. */
export const getGestion = (mode?: string): Gestion =>
  mode === undefined ? 'integrale' : /^pilot/i.test(mode) ? 'pilote' : 'libre';

/** Its split stays the same: no date lowers the risk. */
export const isGestionProfilee = ({ typePilotage }: Pick<Dispositif, 'typePilotage'>) =>
  typePilotage === 'Gestion profilée';

/** Funds as they are received, with their due dates and performances: none where the answer has none. */
export const toPositions = (positions: PositionFonds[]): PositionFonds[] =>
  positions.map((position) => ({
    ...withLists(position, 'positionSalarieFondsEchDto', 'performanceDtoList'),
    libelleFonds: position.libelleFonds || position.libelle || '',
    // "3", 3, or "0 - Non Communiqué".
    SRRI: Number.parseInt(String(position.SRRI), 10) || undefined,
  }));

/** A contract is paid as an annuity: whatever day its record names, none frees its money. */
const jusquaLaRetraite = (position: PositionFonds): PositionFonds => ({
  ...position,
  mtBrutDispo: 0,
  positionSalarieFondsEchDto: [{ dtEcheance: RETRAITE, mtBrut: position.mtBrut, nbParts: position.nbParts }],
});

/** Plans as they are received, with all that their records leave open, or say in codes, settled. */
export function toPlans(dispositifs: readonly Dispositif[]): Plan[] {
  const plans = dispositifs.map(toPlan);
  return plans.map((plan) => ({
    ...plan,
    nom: nommerPlan(plan, plans),
    nomExact: nommerPoche(plan, plans),
  }));
}

function toPlan(dispositif: Dispositif): Omit<Plan, 'nom' | 'nomExact'> {
  const { modeGestionDispositif, dispositifArt83, typeGestionnaire, ...plan } = dispositif;
  const isContrat = !!dispositifArt83 || plan.codeRegroupement === 'RC';
  const recues = toPositions(withLists(dispositif, 'positionsSalarieFondsDto').positionsSalarieFondsDto);
  const positions = isContrat ? recues.map(jusquaLaRetraite) : recues;
  const { profilePilotageDto: pilotage } = plan;
  return {
    ...plan,
    codeDispositifMetier: plan.codeDispositifMetier || plan.codeDispositif,
    libelleDispositifMetier: plan.libelleDispositifMetier || plan.libelleDispositif,
    gestion: getGestion(modeGestionDispositif),
    profilePilotageDto:
      pilotage && isGestionProfilee(plan) ? { ...pilotage, dateHorizonPlacement: undefined } : pilotage,
    isContrat,
    isAssurantiel: typeGestionnaire === 'ASSURANCE' && !!getTypePlan(plan.typeDispositif).isCollectif,
    // One that comes without its amount has that of its funds.
    mtBrut: plan.mtBrut ?? getSommeConnue(positions.map(({ mtBrut }) => mtBrut)),
    mtBrutDispo: isContrat ? 0 : plan.mtBrutDispo,
    positionsSalarieFondsDto: positions,
  };
}
