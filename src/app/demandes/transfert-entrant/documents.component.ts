import { Component, computed, inject } from '@angular/core';
import { FormulaireASignerComponent } from '../formulaire-a-signer.component';
import { rxResource } from '@angular/core/rxjs-interop';
import { EnvoiPapiersComponent } from '@app/shared/flux/envoi-papiers.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { EffetSortieComponent } from '@app/shared/operation/effet-sortie.component';
import { TradComponent } from '@app/shared/texte';
import { PlansQuittesComponent } from './plans-quittes.component';
import { TransfertEntrantProvider } from './transfert-entrant.provider';

const PAGE = 'demande-transfert-entrant#ui.page.second_page.';

/** The form to sign, the other papers, and the request itself. */
@Component({
  selector: 'app-demande-transfert-upload-files',
  imports: [
    EffetSortieComponent,
    EnvoiPapiersComponent,
    FormulaireASignerComponent,
    PlansQuittesComponent,
    TelephoneComponent,
    TradComponent,
  ],
  template: `<app-envoi-papiers
    suite="/demande-transfert-entrant/synthese"
    plusTard="demande-transfert-entrant#ui.page.second_page.plus_tard"
    [tag]="tag"
    [flux]="provider.flux"
    [base]="base()"
    [attente]="bases"
    [envoyer]="envoyer"
    [chercher]="provider.chercher"
  >
    <p sousTitre class="doux">
      <trad [key]="'demande-transfert-entrant#request.type.' + provider.reponses().choix?.code" />
    </p>
    <p class="message message--info">
      <trad [key]="destination().key" [interpolation]="destination().interpolation" />
    </p>
    <p class="message message--attention">
      @if (provider.motif()?.aide === 'intra_tc') {
        <span><trad [key]="page + 'avertissement_ici'" /><br /><app-telephone /></span>
      } @else {
        <trad [key]="page + 'avertissement'" />
      }
    </p>
    <app-plans-quittes [quittes]="provider.quittes()" />
    <app-effet-sortie [plans]="provider.plansQuittes()" />
    <section class="carte formulaire">
      <p><trad [key]="page + 'p1'" />&ngsp;<trad [key]="page + 'option1'" /></p>
      <app-formulaire-a-signer [motif]="provider.reponses().choix?.code" />
    </section>
    <p><trad [key]="page + 'option2'" /></p>
  </app-envoi-papiers>`,
})
export class TransfertDocumentsComponent {
  protected readonly provider = inject(TransfertEntrantProvider);
  protected readonly tag = { name: 'documents_transfert', chapter1: 'transfert', level2: 2 };
  protected readonly page = PAGE;

  protected readonly destination = computed(() =>
    this.provider.direDestination('first_page.notice', this.provider.contrat()),
  );
  protected readonly bases = rxResource({ stream: () => this.provider.loadBase() });
  protected readonly base = computed(() => (this.bases.hasValue() ? this.bases.value() : undefined));
  protected readonly envoyer = (idLotUpload?: string) => this.provider.envoyer(this.base()!, idLotUpload);
}
