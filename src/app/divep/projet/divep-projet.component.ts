import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { CartesChoixComponent, type Choix } from '@app/shared/champs/cartes-choix.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { getNomProjet, getTag } from '../tag';
import { DivepProvider } from '../divep.provider';

const ICONES: Record<string, string> = {
  RES_PRC: 'house_grey.svg',
  MAR_PAC: 'wedding_ring_grey.svg',
  RES_ARG: 'piggybank_grey.svg',
  RET: 'rockingchair_grey.svg',
};

/** Asks for the purpose of the money. */
@Component({
  selector: 'app-divep-projet',
  imports: [CartesChoixComponent, EtapeComponent],
  template: `<app-etape
    titre="divep#ui.page.divep.projet.votre_projet"
    [tag]="tag"
    [raison]="provider.projet() ? '' : 'divep#ui.page.divep.projet.raison'"
    (suivant)="suivant()"
  >
    <app-cartes-choix
      nom="projet"
      [choix]="choix()"
      [choisi]="provider.projet()?.nom"
      (choisiChange)="provider.flux.repondre({ projet: $event })"
    />
  </app-etape>`,
})
export class DivepProjetComponent {
  private readonly router = inject(Router);
  protected readonly provider = inject(DivepProvider);
  protected readonly tag = getTag('choix_projet', this.provider.carte()?.codeRegroupement);

  protected readonly choix = computed(() =>
    this.provider
      .projetsOfferts()
      .map(({ nom, valeur = nom }): Choix => ({ valeur: nom, text: valeur, imageLink: ICONES[getNomProjet(nom)] })),
  );

  protected suivant() {
    if (this.provider.projet()) this.router.navigateByUrl('/divep/echeance');
  }
}
