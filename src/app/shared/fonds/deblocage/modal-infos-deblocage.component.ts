import { AsyncPipe } from '@angular/common';
import { Component, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { type Nature } from '@app/core/dispositifs/types';
import { TemplateService } from '@app/core/template';
import { environment } from '@env';
import { LexivoState } from '@vek/texts';
import { API_CONFIG } from '@vek/calls';
import { Store } from '@ngxs/store';
import { switchMap } from 'rxjs';
import { TradComponent } from '../../texte';
import { EventSSODirective } from '../../texte/event-sso.directive';
import { SanitizeHtmlPipe } from '../../texte/sanitize-html.pipe';
import { filterFamille, getFamilleDeblocage } from './famille';

export interface PlanDeblocable {
  plan: Nature;
  libelleDispositifMetier: string;
}

/** In which cases the money of a plan can be had early. */
@Component({
  selector: 'app-modal-infos-deblocage',
  imports: [AsyncPipe, EventSSODirective, SanitizeHtmlPipe, MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title>
      <trad
        key="ui.component.cas_deblocage.title_popin_deblocage"
        [interpolation]="{ typeDispositif: data.libelleDispositifMetier }"
      />
    </h2>
    <mat-dialog-content>
      @if (contenu() !== undefined) {
        <div appEventSSO [innerHTML]="contenu() | sanitizeHtml | async"></div>
      } @else if (failed()) {
        <p class="message message--erreur" role="alert"><trad key="ui.component.contenu.erreur" /></p>
      } @else {
        <div class="attente" style="height: 160px" aria-busy="true"></div>
      }
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class ModalInfosDeblocageComponent {
  protected readonly data = inject<PlanDeblocable>(MAT_DIALOG_DATA);
  protected readonly contenu = signal<string | undefined>(undefined);
  protected readonly failed = signal(false);

  constructor() {
    const template = inject(TemplateService);
    const famille = getFamilleDeblocage(this.data.plan, this.data.libelleDispositifMetier);
    const isContrat = famille === 'article83';
    const values = {
      pathIcon: environment.path.icon,
      cleanBackEndUrl: inject(API_CONFIG).url,
      langue: inject(Store).selectSnapshot(LexivoState.activeLng),
    };
    template
      .loadExternalContent(`tableau-deblocage-mobile${isContrat ? '-pel' : ''}`)
      .pipe(switchMap((html) => template.compileHtml(html, values)))
      .subscribe({
        next: (html) => this.contenu.set(isContrat ? html : filterFamille(html, famille)),
        error: () => this.failed.set(true),
      });
  }
}
