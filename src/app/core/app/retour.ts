interface Ouvert {
  adresse: string;
  fermer: () => void;
}

// What had opened is not there after a reload: its place is left, so that Back leads on.
if (history.state?.isOuvert) {
  history.replaceState({ ...history.state, isOuvert: false }, '');
  history.back();
}

/** What Back closes, one over the other: each has a place of its own in the browser's history. */
const ouverts: Ouvert[] = [];

// The page around it stays as it is: the router hears nothing, since it listens only once the application has started.
addEventListener(
  'popstate',
  (event) => {
    if (ouverts.at(-1)?.adresse === location.href) {
      ouverts.pop()!.fermer();
    } else if (event.state?.isOuvert) {
      // It was left by a link: Back passes over its place.
      history.back();
    } else return;
    event.stopImmediatePropagation();
  },
  true,
);

/** The browser's Back closes what has opened over the page. Answers what to call when it was closed otherwise. */
export function fermerAuRetour(fermer: () => void): () => void {
  history.pushState({ ...history.state, isOuvert: true }, '');
  const sien: Ouvert = { adresse: location.href, fermer };
  ouverts.push(sien);
  return () => {
    const place = ouverts.indexOf(sien);
    if (place < 0) return;
    if (location.href === sien.adresse) {
      sien.fermer = () => undefined;
      history.back();
    } else ouverts.splice(place, 1);
  };
}
