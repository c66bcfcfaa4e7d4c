import { NgTemplateOutlet } from '@angular/common';
import { Component, contentChild, inject, input, type OnInit, signal, TemplateRef } from '@angular/core';
import { LEXIVO_PROVIDER } from '@vek/comp';

/** Shows its content once the texts it names are loaded: a screen never shows keys that are still on their way. */
@Component({
  selector: 'lexivo',
  imports: [NgTemplateOutlet],
  template: `@if (loaded()) {
    <ng-container [ngTemplateOutlet]="templateRef()" />
  }`,
  // What stands inside is laid out by the widget around.
  styles: ':host { display: contents; }',
})
export class LexivoComponent implements OnInit {
  private readonly lexivo = inject(LEXIVO_PROVIDER);

  /** Namespaces, separated by commas. */
  readonly ns = input('default');
  /** For each namespace named, the one whose texts win over it. */
  readonly surcharge = input<Record<string, string>>({});
  readonly templateRef = contentChild.required(TemplateRef);

  protected readonly loaded = signal(false);

  ngOnInit() {
    const namespaces = this.ns()
      .split(',')
      .map((name) => name.trim());
    this.lexivo.loadNamespaces(namespaces, () => {
      for (const [overridden, winning] of Object.entries(this.surcharge())) {
        const texts = Object.entries(this.lexivo.getResourceBundle(winning));
        for (const [key, text] of texts) this.lexivo.addResource(overridden, key, String(text));
      }
      this.loaded.set(true);
    });
  }
}
