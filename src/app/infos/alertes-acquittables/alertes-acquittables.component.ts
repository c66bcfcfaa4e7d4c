import { Component, computed, inject, linkedSignal } from '@angular/core';
import { Router } from '@angular/router';
import { APP_PROVIDER } from '@app/core/app/app.model';
import { AcquitteAlerteRequest, AcquitteAlertesRequest, type Alerte, AlerteState } from '@app/core/alerte';
import { AlerteComponent } from '@app/shared/messages/alerte.component';
import { LexivoComponent, TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';

/** What the saver must have read before anything else, one step after the other. */
@Component({
  selector: 'app-alertes-acquittables',
  imports: [AlerteComponent, LexivoComponent, TradComponent],
  templateUrl: './alertes-acquittables.component.html',
})
export class AlertesAcquittablesComponent {
  private readonly app = inject(APP_PROVIDER);
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  private readonly steps = this.store.selectSignal(AlerteState.stepsAcquittement);

  protected readonly alertes = computed(() => this.steps()?.[0] ?? []);
  protected readonly isLastStep = computed(() => (this.steps()?.length ?? 0) <= 1);
  /** The alerts that were ticked on this step. */
  protected readonly read = linkedSignal<Alerte[], string[]>({ source: this.alertes, computation: () => [] });
  protected readonly isComplete = computed(() => this.alertes().every(({ id = '' }) => this.read().includes(id)));
  private readonly recorded = new Set<string>();

  constructor() {
    this.app.setTc_vars({ name: 'acquitement_alerte', chapter1: 'onboarding', level2: 3 });
    if (!this.alertes().length) this.leave();
  }

  protected tick(id = '', isRead: boolean) {
    if (isRead && !this.recorded.has(id)) {
      this.recorded.add(id);
      this.store.dispatch(new AcquitteAlerteRequest(id));
    }
    this.read.update((read) => (isRead ? [...read, id] : read.filter((other) => other !== id)));
  }

  protected navigateNext() {
    if (!this.isComplete()) return;
    this.store.dispatch(new AcquitteAlertesRequest());
    if (!this.alertes().length) this.leave();
  }

  private leave() {
    this.router.navigateByUrl(this.app.pageDemandee, { replaceUrl: true });
  }
}
