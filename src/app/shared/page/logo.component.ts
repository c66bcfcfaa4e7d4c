import { Component, computed, input } from '@angular/core';
import { EDITIONS, type Tcc } from '@app/core/config';
import { environment } from '@env';

/** The edition's logo. */
@Component({
  selector: 'app-logo',
  template: `<img [src]="source()" [alt]="'Logo ' + labelTc()" height="40" />`,
  styles: `
    img {
      display: block;
      max-width: 300px;
    }
  `,
})
export class LogoComponent {
  readonly tcc = input.required<Tcc>();
  readonly labelTc = input.required<string>();
  protected readonly source = computed(
    () => `${environment.path.image}logo_${this.tcc()}.${EDITIONS[this.tcc()].formatLogo}`,
  );
}
