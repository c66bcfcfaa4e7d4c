import { NgTemplateOutlet } from '@angular/common';
import { Component, contentChild, input, TemplateRef } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { concat, ignoreElements, type Observable, of } from 'rxjs';
import { AttenteComponent } from './attente.component';

/** Shows its content once what it needs is there; a failure says so, and can be tried again. */
@Component({
  selector: 'app-charge',
  imports: [AttenteComponent, NgTemplateOutlet],
  template: `
    @if (reponse.hasValue()) {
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
export class ChargeComponent {
  readonly load = input.required<() => Observable<unknown>>();
  /** Of the place that a part of a page keeps meanwhile. */
  readonly hauteur = input<number>();
  protected readonly contenu = contentChild.required(TemplateRef);
  readonly reponse = rxResource({
    stream: () => concat(this.load()().pipe(ignoreElements()), of(true)),
  });
}
