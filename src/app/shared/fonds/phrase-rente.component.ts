import { Component, computed, input } from '@angular/core';
import { getAujourdhui, getJour } from '@app/core/utils/dates';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

/** A contract that is paid as an annuity: from which day on, where that is known. */
@Component({
  selector: 'app-phrase-rente',
  imports: [FormatPipe, TradComponent],
  template: `<trad [key]="'ui.component.rente.' + texte()" [interpolation]="{ date: date() | format: 'date' }" />`,
})
export class PhraseRenteComponent {
  readonly date = input<string>();
  protected readonly texte = computed(() => {
    const date = this.date();
    if (!date) return 'versee';
    return getJour(date) > getJour(getAujourdhui()) ? 'a_venir' : 'depuis';
  });
}
