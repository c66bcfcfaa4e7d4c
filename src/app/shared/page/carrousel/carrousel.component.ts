import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, contentChild, ElementRef, input, model, TemplateRef, viewChild } from '@angular/core';
import { IconeComponent } from '../icone.component';
import { TranslatePipe } from '../../texte';

/**
 * Slides side by side, of which one is in front: `<app-carrousel [slides]="messages"><ng-template let-slide>`.
 * The browser scrolls them; `index` follows, and moves them when it is set.
 */
@Component({
  selector: 'app-carrousel',
  imports: [IconeComponent, NgTemplateOutlet, TranslatePipe],
  templateUrl: './carrousel.component.html',
  styleUrl: './carrousel.component.css',
})
export class CarrouselComponent<T> {
  readonly slides = input.required<readonly T[]>();
  readonly index = model(0);
  /** What a slide is called by ear: a part, unless the page says otherwise. */
  readonly mots = input<'' | '_message'>('');

  protected readonly slide = contentChild.required(TemplateRef);
  private readonly rail = viewChild.required<ElementRef<HTMLElement>>('rail');
  protected readonly isAtStart = computed(() => this.index() === 0);
  protected readonly isAtEnd = computed(() => this.index() >= this.slides().length - 1);

  protected show(index: number) {
    const { children } = this.rail().nativeElement;
    children[index]?.scrollIntoView({ block: 'nearest', inline: 'center' });
  }

  /** The slide whose middle is nearest to the middle of the rail. */
  protected follow() {
    const rail = this.rail().nativeElement;
    const middle = (element: Element) => {
      const { left, width } = element.getBoundingClientRect();
      return left + width / 2;
    };
    const distances = [...rail.children].map((child) => Math.abs(middle(child) - middle(rail)));
    this.index.set(distances.indexOf(Math.min(...distances)));
  }
}
