import { AsyncPipe, NgTemplateOutlet } from '@angular/common';
import { Component, computed, input } from '@angular/core';
import { type Alerte, type Gravite, grouperAlertes } from '@app/core/alerte';
import { type ClickTag } from '@app/core/atinternet';
import { injectIsEcranLarge } from '@app/core/utils/ecran';
import { IconeComponent } from '../page/icone.component';
import { TagDirective } from '../page/tag.directive';
import { SanitizeHtmlPipe } from '../texte/sanitize-html.pipe';
import { AlerteComponent } from './alerte.component';

const ALLURES: Record<Gravite, { classe: string; icone: string }> = {
  danger: { classe: 'message--erreur', icone: 'danger.svg' },
  warning: { classe: 'message--attention', icone: 'warning-alert.svg' },
  info: { classe: 'message--info', icone: 'info.svg' },
};

/**
 * Alerts above a page: `<app-bandeau-alertes [alertes]="…" />`. Their titles are in sight, their texts open on request.
 * Grave alerts are always open, and a single one where there is room.
 */
@Component({
  selector: 'app-bandeau-alertes',
  imports: [AlerteComponent, AsyncPipe, SanitizeHtmlPipe, IconeComponent, NgTemplateOutlet, TagDirective],
  template: `
    @for (groupe of groupes(); track groupe.gravite + groupe.titre) {
      <section [class]="'message ' + groupe.classe">
        <app-icone [nom]="groupe.icone" />
        @if (groupe.isFixe) {
          <div>
            <ng-container [ngTemplateOutlet]="titre" [ngTemplateOutletContext]="{ $implicit: groupe }" />
            <ng-container [ngTemplateOutlet]="textes" [ngTemplateOutletContext]="{ $implicit: groupe }" />
          </div>
        } @else {
          <details [open]="isOuvert() || (isLarge() && groupes().length === 1)">
            <summary [appAtTag]="groupe.tag">
              <ng-container [ngTemplateOutlet]="titre" [ngTemplateOutletContext]="{ $implicit: groupe }" />
            </summary>
            <ng-container [ngTemplateOutlet]="textes" [ngTemplateOutletContext]="{ $implicit: groupe }" />
          </details>
        }
      </section>
    }
    <ng-template #titre let-groupe>
      @if (groupe.titre) {
        <strong [innerHTML]="groupe.titre | sanitizeHtml | async"></strong>
      }
      @if (groupe.alertes.length > 1) {
        <span>&ngsp;({{ groupe.alertes.length }})</span>
      }
    </ng-template>
    <ng-template #textes let-groupe>
      @for (alerte of groupe.alertes; track $index) {
        <app-alerte [alerte]="alerte" [isTitree]="false" />
      }
    </ng-template>
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--e3);
    }
    :host:empty {
      display: none;
    }
    .message > :last-child {
      flex: 1;
      min-width: 0;
    }
    summary {
      margin: calc(-1 * var(--e3)) 0;
      padding: var(--e3) 0;
    }
    app-alerte {
      padding-top: var(--e2);
    }
  `,
})
export class BandeauAlertesComponent {
  readonly alertes = input<readonly Alerte[] | undefined>();
  /** Nothing can be done on the page but read. */
  readonly isOuvert = input(false);
  protected readonly isLarge = injectIsEcranLarge();

  protected readonly groupes = computed(() =>
    grouperAlertes(this.alertes() ?? []).map((groupe) => ({
      ...groupe,
      ...ALLURES[groupe.gravite],
      isFixe: groupe.gravite === 'danger' || !groupe.titre || !groupe.alertes.some(({ body }) => body.trim()),
      tag: { name: groupe.titre.toLowerCase(), chapter1: groupe.gravite, type: 'action', level2: '1' } as ClickTag,
    })),
  );
}
