import { Component, inject, input, type OnInit, signal } from '@angular/core';
import { ApresChangement } from '@app/core/app/apres-changement';
import { type Chercher, Envois } from '@app/core/envoi';
import { type Flux, type Trace } from '@app/core/flux';
import { getMontantRecu } from '@app/core/operation/reglements';
import { TelephoneComponent } from '../messages/telephone.component';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

/** An id that only machines read. */
const UUID = 36;

/** Something has left, and its answer was lost: looks for it, at once and whenever the saver asks. */
@Component({
  selector: 'app-sort-envoi',
  imports: [FormatPipe, TelephoneComponent, TradComponent],
  template: `
    @if (flux().traces().length) {
      <p class="message message--succes" role="status"><trad key="ui.component.envoi.inconnu.trouve" /></p>
      @if (references().length) {
        <ul class="lignes carte">
          @for (trace of references(); track trace.idOpeInd) {
            <li>
              <span><trad key="ui.component.envoi.reference" /> {{ trace.idOpeInd }}</span>
              @if (getMontant(trace); as montant) {
                <span class="montant">{{ montant | format: 'amount' }}&nbsp;€</span>
              }
            </li>
          }
        </ul>
      }
    } @else if (flux().isAilleurs()) {
      <p class="message message--attention" role="alert"><trad key="ui.component.envoi.ailleurs.texte" /></p>
    } @else {
      <p class="message message--attention" role="alert"><trad key="ui.component.envoi.inconnu.texte" /></p>
      @if (chercher()) {
        <section class="carte formulaire" aria-live="polite">
          <p><trad [key]="'ui.component.envoi.inconnu.' + etat()" /></p>
          @if (flux().connues()) {
            <button type="button" class="bouton bouton--clair" [disabled]="etat() === 'recherche'" (click)="look()">
              <trad key="ui.component.envoi.inconnu.verifier" />
            </button>
          }
        </section>
      }
      <app-telephone class="centre" />
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class SortEnvoiComponent implements OnInit {
  private readonly envois = inject(Envois);
  private readonly apresChangement = inject(ApresChangement);

  readonly flux = input.required<Flux>();
  readonly chercher = input<Chercher>();

  protected readonly etat = signal<'recherche' | 'absent' | 'echec'>('recherche');

  ngOnInit() {
    if (!this.flux().traces().length && !this.flux().isAilleurs()) this.look();
  }

  protected references() {
    return this.flux()
      .traces()
      .filter(({ idOpeInd }) => idOpeInd.length < UUID);
  }

  /** Of a withdrawal, what is received, as everywhere else. */
  protected getMontant(trace: Trace) {
    return trace.type?.startsWith('RACH') ? getMontantRecu(trace) : (trace.montantBrut ?? trace.montantNet);
  }

  protected async look() {
    this.etat.set('recherche');
    const traces = await this.envois.trouver(this.chercher(), this.flux().connues());
    this.etat.set(traces ? 'absent' : 'echec');
    if (!traces?.length || !this.flux().isEnvoye()) return;
    this.flux().retrouver(traces);
    this.apresChangement.recharger('operation');
  }
}
