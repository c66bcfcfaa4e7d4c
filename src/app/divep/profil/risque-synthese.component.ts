import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { ProfilRisqueComponent } from '@app/shared/questionnaire/profil-risque.component';
import { QuestionnaireProvider } from '@app/shared/questionnaire/questionnaire.provider';
import { TradComponent } from '@app/shared/texte';
import { DivepProvider } from '../divep.provider';

/** The result of the questionnaire, on the way to the advice. */
@Component({
  selector: 'app-risque-synthese',
  imports: [ProfilRisqueComponent, RouterLink, TradComponent],
  template: `<main class="page">
    <h1><trad key="divep#ui.page.divep.profil.trouve" /></h1>
    @if (code(); as code) {
      <app-profil-risque [code]="code" />
    }
    <a class="bouton bouton--fort" routerLink="/divep/profil"><trad key="divep#ui.page.divep.profil.revenir" /></a>
  </main>`,
})
export class RisqueSyntheseComponent {
  private readonly provider = inject(DivepProvider);
  protected readonly code = computed(() => this.provider.profilEnregistre()?.code);

  constructor() {
    this.provider.noterQuestionnaire();
    inject(QuestionnaireProvider).oublierQuestions();
  }
}
