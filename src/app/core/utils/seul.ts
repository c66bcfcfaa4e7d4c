const tours = new Map<string, Promise<unknown>>();

/** Runs one after the other, in all tabs where the browser can tell: one that forbids its storage refuses locks too. */
export async function seul<T>(nom: string, run: () => T | Promise<T>): Promise<T> {
  let isCommence = false;
  const commencer = () => {
    isCommence = true;
    return run();
  };
  try {
    if (navigator.locks) return await navigator.locks.request(nom, commencer);
  } catch (failure) {
    if (isCommence) throw failure;
  }
  const tour = (tours.get(nom) ?? Promise.resolve()).then(run);
  tours.set(
    nom,
    tour.catch(() => undefined),
  );
  return tour;
}
