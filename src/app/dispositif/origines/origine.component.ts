import { NgTemplateOutlet } from '@angular/common';
import { Component, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { getAujourdhui } from '@app/core/utils/dates';
import { ProfilRisquePipe } from '@app/shared/fonds/profil-risque.pipe';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { MontantComponent } from '../montant.component';
import { type Origine } from './origines';
import { EnPlacementComponent } from '../en-placement.component';

/** One origin of a plan's money: its plans, or what was paid in and what became of it. */
@Component({
  selector: 'app-origine',
  imports: [
    EnPlacementComponent,
    FormatPipe,
    MontantComponent,
    NgTemplateOutlet,
    ProfilRisquePipe,
    RouterLink,
    TradComponent,
  ],
  templateUrl: './origine.component.html',
  host: { class: 'carte formulaire' },
})
export class OrigineComponent {
  readonly origine = input.required<Origine>();
  /** Of the card that it belongs to. */
  readonly code = input.required<string>();
  readonly isContrat = input(false);
  readonly displayPmv = input(false);
  protected readonly aujourdhui = getAujourdhui();
}
