import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { Presence } from '@app/core/app/presence.service';
import { ConfirmationComponent } from '@app/shared/flux/confirmation.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { EmpechementComponent } from '@app/shared/operation/empechement.component';
import { posterFormulaire } from '@app/shared/paiement/formulaire-carte';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { fromEvent } from 'rxjs';
import { ConditionsVenteComponent } from './conditions-vente.component';
import { SimulateurProvider } from './simulateur.provider';

/** The saver pays a verification by card. Whether it is paid, only the subscriptions say, read anew. */
@Component({
  selector: 'app-paiement-verification',
  imports: [
    EmpechementComponent,
    ConditionsVenteComponent,
    ConfirmationComponent,
    EtapeComponent,
    FormatPipe,
    RouterLink,
    TelephoneComponent,
    TradComponent,
  ],
  templateUrl: './paiement-verification.component.html',
})
export class PaiementVerificationComponent {
  protected readonly simulateur = inject(SimulateurProvider);
  private readonly paiement = this.simulateur.paiement;
  private readonly presence = inject(Presence);
  protected readonly tag = { name: 'paiement_verification', chapter1: 'simuler_retraite', level2: 5 };

  protected readonly pending = signal(false);
  protected readonly failed = signal(false);
  /** The price that the saver had seen or agreed to, where it has changed since. */
  protected readonly prixLu = signal<number | undefined>(undefined);
  /** The saver pays after all, and looks at the price first: it is not known any more, or has changed. */
  private readonly isRepris = signal(false);
  /** Given for one price: another is agreed to anew. */
  protected readonly cgv = linkedSignal({ source: this.simulateur.prixVerification, computation: () => false });
  protected readonly acces = this.simulateur.accesVerification;
  protected readonly reponses = this.paiement.reponses;
  protected readonly isRefuse = computed(() => !!this.reponses().isParti && this.simulateur.isCarteRefusee());
  /** The saver has left for the gateway, whose answer has not come. */
  protected readonly isEnAttente = computed(
    () =>
      !!this.reponses().isParti &&
      !this.isRepris() &&
      (this.simulateur.isIllisible() || (this.acces() !== 'ouvert' && !this.isRefuse())),
  );
  protected readonly canReprendre = computed(
    () => this.acces() === 'payant' && !this.simulateur.isIllisible() && !this.simulateur.raison,
  );

  constructor() {
    // The browser's Back shows this page as it was left.
    fromEvent<PageTransitionEvent>(window, 'pageshow')
      .pipe(takeUntilDestroyed())
      .subscribe(({ persisted }) => persisted && this.verifier());
  }

  protected async verifier() {
    this.pending.set(true);
    this.failed.set(false);
    await this.simulateur.relire();
    this.pending.set(false);
  }

  protected async payer() {
    if (this.pending() || this.simulateur.raison) return;
    this.pending.set(true);
    this.failed.set(false);
    try {
      const prix = this.isEnAttente() ? this.reponses().prix : this.simulateur.prixVerification();
      const formulaire = await this.presence.attendre(this.simulateur.getFormulaireCarte(prix));
      if (!formulaire) {
        // The verification may be paid meanwhile.
        const isAutrePrix = prix !== this.simulateur.prixVerification();
        if (isAutrePrix) this.prixLu.set(prix);
        this.isRepris.set(isAutrePrix);
        return this.pending.set(false);
      }
      // On the way to the gateway this page stays as it is.
      const depart = posterFormulaire(formulaire);
      this.paiement.repondre({ isParti: true, prix });
      this.isRepris.set(false);
      await depart;
    } catch {
      this.failed.set(true);
      this.pending.set(false);
    }
  }
}
