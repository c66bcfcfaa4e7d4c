import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { type Alerte, AlerteService, AlerteState, EtapeAcquittee } from '@app/core/alerte';
import { Envois, siFait } from '@app/core/envoi';
import { AlerteComponent } from '@app/shared/messages/alerte.component';
import { LexivoDirective, TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { map } from 'rxjs';
import { AppProvider } from '@app/core/app/app.provider';

/** Alerts that the saver must have read before anything else, one step after the other. */
@Component({
  selector: 'app-alertes-acquittables',
  imports: [AlerteComponent, LexivoDirective, RouterLink, TradComponent],
  templateUrl: './alertes-acquittables.component.html',
})
export class AlertesAcquittablesComponent {
  private readonly app = inject(AppProvider);
  private readonly store = inject(Store);
  private readonly service = inject(AlerteService);
  private readonly envois = inject(Envois);
  private readonly router = inject(Router);
  private readonly langue = this.store.selectSignal(LexivoState.languageCode);
  private readonly steps = this.store.selectSignal(AlerteState.stepsAcquittement);

  protected readonly alertes = computed(() => this.steps()?.[0] ?? []);
  /** Alerts of one kind stand under one title, with the number of those still to read. */
  protected readonly groupes = computed(() => {
    const codes = [...new Set(this.alertes().map(({ code = '' }) => code))].sort();
    return codes.map((code) => {
      const alertes = this.alertes().filter((alerte) => (alerte.code ?? '') === code);
      return { code, alertes, reste: alertes.filter(({ id = '' }) => !this.read().includes(id)).length };
    });
  });
  protected readonly isLastStep = computed(() => (this.steps()?.length ?? 0) <= 1);
  /** The alerts that were ticked on this step. */
  protected readonly read = linkedSignal<Alerte[], string[]>({ source: this.alertes, computation: () => [] });
  /** Alerts whose reading could not be recorded: they come back after the next login, and hold nobody back. */
  protected readonly echecs = signal<string[]>([]);
  protected readonly isComplete = computed(() =>
    this.alertes().every(({ id = '' }) => [...this.read(), ...this.echecs()].includes(id)),
  );
  private etape = 0;

  constructor() {
    this.app.setTc_vars({ name: 'acquitement_alerte', chapter1: 'onboarding', level2: 3 });
    if (!this.alertes().length) this.leave();
  }

  protected async tick(alerte: Alerte) {
    const { id = '' } = alerte;
    if (this.read().includes(id)) return;
    this.read.update((read) => [...read, id]);
    this.echecs.update((echecs) => echecs.filter((echec) => echec !== id));
    const issue = await this.envois.envoyer({
      envoyer: () => this.service.acquitteAlerte(alerte),
      chercher: siFait(() =>
        this.service.getAlerteAcquittable(this.langue()).pipe(map((dues) => !dues.some((due) => due.id === id))),
      ),
      lieu: '',
    });
    if (!issue || issue.etat === 'accepte') return;
    this.read.update((read) => read.filter((other) => other !== id));
    this.echecs.update((echecs) => [...echecs, id]);
  }

  protected navigateNext() {
    if (!this.isComplete()) return;
    this.store.dispatch(new EtapeAcquittee());
    if (!this.alertes().length) this.leave();
    else this.router.navigate([], { queryParams: { etape: ++this.etape }, replaceUrl: true });
  }

  private leave() {
    this.router.navigateByUrl(this.app.pageDemandee, { replaceUrl: true });
  }
}
