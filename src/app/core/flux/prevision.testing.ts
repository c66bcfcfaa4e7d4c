import { expect } from 'vitest';
import { getSomme } from '../utils/money';
import { type Prevision } from './effet';

/** Answers a whole number below its argument. */
export type Tirer = (max: number) => number;

/** Tries cases drawn at random, the same at each run. */
export function tirages(nombre: number, essayer: (tirer: Tirer) => void) {
  let etat = 20_261_223;
  const tirer: Tirer = (max) => {
    etat = (etat * 48_271) % 2_147_483_647;
    return etat % max;
  };
  for (let essai = 0; essai < nombre; essai++) essayer(tirer);
}

/** Every figure of a last page is known, and they add up: what leaves and is added, less what it costs, arrives. */
export function expectJuste({ montant, effet }: Prevision) {
  const { depart, ajout, frais, prelevements, dettes, arrivees = [] } = effet;
  const arrive = arrivees.map((arrivee) => arrivee.montant);
  const lignes = arrivees.flatMap(({ fonds = [] }) => fonds.map((fond) => fond.montant));
  const montants = [montant, depart?.montant ?? 0, depart?.parts ?? 0, frais ?? 0, ...arrive, ...lignes];
  expect(montants.filter((valeur) => !(valeur >= 0 && valeur < Infinity))).toEqual([]);
  const couts = [frais, prelevements, dettes].map((cout) => -(cout ?? 0));
  expect(getSomme(arrive)).toBe(getSomme([depart?.montant, ajout?.net ?? ajout?.montant, ...couts]));
  for (const { fonds, montant: place } of arrivees) {
    if (fonds) expect(getSomme(fonds.map((fond) => fond.montant))).toBe(place);
  }
}
