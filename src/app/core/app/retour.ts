interface Ouvert {
  adresse: string;
  fermer: () => void;
}

/** What Back closes: it has a place of its own in the browser's history. */
let ouvert: Ouvert | undefined;

// The page around it stays as it is: the router hears nothing, since it listens only once the application has started.
addEventListener(
  'popstate',
  (event) => {
    if (ouvert?.adresse === location.href) {
      const { fermer } = ouvert;
      ouvert = undefined;
      fermer();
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
  ouvert = sien;
  return () => {
    if (ouvert !== sien) return;
    if (location.href === sien.adresse) {
      sien.fermer = () => undefined;
      history.back();
    } else ouvert = undefined;
  };
}
