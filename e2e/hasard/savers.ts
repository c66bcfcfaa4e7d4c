import { AUJOURDHUI } from './aujourdhui.ts';
import { vi } from 'vitest';
import { jourReel, setOrigine } from '../../demo-backend/commun/jours.ts';
import type { Saver } from '../../demo-backend/commun/saver.ts';
import { tirerSaver } from '../../demo-backend/savers/hasard.ts';
import { Tirage } from '../../demo-backend/savers/tirage.ts';
import { createServer } from '../../demo-backend/server.ts';

export const LOGIN = '90000000';
/** On a busy machine too. */
export const PATIENCE = 3_600_000;
/** Only savers whose record has some of this: `AVEC=rachatsProgrammes`. */
const AVEC = process.env.AVEC as keyof Saver | undefined;
/** Around these many days are closed: Easter, Ascension, Whitsun, and others that lengthen a weekend. */
const PONTS = ['2027-03-25', '2027-05-05', '2027-05-14', '2027-07-13', '2027-10-29', '2027-11-10'];

// The back end prints the codes that it sends.
vi.spyOn(console, 'log').mockImplementation(() => undefined);
vi.useFakeTimers({
  toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
  now: AUJOURDHUI,
});
export const serveur = await createServer();

/** A moment of the year, in Paris. Its last days and long weekends come more often than others. */
function tirerMoment(r: Tirage): number {
  const jour = r.parfois(25)
    ? `2027-12-${r.entier(23, 31)}`
    : r.parfois(20)
      ? r.un(PONTS)
      : new Date(AUJOURDHUI + r.entier(0, 364) * 86_400_000).toISOString().slice(0, 10);
  return Date.parse(`${jour}T${r.un(['10:00', '10:00', '18:30', '23:50'])}`);
}

/** A saver by chance, whom nobody else stands beside, at a moment of his own. */
export function tirer(r: Tirage) {
  const moment = tirerMoment(r);
  vi.setSystemTime(moment);
  setOrigine(jourReel());
  // What others have asked for is no repetition.
  serveur.demo.reset();
  serveur.demo.savers.clear();
  // He shares nothing with others that he can change.
  return { moment, saver: structuredClone(tirerSaver(r)) };
}

const isVoulu = ({ saver }: { saver: Saver }) => !AVEC || Object.values(saver[AVEC] ?? {}).length > 0;

/** So many savers, from a seed. */
export function* getGraines(graine: number, nombre: number) {
  for (let reste = nombre; reste; graine++) {
    if (!isVoulu(tirer(new Tirage(graine)))) continue;
    reste--;
    yield graine;
  }
}
