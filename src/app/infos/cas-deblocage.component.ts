import { Component, computed, inject, linkedSignal, signal, ViewEncapsulation } from '@angular/core';
import { TradComponent } from '@app/shared/texte';
import { ContenuComponent } from '@app/shared/texte/contenu.component';
import { DonneesService } from './donnees.service';
import { FamilleComponent } from './famille.component';

const LARGE = 768;
const PLANS = { vek: ['all', 'pee', 'perco', 'percol'], pel: ['all', 'perent', 'perobl'] };

/** When money can be taken out before its date, and with which papers. */
@Component({
  selector: 'app-cas-deblocage',
  imports: [ContenuComponent, FamilleComponent, TradComponent],
  template: `
    <p>
      <trad
        [key]="
          familles.isVekAndPel
            ? 'ui.component.cas_deblocage.introduction_deblocages_vek_pel'
            : 'ui.component.cas_deblocage.introduction_deblocages'
        "
      />
    </p>
    @if (familles.isVekAndPel) {
      <app-famille [(isPel)]="isPel" />
    }
    <h2><trad key="ui.component.cas_deblocage.titre_justificatifs" /></h2>
    <app-contenu nom="introduction-deblocages" [donnees]="donnees" />
    <div class="boites">
      @for (plan of plans(); track plan) {
        <button
          type="button"
          class="bouton bouton--clair"
          [attr.aria-pressed]="filtre() === plan"
          (click)="filtre.set(plan)"
        >
          <trad [key]="'ui.label.motif_' + plan" />
        </button>
      }
    </div>
    <app-contenu
      class="cas"
      [nom]="'tableau-deblocage' + mise + suffixe()"
      [donnees]="donnees"
      [attr.data-plan]="filtre()"
    />
    <h2>
      <trad [key]="isPel() ? 'ui.component.cas_deblocage.modalites_pel' : 'ui.component.cas_deblocage.modalites'" />
    </h2>
    <app-contenu [nom]="'modalites-deblocage' + suffixe()" [donnees]="donnees" />
  `,
  // The cases come from outside: each names its plans as classes.
  encapsulation: ViewEncapsulation.None,
  styles: `
    .cas[data-plan='pee'] .all:not(.pee),
    .cas[data-plan='perco'] .all:not(.perco),
    .cas[data-plan='percol'] .all:not(.percol),
    .cas[data-plan='perent'] .all:not(.perent),
    .cas[data-plan='perobl'] .all:not(.perobl) {
      display: none;
    }
    .cas table {
      width: 100%;
      border-collapse: collapse;
    }
    .cas :is(td, th) {
      padding: var(--e3) var(--e2);
      border-top: 1px solid var(--trait);
      text-align: left;
      vertical-align: top;
    }
  `,
  host: { class: 'colonne' },
})
export class PageCasDeblocageComponent {
  private readonly service = inject(DonneesService);
  protected readonly familles = this.service.familles();
  protected readonly mise = innerWidth > LARGE ? '-desktop' : '-mobile';
  protected readonly donnees = this.getDonnees();

  protected readonly isPel = signal(this.familles.isOnlyPel);
  protected readonly suffixe = computed(() => (this.isPel() ? '-pel' : ''));
  protected readonly plans = computed(() => PLANS[this.isPel() ? 'pel' : 'vek']);
  /** Other plans are shown whole at first. */
  protected readonly filtre = linkedSignal({ source: this.isPel, computation: () => 'all' });

  private getDonnees() {
    const { pathIcon, cleanBackEndUrl } = this.service.communes;
    const { isVek, isPel, isVekAndPel } = this.familles;
    return { pathIcon, cleanBackEndUrl, isVek, isPel, isVekAndPel };
  }
}
