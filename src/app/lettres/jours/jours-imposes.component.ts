import { Component, computed, inject, input } from '@angular/core';
import { TradComponent } from '@app/shared/texte';
import { JoursProvider } from './jours.provider';

/** Says beside the choice which days will be taxed, and how much. */
@Component({
  selector: 'app-jours-imposes',
  imports: [TradComponent],
  template: `@for (texte of textes(); track $index) {
      <p [class]="'message message--' + (texte.key.includes('erreur') ? 'erreur' : 'info')" role="status">
        <trad [key]="texte.key" [interpolation]="texte.interpolation" />
      </p>
    }
    @if (impot()?.interpolation; as valeurs) {
      <p role="status"><trad [key]="impot()!.key" [interpolation]="valeurs" /></p>
    }`,
  host: { class: 'colonne colonne--serree' },
  styles: ':host:empty { display: none; }',
})
export class JoursImposesComponent {
  private readonly provider = inject(JoursProvider);
  /** The days of each plan. */
  readonly plans = input.required<Record<string, number>>();
  protected readonly textes = computed(() => this.provider.direJoursImposes(this.plans()));
  protected readonly impot = computed(() => this.provider.getImpot(this.plans()));
}
