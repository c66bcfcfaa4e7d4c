import { Component, inject, input } from '@angular/core';
import { getTexteProfil } from '@app/shared/questionnaire/profil-risque.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { DivepProvider } from '../divep.provider';
import { type Proposition } from './proposition';

/** The choices of a project: purpose, target date, risk, amount. */
@Component({
  selector: 'app-resume-projet',
  imports: [FormatPipe, TradComponent],
  template: `<ul class="lignes">
    <li>
      <trad key="divep#ui.page.divep.validation.projet" />
      <strong><trad [key]="provider.projet()?.valeur ?? ''" /></strong>
    </li>
    <li>
      <trad key="divep#ui.page.divep.validation.horizon" />
      <strong>{{ provider.reponses().horizon?.mois | format: 'date' : 'MMMM yyyy' }}</strong>
    </li>
    <li>
      <trad key="divep#ui.page.divep.validation.profil" />
      <strong><trad [key]="texte + '.titre'" /></strong>
    </li>
    @if (proposition(); as proposition) {
      <li>
        <trad key="divep#ui.page.divep.validation.montant" />
        <span class="montant">{{ proposition.montant | format: 'amount' }}&nbsp;€</span>
      </li>
      @for (reste of proposition.restantes; track reste.idFonds) {
        <li>
          <span>
            {{ reste.libelleFonds }}<br />
            <span class="petit doux"><trad key="divep#ui.page.divep.validation.reste" /></span>
          </span>
          <span class="montant">{{ reste.mtBrut | format: 'amount' }}&nbsp;€</span>
        </li>
      }
    }
  </ul>`,
  host: { class: 'carte' },
})
export class ResumeProjetComponent {
  protected readonly provider = inject(DivepProvider);
  readonly proposition = input<Proposition>();
  protected readonly texte = getTexteProfil(this.provider.reponses().profil ?? '');
}
