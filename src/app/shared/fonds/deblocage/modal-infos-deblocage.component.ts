import { AsyncPipe } from '@angular/common';
import { Component, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { type Nature } from '@app/core/dispositifs/types';
import { TemplateService } from '@app/core/template';
import { environment } from '@env';
import { LexivoState } from '@vek/texts';
import { API_CONFIG } from '@vek/calls';
import { Store } from '@ngxs/store';
import { map, switchMap } from 'rxjs';
import { AttenteComponent } from '../../page/attente.component';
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
  imports: [AsyncPipe, AttenteComponent, EventSSODirective, SanitizeHtmlPipe, MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title>
      <trad
        key="ui.component.cas_deblocage.title_popin_deblocage"
        [interpolation]="{ typeDispositif: data.libelleDispositifMetier }"
      />
    </h2>
    <mat-dialog-content>
      @if (contenu.hasValue()) {
        <div appEventSSO [innerHTML]="contenu.value() | sanitizeHtml | async"></div>
      } @else {
        <app-attente [de]="contenu" erreur="ui.component.contenu.erreur" [hauteur]="160" />
      }
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class ModalInfosDeblocageComponent {
  protected readonly data = inject<PlanDeblocable>(MAT_DIALOG_DATA);
  private readonly template = inject(TemplateService);
  private readonly famille = getFamilleDeblocage(this.data.plan, this.data.libelleDispositifMetier);
  private readonly values = {
    pathIcon: environment.path.icon,
    cleanBackEndUrl: inject(API_CONFIG).url,
    langue: inject(Store).selectSnapshot(LexivoState.activeLng),
  };
  protected readonly contenu = rxResource({
    stream: () => {
      const isContrat = this.famille === 'article83';
      return this.template.loadExternalContent(`tableau-deblocage-mobile${isContrat ? '-pel' : ''}`).pipe(
        switchMap((html) => this.template.compileHtml(html, this.values)),
        map((html) => (isContrat ? html : filterFamille(html, this.famille))),
      );
    },
  });
}
