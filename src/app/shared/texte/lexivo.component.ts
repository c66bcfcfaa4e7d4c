import { NgTemplateOutlet } from '@angular/common';
import { Component, Directive, inject, input, type OnInit, signal, TemplateRef, ViewContainerRef } from '@angular/core';
import { LexivoProvider } from '@vek/texts';

@Component({
  selector: 'lexivo',
  imports: [NgTemplateOutlet],
  template: `
    @if (loaded()) {
      <ng-container [ngTemplateOutlet]="templateRef()" />
    } @else if (failed()) {
      <div class="message message--attention" role="alert">
        <span>
          Les textes de cette page n'ont pas pu se charger. Votre épargne n'est pas concernée.<br />
          <span lang="en">The texts of this page could not be loaded. Your savings are not affected.</span>
        </span>
        <button type="button" class="bouton bouton--clair" (click)="load()">Réessayer / Try again</button>
      </div>
    }
  `,
  // The widget around lays out the content.
  styles: ':host { display: contents; }',
  host: { '[attr.aria-busy]': 'loaded() || failed() ? null : true' },
})
class LexivoComponent implements OnInit {
  private readonly lexivo = inject(LexivoProvider);

  readonly ns = input.required<string>();
  readonly templateRef = input.required<TemplateRef<unknown>>();

  protected readonly loaded = signal(false);
  protected readonly failed = signal(false);

  ngOnInit() {
    this.load();
  }

  protected load() {
    this.failed.set(false);
    const namespaces = this.ns()
      .split(',')
      .map((name) => name.trim());
    this.lexivo.loadNamespaces(namespaces, (error) => {
      if (error) return this.failed.set(true);
      this.loaded.set(true);
    });
  }
}

/** Shows its content once the texts it names are loaded: a screen never shows keys that are still on their way. */
@Directive({ selector: '[lexivo]' })
export class LexivoDirective implements OnInit {
  private readonly contenu = inject<TemplateRef<unknown>>(TemplateRef);
  private readonly lieu = inject(ViewContainerRef);

  /** Namespaces, separated by commas. */
  readonly lexivo = input.required<string>();

  ngOnInit() {
    const cadre = this.lieu.createComponent(LexivoComponent);
    cadre.setInput('ns', this.lexivo());
    cadre.setInput('templateRef', this.contenu);
  }
}
