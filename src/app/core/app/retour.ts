interface Ouvert {
  adresse: string;
  /** Back was pressed: it closes, or stays. */
  revenir: () => void;
}

/** What stands over the page, one over the other. Each has a place of its own in the browser's history, which counts them. */
let ouverts: Ouvert[] = [];
/** They wait until what has closed has no place any more. */
const suites: (() => void)[] = [];
/** The page whose history is on its way back to the right place. */
let enRetour = '';

const getPlaces = (): number => history.state?.ouverts ?? 0;

// What had opened is not there after a reload: its place is left, so that Back leads on.
const restees = getPlaces();
if (restees) {
  history.replaceState({ ...history.state, ouverts: 0 }, '');
  history.go(-restees);
}

/** Gives a place to what has opened, and leaves that of what has closed. After a move nothing of the former page counts. */
export function accorderPlaces() {
  ouverts = ouverts.filter(({ adresse }) => adresse === location.href);
  if (enRetour === location.href) return;
  const places = getPlaces();
  enRetour = places > ouverts.length ? location.href : '';
  if (enRetour) return history.go(ouverts.length - places);
  for (let place = places + 1; place <= ouverts.length; place++)
    history.pushState({ ...history.state, ouverts: place }, '');
  for (const suite of suites.splice(0)) suite();
}

// The page below stays as it is: the router hears nothing, since it listens only once the application has started.
addEventListener(
  'popstate',
  (event) => {
    const isSien = enRetour === location.href;
    enRetour = '';
    ouverts = ouverts.filter(({ adresse }) => adresse === location.href);
    const places = getPlaces();
    if (isSien || ouverts.length || places) event.stopImmediatePropagation();
    // It was left by a link: Back passes over its place, to the page below.
    if (places && !isSien && !ouverts.length) return history.go(-places);
    if (!isSien && places < ouverts.length) ouverts.at(-1)!.revenir();
    accorderPlaces();
  },
  true,
);

/** Back asks what has opened over the page to close. Answers what to call once it has, which ends with its place. */
export function ouvrirPlace(revenir: () => void): () => Promise<void> {
  const sien: Ouvert = { adresse: location.href, revenir };
  ouverts.push(sien);
  accorderPlaces();
  return () => {
    ouverts = ouverts.filter((ouvert) => ouvert !== sien);
    return new Promise((suite) => {
      suites.push(suite);
      accorderPlaces();
    });
  };
}

/** The session ends with its page: nothing else may move the history meanwhile. */
export function oublierPlaces() {
  ouverts = [];
  if (getPlaces()) history.replaceState({ ...history.state, ouverts: 0 }, '');
}
