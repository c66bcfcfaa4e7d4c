import { isGestionProfilee, isProfilComplet, type Plan } from '@app/core/dispositifs';
import { type Entreprise } from '@app/core/entreprise';
import { getEtapeGrille, type GrillePilotage } from '@app/core/fonds/graphe-pilote.model';
import { type ChartConfiguration } from 'chart.js';
import { getCouleur, type Graphique } from '../graphique/graphique.component';

export interface SerieGrille {
  name: string;
  taux: number[];
  couleur: string;
}

type Niveau = 'high' | 'avg' | 'low';

const COULEURS = { avg: '#a4dff2', low: '#babecd' };

/** How risky a kind of fund is among those of its grid. */
export function getColorType(ssri: number, highest: number, lowest: number): Niveau {
  if (ssri === lowest) return 'low';
  if (highest >= 5) return ssri < 5 ? 'avg' : 'high';
  return ssri === highest ? 'high' : 'avg';
}

/** The lines of a grid, the riskiest first. Those of one level get stronger from one to the next. */
export function getSeries({ series }: Pick<GrillePilotage, 'series'>, couleur: string): SerieGrille[] {
  const sorted = series.filter(({ taux }) => taux).sort((a, b) => b.ssri - a.ssri);
  const levels = sorted.map(({ ssri }) => getColorType(ssri, sorted[0].ssri, sorted[sorted.length - 1].ssri));
  return sorted.map(({ name, taux }, i) => {
    const rank = levels.slice(0, i + 1).filter((level) => level === levels[i]).length;
    const opacity = rank / levels.filter((level) => level === levels[i]).length;
    const base = levels[i] === 'high' ? couleur : COULEURS[levels[i] as 'avg' | 'low'];
    return {
      name,
      taux,
      couleur:
        base +
        Math.round(opacity * 255)
          .toString(16)
          .padStart(2, '0'),
    };
  });
}

/** There are risks to choose from. */
export const hasProfils = ({ isContrat, grillesPilotageDto }: Plan) => !isContrat && !!grillesPilotageDto?.length;

/** On the plan's own page its employer says whether the saver may change how it is run. What is missing can be chosen. */
export function isProfilModifiable(plan: Plan, entreprises: readonly Entreprise[]): boolean {
  const employeur = entreprises.find(({ idEntreprise }) => idEntreprise === plan.idEntreprise);
  const isOuvert = !isProfilComplet(plan) || !!employeur?.habilitationEntreprise.flagInternetPilotage;
  return isOuvert && hasProfils(plan);
}

/** What the button and the dialog of a piloted plan are called. */
export const getActionProfil = (plan: Plan) =>
  `ui.button.${isProfilComplet(plan) ? 'modify' : 'add'}_profil_risk${isGestionProfilee(plan) ? '_seul' : ''}`;

/** A split that stays the same over the years. */
export const isFixe = (series: readonly Pick<SerieGrille, 'taux'>[]) => series.every(({ taux }) => taux.length === 1);

/** Shares over the years before the horizon; what is behind the saver lies under a grey band. */
export function getGrapheGrille(
  grille: GrillePilotage,
  series: SerieGrille[],
  axe: string,
  ecrire: (taux: unknown) => string,
): Graphique {
  // The legend tells its figures.
  if (isFixe(series)) return { table: { titres: [], lignes: [] }, config: getAnneau(series) };
  const labels = grille.dates.map(({ unite }, i) => (i ? String(unite ?? '') : `${unite ?? ''}+`));
  const table = {
    titres: [axe, ...series.map(({ name }) => name)],
    lignes: labels.map((label, i) => [label, ...series.map(({ taux }) => ecrire(taux[i]))]),
  };
  const index = getEtapeGrille(grille);
  return {
    table,
    config: {
      type: 'line',
      data: {
        labels,
        // Drawn from the foot up: the safest first.
        datasets: [...series].reverse().map(({ name, taux, couleur }, i) => ({
          label: name,
          data: taux,
          backgroundColor: couleur,
          borderWidth: 0,
          pointRadius: 0,
          pointHitRadius: 20,
          fill: i ? '-1' : 'origin',
        })),
      },
      options: {
        interaction: { mode: 'index', intersect: false },
        scales: {
          x: {
            position: 'top',
            title: { display: true, text: axe },
            ticks: { font: ({ index: i }) => (i === index ? { weight: 'bold' } : undefined) },
          },
          y: { stacked: true, min: 0, max: 100, ticks: { callback: ecrire } },
        },
        plugins: {
          tooltip: {
            callbacks: {
              title: ([{ label }]) => `${label} ${axe.toLowerCase()}`,
              label: ({ dataset, parsed }) => `${dataset.label} ${ecrire(parsed.y)}`,
            },
          },
        },
      },
      plugins: [
        {
          id: 'passe',
          afterDatasetsDraw: ({ ctx, chartArea: { left, top, height }, scales: { x } }) => {
            if (index <= 0) return;
            ctx.fillStyle = '#d3d3d380';
            ctx.fillRect(left, top, x.getPixelForValue(index) - left, height);
          },
        },
      ],
    },
  };
}

const getAnneau = (series: SerieGrille[]): ChartConfiguration<'doughnut'> => ({
  type: 'doughnut',
  data: {
    labels: series.map(({ name }) => name),
    datasets: [
      {
        data: series.map(({ taux }) => taux[0]),
        backgroundColor: series.map(({ couleur }) => couleur),
        borderWidth: 0,
      },
    ],
  },
  options: { cutout: '45%', rotation: 270, events: [] },
});

/** The colour of a plan's family, for drawings. */
export const getCouleurFamille = (famille: 'es' | 'er' | 'hes') =>
  getCouleur({ es: '--kiv-c-peg', er: '--kiv-c-per', hes: '--kiv-c-hes' }[famille]);
