import type { Saver } from '../commun/saver.ts';
import { avecVersements } from '../ordres/passe.ts';
import { adele } from './adele.ts';
import { AUTRES } from './autres.ts';
import { camilleMartin } from './camille.ts';
import { conseiller } from './conseiller.ts';
import { jeanne } from './jeanne.ts';
import { leo } from './leo.ts';
import { lucie } from './lucie.ts';
import { marc } from './marc.ts';
import { margot } from './margot.ts';
import { marthe } from './marthe.ts';
import { nadia } from './nadia.ts';
import { nina } from './nina.ts';
import { sofia } from './sofia.ts';
import { yanis } from './yanis.ts';

/** The savers that ship with the demo, by login. */
export const SAVERS: Record<string, Saver> = Object.fromEntries(
  [
    camilleMartin,
    lucie,
    jeanne,
    ...AUTRES,
    leo,
    margot,
    sofia,
    yanis,
    adele,
    marc,
    marthe,
    nina,
    nadia,
    conseiller,
  ].map((saver) => [saver.individu.login, avecVersements(saver)]),
);
