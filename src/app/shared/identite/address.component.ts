import { Component, computed, input } from '@angular/core';
import { type AdressePostale } from '@app/core/individu';
import { getLignesAdresse } from '@app/core/individu/adresse';
import { LexivoDirective, TradComponent } from '../texte';

/** A postal address as it is written on an envelope. */
@Component({
  selector: 'app-address',
  imports: [LexivoDirective, TradComponent],
  template: `<ng-container *lexivo="'profil,quor-core:country'">
    <p class="doux petit"><trad key="profil#ui.page.profil.mes_coordonnees.adr_postale" /></p>
    <address>
      @if (address(); as adresse) {
        @for (ligne of lignes(); track $index) {
          @if (!$first) {
            <br />
          }
          {{ ligne }}
        }
        -
        @if (adresse.paysIso3; as code) {
          <trad [key]="'quor-core:country#code.' + code" [fallback]="adresse.pays || code" />
        } @else {
          {{ adresse.pays }}
        }
      } @else {
        -
      }
    </address>
  </ng-container>`,
  styles: `
    address {
      font-style: normal;
    }
  `,
})
export class AddressComponent {
  readonly address = input<AdressePostale>();
  protected readonly lignes = computed(() => getLignesAdresse(this.address()));
}
