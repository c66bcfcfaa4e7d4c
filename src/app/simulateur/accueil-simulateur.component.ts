import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { APP_PROVIDER } from '@app/core/app/app.model';
import { TemplateService } from '@app/core/template';
import { HelpTabsComponent } from '@app/shared/messages/help-tabs.component';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { type Service } from './regles';
import { SimulateurProvider } from './simulateur.provider';

/** What the partner can work out for the saver: a quick estimate, and an analysis. */
@Component({
  selector: 'app-accueil-simulateur',
  imports: [ChargeComponent, CloneurPermDirective, FormatPipe, HelpTabsComponent, TradComponent],
  templateUrl: './accueil-simulateur.component.html',
  host: { class: 'colonne' },
})
export class AccueilSimulateurComponent {
  private readonly router = inject(Router);
  protected readonly simulateur = inject(SimulateurProvider);
  protected readonly enSavoirPlus = inject(TemplateService).getAddress('simulateur_retraite_pdf');

  constructor() {
    this.simulateur.failed.set(false);
    inject(APP_PROVIDER).setTc_vars({ name: 'accueil_bilan_retraite', chapter1: 'bilan_retraite', level2: 2 });
  }

  /** What the saver has not agreed to yet is asked for first. */
  protected demander(service: Service) {
    if (!this.simulateur.isConsenti(service)) {
      const queryParams = service === 'NIVEAU_1' ? {} : { service };
      this.router.navigate(['/simuler-retraite/consentements'], { queryParams });
    } else if (service === 'NIVEAU_2' && this.simulateur.acces() === 'payant') {
      this.router.navigate(['/simuler-retraite/abonnement-er']);
    } else this.simulateur.ouvrir(service);
  }
}
