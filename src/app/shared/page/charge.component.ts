import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, contentChild, input, type OnInit, signal, TemplateRef } from '@angular/core';
import { type Observable } from 'rxjs';
import { AttenteComponent } from './attente.component';

/** Shows its content once what it needs is there; a failure says so, and can be tried again. */
@Component({
  selector: 'app-charge',
  imports: [AttenteComponent, NgTemplateOutlet],
  template: `
    @if (etat() === 'pret') {
      <ng-container [ngTemplateOutlet]="contenu()" />
    } @else {
      <app-attente
        [de]="reponse"
        [hauteur]="hauteur() ?? 240"
        [erreur]="'ui.component.cadre.erreur' + (hauteur() ? '_partie' : '')"
      />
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
  protected readonly reponse = {
    isLoading: computed(() => this.etat() === 'attente'),
    error: computed(() => this.etat() === 'echec'),
    reload: () => this.reload(),
  };

  ngOnInit() {
    this.reload();
  }

  reload() {
    this.etat.set('attente');
    this.load()().subscribe({
      error: () => this.etat.set('echec'),
      complete: () => this.etat.set('pret'),
    });
  }
}
