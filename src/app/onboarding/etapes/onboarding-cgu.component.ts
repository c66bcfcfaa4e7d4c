import { Component, inject, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { Envois } from '@app/core/envoi';
import { TemplateService } from '@app/core/template';
import { TradComponent } from '@app/shared/texte';
import { EventSSODirective } from '@app/shared/texte/event-sso.directive';
import { switchMap } from 'rxjs';
import { CadreEtapeComponent } from './cadre-etape.component';
import { IndividuProvider } from '@app/core/individu/individu.provider';

/** The terms of use, to be read and accepted. The acceptance stays in view, however long they are. */
@Component({
  selector: 'app-onboarding-cgu',
  imports: [CadreEtapeComponent, EventSSODirective, TradComponent],
  template: `<app-cadre-etape #cadre etape="cgu" tag="validation_cgu" titre="onboarding#cgu.titre">
    @if (conditions.hasValue()) {
      <section class="carte" appEventSSO [innerHTML]="conditions.value()"></section>
    } @else if (conditions.error()) {
      <p class="message message--erreur" role="alert"><trad key="onboarding#cgu.erreur" /></p>
      <button type="button" class="bouton bouton--clair" (click)="reload()">
        <trad key="ui.button.reessayer" />
      </button>
    } @else {
      <div class="attente" style="height: 60dvh" aria-busy="true"></div>
    }
    @if (conditions.hasValue()) {
      <form pied class="pied" (submit)="saveCgu($event, cadre)">
        <label class="case">
          <input type="checkbox" [checked]="accepte()" (change)="accepte.set($any($event.target).checked)" />
          <trad key="onboarding#cgu.accepte" />
        </label>
        @if (echec(); as cle) {
          <p class="message message--erreur" role="alert"><trad [key]="cle" /></p>
        }
        <button class="bouton bouton--fort" [disabled]="!accepte() || pending()">
          @if (pending()) {
            <span class="roue" aria-hidden="true"></span>
          }
          <trad key="ui.button.continuer" />
        </button>
      </form>
    }
  </app-cadre-etape>`,
  styles: `
    .pied > :not(button) {
      flex: 1 1 100%;
    }
  `,
})
export class OnboardingCguComponent {
  private readonly individu = inject(IndividuProvider);
  private readonly envois = inject(Envois);
  private readonly template = inject(TemplateService);

  protected readonly conditions = rxResource({
    stream: () =>
      this.template.loadExternalContent('cgu').pipe(
        switchMap(async (html) => {
          if (!html.trim()) throw new Error('There are no terms to read');
          return this.template.sanitizeHtml(await this.template.compileHtml(html));
        }),
      ),
  });
  protected readonly accepte = signal(false);
  protected readonly pending = signal(false);
  /** As a translation key. */
  protected readonly echec = signal('');

  /** A script that failed to load comes only with the whole page. */
  protected reload() {
    location.reload();
  }

  protected async saveCgu(event: Event, cadre: CadreEtapeComponent) {
    event.preventDefault();
    if (!this.accepte() || this.pending()) return;
    this.pending.set(true);
    this.echec.set('');
    const issue = await this.envois.envoyer(this.individu.acceptCGU());
    if (issue?.etat === 'accepte') await cadre.continuer();
    else if (issue)
      this.echec.set(issue.etat === 'refuse' ? 'onboarding#cgu.echec' : 'ui.component.envoi.sans_reponse');
    this.pending.set(false);
  }
}
