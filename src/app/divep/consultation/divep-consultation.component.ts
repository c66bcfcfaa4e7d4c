import { Component, computed, effect, inject, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { ProjetConseilleComponent } from './projet-conseille.component';
import { DivepProvider } from '../divep.provider';

/** The project of the card that was chosen, or that a link names. */
@Component({
  selector: 'app-divep-consultation',
  imports: [ProjetConseilleComponent],
  // Each card has a page of its own.
  template: `@for (carte of cartes(); track carte.codeDispositifMetier) {
    <app-projet-conseille [carte]="carte" />
  }`,
})
export class DivepConsultationComponent {
  private readonly provider = inject(DivepProvider);
  private readonly query = toSignal(inject(ActivatedRoute).queryParamMap, { requireSync: true });
  private readonly code = computed(() => this.query().get('code') ?? this.provider.reponses().carte);

  protected readonly cartes = computed(() =>
    this.provider.motif()
      ? []
      : this.provider
          .cartes()
          .filter(({ codeDispositifMetier, projet }) => codeDispositifMetier === this.code() && projet),
  );

  constructor() {
    const router = inject(Router);
    effect(() => {
      const [carte] = this.cartes();
      untracked(() => {
        if (carte) this.provider.choisirCarte(carte.codeDispositifMetier);
        else router.navigateByUrl('/divep', { replaceUrl: true });
      });
    });
  }
}
