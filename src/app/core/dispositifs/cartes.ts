import { type ContratPer } from '../individu/individu.model';
import { getSomme, getSommeConnue, getSommeEntiere } from '../utils/money';
import {
  type Carte,
  type CodeRegroupement,
  type Dispositif,
  type CompartimentDetail,
  type OriginDetail,
  type ProjetDivep,
} from './dispositifs.model';

export const FAMILLES: CodeRegroupement[] = ['ES', 'ER', 'RC', 'HES'];

/** Cards in the order of the dashboard: by family, then as the account keeper wishes. */
export const sortByCodeRegroupement = (a: Carte, b: Carte) =>
  FAMILLES.indexOf(a.codeRegroupement) - FAMILLES.indexOf(b.codeRegroupement) || a.ordreAffichage - b.ordreAffichage;

/** A collective retirement plan kept by an insurer. */
export const isAssurantiel = ({ typeGestionnaire, typeDispositif }: Dispositif) =>
  typeGestionnaire === 'ASSURANCE' && ['PERCO', 'PERCOI'].includes(typeDispositif);

const codeOf = ({ codeDispositifMetier, codeDispositif }: Dispositif) => codeDispositifMetier || codeDispositif;

/** A plan that is closed to the saver and holds nothing has no card, unless it is paid out as an annuity. */
const isShown = ({ flagDispositifSousAutorise, mtBrut, idContratPER }: Dispositif, rentes: readonly ContratPer[]) =>
  flagDispositifSousAutorise !== false || !!mtBrut || rentes.some(({ idContrat }) => idContrat === idContratPER);

/** Groups plans into cards and orders them. `rentes` are the retirement contracts of an annuitant. */
export function getCartes(
  dispositifs: Dispositif[],
  projets: ProjetDivep[] = [],
  rentes: readonly ContratPer[] = [],
): Carte[] {
  const groups = new Map<string, Dispositif[]>();
  for (const dispositif of dispositifs.filter((plan) => isShown(plan, rentes))) {
    groups.set(codeOf(dispositif), [...(groups.get(codeOf(dispositif)) ?? []), dispositif]);
  }
  return [...groups].map(([code, plans]) => toCarte(code, plans, projets)).sort(sortByCodeRegroupement);
}

function toCarte(codeDispositifMetier: string, plans: Dispositif[], projets: ProjetDivep[]): Carte {
  const [first] = plans;
  const last = plans[plans.length - 1];
  const projet = projets.find(({ idDispositif }) => plans.some((plan) => plan.idDispositif === idDispositif));
  return {
    codeDispositifMetier,
    codeRegroupement: first.codeRegroupement,
    ordreAffichage: Math.max(...plans.map((plan) => plan.ordreAffichageDispositif ?? 0)),
    libelleCarte: first.libelleDispositifMetier || first.libelleDispositif,
    nomEntreprise: first.nomEntreprise,
    typeDispositif: first.typeDispositif,
    mtBrut: getSommeEntiere(plans.map(({ mtBrut }) => mtBrut)),
    mtBrutDispo: getSommeEntiere(plans.map(({ mtBrutDispo }) => mtBrutDispo)),
    mtBrutDivep: getSommeConnue(plans.map(({ mtBrutDivEp }) => mtBrutDivEp)),
    isAssurantiel: isAssurantiel(last),
    flagDeployePacte: plans.some((plan) => plan.flagDeployePacte),
    statutDivep: projet?.statutDivep ?? '',
    statutProjet: projet?.statutProjet ?? '',
    listeDispositifsDto: plans,
  };
}

const ORIGINES: Record<string, keyof OriginDetail> = {
  VVDF: 'vvdf',
  VVNDF: 'vvndf',
  CO: 'retraite',
};

/** Where the money of a fund comes from, for a card deployed under the PACTE law. */
export function getOriginDetail(carte: Carte, idFonds: string): OriginDetail | undefined {
  const detail: OriginDetail = {};
  for (const { naturePoche = '', positionsSalarieFondsDto } of carte.listeDispositifsDto) {
    const position = positionsSalarieFondsDto.find((fonds) => fonds.idFonds === idFonds);
    if (!position?.mtBrut) continue;
    const origine = ORIGINES[naturePoche] ?? 'employeur';
    detail[origine] = add(detail[origine], position);
  }
  return Object.keys(detail).length ? detail : undefined;
}

/** The compartments of a retirement contract, with their part of a fund. */
export function getCompartimentDetail(carte: Carte, idFonds: string): CompartimentDetail | undefined {
  if (!carte.listeDispositifsDto.some(({ dispositifArt83 }) => dispositifArt83)) return undefined;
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
export const filtreDispositifVVAutorise = (dispositif: Dispositif) =>
  !!dispositif.flagDispositifVVautoriseC && !!dispositif.flagDispositifSousAutorise && !!dispositif.flagDispositifActif;
