import { Component, computed, input } from '@angular/core';
import { PROFILS } from './questionnaire.model';
import { LexivoDirective, TradComponent } from '../texte';

/** A saver's profile: its name, what it means, and where it stands from safe to risky. */
@Component({
  selector: 'app-profil-risque',
  imports: [LexivoDirective, TradComponent],
  template: `<ng-container *lexivo="'profil-epargnant'">
    <div class="echelle" aria-hidden="true">
      @for (profil of profils; track profil) {
        <i [class.actif]="profil === code()"></i>
      }
    </div>
    <div class="bornes petit doux" aria-hidden="true">
      <trad key="profil-epargnant#ui.page.profil-epargnant.plus_sur" />
      <trad key="profil-epargnant#ui.page.profil-epargnant.plus_risque" />
    </div>
    <h2><trad [key]="texte() + '.titre'" /></h2>
    <p class="doux"><trad [key]="texte() + '.texte'" /></p>
  </ng-container>`,
  styles: `
    .echelle {
      display: flex;
      gap: var(--e1);
    }
    i {
      flex: 1;
      height: 12px;
      border-radius: 6px;
      background: #d5dbe3;
    }
    .actif {
      background: var(--marque);
    }
    .bornes {
      display: flex;
      justify-content: space-between;
      gap: var(--e3);
      margin: var(--e1) 0 var(--e3);
    }
  `,
  host: { class: 'carte', style: 'display: block' },
})
export class ProfilRisqueComponent {
  readonly code = input.required<string>();
  protected readonly profils = PROFILS;
  protected readonly texte = computed(() => getTexteProfil(this.code()));
}

/** The start of the keys of a profile's texts. */
export const getTexteProfil = (code: string) => `profil-epargnant#ui.page.profil-epargnant.profils.${code}`;

/** The icon of a profile: how high it stands among the five. */
export const getImageProfil = (code: string) => `risque${PROFILS.indexOf(code) + 1}.svg`;
