import { Component, input } from '@angular/core';
import { type LigneEtape } from '@app/core/operation';
import { TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';

/** A text about an operation, with its figures. */
@Component({
  selector: 'app-ligne-etape',
  imports: [FormatPipe, TradComponent],
  template: `<trad
    [key]="ligne().key"
    [interpolation]="{
      date: ligne().date | format: 'date',
      montant: ligne().prix ? (ligne().prix | format: 'vl') : (ligne().montant | format: 'amount'),
      reste: ligne().reste | format: 'amount',
      parts: ligne().parts | format: 'nb_parts',
      reference: ligne().reference,
      fin: ligne().fin | format: 'date',
      limite: ligne().limite | format: 'date' : 'limite',
    }"
  />`,
})
export class LigneEtapeComponent {
  readonly ligne = input.required<LigneEtape>();
}
