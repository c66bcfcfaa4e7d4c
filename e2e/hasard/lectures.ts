import { getDifference, type Prevision } from '@app/core/flux';
import { type Prevue } from '@app/shared/flux/prevue';

/** What a page says, line by line, and what flows had been answered by then. */
interface Vue {
  lignes: ReadonlySet<string>;
  reponses: string;
}

/** A way through pages, by their addresses. */
export interface Marche {
  vues: Map<string, Vue>;
  /** Why nobody goes on before the last page. */
  raison?: string;
  /** What the last page asks for, or has signed. */
  papiers?: string;
  prevision?: Prevue<Prevision>;
  signee?: Prevision;
}

export interface Faute {
  lecture: string;
  page: string;
  /** Behind "-" what is gone, behind "+" what is new. */
  lignes: readonly string[];
}

/** What a read that fails may do, and why. */
interface Permis {
  lecture: RegExp;
  /** Nobody goes on with what begins there, and reads why. */
  ferme?: RegExp;
  /** These lines may be gone, or be new, without a word. */
  lignes?: RegExp;
  pourquoi: string;
}

const PERMIS: readonly Permis[] = [
  { lecture: /\/(public\/configuration|api\/individu)$/, ferme: /^/, pourquoi: 'whose pages these are' },
  { lecture: /\/individu\/dispositifs/, ferme: /^/, pourquoi: 'what the saver holds' },
  { lecture: /\/arbitrages\/|\/individu\/per\//, ferme: /^\/arbitrage/, pourquoi: 'what can change funds' },
  {
    lecture: /\/rachats\/(positions|simule)/,
    ferme: /^\/rachat/,
    pourquoi: 'what can be taken out, and what it brings',
  },
  { lecture: /typeBO=/, ferme: /^\/(versement|prime|transfert-cet|amed)/, pourquoi: 'where money can go' },
  { lecture: /\/bulletinsOptions\?/, ferme: /^\/(prime|transfert-cet|amed)/, pourquoi: 'what the letter asks' },
  {
    lecture: /\/(frais|initVersement)\?|simulationTarification/,
    ferme: /^\/versement/,
    pourquoi: 'what is taken, and what it costs',
  },
  { lecture: /_FONDS_POPIN/, ferme: /^/, pourquoi: 'what has to be read about a fund' },
  { lecture: /\/optionsPaiement|-NOTAIRE/, ferme: /^\/rachat/, pourquoi: 'who gets the money, and how' },
  {
    lecture: /\/juridique\/|soustyperente/,
    ferme: /^\/(rachat|demande|dispositif)/,
    pourquoi: 'which papers are asked for',
  },
  { lecture: /divep|listeValeurs|profilRisque/i, ferme: /^\/divep/, pourquoi: 'what the advice rests on' },
  { lecture: /\/public\/aide\/|\/egain\//, lignes: /^/, pourquoi: 'nobody misses help that also stands elsewhere' },
];

/** How pages say that something could not be loaded. */
const DIT =
  /n['’](a|ont|avons) pas pu|ne s['’]affiche|ne savons pas|ne répond pas|réessay|pas (encore )?connue?s?\b|non connu|n['’]est pas disponible|s['’]il y en a\b/i;

const getPermis = (lecture: string) => PERMIS.filter((permis) => permis.lecture.test(lecture));

/** Whether nobody goes on without this read, with what begins there. */
export const isFondee = (depart: string, lecture: string) =>
  getPermis(lecture).some(({ ferme }) => ferme?.test(depart));

/** What a signed order would be turned down for. */
export function getChange(signee: Prevision, actuelle: Prevision): string[] {
  const difference = getDifference(signee, actuelle);
  const isAutre = difference || actuelle.raison !== signee.raison;
  return isAutre ? [`+ the order has changed: ${JSON.stringify(difference ?? actuelle.raison)}`] : [];
}

const getNeuves = (vue: Vue, connues: Vue['lignes']) => [...vue.lignes].filter((ligne) => !connues.has(ligne));
const isDite = (lignes: readonly string[]) => lignes.some((ligne) => DIT.test(ligne));

/** What a read that fails changes without a word. */
export function comparer(normale: Marche, autre: Marche, lecture: string): Faute[] {
  const fautes: Faute[] = [];
  const [depart] = normale.vues.keys();
  let page = depart;
  let isDit = false;
  const noter = (...lignes: string[]) => {
    const neuves = lignes.filter((ligne) => !fautes.some((faute) => faute.lignes.includes(ligne)));
    if (neuves.length) fautes.push({ lecture, page, lignes: neuves });
    return fautes;
  };
  /** An order that rests on the read waits for it, and says so. A page that stands alone only says so. */
  const arreter = (suite: string) => {
    const isSeule = !normale.raison && !normale.papiers && !normale.signee;
    return isDit && (isSeule || (autre.raison && isFondee(depart, lecture)))
      ? fautes
      : noter(`- ${suite}`, `+ ${autre.raison ?? 'goes on'}${isDit ? ', and says so' : ''}`);
  };
  const connues = new Set([...normale.vues.values()].flatMap(({ lignes }) => [...lignes]));
  const isDitAilleurs = () =>
    [...autre.vues].some(([une, vue]) => !normale.vues.has(une) && isDite(getNeuves(vue, connues)));
  for (const [adresse, vue] of normale.vues) {
    const sienne = autre.vues.get(adresse);
    const neuves = sienne ? getNeuves(sienne, vue.lignes) : [];
    const isAutre = sienne?.reponses !== vue.reponses;
    const isDitIci = isDite(neuves) || (isAutre && isDitAilleurs());
    isDit ||= isDitIci;
    if (!sienne) return arreter(`goes on to ${adresse}`);
    page = adresse;
    // Who reads that a choice is missing makes another one.
    if (isAutre && isDit) return autre.raison && !normale.raison ? arreter('goes on') : fautes;
    const manquent = getNeuves(vue, sienne.lignes);
    const lignes = [...manquent.map((une) => `- ${une}`), ...neuves.map((une) => `+ ${une}`)];
    const permis = getPermis(lecture).flatMap((un) => un.lignes ?? []);
    if (!isDitIci) noter(...lignes.filter((ligne) => !permis.some((un) => un.test(ligne))));
    if (isAutre) return noter(`- ${vue.reponses}`, `+ ${sienne.reponses}`);
  }
  if (autre.raison !== normale.raison) return arreter(normale.raison ?? 'the last page');
  if (autre.papiers !== normale.papiers) noter(`- papers ${normale.papiers}`, `+ papers ${autre.papiers}`);
  return normale.signee && autre.signee ? noter(...getChange(normale.signee, autre.signee)) : fautes;
}
