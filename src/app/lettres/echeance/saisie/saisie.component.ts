import { Component, computed, inject, viewChild } from '@angular/core';
import { PlansLettreComponent } from '../../plans-lettre.component';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { TradComponent } from '@app/shared/texte';
import { EcheanceProvider } from '../echeance.provider';

/** Asks for the use of the kept money: available, locked again, or moved to other plans. */
@Component({
  selector: 'app-amed-saisie',
  imports: [PlansLettreComponent, QuestionsFrequentesComponent, TradComponent],
  template: `<app-plans-lettre titre="amed#amed.saisie.titre" tag="choix_dispositifs" [proposition]="proposition">
    <div apres class="colonne colonne--serree">
      @for (perte of pertes(); track $index) {
        <p class="message message--attention" role="status">
          <trad [key]="perte.key" [interpolation]="perte.interpolation" />
        </p>
      }
    </div>
    @if (provider.faqUsages(); as sujets) {
      <app-questions-frequentes apres [type]="sujets" />
    }
  </app-plans-lettre>`,
})
export class SaisieEcheanceComponent {
  protected readonly provider = inject(EcheanceProvider);
  private readonly plans = viewChild.required(PlansLettreComponent);

  protected readonly proposition = this.provider.usagesParDefaut();
  protected readonly pertes = computed(() => this.provider.getPertes(this.plans().repartition().lignes));
}
