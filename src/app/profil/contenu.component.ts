import { Component, inject, input, type OnInit, signal } from '@angular/core';
import { type SafeHtml } from '@angular/platform-browser';
import { TemplateService } from '@app/core/template';
import { EventSSODirective } from '@app/shared/texte/event-sso.directive';
import { TradComponent } from '@app/shared/texte';

/** A page that the account keeper writes, filled in for the saver. */
@Component({
  selector: 'app-contenu',
  imports: [EventSSODirective, TradComponent],
  template: `
    @if (html(); as html) {
      <div class="texte" appEventSSO [innerHTML]="html"></div>
    } @else if (failed()) {
      <p class="message message--erreur" role="alert"><trad key="profil#ui.page.profil.contenu.erreur" /></p>
      <button type="button" class="bouton bouton--clair" (click)="load()"><trad key="ui.button.reessayer" /></button>
    } @else {
      <div class="attente" style="height: 240px" aria-busy="true"></div>
    }
  `,
  host: { class: 'carte formulaire' },
})
export class ContenuComponent implements OnInit {
  private readonly template = inject(TemplateService);

  readonly nom = input.required<string>();
  readonly donnees = input<object>({});

  protected readonly html = signal<SafeHtml | undefined>(undefined);
  protected readonly failed = signal(false);

  ngOnInit() {
    this.load();
  }

  protected load() {
    this.failed.set(false);
    this.template.loadPage(this.nom(), this.donnees()).subscribe({
      next: (html) => this.html.set(html),
      error: () => this.failed.set(true),
    });
  }
}
