import type { ModeReglement } from '../../src/app/core/versement/versement.service.ts';

interface Moyen {
  /** Its code in retirement contracts. */
  contrat: string;
  /** An order waits for it before anything is placed. */
  attente?: Attente;
}

interface Attente {
  /** For how many open days. */
  jours: number;
  /** It comes at once, or never. */
  isEnLigne?: true;
  /** How it goes back once it has come. */
  retour: 'CHQOUT' | 'CBQOUT';
}

/** How savers pay. */
export const MOYENS: Record<ModeReglement, Moyen> = {
  CHQIN: { contrat: 'CHQ', attente: { jours: 5, retour: 'CHQOUT' } },
  CBQIN: { contrat: 'CB', attente: { jours: 1, isEnLigne: true, retour: 'CBQOUT' } },
  PRELEV: { contrat: 'PRELEV' },
};

/** By the code of a savings plan or of a contract: the money that an order waits for. */
export const getAttente = (code = '') =>
  Object.entries(MOYENS).find(([type, { contrat }]) => [type, contrat].includes(code))?.[1].attente;
