import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { posterFormulaire } from '@app/shared/paiement/formulaire-carte';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { fromEvent } from 'rxjs';
import { SimulateurProvider } from './simulateur.provider';
import { AppProvider } from '@app/core/app/app.provider';

/** The saver pays a verification by card. Whether it is paid, only the subscriptions say, read anew. */
@Component({
  selector: 'app-paiement-verification',
  imports: [ChargeComponent, CloneurPermDirective, FormatPipe, RouterLink, TelephoneComponent, TradComponent],
  templateUrl: './paiement-verification.component.html',
  host: { class: 'colonne' },
})
export class PaiementVerificationComponent {
  protected readonly simulateur = inject(SimulateurProvider);
  private readonly paiement = this.simulateur.paiement;

  protected readonly pending = signal(false);
  protected readonly failed = signal(false);
  protected readonly lien = computed(() => this.paiement.reponses().lien);
  /** What became of the card, as the end of a key. */
  protected readonly sort = computed(() => {
    if (!this.paiement.reponses().isParti) return undefined;
    return this.simulateur.isCarteRefusee() ? 'refuse' : 'inconnu';
  });

  constructor() {
    inject(AppProvider).setTc_vars({ name: 'paiement_verification', chapter1: 'simuler_retraite', level2: 5 });
    // The browser's Back shows this page as it was left.
    fromEvent<PageTransitionEvent>(window, 'pageshow')
      .pipe(takeUntilDestroyed())
      .subscribe(({ persisted }) => persisted && this.verifier());
  }

  protected async verifier() {
    this.pending.set(true);
    this.failed.set(!(await this.simulateur.relire()));
    this.pending.set(false);
  }

  protected async payer() {
    if (this.pending()) return;
    // It may be paid meanwhile.
    await this.verifier();
    if (this.failed() || this.simulateur.accesVerification() !== 'payant') return;
    this.pending.set(true);
    try {
      posterFormulaire(await this.simulateur.getFormulaireCarte());
      this.paiement.repondre({ isParti: true });
    } catch {
      this.failed.set(true);
      this.pending.set(false);
    }
  }
}
