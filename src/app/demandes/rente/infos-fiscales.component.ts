import { Component, inject } from '@angular/core';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { QuestionComponent } from './question.component';
import { type Fiscalite } from './reponses';
import { tagRente } from './tag';
import { RenteProvider } from './rente.provider';

const FORM = 'demande-rente#demande_rente.form_page.vos_infos_fiscale.form.';

/** Where the saver pays taxes. */
@Component({
  selector: 'app-demande-rente-infos-fiscales',
  imports: [EtapeComponent, QuestionComponent],
  template: `<app-etape
    titre="demande-rente#demande_rente.form_page.vos_infos_fiscale.title"
    [tag]="tag"
    (suivant)="next()"
  >
    <app-question
      nom="flagResFisc"
      [question]="form + 'flagResFisc.label'"
      [note]="form + 'flagResFisc.notice'"
      [reponse]="provider.fiscalite().flagResFisc"
      (reponseChange)="repondre({ flagResFisc: $event, flagAdherentCfe: false })"
    />
    @if (provider.fiscalite().flagResFisc) {
      <app-question
        nom="flagAdherentCfe"
        [question]="form + 'flagAdherentCfe.label'"
        [note]="form + 'flagAdherentCfe.notice'"
        [reponse]="provider.fiscalite().flagAdherentCfe"
        (reponseChange)="repondre({ flagResFisc: true, flagAdherentCfe: $event })"
      />
    }
  </app-etape>`,
})
export class RenteInfosFiscalesComponent {
  protected readonly provider = inject(RenteProvider);
  protected readonly tag = tagRente('informations_fiscales');
  protected readonly form = FORM;

  protected repondre(fiscalite: Fiscalite) {
    this.provider.flux.repondre({ fiscalite });
  }

  protected next() {
    this.repondre(this.provider.fiscalite());
    this.provider.chemin.avancer();
  }
}
