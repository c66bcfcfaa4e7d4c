import { Component, inject } from '@angular/core';
import { IndividuState } from '@app/core/individu/individu.state';
import { LexivoComponent, TradComponent } from '@app/shared/lexivo';
import { Store } from '@ngxs/store';

@Component({
  selector: 'app-dashboard',
  imports: [LexivoComponent, TradComponent],
  template: `<lexivo ns="dashboard">
    <ng-template>
      <main class="page">
        <h1><trad key="dashboard#ui.page.dashboard.bonjour" [interpolation]="{ prenom: individu()?.prenom }" /></h1>
      </main>
    </ng-template>
  </lexivo>`,
})
export class DashboardComponent {
  protected readonly individu = inject(Store).selectSignal(IndividuState.individu);
}
