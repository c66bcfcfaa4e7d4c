import { signal } from '@angular/core';
import { type Observable, type Subscription } from 'rxjs';
import { joindre, type Jour } from '../jours';

interface Source<T> {
  load: (page: number) => Observable<T[]>;
  idOf: (element: T) => string;
  dateOf: (element: T) => string | undefined;
  isVisible?: (element: T) => boolean;
}

/**
 * A list that grows page by page until one brings nothing new. A page that failed is asked again; what another choice has
 * replaced is heard no more.
 */
export class ListePaginee<T> {
  readonly jours = signal<Jour<T>[]>([]);
  readonly etat = signal<'attente' | 'suite' | 'echec' | 'fin'>('attente');

  private source?: Source<T>;
  private page = 0;
  private wait?: Subscription;
  private readonly connus = new Set<string>();

  ouvrir(source: Source<T>) {
    this.fermer();
    this.source = source;
    this.page = 0;
    this.connus.clear();
    this.jours.set([]);
    this.load();
  }

  load() {
    const { source } = this;
    if (!source) return;
    this.wait?.unsubscribe();
    this.etat.set('attente');
    this.wait = source.load(this.page).subscribe({
      next: (recus) => {
        this.page++;
        // New events move the pages on while the saver reads: some come twice.
        const nouveaux = recus.filter((element) => !this.connus.has(source.idOf(element)));
        for (const element of nouveaux) this.connus.add(source.idOf(element));
        this.jours.update((jours) =>
          joindre(jours, source.isVisible ? nouveaux.filter(source.isVisible) : nouveaux, source.dateOf),
        );
        this.etat.set(nouveaux.length ? 'suite' : 'fin');
      },
      error: () => this.etat.set('echec'),
    });
  }

  fermer() {
    this.wait?.unsubscribe();
    this.source = undefined;
  }
}
