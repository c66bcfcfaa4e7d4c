import { Component, computed, inject, input } from '@angular/core';
import { EDITIONS, type Tcc } from '@app/core/config';
import { environment } from '@env';
import { LexivoProvider } from '@vek/texts';

/** The edition's logo, with the images that belong to it. */
@Component({
  selector: 'app-logo',
  template: `
    @if (edition().imageGroupe; as image) {
      <img [src]="dossier + image" alt="" width="40" height="40" />
    }
    <img
      [src]="dossier + 'logo_' + tcc() + '.' + edition().formatLogo"
      [alt]="'Logo ' + labelTc()"
      [width]="hauteur() * edition().formeLogo"
      [height]="hauteur()"
    />
    @if (isRenteOuverte() && edition().imageRente?.[langue()]; as image) {
      <img [src]="dossier + image" alt="" width="40" height="40" />
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--e2);
    }
    img {
      max-width: min(300px, 50vw);
      height: auto;
    }
    /* On the narrowest phones the choice of language still stands beside both. */
    img + img {
      max-width: min(300px, 50vw, 100vw - 180px);
    }
  `,
})
export class LogoComponent {
  protected readonly langue = inject(LexivoProvider).langue;
  protected readonly dossier = environment.path.image;
  readonly tcc = input.required<Tcc>();
  readonly labelTc = input.required<string>();
  /** In pixels, at most. */
  readonly hauteur = input(40);
  /** The saver can ask for an annuity. */
  readonly isRenteOuverte = input(false);
  protected readonly edition = computed(() => EDITIONS[this.tcc()]);
}
