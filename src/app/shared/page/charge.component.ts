import { NgTemplateOutlet } from '@angular/common';
import { Component, contentChild, input, type OnInit, signal, TemplateRef } from '@angular/core';
import { TradComponent } from '../texte';
import { type Observable } from 'rxjs';

/** Shows its content once what it needs is there; a failure says so, and can be tried again. */
@Component({
  selector: 'app-charge',
  imports: [NgTemplateOutlet, TradComponent],
  template: `
    @if (etat() === 'pret') {
      <ng-container [ngTemplateOutlet]="contenu()" />
    } @else if (etat() === 'echec') {
      <div class="message message--erreur" role="alert">
        <trad [key]="'ui.component.cadre.erreur' + (hauteur() ? '_partie' : '')" />
      </div>
      <div>
        <button type="button" class="bouton bouton--clair" (click)="reload()">
          <trad key="ui.button.reessayer" />
        </button>
      </div>
    } @else {
      <div class="attente" aria-busy="true" [style.height.px]="hauteur() ?? 240"></div>
    }
  `,
  host: { style: 'display: contents' },
})
export class ChargeComponent implements OnInit {
  readonly load = input.required<() => Observable<unknown>>();
  /** Of the place that a part of a page keeps meanwhile. */
  readonly hauteur = input<number>();
  protected readonly contenu = contentChild.required(TemplateRef);
  readonly etat = signal<'attente' | 'pret' | 'echec'>('attente');

  ngOnInit() {
    this.reload();
  }

  protected reload() {
    this.etat.set('attente');
    this.load()().subscribe({
      error: () => this.etat.set('echec'),
      complete: () => this.etat.set('pret'),
    });
  }
}
