import '@angular/compiler';
import { getGraines, LOGIN, PATIENCE, serveur, tirer } from './savers.ts';
import { inspect, isDeepStrictEqual } from 'node:util';
import { expect, test } from 'vitest';
import type { Saver } from '../../demo-backend/commun/saver.ts';
import { tirerSaver } from '../../demo-backend/savers/hasard.ts';
import { Tirage } from '../../demo-backend/savers/tirage.ts';
import { isContratDemande, vivre } from './jours.ts';
import { parcourir } from './parcours.ts';
import { type DemandeEnvoyee, type Faute, getFaute, getFauteSuite, type OrdreSigne, type Parcours } from './regles.ts';

const GRAINE = Number(process.env.GRAINE ?? 1);
const NOMBRE = Number(process.env.NOMBRE ?? 100);

interface Cas extends Faute {
  quand: string;
  /** The draws that make the saver, and his choices. */
  tires: readonly number[];
  saver: unknown;
  parcours: Pick<Parcours, 'chemin' | 'reponses'>[];
}

/** A saver by chance gives some orders by chance: answers the first rule that breaks. */
async function essayer(r: Tirage): Promise<Cas | undefined> {
  const { moment, saver } = tirer(r);
  serveur.demo.savers.set(LOGIN, structuredClone({ ...saver, individu: { ...saver.individu, login: LOGIN } }));
  const tous: Cas['parcours'] = [];
  const signes: OrdreSigne[] = [];
  const demandes: DemandeEnvoyee[] = [];
  for (let ordres = r.un([1, 2, 3, 5]); ordres; ordres--) {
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
    const voulus = isSortie ? ['/arbitrage', '/versement'] : ['/rachat', '/divep', '/demande-rente'];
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
  for (const graine of getGraines(GRAINE, NOMBRE)) {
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
