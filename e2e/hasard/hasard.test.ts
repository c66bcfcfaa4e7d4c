import '@angular/compiler';
import { inspect, isDeepStrictEqual } from 'node:util';
import { beforeAll, expect, test, vi } from 'vitest';
import { setAvance } from '../../demo-backend/jours.ts';
import { tirerSaver } from '../../demo-backend/savers/hasard.ts';
import { type Saver } from '../../demo-backend/savers/saver.ts';
import { Tirage } from '../../demo-backend/savers/tirage.ts';
import { createServer } from '../../demo-backend/server.ts';
import { parcourir } from './parcours.ts';
import { type Faute, getFaute, getFauteSuite, type OrdreSigne, type Parcours } from './regles.ts';

const GRAINE = Number(process.env.GRAINE ?? 1);
const NOMBRE = Number(process.env.NOMBRE ?? 100);
const LOGIN = '90000000';
const AUJOURDHUI = '2027-03-10T09:00:00Z';
/** All orders are carried out by then. */
const JOURS = 40;

/** On a busy machine too. */
const PATIENCE = 3_600_000;

let serveur: Awaited<ReturnType<typeof createServer>>;

beforeAll(async () => {
  // The back end prints the codes that it sends.
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
  serveur = await createServer();
}, PATIENCE);

interface Cas extends Faute {
  /** The draws that make the saver, and his choices. */
  tires: readonly number[];
  saver: unknown;
  parcours: Pick<Parcours, 'chemin' | 'reponses'>[];
}

/** A saver by chance gives some orders by chance: answers the first rule that breaks. */
async function essayer(r: Tirage): Promise<Cas | undefined> {
  vi.setSystemTime(AUJOURDHUI);
  setAvance(0);
  const saver = tirerSaver(r);
  serveur.demo.savers = new Map([
    [LOGIN, structuredClone({ ...saver, individu: { ...saver.individu, login: LOGIN } })],
  ]);
  const tous: Cas['parcours'] = [];
  const signes: OrdreSigne[] = [];
  for (let ordres = r.un([1, 2, 3]); ordres; ordres--) {
    const parcours = await parcourir(serveur, LOGIN, r);
    const { chemin, reponses } = parcours;
    tous.push({ chemin, reponses });
    if (parcours.ordre) signes.push(parcours.ordre);
    const faute = getFaute(parcours) ?? (ordres === 1 ? vieillir(saver, signes) : undefined);
    if (faute)
      return { ...faute, tires: r.tires, saver: getPropres(saver, tirerSaver(new Tirage([]))), parcours: tous };
  }
  return undefined;
}

function vieillir(avant: Saver, ordres: readonly OrdreSigne[]): Faute | undefined {
  for (let jours = 0; jours < JOURS; jours++) serveur.demo.avancer();
  return getFauteSuite({ avant, ordres, apres: serveur.demo.savers.get(LOGIN)! });
}

/** What sets a record apart from a plain one: in a list, from its first. */
function getPropres(valeur: unknown, simple: unknown): unknown {
  if (Array.isArray(valeur) && Array.isArray(simple)) return valeur.map((un) => getPropres(un, simple[0]));
  if (!valeur || !simple || typeof valeur !== 'object' || Array.isArray(valeur)) return valeur;
  const membres = Object.entries(valeur).filter(([nom, sien]) => !isDeepStrictEqual(sien, simple[nom as keyof object]));
  return Object.fromEntries(membres.map(([nom, sien]) => [nom, getPropres(sien, simple[nom as keyof object])]));
}

/** The plainest case that breaks the same rule: draws are left out, or made 0, as long as it does. */
async function reduire(cas: Cas): Promise<Cas> {
  let plusSimple = cas;
  for (let taille = 64; taille; taille >>= 1) {
    for (let i = 0; i < plusSimple.tires.length; i += taille) {
      const { tires } = plusSimple;
      const [avant, dedans, apres] = [tires.slice(0, i), tires.slice(i, i + taille), tires.slice(i + taille)];
      const essais = [
        [...avant, ...apres],
        ...(dedans.some(Boolean) ? [[...avant, ...dedans.map(() => 0), ...apres]] : []),
      ];
      for (const essai of essais) {
        const autre = await essayer(new Tirage(essai));
        if (autre?.regle !== cas.regle || autre.tires.length > tires.length) continue;
        plusSimple = autre;
        break;
      }
    }
  }
  return plusSimple;
}

const decrire = ({ regle, quoi, saver, parcours }: Cas, graine: number) =>
  inspect({ regle, GRAINE: graine, quoi, saver, parcours }, { depth: 9, breakLength: 160, maxStringLength: 400 });

test(`${NOMBRE} savers by chance, from GRAINE=${GRAINE}`, { timeout: PATIENCE }, async () => {
  const fautes = new Map<string, string>();
  for (let graine = GRAINE; graine < GRAINE + NOMBRE; graine++) {
    const cas = await essayer(new Tirage(graine));
    if (cas && !fautes.has(cas.regle)) fautes.set(cas.regle, decrire(await reduire(cas), graine));
  }
  expect([...fautes.values()].join('\n\n')).toBe('');
});
