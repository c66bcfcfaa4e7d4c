import { computed, inject } from '@angular/core';
import { type Activite, DemandesService } from '@app/core/demandes';
import { type Chercher, type Envoi } from '@app/core/envoi';
import { Flux } from '@app/core/flux';
import { map } from 'rxjs';

type Objet = keyof Activite;

/**
 * Changes of the saver's record that open a request: of two on their way the older could win. So while nobody knows what
 * became of one (`isEnDoute()`), the page shows `<app-sort-envoi>` and offers no other.
 */
export class EnvoiDossier {
  private readonly demandes = inject(DemandesService);
  readonly flux: Flux<{ objet: Objet }>;
  readonly isEnDoute = computed(() => this.flux.isEnDoute());

  constructor(nom: string) {
    this.flux = new Flux(`dossier-${nom}`, ['objet']);
    // What was found the last time has been told.
    if (this.flux.isAccepte()) this.flux.recommencer();
  }

  readonly chercher: Chercher = () => {
    const { objet } = this.flux.reponses();
    const isMeme = (activite: Activite) => !!objet && !!activite[objet];
    return this.demandes.getDemandes().pipe(
      map((demandes) => demandes.filter(({ activites }) => activites.some(isMeme))),
      map((memes) => memes.map(({ id }) => ({ idOpeInd: id }))),
    );
  };

  /** How a change of this object is sent. */
  preparer(objet: Objet, lieu: string): Omit<Envoi<unknown>, 'envoyer'> {
    this.flux.repondre({ objet });
    return { flux: this.flux, chercher: this.chercher, change: 'dossier', lieu };
  }
}
