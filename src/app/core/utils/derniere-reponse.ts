import { type MonoTypeOperatorFunction, tap } from 'rxjs';

/**
 * For a record that several screens load: each caller hears its own answer, but one that was asked for earlier never
 * takes the place of a later one.
 */
export class DerniereReponse {
  private demandees = 0;
  private gardee = 0;

  garder<T>(garder: (reponse: T) => void): MonoTypeOperatorFunction<T> {
    const numero = ++this.demandees;
    return tap((reponse) => {
      if (numero < this.gardee) return;
      this.gardee = numero;
      garder(reponse);
    });
  }
}
