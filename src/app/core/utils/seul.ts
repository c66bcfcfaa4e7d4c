const tours = new Map<string, Promise<unknown>>();

/** Runs one after the other, in all tabs where the browser can tell. */
export async function seul<T>(nom: string, run: () => T | Promise<T>): Promise<T> {
  if (navigator.locks) return navigator.locks.request(nom, run);
  const tour = (tours.get(nom) ?? Promise.resolve()).then(run);
  tours.set(
    nom,
    tour.catch(() => undefined),
  );
  return tour;
}
