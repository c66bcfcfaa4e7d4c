import '@angular/compiler';
import { inspect, isDeepStrictEqual } from 'node:util';
import { beforeAll, expect, test, vi } from 'vitest';
import { jourReel, setAvance, setOrigine } from '../../demo-backend/jours.ts';
import { tirerSaver } from '../../demo-backend/savers/hasard.ts';
import { type Saver } from '../../demo-backend/savers/saver.ts';
import { Tirage } from '../../demo-backend/savers/tirage.ts';
import { createServer } from '../../demo-backend/server.ts';
import { isContratDemande, vivre } from './jours.ts';
import { parcourir } from './parcours.ts';
import { type DemandeEnvoyee, type Faute, getFaute, getFauteSuite, type OrdreSigne, type Parcours } from './regles.ts';

const GRAINE = Number(process.env.GRAINE ?? 1);
const NOMBRE = Number(process.env.NOMBRE ?? 100);
/** Only savers whose record has some of this: `AVEC=rachatsProgrammes`. */
const AVEC = process.env.AVEC as keyof Saver | undefined;
const LOGIN = '90000000';
/** It is that day before any module asks which one it is. */
const AUJOURDHUI = vi.hoisted(() => {
  const jour = Date.parse('2027-03-10T09:00:00Z');
  vi.useFakeTimers({ toFake: ['Date'], now: jour });
  return jour;
});
/** Around these many days are closed: Easter, Ascension, Whitsun, and others that lengthen a weekend. */
const PONTS = ['2027-03-25', '2027-05-05', '2027-05-14', '2027-07-13', '2027-10-29', '2027-11-10'];

/** A moment of the year, in Paris. Its last days and long weekends come more often than others. */
function tirerMoment(r: Tirage): number {
  const jour = r.parfois(25)
    ? `2027-12-${r.entier(23, 31)}`
    : r.parfois(20)
      ? r.un(PONTS)
      : new Date(AUJOURDHUI + r.entier(0, 364) * 86_400_000).toISOString().slice(0, 10);
  return Date.parse(`${jour}T${r.un(['10:00', '10:00', '18:30', '23:50'])}`);
}

/** On a busy machine too. */
const PATIENCE = 3_600_000;

let serveur: Awaited<ReturnType<typeof createServer>>;

beforeAll(async () => {
  // The back end prints the codes that it sends.
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
    now: AUJOURDHUI,
  });
  serveur = await createServer();
}, PATIENCE);

interface Cas extends Faute {
  quand: string;
  /** The draws that make the saver, and his choices. */
  tires: readonly number[];
  saver: unknown;
  parcours: Pick<Parcours, 'chemin' | 'reponses'>[];
}

function tirer(r: Tirage) {
  const moment = tirerMoment(r);
  vi.setSystemTime(moment);
  setAvance(0);
  setOrigine(jourReel());
  serveur.demo.savers.clear();
  serveur.demo.vivre();
  return { moment, saver: tirerSaver(r) };
}

const isVoulu = ({ saver }: { saver: Saver }) => !AVEC || Object.values(saver[AVEC] ?? {}).length > 0;

/** A saver by chance gives some orders by chance: answers the first rule that breaks. */
async function essayer(r: Tirage): Promise<Cas | undefined> {
  const { moment, saver } = tirer(r);
  serveur.demo.savers.set(LOGIN, structuredClone({ ...saver, individu: { ...saver.individu, login: LOGIN } }));
  const tous: Cas['parcours'] = [];
  const signes: OrdreSigne[] = [];
  const demandes: DemandeEnvoyee[] = [];
  for (let ordres = r.un([1, 2, 3]); ordres; ordres--) {
    const parcours = await parcourir(serveur, LOGIN, r);
    const { chemin, reponses } = parcours;
    tous.push({ chemin, reponses });
    if (parcours.ordre) signes.push(parcours.ordre);
    if (parcours.demande) demandes.push(parcours.demande);
    const faute = getFaute(parcours) ?? (ordres === 1 ? await vieillir(saver, signes, demandes, r, tous) : undefined);
    if (faute) {
      const quand = new Date(moment).toLocaleString('sv-SE');
      const simple = tirerSaver(new Tirage([]));
      return { ...faute, quand, tires: r.tires, saver: getPropres(saver, simple), parcours: tous };
    }
  }
  return undefined;
}

async function vieillir(
  avant: Saver,
  ordres: OrdreSigne[],
  demandes: DemandeEnvoyee[],
  r: Tirage,
  tous: Cas['parcours'],
): Promise<Faute | undefined> {
  let faute: Faute | undefined;
  // Other orders are under way: some of their money may be in no plan.
  const vecu = await vivre(serveur, LOGIN, r, async () => {
    const isSortie = isContratDemande(serveur.demo.savers.get(LOGIN)!);
    const voulus = isSortie ? ['/arbitrage', '/versement'] : ['/rachat', '/divep'];
    const { chemin, reponses, ...parcours } = await parcourir(serveur, LOGIN, r, voulus);
    tous.push({ chemin, reponses });
    faute = getFaute({ chemin, reponses, ...parcours });
    if (parcours.ordre) ordres.push(parcours.ordre);
    if (parcours.demande) demandes.push(parcours.demande);
  });
  return faute ?? getFauteSuite({ avant, ordres, demandes, ...vecu, apres: serveur.demo.savers.get(LOGIN)! });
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

const decrire = ({ regle, quand, quoi, saver, parcours }: Cas, graine: number) =>
  inspect(
    { regle, GRAINE: graine, quand, quoi, saver, parcours },
    { depth: 9, breakLength: 160, maxStringLength: 400 },
  );

test(`${NOMBRE} savers by chance, from GRAINE=${GRAINE}`, { timeout: PATIENCE }, async () => {
  const fautes = new Map<string, string>();
  for (let graine = GRAINE, reste = NOMBRE; reste; graine++) {
    if (!isVoulu(tirer(new Tirage(graine)))) continue;
    reste--;
    const cas = await essayer(new Tirage(graine)).catch((cause: unknown) => {
      throw new Error(`GRAINE=${graine}`, { cause });
    });
    if (!cas || fautes.has(cas.regle)) continue;
    // The plainest case takes minutes.
    process.stderr.write(`GRAINE=${graine}: ${cas.regle}\n`);
    fautes.set(cas.regle, decrire(await reduire(cas), graine));
  }
  expect([...fautes.values()].join('\n\n')).toBe('');
});
