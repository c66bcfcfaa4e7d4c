import { booleanAttribute, Component, computed, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { type Demande, isPourRente } from '@app/core/demandes';
import { TradComponent } from '../texte';

/** An open request takes the money out of a retirement contract: no other one can. It does not tell its contract. */
@Component({
  selector: 'app-sortie-demandee',
  imports: [RouterLink, TradComponent],
  template: `<p><trad [key]="texte()" /></p>
    <a class="bouton bouton--clair" routerLink="/upload" [queryParams]="{ reference: demande().id }">
      <trad key="ui.component.sortie_demandee.voir" />
    </a>`,
  host: { class: 'message message--attention formulaire' },
})
export class SortieDemandeeComponent {
  readonly demande = input.required<Demande>();
  /** There is no other contract. */
  readonly isSeul = input(false, { transform: booleanAttribute });
  protected readonly texte = computed(() => {
    const nom = isPourRente(this.demande()) ? 'rente' : 'retrait';
    return `ui.component.sortie_demandee.${nom}${this.isSeul() ? '_seul' : ''}`;
  });
}
