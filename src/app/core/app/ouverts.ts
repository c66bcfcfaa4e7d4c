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
/** The page whose history is on its way to the right place. */
let enRoute = '';
/** The page that was reached from its place, which is still the next one. */
let quittee = '';
/** Where the saver was before a move. */
let derniere = location.href;

const isPlace = (): boolean => !!history.state?.isPlace;
const getPresents = () => ouverts.filter(({ adresse }) => adresse === location.href);

/** What the entry in the browser's history keeps for the page, also from the place of what is open over it. */
export const getEtatPage = (): object => ({ ...history.state, isPlace: false });

function aller(pas: 1 | -1) {
  enRoute = location.href;
  history.go(pas);
}

// What had opened is not there after a reload: its place is left, so that Back leads on. While a page loads, browsers may not
// tell of a move: nothing waits for this one.
if (isPlace()) {
  oublierPlaces();
  history.go(-1);
}

/** Gives a place to what has opened, and leaves that of what has closed. */
function accorder() {
  if (enRoute === location.href) return;
  const isOuvert = getPresents().length > 0;
  if (isPlace() && !isOuvert) return aller(-1);
  if (!isPlace() && isOuvert) {
    if (quittee === location.href) return aller(1);
    history.pushState({ ...history.state, isPlace: true }, '');
  }
  for (const suite of suites.splice(0)) suite();
}

/** After a move: what has not closed with the former page stands over the new one. */
export function accorderPlaces() {
  quittee = '';
  derniere = location.href;
  for (const ouvert of ouverts) ouvert.adresse = location.href;
  accorder();
}

// The page below stays as it is: the router hears nothing, since it listens only once the application has started.
addEventListener(
  'popstate',
  (event) => {
    const isSien = enRoute === location.href;
    enRoute = '';
    const presents = getPresents();
    const isSuivi = isSien || presents.length > 0;
    if (isSuivi || isPlace()) event.stopImmediatePropagation();
    // It was left by a link: Back passes over its place to the page below, Forward to where the link led.
    if (isPlace() && !isSuivi) return history.go(derniere === location.href ? 1 : -1);
    derniere = location.href;
    quittee = isSuivi && !isPlace() ? location.href : '';
    if (!isSien && !isPlace()) presents.at(-1)?.revenir();
    accorder();
  },
  true,
);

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
  if (isPlace()) history.replaceState(getEtatPage(), '');
}
