import { getDifference, type Prevision } from '@app/core/flux';
import { type Prevue } from '@app/shared/flux/prevue';

/** What a page says, and what had been answered by then. */
interface Vue {
  lignes: ReadonlySet<string>;
  reponses: string;
}

/** A way through pages, by their addresses. */
export interface Marche {
  vues: Map<string, Vue>;
  /** The papers that the last page asks for, or the order that it signs. */
  fin?: string;
  prevision?: Prevue<Prevision>;
  signee?: Prevision;
  /** Sends what the last page asks for, and reads what follows. */
  envoyer?: () => Promise<boolean>;
  /** Why nobody came there. */
  raison?: string;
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
  /** These pages may open all the same. */
  ouvre?: RegExp;
  /** The order of such a flow may be another: its last page says what it does without. */
  ordre?: RegExp;
  pourquoi: string;
}

const PERMIS: readonly Permis[] = [
  { lecture: /\/(public\/configuration|api\/individu)$/, ferme: /^/, pourquoi: 'whose pages these are' },
  { lecture: /\/individu\/dispositifs/, ferme: /^/, pourquoi: 'what the saver holds' },
  { lecture: /\/arbitrages\//, ferme: /^\/arbitrage/, pourquoi: 'what can change funds' },
  {
    lecture: /\/individu\/per\//,
    ferme: /^\/(arbitrage|demande|rachat|versement)/,
    pourquoi: 'what a contract holds, and allows',
  },
  {
    lecture: /\/rachats(\/positions|\/simule|Programmes\/position)/,
    ferme: /^\/rachat/,
    pourquoi: 'what can be taken out, and what it brings',
  },
  {
    lecture: /-RACHAT-PROG/,
    ferme: /^\/rachat\/./,
    pourquoi: 'how regular withdrawals can be set, once they are chosen',
  },
  {
    lecture: /-RACHAT-PROG|rachatsProgrammes\/position/,
    lignes: /^. (arrêter(, ou changer de montant| ces retraits)|retirer régulièrement)$/i,
    pourquoi: 'a new regular withdrawal is begun before the old one is stopped: its pages tell whether it can be',
  },
  {
    lecture: /typeBO=|\/dispositifs\?codeLangueIso2=\w+$/,
    ferme: /^\/(versement|prime|transfert-cet|amed)/,
    pourquoi: 'where money can go',
  },
  { lecture: /\/bulletinsOptions/, ferme: /^\/(prime|transfert-cet|amed)/, pourquoi: 'what the letter asks' },
  {
    lecture: /\/(frais|initVersement)\?|simulationTarification/,
    ferme: /^\/versement/,
    pourquoi: 'what is taken, and what it costs',
  },
  { lecture: /_FONDS_POPIN/, ferme: /^/, pourquoi: 'what has to be read about a fund' },
  { lecture: /_FONDS_POPIN/, lignes: /aux dates cochées/, pourquoi: 'who is given no fund tries other dates' },
  { lecture: /\/optionsPaiement|-NOTAIRE/, ferme: /^\/rachat/, pourquoi: 'who gets the money, and how' },
  {
    lecture: /\/juridique\/|soustyperente/,
    ferme: /^\/(rachat|demande|dispositif)/,
    pourquoi: 'which papers are asked for',
  },
  {
    lecture: /\/optionsPaiement/,
    ordre: /^\/(prime|amed)/,
    lignes: /payé par|demandez-lui|vous recevez|sur votre compte|FR76/i,
    pourquoi: 'the deadline of a letter runs: its last page has said that nobody knows who pays',
  },
  {
    lecture: /\/api\/entreprise\/\d+$/,
    ferme: /^\/(versement|demande-rente|dispositif|arbitrage|divep)/,
    lignes:
      /citoyen ni résident|si vous l'êtes, appelez|cochez pour donner votre accord|une question|appelez-nous : 01|du lundi au vendredi/i,
    pourquoi:
      'the employer opens payments, and may close orders to who lives in the States; the saver of one that is not known declares more, or calls another number',
  },
  {
    lecture: /\/(api\/entreprise\/\d+|entreprises|per\/contrats|parametres\?nom=ACTIVATION-[A-Z2%-]+)$/,
    lignes:
      /^. (verser( régulièrement)?|faire un versement|changer de fonds|demander une rente|arrêter(, ou changer de montant| ces .*))$|n'accepte de versement|ce (plan (est vide|vous permet|prépare)|placement s'ajoute)|^- .*pas de changement de fonds en ligne|utilisez « retirer »|une question|du lundi|^\+ .*(contrat, |, CR-)/i,
    ouvre: /^\/(rachat\/frequence|arbitrage$)/,
    pourquoi: 'what is not known closes nothing, and the page behind tells',
  },
  {
    lecture: /\/payment\/call\//,
    lignes: /votre (banque|carte|versement|paiement)|payer|vérifier/i,
    pourquoi: 'a card whose page has not opened is still to be paid: nobody has to ask the bank',
  },
  {
    lecture: /\/salaries$/,
    ouvre: /^\/versement/,
    lignes: /ce que votre entreprise peut y ajouter compte dans sa limite/,
    pourquoi: 'who may pay in, and earn something, goes on: the pages before say that nobody knows',
  },
  {
    lecture: /PLAFOND_VVIND/,
    ferme: /^\/versement/,
    pourquoi: 'how much can be paid, and what has to be declared',
  },
  {
    lecture: /\/entreprise\/\d+\/dispositifs$/,
    ordre: /^\/arbitrage/,
    ouvre: /^\/arbitrage\//,
    lignes: /^(. soit [\d,\s]+ parts|\+ (effacer : )?PE[EIR][\w ]*)$/i,
    pourquoi: 'a few euros may not pay for a part whose price is learnt: then another amount, or plan, is chosen',
  },
  {
    lecture: /\/operations\?statut=/,
    lignes: /comme (mon|votre) épargne actuelle/i,
    pourquoi: 'what is held shows how to share new money only with all that is under way',
  },
  {
    lecture: /\/operations\?statut=/,
    ouvre: /^\/rachat\/avoirs-eligibles/,
    pourquoi: 'an event may free money that is on its way',
  },
  {
    lecture: /\/operations\?statut=/,
    lignes: /^\+ opération en cours$/i,
    pourquoi: 'what a fund keeps for an order is told without its name',
  },
  {
    lecture: /\/operations\?statut=/,
    lignes: /ne vous proposera plus l'argent pris dans/,
    pourquoi: 'the first page has said that what is under way is missing',
  },
  {
    lecture: /\/(dispositifs|operations)\?/,
    lignes: /^. environ [\d\s]+,\d\d €$/,
    pourquoi: 'the next regular withdrawal is told as about its amount',
  },
  { lecture: /DOC_FUTUR_RETRAITE/, lignes: /guide/i, pourquoi: 'nobody misses a guide that also stands elsewhere' },
  {
    lecture: /\/juridique\/|per\/contrats$|\/demandes$/,
    lignes: /contrat de retraite n'est pas compté/i,
    pourquoi: 'the page before has said that events, or requests, are missing',
  },
  { lecture: /\/rachats\/simule/, lignes: /soit environ/i, pourquoi: 'the last page tells what arrives' },
  {
    lecture: /\/projetsDivep/,
    lignes: /(suivi par|placé selon) notre conseil|^- [\d\s]+,\d\d €$/i,
    pourquoi: 'the page of the advice tells it, and how much it is',
  },
  {
    lecture: /\/(public\/configuration|api\/individu)$|DOC-CONTRAT/,
    lignes: /(documents|tarifs) .*contrats de retraite/i,
    pourquoi: 'both lead to the same fees',
  },
  {
    lecture: /\/(salaries|avoirsEligibles\/\d+|entreprise\/\d+)$/,
    ferme: /^\/demande-transfert-entrant\/./,
    pourquoi: 'what leaves a former employer, or another company of the group, once that is chosen',
  },
  { lecture: /\/listeValeurs\//, ferme: /^\/(divep|demande-rente)/, pourquoi: 'what there is to choose from' },
  {
    lecture: /divep|profilRisque|repartitionCible|\/dispositifs\?/i,
    ferme: /^\/divep/,
    ordre: /^\/divep/,
    pourquoi: 'what the advice rests on; its price is said not to be known',
  },
  {
    lecture: /\/dateVl\?/,
    lignes:
      /prochain prix|au prix du|^- \d+(er)? \S+ \d{4}$|prix chaque jour|prix ne change pas|bloqués? (jusqu'au|environ)|arrive au plus tard|^. (payé après|placé|déduit) (le|en|de)/i,
    pourquoi: 'a day that is not known is told as about when, or not at all',
  },
  {
    lecture: /\/dateVl\?/,
    lignes: /compte dans sa limite de|déduit de vos revenus de/,
    pourquoi: 'for which year a payment counts: its last page says that the day is missing',
  },
  {
    lecture: /\/dateVl\?/,
    lignes: /retraits? réguliers? (de \d|finiront|peut)/,
    pourquoi: 'without its day nobody knows which order comes first: the last page says that it is missing',
  },
  {
    lecture: /\/tarifDivep\//,
    lignes: /a changé depuis/,
    pourquoi: 'a price that was not known is told before it is paid',
  },
  {
    lecture: /\/api\/demandes$/,
    lignes: /^- (payé après le|placement vers)|^\+ placé vers/i,
    pourquoi: 'when money arrives is not told where its account may still be checked; the last page says so',
  },
  {
    lecture: /\/dispositifs\?|\/operations\?/,
    lignes: /en rente\. Nous vous écrirons/,
    pourquoi: 'the page of the papers has said that the amount is not known',
  },
  {
    lecture: /SEUIL_ALERTE/,
    lignes: /ce changement atteint|une question|du lundi/i,
    pourquoi: 'who has ordered it needs no warning',
  },
  { lecture: /PAIEMENT-NOTAIRE/, lignes: /aucun compte/i, pourquoi: 'who can pay no notary is asked for an account' },
  { lecture: /\/npai$/, lignes: /^/, pourquoi: 'no read: who confirms his address sends that' },
  {
    lecture: /\/dateVl\?|\/optionsPaiement|\/api\/demandes$|COMM-OFAC/,
    lignes: /pour recevoir cet argent plus tôt, utilisez « retirer »/i,
    pourquoi: 'who wants money sooner is led there all the same: only how soon is not told',
  },
  {
    lecture: /^/,
    lignes: /^\+ si vous avez fait un autre placement depuis/i,
    pourquoi: 'what nobody knows is told for who it may concern',
  },
  { lecture: /^/, lignes: /pas encore à jour/, pourquoi: 'the page says what it misses by itself' },
  { lecture: /\/public\/configuration$/, lignes: /Serveur/, pourquoi: 'nobody misses a version' },
  { lecture: /\/public\/aide\/|\/egain\//, lignes: /^/, pourquoi: 'nobody misses help that also stands elsewhere' },
];

/** How pages say that something could not be loaded. */
const DIT =
  /n['’](a|ont|avons) pas pu|ne s['’]affiche|ne savons pas|ne répond pas|réessay|pas (encore )?connue?s?\b|non connu|n['’]est pas disponible|ne s['’]ouvre pas|ne pouvons pas|contactez-nous pour en savoir plus|s['’]il y en a\b/i;

const AUCUN = /\baucune?\b|\brien\b/i;

/** Between the address of a page and what opens over it. */
export const DESSUS = ' > ';

const getPermis = (lecture: string) => PERMIS.filter((permis) => permis.lecture.test(lecture));

/** Whether nobody goes on without this read, with what begins there. */
export const isFondee = (depart: string, lecture: string) =>
  getPermis(lecture).some(({ ferme }) => ferme?.test(depart));

/** What a signed order would be turned down for, unless it may be another one without this read. */
export function getChange(signee: Prevision, actuelle: Prevision, depart: string, lecture = ''): string[] {
  if (getPermis(lecture).some(({ ordre }) => ordre?.test(depart))) return [];
  const difference = getDifference(signee, actuelle);
  const isAutre = difference || actuelle.raison !== signee.raison;
  return isAutre ? [`+ another order: ${JSON.stringify(difference ?? actuelle.raison)}`] : [];
}

export const getNeuves = (lignes: Vue['lignes'], connues: Vue['lignes']) =>
  [...lignes].filter((une) => !connues.has(une));

/** What a read that fails changes without a word. */
export function comparer(normale: Marche, autre: Marche, lecture: string): Faute[] {
  const pages = [...normale.vues.keys()].filter((page) => !page.includes(DESSUS));
  const toutes = new Set([...normale.vues.values()].flatMap(({ lignes }) => [...lignes]));
  const neuves = new Map(
    [...autre.vues].map(([page, { lignes }]) => [page, getNeuves(lignes, normale.vues.get(page)?.lignes ?? toutes)]),
  );
  const isDite = (page: string) => !!neuves.get(page)?.some((ligne) => DIT.test(ligne));
  // Nobody knows that there is none of what is missing, unless that stood there before.
  const isFausse = (ligne: string) =>
    AUCUN.test(ligne) && !DIT.test(ligne) && ![...toutes].some((connue) => connue.includes(ligne));
  const isDit = [...neuves.keys()].some(isDite);
  const ecart = pages.findIndex((page) => autre.vues.get(page)?.reponses !== normale.vues.get(page)?.reponses);
  // Who reads that a choice is missing makes another one: what follows can't be compared.
  const ouvertes = ecart < 0 ? pages : pages.slice(0, isDit ? ecart : ecart + 1);
  const communes = [...normale.vues.keys()].filter((page) => ouvertes.includes(page.split(DESSUS)[0]));
  const permis = getPermis(lecture).flatMap(({ lignes = [] }) => lignes);
  // A page that only opens without the read can be the first to tell something.
  const ajoutees = [...autre.vues].filter(([page]) => !normale.vues.has(page));
  const dites = new Set(ajoutees.flatMap(([, { lignes }]) => [...lignes]));
  const fautes = communes.flatMap((page) => {
    const sienne = autre.vues.get(page);
    if (!sienne) return [];
    const siennes = neuves.get(page)!;
    const perdues = getNeuves(normale.vues.get(page)!.lignes, new Set([...sienne.lignes, ...dites]));
    const lignes = [
      ...(isDite(page) || isDite(page.split(DESSUS)[0]) ? [] : perdues)
        .filter((ligne) => !siennes.some((neuve) => neuve.includes(ligne)))
        .map((ligne) => `- ${ligne}`),
      ...siennes.filter((ligne) => !isDite(page) || isFausse(ligne)).map((ligne) => `+ ${ligne}`),
    ];
    return { lecture, page, lignes: lignes.filter((ligne) => !permis.some((un) => un.test(ligne))) };
  });
  const fins = [normale, autre].filter(({ fin }) => fin).length;
  // Who reads that what a flow rests on is missing stops there, or goes on with what is left.
  const isPermis = !fins || (autre.fin && ecart >= 0) || (fins === 1 && isFondee(pages[0], lecture));
  const page = pages.at(ecart)!;
  const isOuvert = [...autre.vues.keys()].some(
    (une) => !normale.vues.has(une) && getPermis(lecture).some(({ ouvre }) => ouvre?.test(une)),
  );
  const [prevue, venue] = [normale, autre].map(({ vues, fin, raison }) =>
    [ecart >= 0 && (vues.get(page)?.reponses ?? [...vues.keys()].at(-1)), fin ?? raison].filter(Boolean).join(': '),
  );
  const change = normale.signee && autre.signee && getChange(normale.signee, autre.signee, pages[0], lecture);
  // Where both sign the same, their answers on the way may differ.
  if (venue !== prevue && change?.length !== 0 && !isOuvert && !(isDit && isPermis))
    fautes.push({ lecture, page, lignes: [`- ${prevue}`, `+ ${venue}${isDit ? ', and says so' : ''}`] });
  // A last page that is opened anew waits for the read, as the pages before it would have.
  else if (ecart < 0 && change && !(isDit && autre.signee?.raison && isFondee(pages[0], lecture)))
    fautes.push({ lecture, page, lignes: change });
  return fautes;
}
