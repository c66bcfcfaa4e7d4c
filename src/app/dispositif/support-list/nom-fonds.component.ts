import { Component, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { type PositionFonds } from '@app/core/dispositifs';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';

/** A fund with its last price; what belongs between them stands inside. */
@Component({
  selector: 'app-nom-fonds',
  imports: [FormatPipe, RouterLink, TradComponent],
  template: `@if (plan(); as plan) {
      <a class="rangee" [routerLink]="['/dispositif', plan, fonds().idFonds]">{{ fonds().libelleFonds }}</a>
    } @else {
      <span>{{ fonds().libelleFonds }}</span>
    }
    <ng-content />
    @if (fonds().vl; as vl) {
      <span class="doux petit vl">
        <trad
          key="dispositif#ui.page.dispositif.liste.vl"
          [interpolation]="{ date: fonds().dtVl | format: 'date', vl: vl | format: 'vl' }"
        />
      </span>
    }`,
  styles: `
    a {
      color: var(--marque-sombre);
      font-weight: 600;
      text-decoration: var(--souligne, underline);
    }
    .vl {
      display: block;
    }
  `,
})
export class NomFondsComponent {
  readonly fonds = input.required<PositionFonds>();
  /** The plan in which it can be opened. */
  readonly plan = input<string>();
}
