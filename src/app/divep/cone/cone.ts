import { ANNEES_APRES, type Projection } from '@app/core/divep';
import { type Graphique } from '@app/shared/fonds/graphique/graphique.component';

/** From the worst to the best, of 100 outcomes. */
const ISSUES = ['defavorable', 'moyen', 'favorable'] as const;
const COULEURS = ['#d9a441', '#7fb7c4', '#3c9a6b'];

export interface Cone {
  serie: Projection['serie'];
  /** Years until the money is wanted, one at least. */
  duree: number;
  /** The money is wanted within the year: the figures are those of one year ahead. */
  isSousUnAn?: boolean;
  /** Placed today, in euros. */
  montant: number;
}

/** Four lines part the outcomes, from the lowest to the highest; the median that comes before them is not drawn. */
const getLignes = ({ serie }: Cone) => serie.slice(1, 5).map(({ data }) => data);

/** Yearly values, from today on. */
const getValeursAnnuelles = (mois: readonly number[]) => mois.filter((_, i) => i % 12 === 0);

/** An estimate has no cents. */
const enEuros = (montant: number, lng: string) =>
  `${new Intl.NumberFormat(lng, { maximumFractionDigits: 0 }).format(montant)}\u00a0€`;

/** The value of the money at the target date, for each kind of outcome. */
export function getIssues(cone: Cone, lng: string) {
  const valeurs = getLignes(cone).map((ligne) => ligne[Math.min(Math.round(cone.duree * 12), ligne.length - 1)]);
  return ISSUES.map((issue, i) => ({
    issue,
    couleur: COULEURS[i],
    de: enEuros(valeurs[i], lng),
    a: enEuros(valeurs[i + 1], lng),
  }));
}

export function getGraphiqueCone(cone: Cone, lng: string, textes: { annee: string; lignes: string[] }): Graphique {
  const lignes = getLignes(cone).map(getValeursAnnuelles);
  const annees = lignes[0].map((_, annee) => annee);
  const fin = Math.floor(cone.duree) + ANNEES_APRES;
  const euros = (montant: number) => enEuros(montant, lng);
  const plat = { pointRadius: 0, pointHitRadius: 0 };
  const [bas, haut] = [Math.min(...lignes[0], cone.montant), Math.max(...lignes[3], cone.montant)];
  return {
    table: {
      titres: [textes.annee, ...textes.lignes],
      lignes: annees.map((annee) => [String(annee), ...lignes.map((ligne) => euros(ligne[annee]))]),
    },
    config: {
      type: 'line',
      data: {
        datasets: [
          ...lignes.map((ligne, i) => ({
            data: ligne.map((y, x) => ({ x, y })),
            borderColor: i ? COULEURS[i - 1] : COULEURS[0],
            borderWidth: 1.5,
            fill: i ? '-1' : false,
            backgroundColor: `${COULEURS[i - 1] ?? COULEURS[0]}66`,
            ...plat,
            pointHitRadius: 20,
          })),
          {
            data: Array.from({ length: fin + 1 }, (_, x) => ({ x, y: cone.montant })),
            borderColor: '#17202b',
            borderWidth: 2,
            borderDash: [6, 4],
            ...plat,
          },
          { data: [bas, haut].map((y) => ({ x: cone.duree, y })), borderColor: '#989595', borderWidth: 2, ...plat },
        ],
      },
      options: {
        interaction: { mode: 'nearest', axis: 'x', intersect: false },
        scales: {
          x: {
            type: 'linear',
            min: 0,
            max: fin,
            title: { display: true, text: textes.annee },
            ticks: { precision: 0 },
            grid: { display: false },
          },
          y: { ticks: { maxTicksLimit: 6, callback: (montant) => euros(Number(montant)) } },
        },
        plugins: {
          tooltip: {
            displayColors: false,
            filter: ({ datasetIndex }) => datasetIndex < lignes.length,
            callbacks: {
              title: ([point]) => (point ? `${textes.annee} ${point.parsed.x}` : ''),
              label: ({ datasetIndex, parsed }) => `${textes.lignes[datasetIndex]} ${euros(parsed.y ?? 0)}`,
            },
          },
        },
      },
    },
  };
}
