import { Component, inject, type OnInit, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { Presence } from '@app/core/app/presence.service';
import { CarteEmbarqueeComponent } from './carte-embarquee.component';
import { posterFormulaire, reloadUneFois } from '@app/shared/paiement/formulaire-carte';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { type AccesCarte } from '@app/core/versement/presta-cb.service';
import { fromEvent } from 'rxjs';
import { PaiementCarte } from './paiement-carte.service';
import { VersementProvider } from '../versement.provider';

/** The payment is recorded; now its card: on the gateway's page, or in a form inside ours. */
@Component({
  selector: 'app-cb-tessaro',
  imports: [CarteEmbarqueeComponent, FormatPipe, TradComponent],
  template: `<main class="page">
    <h1><trad key="versement#ui.page.versement.cb.title" /></h1>
    @if (acces(); as acces) {
      <section class="carte formulaire">
        <p>
          <trad key="versement#ui.page.versement.synthese.montant" />&ngsp;
          <strong class="montant">{{ recu()?.montant | format: 'amount' }}&nbsp;€</strong>
        </p>
        <app-carte-embarquee
          [acces]="acces"
          (click)="isTouche.set(isTouche() || !!$any($event.target).closest('.kr-embedded button'))"
          (fini)="voirSort($event ? 'success' : 'failed')"
        />
      </section>
      <button type="button" class="bouton bouton--lien" (click)="voirSort(isTouche() ? undefined : 'left')">
        <trad key="versement#ui.page.versement.cb.quitter" />
      </button>
    } @else if (failed()) {
      <p class="message message--erreur" role="alert"><trad key="versement#ui.page.versement.cb.erreur" /></p>
      <button type="button" class="bouton bouton--fort" (click)="ouvrir()"><trad key="ui.button.reessayer" /></button>
      <button type="button" class="bouton bouton--lien" (click)="voirSort()">
        <trad key="versement#ui.page.versement.cb.voir" />
      </button>
    } @else {
      <p role="status"><trad key="versement#ui.page.versement.cb.attente" /></p>
      <div class="attente" style="height: 240px" aria-busy="true"></div>
    }
  </main>`,
})
export class VersementCarteComponent implements OnInit {
  private readonly router = inject(Router);
  private readonly paiement = inject(PaiementCarte);
  private readonly provider = inject(VersementProvider);
  private readonly flux = this.provider.flux;
  private readonly presence = inject(Presence);

  protected readonly recu = this.provider.recu;
  protected readonly acces = signal<AccesCarte | undefined>(undefined);
  protected readonly failed = signal(false);
  /** The saver has pressed the form's button: it may have paid, though no answer has come. */
  protected readonly isTouche = signal(false);

  constructor() {
    // The browser's Back shows this page as it was left.
    fromEvent<PageTransitionEvent>(window, 'pageshow')
      .pipe(takeUntilDestroyed())
      .subscribe(({ persisted }) => persisted && this.voirSort());
  }

  ngOnInit() {
    if (this.paiement.isEmbarque && reloadUneFois()) return;
    this.ouvrir();
  }

  protected async ouvrir() {
    this.failed.set(false);
    try {
      const reponse = await this.presence.attendre(this.paiement.ouvrir());
      const depart = typeof reponse === 'string' ? posterFormulaire(reponse) : this.acces.set(reponse);
      // From here on a card may have been debited: Back and a reload read the operation, and never pay again.
      this.flux.accepter({ isParti: true });
      await depart;
    } catch {
      this.failed.set(true);
    }
  }

  protected voirSort(status?: 'success' | 'failed' | 'left') {
    this.router.navigate(['/versement/versement-synthese'], { queryParams: { status }, replaceUrl: true });
  }
}
