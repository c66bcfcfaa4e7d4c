/**
 * Keys that all tabs of this device share at once. A tab may see `localStorage` as it was a moment ago; here, of two tabs
 * that add the same key, one is refused. Fails where the browser gives no storage.
 */
export const partage = {
  lire: (cle: string): Promise<string | undefined> => faire('readonly', (cles) => cles.get(cle)),
  /** False when the key is there already. */
  async ajouter(cle: string): Promise<boolean> {
    try {
      await faire('readwrite', (cles) => cles.add('', cle));
      return true;
    } catch (failure) {
      if (failure instanceof DOMException && failure.name === 'ConstraintError') return false;
      throw failure;
    }
  },
  garder: (cle: string, valeur: string): Promise<unknown> => faire('readwrite', (cles) => cles.put(valeur, cle)),
  oter: (cle: string): Promise<unknown> => faire('readwrite', (cles) => cles.delete(cle)),
};

const NOM = 'partage';
const SILENCE = 5_000;

async function faire<T>(mode: IDBTransactionMode, run: (cles: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  const ouverture = indexedDB.open(NOM, 1);
  ouverture.onupgradeneeded = () => ouverture.result.createObjectStore(NOM);
  const base = await repondre(ouverture);
  try {
    const transaction = base.transaction(NOM, mode);
    const fin = new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error ?? new Error('Nothing was kept'));
    });
    const [reponse] = await Promise.all([repondre(run(transaction.objectStore(NOM))), fin]);
    return reponse;
  } finally {
    base.close();
  }
}

const repondre = <T>(demande: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    demande.onsuccess = () => resolve(demande.result);
    // There are browsers that never answer.
    setTimeout(() => reject(new Error('No storage')), SILENCE);
    demande.onerror = () => reject(demande.error!);
  });
