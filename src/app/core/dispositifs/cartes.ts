import { type ContratPer } from '../individu/individu.model';
import { getSomme, getSommeConnue, getSommeEntiere } from '../utils/money';
import {
  type Carte,
  type Plan,
  type CompartimentDetail,
  type OriginDetail,
  type ProjetDivep,
} from './dispositifs.model';
import { comparerPlans } from './familles';
import { nommerPlan } from './noms';
import { getPoche, type Poche } from './poches';

/** Groups plans into cards and orders them. `attendus`: where money is on its way to. */
export function getCartes(
  dispositifs: Plan[],
  projets: ProjetDivep[] = [],
  contrats: readonly ContratPer[] = [],
  attendus: readonly Pick<Plan, 'idDispositif'>[] = [],
): Carte[] {
  const getEnRente = (plans: readonly Plan[]) =>
    contrats.find(({ idContrat, enRente }) => enRente && plans.some(({ idContratPER }) => idContratPER === idContrat));
  const isAttendu = ({ idDispositif }: Plan) => attendus.some((un) => un.idDispositif === idDispositif);
  // A plan that is closed to the saver and holds nothing has no card, unless it is paid out as an annuity, or gets money.
  const isShown = (plan: Plan) =>
    plan.flagDispositifSousAutorise !== false || !!plan.mtBrut || !!getEnRente([plan]) || isAttendu(plan);
  const groups = new Map<string, Plan[]>();
  for (const plan of dispositifs.filter(isShown)) {
    groups.set(plan.codeDispositifMetier, [...(groups.get(plan.codeDispositifMetier) ?? []), plan]);
  }
  return [...groups.values()]
    .map((plans) => toCarte(plans, dispositifs, projets, getEnRente(plans)))
    .sort((a, b) => comparerPlans(a, b));
}

/** All that is held is paid out as an annuity already. */
export const isToutEnRente = (cartes: readonly Pick<Carte, 'isEnRente'>[]) =>
  cartes.length > 0 && cartes.every(({ isEnRente }) => isEnRente);

function toCarte(plans: Plan[], tous: readonly Plan[], projets: ProjetDivep[], enRente?: ContratPer): Carte {
  const [first] = plans;
  const last = plans[plans.length - 1];
  const projet = projets.find(({ idDispositif }) => plans.some((plan) => plan.idDispositif === idDispositif));
  return {
    codeDispositifMetier: first.codeDispositifMetier,
    codeRegroupement: first.codeRegroupement,
    ordreAffichage: Math.max(...plans.map((plan) => plan.ordreAffichageDispositif ?? 0)),
    libelleCarte: nommerPlan(
      first,
      tous.filter(({ idEntreprise }) => idEntreprise === first.idEntreprise),
    ),
    nom: first.nom,
    nomEntreprise: first.nomEntreprise,
    typeDispositif: first.typeDispositif,
    mtBrut: getSommeEntiere(plans.map(({ mtBrut }) => mtBrut)),
    mtBrutDispo: getSommeEntiere(plans.map(({ mtBrutDispo }) => mtBrutDispo)),
    mtBrutDivep: getSommeConnue(plans.map(({ mtBrutDivEp }) => mtBrutDivEp)),
    isAssurantiel: last.isAssurantiel,
    isContrat: plans.some((plan) => plan.isContrat),
    isEnRente: !!enRente,
    dateRente: enRente?.dateRente,
    flagDeployePacte: plans.some((plan) => plan.flagDeployePacte),
    statutDivep: projet?.statutDivep ?? '',
    statutProjet: projet?.statutProjet ?? '',
    listeDispositifsDto: plans,
  };
}

const ORIGINES: Record<Poche, keyof OriginDetail> = {
  VVDF: 'vvdf',
  VVNDF: 'vvndf',
  CO: 'retraite',
  ES: 'employeur',
};

/** Where the money of a fund comes from, for a card deployed under the PACTE law. */
export function getOriginDetail(carte: Carte, idFonds: string): OriginDetail | undefined {
  const detail: OriginDetail = {};
  for (const plan of carte.listeDispositifsDto) {
    const position = plan.positionsSalarieFondsDto.find((fonds) => fonds.idFonds === idFonds);
    if (!position?.mtBrut) continue;
    const origine = ORIGINES[getPoche(plan)];
    detail[origine] = add(detail[origine], position);
  }
  return Object.keys(detail).length ? detail : undefined;
}

/** The compartments of a retirement contract, with their part of a fund. */
export function getCompartimentDetail(carte: Carte, idFonds: string): CompartimentDetail | undefined {
  if (!carte.isContrat) return undefined;
  const lines = new Map<string, ReturnType<typeof add>>();
  for (const { libelleDispositif, positionsSalarieFondsDto } of carte.listeDispositifsDto) {
    const position = positionsSalarieFondsDto.find((fonds) => fonds.idFonds === idFonds);
    if (position) lines.set(libelleDispositif, add(lines.get(libelleDispositif), position));
  }
  if (!lines.size) return undefined;
  return [...lines].map(([libelleCompartiment, part]) => ({ libelleCompartiment, ...part }));
}

const add = (
  { mtBrut, nbParts } = { mtBrut: 0, nbParts: 0 },
  position: { mtBrut: number; nbParts: number },
): { mtBrut: number; nbParts: number } => ({
  mtBrut: getSomme([mtBrut, position.mtBrut]),
  nbParts: getSomme([nbParts, position.nbParts], 6),
});

/** The plan accepts voluntary payments. */
export const filtreDispositifVVAutorise = (dispositif: Plan) =>
  !!dispositif.flagDispositifVVautoriseC && !!dispositif.flagDispositifSousAutorise && !!dispositif.flagDispositifActif;
