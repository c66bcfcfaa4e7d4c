import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { IndividuState } from '@app/core/individu';
import { getProfilEnregistre, peutRemplirQuestionnaire } from '@app/shared/questionnaire/questionnaire.model';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { ProfilRisqueComponent } from '@app/shared/questionnaire/profil-risque.component';
import { QuestionnaireProvider } from '@app/shared/questionnaire/questionnaire.provider';
import { LexivoDirective, TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Store } from '@ngxs/store';
import { AppProvider } from '@app/core/app/app.provider';

/** How much risk suits the saver, and the way to find out. */
@Component({
  selector: 'app-profil-epargnant',
  imports: [CloneurPermDirective, FormatPipe, LexivoDirective, ProfilRisqueComponent, TradComponent],
  template: `<ng-container *lexivo="'profil-epargnant'">
    @if (profil(); as profil) {
      <app-profil-risque [code]="profil.code" />
      @if (profil.date) {
        <p class="petit doux">
          <trad
            key="profil-epargnant#ui.page.profil-epargnant.etabli_le"
            [interpolation]="{ date: profil.date | format: 'date' }"
          />
        </p>
      }
    } @else {
      <section class="carte formulaire">
        <p><trad key="profil-epargnant#ui.page.profil-epargnant.sans_profil" /></p>
        <p class="doux"><trad key="profil-epargnant#ui.page.profil-epargnant.sans_profil_utilite" /></p>
      </section>
    }
    @if (echec()) {
      <p class="message message--erreur" role="alert">
        <trad key="profil-epargnant#ui.page.profil-epargnant.echec_debut" />
      </p>
    }
    @if (peutCommencer()) {
      <button
        type="button"
        [class]="'bouton bouton--' + (profil() ? 'clair' : 'fort')"
        [appCloneurPerm]="['indProfilEpargnant.creer', 'individuProfilRisque.valider']"
        [disabled]="pending()"
        (click)="commencer()"
      >
        @if (pending()) {
          <span class="roue" aria-hidden="true"></span>
        }
        <trad [key]="'profil-epargnant#ui.page.profil-epargnant.' + (profil() ? 'refaire' : 'commencer')" />
      </button>
    } @else {
      <p class="message message--info"><trad key="profil-epargnant#ui.page.profil-epargnant.limite_jour" /></p>
    }
  </ng-container>`,
  host: { class: 'colonne' },
})
export class ProfilEpargnantComponent {
  private readonly router = inject(Router);
  private readonly questionnaire = inject(QuestionnaireProvider);
  private readonly individu = inject(Store).selectSignal(IndividuState.individu);

  protected readonly profil = computed(() => getProfilEnregistre(this.individu()));
  protected readonly peutCommencer = computed(() => peutRemplirQuestionnaire(this.individu()));
  protected readonly pending = signal(false);
  protected readonly echec = signal(false);

  constructor() {
    inject(AppProvider).setTc_vars({ name: 'mon_profil_depargne', chapter1: 'consulter', level2: 3 });
  }

  protected async commencer() {
    this.pending.set(true);
    this.echec.set(false);
    try {
      const isCommence = await this.questionnaire.commencer();
      if (isCommence) await this.router.navigateByUrl('/profil/epargnant/risque/date-naissance');
    } catch {
      this.echec.set(true);
    } finally {
      this.pending.set(false);
    }
  }
}
