import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { ConfirmationComponent } from '@app/shared/flux/confirmation.component';
import { TradComponent } from '@app/shared/texte';
import { catchError, of } from 'rxjs';
import { RachatProvider } from '../rachat.provider';
import { tagRachat } from '../tag';
import { getReference } from './demande-contrat';

/** The request about a retirement contract is recorded. */
@Component({
  selector: 'app-demande-enregistree',
  imports: [ConfirmationComponent, RouterLink, TradComponent],
  template: `<app-confirmation
    [phrase]="{ key: 'rachat#ui.page.art83.demande_enregistree.texte2' }"
    [references]="references()"
    [tag]="tag"
  >
    @if (!isComplet) {
      <p class="message message--attention" role="alert">
        <trad key="rachat#ui.page.rachat.synthese.warning_pieces" />
      </p>
    }
    @if (demande(); as demande) {
      <a class="bouton bouton--clair" routerLink="/upload" [queryParams]="{ reference: demande.id }">
        <trad
          [key]="isComplet ? 'rachat#ui.page.art83.doc_requis.voir' : 'rachat#ui.page.rachat.synthese.send_justif'"
        />
      </a>
    }
    <a suite class="bouton bouton--lien" routerLink="/customerService">
      <trad key="rachat#ui.page.art83.demande_enregistree.btn_contacter_centre_gestion" />
    </a>
  </app-confirmation>`,
})
export class DemandeEnregistreeComponent {
  private readonly provider = inject(RachatProvider);
  protected readonly tag = tagRachat('contrat_confirmation');
  protected readonly isComplet = this.provider.flux.resultat()?.isComplet;
  protected readonly demande = toSignal(this.provider.demandeContrat.trouver().pipe(catchError(() => of(undefined))));
  protected readonly references = computed(() => {
    const demande = this.demande();
    return demande ? [getReference(demande)] : [];
  });
}
