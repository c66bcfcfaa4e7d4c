import type { VersementPropose } from '../src/app/core/abondement/abondement.model.ts';
import { estAbondable, round, somme } from './portefeuille.ts';
import type { Saver } from './savers/index.ts';

/** What is left of a top-up once social levies are taken. */
export const getNet = (brut: number) => round(brut * 0.903);

export interface LigneAbondee {
  idDispositif: string;
  idFonds: string;
  brut: number;
  net: number;
}

interface Ligne {
  idDispositif: string;
  idFonds: string;
  valeur: number;
}

/** The employer adds as much as the saver pays in, up to what is left of the year's ceiling. */
export function abonder({ plans, abondement }: Saver, lignes: readonly Ligne[]): LigneAbondee[] {
  let restant = abondement?.restant ?? 0;
  return lignes.flatMap(({ idDispositif, idFonds, valeur }) => {
    const plan = plans.find((autre) => autre.idDispositif === idDispositif);
    const brut = plan && estAbondable(plan, idFonds) ? Math.min(valeur, restant) : 0;
    restant = somme([restant, -brut]);
    return brut ? [{ idDispositif, idFonds, brut, net: getNet(brut) }] : [];
  });
}

/** Counts a top-up that was given. */
export function consommer(saver: Saver, lignes: readonly LigneAbondee[]) {
  const { percu = 0, restant = 0 } = saver.abondement ?? {};
  const brut = somme(lignes.map((ligne) => ligne.brut));
  if (brut) saver.abondement = { percu: somme([percu, brut]), restant: somme([restant, -brut]) };
}

/** What the saver should still pay in, and where. */
export function optimiser({ plans, abondement }: Saver, idEnt: string, groupe = ''): VersementPropose[] {
  const mtAbondement = abondement?.restant ?? 0;
  const plan = plans.find((autre) => autre.idEntreprise === idEnt && estAbondable(autre));
  if (!plan || !mtAbondement || groupe === 'PERCO') return [];
  return [
    {
      idDispositif: plan.idDispositif,
      codeDispositifMetier: plan.codeDispositifMetier ?? plan.codeDispositif,
      libelleDispositifMetier: plan.libelleDispositifMetier ?? plan.libelleDispositif,
      titreDispositif: plan.libelleDispositif,
      typeDispositif: plan.typeDispositif,
      idRegle: 'R1',
      mtVersement: mtAbondement,
      mtAbondement,
      mtAbondementNet: getNet(mtAbondement),
    },
  ];
}
