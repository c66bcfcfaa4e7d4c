import { Component, inject, input, type OnInit, output, signal } from '@angular/core';
import { ApresChangement } from '@app/core/app/apres-changement';
import { type Chercher, Envois } from '@app/core/envoi';
import { type Flux, type Texte } from '@app/core/flux';
import { TelephoneComponent } from '../messages/telephone.component';
import { TradComponent } from '../texte';

/** Something has left, and its answer was lost: looks for it, at once and whenever the saver asks. */
@Component({
  selector: 'app-sort-envoi',
  imports: [TelephoneComponent, TradComponent],
  template: `
    @if (flux().isAccepte()) {
      <p class="message message--succes" role="status"><trad key="ui.component.envoi.inconnu.trouve" /></p>
    } @else if (flux().isAilleurs()) {
      <p class="message message--attention" role="alert"><trad key="ui.component.envoi.ailleurs.texte" /></p>
    } @else {
      <p class="message message--attention" role="alert">
        <trad [key]="texte()?.key ?? 'ui.component.envoi.inconnu.texte'" [interpolation]="texte()?.interpolation" />
      </p>
      @if (chercher()) {
        <section class="carte formulaire">
          <!-- Apart, so that what each search has found is heard, also where it is the same again. -->
          @if (etat() === 'recherche') {
            <p role="status"><trad key="ui.component.envoi.inconnu.recherche" /></p>
          } @else if (!texte() || etat() !== 'echec') {
            <p role="status"><trad [key]="'ui.component.envoi.inconnu.' + etat()" /></p>
          }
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
  /** In place of the advice to wait and to call. */
  readonly texte = input<Texte>();

  readonly trouve = output();

  readonly etat = signal<'recherche' | 'absent' | 'echec'>('recherche');

  ngOnInit() {
    if (this.flux().isEnDoute() && !this.flux().isAilleurs()) void this.look();
  }

  protected async look() {
    const flux = this.flux();
    this.etat.set('recherche');
    const traces = await this.envois.trouver(this.chercher(), flux.connues(), flux.resultat());
    this.etat.set(traces ? 'absent' : 'echec');
    if (!traces?.length || !flux.isEnDoute()) return;
    flux.accepter({ traces });
    void this.apresChangement.reload('operation');
    this.trouve.emit();
  }
}
