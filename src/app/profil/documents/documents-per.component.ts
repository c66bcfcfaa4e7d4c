import { Component, computed, inject } from '@angular/core';
import { IndividuContratsPerRequest, IndividuState } from '@app/core/individu';
import { filterContratsPer } from '@app/core/individu/contrats-per';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { DocumentsContratComponent } from './documents-contrat.component';
import { AppProvider } from '@app/core/app/app.provider';

/** The papers of the saver's retirement contracts. */
@Component({
  selector: 'app-documents-per',
  imports: [ChargeComponent, DocumentsContratComponent, TradComponent],
  template: `
    <app-charge [load]="load"
      ><ng-template>
        @for (contrat of contrats(); track contrat.idContrat) {
          <app-documents-contrat [contrat]="contrat" />
        } @empty {
          <p><trad key="profil#ui.page.profil.document.aucun_contrat" /></p>
        }
      </ng-template>
    </app-charge>
  `,
  host: { class: 'colonne' },
})
export class DocumentsPerComponent {
  private readonly store = inject(Store);
  private readonly tenus = this.store.selectSignal(IndividuState.contratsPer);
  protected readonly contrats = computed(() => filterContratsPer(true, this.tenus() ?? { contrats: [] }));
  protected readonly load = () => this.store.dispatch(new IndividuContratsPerRequest());

  constructor() {
    inject(AppProvider).setTc_vars({ name: 'documents_per', chapter1: 'consulter', level2: 3 });
  }
}
