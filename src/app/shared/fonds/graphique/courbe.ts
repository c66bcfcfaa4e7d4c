import { format } from '@app/core/utils/format';
import { type Graphique } from './graphique.component';

interface Courbe {
  /** Oldest first. */
  points: { date: string; montant: number }[];
  /** Six hexadecimal digits after "#". */
  couleur: string;
  /** Months shown. */
  duree: number;
  lng: string;
  titres: { date: string; montant: string };
}

const MOIS = 30.44 * 24 * 3_600_000;
/** Months between two marks of the time axis, so that a phone has room for them. */
const PAS: Record<number, number> = { 3: 1, 6: 1, 12: 2, 36: 6, 60: 12 };

/** An amount over time, as an area. */
export function getCourbe({ points, couleur, duree, lng, titres }: Courbe): Graphique {
  const data = points.map(({ date, montant }) => ({ x: Date.parse(date), y: montant }));
  const jour = (time: unknown) => format(new Date(time as number).toISOString(), 'date', lng, 'dd/MM/yyyy') ?? '';
  const euros = (montant: number) => `${format(montant, 'amount', lng)}\u00a0€`;
  return {
    table: {
      titres: [titres.date, titres.montant],
      lignes: data.map(({ x, y }) => [jour(x), euros(y)]),
    },
    config: {
      type: 'line',
      data: {
        datasets: [
          {
            data,
            borderColor: couleur,
            borderWidth: 3,
            pointRadius: 0,
            pointHitRadius: 20,
            fill: 'start',
            backgroundColor: ({ chart: { ctx, chartArea } }) => {
              if (!chartArea) return `${couleur}66`;
              const gradient = ctx.createLinearGradient(0, chartArea.top, 0, chartArea.bottom);
              gradient.addColorStop(0, `${couleur}66`);
              gradient.addColorStop(1, `${couleur}0d`);
              return gradient;
            },
          },
        ],
      },
      options: {
        interaction: { mode: 'nearest', axis: 'x', intersect: false },
        scales: {
          x: {
            type: 'linear',
            min: data[0].x,
            max: data[data.length - 1].x,
            grid: { display: false },
            ticks: {
              minRotation: 45,
              callback: (time) => format(new Date(Number(time)).toISOString(), 'date', lng, 'MM/yyyy'),
            },
            afterBuildTicks: (axis) => {
              axis.ticks = getDebutsDeMois(data[0].x, data[data.length - 1].x, PAS[duree] ?? 12);
            },
          },
          y: {
            min: getPlancher(data.map(({ y }) => y)),
            ticks: {
              maxTicksLimit: 6,
              // Marks are whole euros, also of a plan with next to nothing in it.
              precision: 0,
              callback: (montant) =>
                `${new Intl.NumberFormat(lng, { maximumFractionDigits: 0 }).format(Number(montant))}\u00a0€`,
            },
          },
        },
        plugins: {
          tooltip: {
            displayColors: false,
            callbacks: {
              title: ([{ parsed }]) => `${titres.date} ${jour(parsed.x)}`,
              label: ({ parsed }) => `${titres.montant} ${euros(parsed.y ?? 0)}`,
            },
          },
        },
      },
    },
  };
}

/** The first days of months between two times, every `pas` months, back from the last. */
function getDebutsDeMois(from: number, to: number, pas: number): { value: number }[] {
  const ticks = [];
  const last = new Date(to);
  for (let mois = 0; ; mois += pas) {
    const value = Date.UTC(last.getUTCFullYear(), last.getUTCMonth() - mois, 1);
    // The first mark may stand a little before the first point.
    if (value < from - MOIS / 2) return ticks.reverse();
    ticks.push({ value: Math.max(value, from) });
  }
}

/** The foot of the drawing: low enough to show changes, never so low that they disappear. */
export function getPlancher(montants: number[]): number {
  const [min, max] = [Math.min(...montants), Math.max(...montants)];
  const marge = Math.max((max - min) * 0.25, max * 0.02);
  return Math.max(0, Math.floor((min - marge) / 10) * 10);
}
