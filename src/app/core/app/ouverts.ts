import { completerEntree, type Entree, lireEntree } from './entree';

interface Ouvert {
  adresse: string;
  /** Back was pressed: it closes, or stays. */
  revenir: () => void;
}

/**
 * What stands over the page, one over the other. Together they have one place in the browser's history, after that of the
 * page. Back leads to the page, and what is still open then takes the same place again: who adds one after Back, before
 * the next touch, has the browser pass over all places of the application.
 */
let ouverts: Ouvert[] = [];
/** They wait until what has closed has no place any more. */
const suites: (() => void)[] = [];

let page = location.href;
/** The page's place is the next one in the history, or the browser is on its way to it or from it. */
let place: 'suivante' | 'enRoute' | undefined;
/** What the page's entry in the history kept when it was left for its place. */
let etat: Entree = {};

/** Milliseconds without a move that tell that nothing stands behind a place. */
const PATIENCE = 500;
let attente = 0;

const isPlace = (): boolean => !!lireEntree().isPlace;
const getPresents = () => ouverts.filter(({ adresse }) => adresse === location.href);

/** What the entry in the browser's history keeps for the page, also from the place of what is open over it. */
export const getEtatPage = (): Entree => ({ ...lireEntree(), isPlace: false });

// What had opened is not there after a reload: its place is left, so that Back leads on. While a page loads, browsers may not
// tell of a move: nothing waits for this one.
if (isPlace()) {
  oublierPlaces();
  history.go(-1);
}

function situer(sienne?: typeof place) {
  page = location.href;
  place = sienne;
}

/** The saver is at the place while something is open, and on the page itself otherwise. */
function accorder() {
  if (page !== location.href) situer();
  if (place === 'enRoute') return;
  const isOuvert = getPresents().length > 0;
  if (isOuvert && !isPlace() && !place) history.pushState({ ...lireEntree(), isPlace: true } satisfies Entree, '');
  if (isOuvert === isPlace()) {
    for (const suite of suites.splice(0)) suite();
  } else {
    place = 'enRoute';
    etat = lireEntree();
    history.go(isOuvert ? 1 : -1);
  }
}

// The page below stays as it is: the router hears nothing, since it listens only once the application has started.
addEventListener(
  'popstate',
  (event) => {
    clearTimeout(attente);
    const isMemePage = page === location.href;
    const isSien = isMemePage && place === 'enRoute';
    const dessus = getPresents().at(-1);
    if (isSien || dessus || isPlace()) event.stopImmediatePropagation();
    if (isSien && isPlace()) history.replaceState({ ...etat, isPlace: true } satisfies Entree, '');
    if (isSien || dessus) {
      situer(isPlace() ? undefined : 'suivante');
      if (!isSien && !isPlace()) dessus?.revenir();
      accorder();
    } else if (!isPlace()) {
      situer();
      accorder();
    } else if (isMemePage) {
      // Forward leads to where a link has left the place, or back to the page.
      history.go(1);
      attente = window.setTimeout(accorder, PATIENCE);
    } else {
      history.go(-1);
    }
  },
  true,
);

/** After a move: what has not closed with the former page stands over the new one. */
export function accorderPlaces() {
  for (const ouvert of ouverts) ouvert.adresse = location.href;
  accorder();
}

/** Back asks what has opened over the page to close. Answers what to call once it has, which ends with its place. */
export function ouvrirPlace(revenir: () => void): () => Promise<void> {
  const sien: Ouvert = { adresse: location.href, revenir };
  ouverts.push(sien);
  accorder();
  return () => {
    ouverts = ouverts.filter((ouvert) => ouvert !== sien);
    return new Promise((suite) => {
      suites.push(suite);
      accorder();
    });
  };
}

/** The session ends with its page: nothing else may move the history meanwhile. */
export function oublierPlaces() {
  ouverts = [];
  if (isPlace()) completerEntree({ isPlace: false });
}
