import type { ProfilPilotage } from '../../src/app/core/dispositifs/dispositifs.model.ts';
import type { GrillePilotage } from '../../src/app/core/fonds/graphe-pilote.model.ts';
import { bilingue } from '../commun/langue.ts';
import type { Plan } from '../commun/saver.ts';
import { fondsOf } from './fonds.ts';
import { fondsOuverts, isPilote, monthsSince, somme } from './portefeuille.ts';

/** Shares of the safest to the riskiest funds, far from the horizon and at it, in percent. */
const PROFILS: Record<string, { loin: number[]; horizon: number[] }> = {
  Prudent: { loin: [20, 50, 30], horizon: [90, 10, 0] },
  Équilibré: { loin: [5, 35, 60], horizon: [80, 20, 0] },
  Dynamique: { loin: [0, 15, 85], horizon: [70, 30, 0] },
};
const SERIES = [
  { name: bilingue('Marché monétaire', 'Money market'), ssri: 1 },
  { name: bilingue('Obligations', 'Bonds'), ssri: 2 },
  { name: bilingue('Actions', 'Shares'), ssri: 5 },
];
const ETAPES = [20, 15, 10, 8, 6, 4, 2, 0];

/** The shares of one step make a whole. */
function getParts({ loin, horizon }: (typeof PROFILS)[string], etape: number): number[] {
  const [sur, moyen] = horizon.map((part, i) => Math.round(part + ((loin[i] - part) * etape) / 20));
  return [sur, moyen, 100 - sur - moyen];
}

/** How a plan of this profile moves from risk to safety, or nothing when there is no such profile. */
export function grille(profil: string, dateHorizon: string): GrillePilotage | null {
  const parts = PROFILS[profil];
  if (!parts) return null;
  const annees = Math.max(0, -monthsSince(dateHorizon.slice(0, 10)) / 12);
  return {
    profilRisque: profil,
    dateHorizon,
    dates: ETAPES.map((unite) => ({ unite })),
    flag: ETAPES.find((etape) => etape <= annees) ?? 0,
    series: SERIES.map((serie, i) => ({ ...serie, taux: ETAPES.map((etape) => getParts(parts, etape)[i]) })),
  };
}

/** A split that stays the same, whatever the day. */
export function grilleFixe(profil: string): GrillePilotage | null {
  const parts = PROFILS[profil];
  return (
    parts && {
      profilRisque: profil,
      dates: [],
      series: SERIES.map((serie, i) => ({ ...serie, taux: [parts.loin[i]] })),
    }
  );
}

/** What the grid asks for today, in percent of each line. */
export function getTauxActuels({ dates, flag, series }: GrillePilotage): number[] {
  const etape = Math.max(
    0,
    dates.findIndex(({ unite }) => unite === flag),
  );
  return series.map(({ taux }) => taux[etape]);
}

/** Money comes to a piloted plan whose risk nobody has chosen: it has that of a plan it leaves, or else its first. */
export function choisirRisque(plan: Plan, quitte?: ProfilPilotage) {
  const { profilePilotageDto: pilotage, grillesPilotageDto: grilles = [] } = plan;
  if (!isPilote(plan) || pilotage?.profilDeRisque) return;
  const choisi = grilles.find(({ profilDeRisque }) => profilDeRisque === quitte?.profilDeRisque) ?? grilles.at(0);
  if (choisi) plan.profilePilotageDto = { ...quitte, ...pilotage, ...choisi };
}

/** The percentage that a fund should have. */
export interface Cible {
  idFonds: string;
  pourcentage: number;
}

/** The grid of a piloted plan, in its own funds: each line goes to the fund whose risk is the closest. */
export function getCibles(plan: Plan): Cible[] {
  const { profilDeRisque = '', dateHorizonPlacement = '' } = plan.profilePilotageDto ?? {};
  const isFixe = plan.typePilotage === 'Gestion profilée';
  const trouvee = isFixe ? grilleFixe(profilDeRisque) : grille(profilDeRisque, dateHorizonPlacement);
  const taux = trouvee ? getTauxActuels(trouvee) : [];
  const fonds = fondsOuverts(plan);
  const ecart = (idFonds: string, ssri: number) => Math.abs(fondsOf(idFonds).SRRI - ssri);
  const proches = SERIES.map(({ ssri }) => [...fonds].sort((a, b) => ecart(a, ssri) - ecart(b, ssri))[0]);
  return fonds.map((idFonds) => ({ idFonds, pourcentage: somme(taux.filter((_, i) => proches[i] === idFonds)) }));
}

/** From "01/10/2031" or "10/2031" to a date-time. */
export function toHorizon(text: string) {
  const [year, month] = text.split('/').reverse();
  return `${year}-${month}-01T00:00:00.000+0100`;
}
