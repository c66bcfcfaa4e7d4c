import { Component, inject, input } from '@angular/core';
import { PhraseSeuilComponent } from '@app/shared/flux/phrase-seuil.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { type PrevisionRachat } from './prevision';
import { RachatProvider } from './rachat.provider';

/** The funds that are sold once a price is reached, and until when they wait for it. */
@Component({
  selector: 'app-seuils-attendus',
  imports: [FormatPipe, PhraseSeuilComponent, TradComponent],
  template: `@for (attendu of prevision().seuils; track attendu.cle) {
    <p class="message message--info">
      <span>
        <trad
          key="rachat#ui.page.rachat.recap.seuil"
          [interpolation]="{
            fonds: attendu.libelle,
            montant: attendu.montant | format: 'amount',
            parts: attendu.parts | format: 'nb_parts',
          }"
        /><br />
        <strong><app-phrase-seuil [seuil]="attendu.seuil" /></strong><br />
        <trad
          key="rachat#ui.page.rachat.recap.seuil_fin"
          [interpolation]="{ date: attendu.fin ?? fin() | format: 'date' }"
        />
        @if (prevision().attente === 'partie' && prevision().destination === 'cheque') {
          <br /><trad key="rachat#ui.page.rachat.recap.seuil_cheque" />
        }
      </span>
    </p>
  }`,
  host: { style: 'display: contents' },
})
export class SeuilsAttendusComponent {
  protected readonly fin = inject(RachatProvider).deblocages.finAttente;
  readonly prevision = input.required<Pick<PrevisionRachat, 'seuils' | 'attente' | 'destination'>>();
}
