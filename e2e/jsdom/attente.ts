/** In place of `node:timers/promises`: the back end waits by the clock of the page. */
function attendre<T>(duree: number, valeur?: T, { signal }: { signal?: AbortSignal } = {}): Promise<T> {
  return new Promise((suite, echec) => {
    setTimeout(() => suite(valeur as T), duree);
    signal?.addEventListener('abort', () => echec(signal.reason));
  });
}
export { attendre as setTimeout };
