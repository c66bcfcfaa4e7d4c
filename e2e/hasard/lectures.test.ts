import '@angular/compiler';
import { getGraines, LOGIN, PATIENCE, serveur, tirer } from './savers.ts';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { FluxState } from '@app/core/flux';
import { FluxChange } from '@app/core/flux/flux.state';
import { type DashboardComponent } from '@app/dashboard/dashboard.component';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { expect, test } from 'vitest';
import { Tirage } from '../../demo-backend/savers/tirage.ts';
import { completerFenetre } from '../jsdom/fenetre.ts';
import { lireStyles, lireVu, serrer } from '../jsdom/style.ts';
import { Application } from './application.ts';
import { toucher } from './gestes.ts';
import { comparer, DESSUS, type Faute, getChange, isFondee, type Marche } from './lectures.ts';
import { Ferme, lireAccueil, repondreA } from './pages.ts';
import { avancer, getDeparts } from './parcours.ts';
import { Impatience, Retards } from './retards.ts';

const GRAINE = Number(process.env.GRAINE ?? 1);
const NOMBRE = Number(process.env.NOMBRE ?? 15);
/** All that begins there, in place of some by chance: `DEPART=/rachat`. */
const { DEPART } = process.env;
/** Only reads whose address has this: `LECTURE=optionsPaiement`. */
const LECTURE = process.env.LECTURE ?? '';
/** So often an impatient saver touches something. */
const GESTES = 25;
/** No order has more pages. */
const PAGES = 30;

/** Behind the address of a page that is answered, and still open. */
const REPONDUE = ' (answered)';
/** Behind that of a page that is opened once an order has left. */
const ENVOYE = ' (afterwards)';

completerFenetre();

/** Each order has its own. */
const REFERENCE = /\b[0-9A-F]{8}\b/g;

const rien = () => undefined;
// Documents, and the page of a bank, open elsewhere.
window.open = () => null;
HTMLFormElement.prototype.submit = rien;

/** The same saver again, to whom nothing has happened yet. */
function accueillir(graine: number) {
  const r = new Tirage(graine);
  const { saver } = tirer(r);
  Object.assign(saver.individu, { login: LOGIN, codeLangue: 'FRA' });
  serveur.demo.savers.set(LOGIN, saver);
  serveur.demo.memory('demandesRecues').clear();
  serveur.demo.requests = [];
  return { saver, r };
}

/** Each page draws its choices from its own address, so that one missing choice moves no other. */
const tirerPage = (graine: number, adresse: string) =>
  new Tirage([...adresse].reduce((somme, lettre) => (Math.imul(somme, 31) + lettre.charCodeAt(0)) | 0, graine));

/** The calls since the last time. Before anything is sent, all of them only read. */
const getLectures = () =>
  [...new Set(serveur.demo.requests.splice(0).map(({ method, url }) => `${method} ${url}`))].filter((une) =>
    une.includes(LECTURE),
  );

function casser(lecture = '') {
  const [method, url = ''] = lecture.split(' ');
  const path = `^${url.replace(/[.*+?^${}()|[\]\\]/g, '\\$&').replace(REFERENCE, REFERENCE.source)}$`;
  serveur.demo.faults = lecture ? [{ path, method, status: 500 }] : [];
}

function lire({ dits }: Application): string[] {
  lireStyles();
  return [...lireVu(document.body).split('\n'), ...dits.splice(0)];
}

/** What was answered in flows: the first steps after a login are none. */
const lireReponses = () =>
  Object.entries(getFlux()).flatMap(([nom, flux]) =>
    nom !== 'accueil' && Object.keys(flux?.reponses ?? {}).length ? [flux!.reponses] : [],
  );

const getFlux = () => TestBed.inject(Store).selectSnapshot(FluxState.tous);

/**
 * From page to page, to the last one, whose order can then be sent; meanwhile one read fails. `flux`: what the tab keeps of
 * a way that has led there.
 */
async function marcher(
  graine: number,
  depart: string,
  pages = PAGES,
  panne?: string,
  flux: ReturnType<typeof getFlux> = {},
): Promise<Marche> {
  accueillir(graine);
  casser(panne);
  const application = await Application.ouvrir(serveur, LOGIN, true);
  for (const [nom, etat] of Object.entries(flux))
    if (etat) TestBed.inject(Store).dispatch(new FluxChange(nom, { ...etat, debut: 0 }));
  const vues: Marche['vues'] = new Map();
  let apres = '';
  const voir = (quand = '', lues = lire(application), adresse = application.adresse) => {
    const page = (adresse + apres + quand).replace(REFERENCE, '#');
    const propres = lues.map((ligne) => serrer(ligne).replace(REFERENCE, '#')).filter(Boolean);
    const lignes = new Set([...(vues.get(page)?.lignes ?? []), ...propres]);
    vues.set(page, { lignes, reponses: JSON.stringify(lireReponses()) });
  };
  const ouvrir = async () => {
    await application.page();
    await application.deplier((nom, lues) => voir(nom && DESSUS + nom, lues));
  };
  /** Answers whether it has left. Some savers then look at it, or begin another one. */
  const envoyer = async () => {
    const { adresse } = application;
    casser(panne);
    await application.signer();
    voir('', application.dits.splice(0), adresse);
    await ouvrir();
    if (application.adresse === adresse) return false;
    const r = tirerPage(graine, depart);
    if (r.parfois(40)) {
      apres = ENVOYE;
      await application.aller(r.un(['/operations', depart]));
      await ouvrir();
    }
    return true;
  };
  try {
    await application.aller(depart);
    for (let page = 1; ; page++) {
      await ouvrir();
      if (page === pages) return { vues };
      const r = tirerPage(graine, application.adresse);
      const suite = await avancer(application, r, rien, () => voir(REPONDUE));
      if (typeof suite === 'string') {
        if (suite) return { vues, raison: suite };
      } else if ('packs' in suite) {
        const { packs, pilotes } = suite;
        return { vues, fin: `papers ${packs.map(({ id }) => id)}`, envoyer: pilotes ? undefined : envoyer };
      } else {
        const { prevision } = suite;
        const signee = prevision();
        if (!signee) return { vues, raison: 'nothing to sign' };
        return { vues, fin: 'order', prevision, signee, envoyer: signee.raison ? undefined : envoyer };
      }
    }
  } catch (raison) {
    if (!vues.has(application.adresse)) voir();
    return { vues, raison: `${raison}` };
  }
}

/**
 * What the last look, before the signed order leaves, finds changed. Nothing where it gets no answer: nothing leaves then.
 * `manque`: the read that the order was signed without.
 */
async function regarder({ vues, prevision, signee }: Marche, panne?: string, manque?: string) {
  casser(panne);
  const actuelle = prevision && (await firstValueFrom(prevision.prevoir()).catch(() => undefined));
  return signee && actuelle && getChange(signee, actuelle, [...vues.keys()][0], manque);
}

/** The first page has answers of those before it. */
const isRepondue = ({ vues }: Marche) => [...vues.values()][0].reponses !== '[]';

/** Some have come some pages far, and open the last of them anew. */
async function commencer(graine: number, depart: string, pages?: number) {
  const r = tirerPage(graine, `${depart} anew`);
  if (pages || !r.parfois(40)) return { depart };
  await marcher(graine, depart, r.entier(2, 5));
  return { depart: TestBed.inject(Router).url, flux: getFlux() };
}

/** All that one way of a saver loses without a word, where one of its reads fails. */
async function essayer(graine: number, debut: string, pages?: number): Promise<Faute[]> {
  const fautes: Faute[] = [];
  const { depart, flux } = await commencer(graine, debut, pages);
  const normale = await marcher(graine, depart, pages, undefined, flux);
  const lectures = getLectures();
  await regarder(normale);
  const dernieres = getLectures();
  for (const lecture of dernieres) {
    const lignes = (await regarder(normale, lecture)) ?? (isFondee(depart, lecture) ? [] : ['+ nothing leaves']);
    fautes.push({ lecture, page: `${depart}, as the order leaves`, lignes });
  }
  getLectures();
  const avant = { ...normale, vues: new Map(normale.vues) };
  if ((await normale.envoyer?.()) === false) fautes.push({ lecture: '', page: depart, lignes: ['+ nothing leaves'] });
  const suivantes = getLectures().filter((une) => une.startsWith('GET'));
  for (const lecture of new Set([...lectures, ...suivantes])) {
    const autre = await marcher(graine, depart, pages, lecture, flux);
    if (flux && isRepondue(normale) && !isRepondue(autre))
      fautes.push({ lecture, page: depart, lignes: ['+ begins anew'] });
    // The last look asks for no others.
    if (dernieres.includes(lecture)) {
      const lignes = (await regarder(autre, undefined, lecture)) ?? [];
      fautes.push({ lecture, page: `${depart}, once it answers again`, lignes });
    }
    // Without the others the last page says what it signs, and the confirmation repeats it.
    const isSuivie = suivantes.includes(lecture);
    if (isSuivie) await autre.envoyer?.();
    fautes.push(...comparer(isSuivie ? normale : avant, autre, lecture));
  }
  return fautes.filter(({ lignes }) => lignes.length);
}

/** All that goes wrong where the saver does not wait for what he presses. Who leaves comes back. */
async function courir(graine: number, depart: string): Promise<Faute[]> {
  accueillir(graine);
  casser();
  const r = tirerPage(graine, depart);
  const retards = new Retards(r);
  const application = await Application.ouvrir(serveur, LOGIN, true, retards);
  await application.aller(depart);
  for (let geste = 0; geste < GESTES; geste++) {
    if (application.adresse === '/dashboard') await application.aller(depart);
    const { adresse } = application;
    try {
      const page = await application.page();
      if (repondreA(page) && r.parfois(60)) await avancer(application, r, rien);
      else await application.suivre(() => toucher(r, application.code));
    } catch (raison) {
      if (!(raison instanceof Impatience || raison instanceof Ferme))
        return [...retards.fautes, { lecture: '', page: adresse, lignes: [`+ ${raison}`] }];
      await application.aller(adresse);
    }
  }
  return retards.fautes;
}

const PROFIL = ['coordonnees', 'coordonnees-bancaires', 'epargnant', 'etat-civil'].map((page) => `/profil/${page}`);

/** Where the saver goes from the home: to an order, and to another page. */
async function getChemins(graine: number) {
  const { saver, r } = accueillir(graine);
  const application = await Application.ouvrir(serveur, LOGIN, true);
  await application.aller('/dashboard');
  const accueil = lireAccueil((await application.page()) as DashboardComponent, rien);
  const liens = [...document.querySelectorAll('a[href^="#/"]')].map((lien) => lien.getAttribute('href')!.slice(1));
  const choisir = (departs: string[], nombre: number, pages?: number) =>
    (DEPART ? departs.filter((depart) => depart.startsWith(DEPART)) : r.quelques(departs, nombre)).map((depart) => ({
      depart,
      pages,
    }));
  return [
    ...choisir([...accueil.ordres, ...getDeparts(saver, r)], 1),
    ...choisir([...new Set(['/dashboard', '/operations', '/versement/abondement', ...PROFIL, ...liens])], 1, 1),
  ];
}

/** Walks many savers, and tells what goes wrong by what causes it: what only differs by its numbers is the same. */
async function essayerTous(essayer: (graine: number, depart: string, pages?: number) => Promise<Faute[]>) {
  const causes = new Map<string, { fois: number; quoi: string }>();
  for (const graine of getGraines(GRAINE, NOMBRE)) {
    for (const { depart, pages } of await getChemins(graine)) {
      for (const { lecture, page, lignes } of await essayer(graine, depart, pages)) {
        const cause = `${lecture} ${page.replace(REPONDUE, '')}`.replace(/\d+/g, '#');
        const quoi = [`GRAINE=${graine} DEPART='${depart}' LECTURE='${lecture}'`, page, ...lignes].join('\n');
        const { fois = 0, ...premiere } = causes.get(cause) ?? { quoi };
        // Many savers take long.
        if (!fois) process.stderr.write(`${quoi}\n\n`);
        causes.set(cause, { ...premiere, fois: fois + 1 });
      }
    }
  }
  const toutes = [...causes.values()].sort((a, b) => b.fois - a.fois);
  expect(toutes.map(({ fois, quoi }) => `${fois} x ${quoi}`).join('\n\n')).toBe('');
}

const QUI = `${NOMBRE} savers by chance`;
test(`${QUI} miss one read, from GRAINE=${GRAINE}`, { timeout: PATIENCE }, () => essayerTous(essayer));
test(`${QUI} do not wait, from GRAINE=${GRAINE}`, { timeout: PATIENCE }, () => essayerTous(courir));
