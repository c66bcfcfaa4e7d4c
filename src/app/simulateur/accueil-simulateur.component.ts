import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { APP_PROVIDER } from '@app/core/app/app.model';
import { TemplateService } from '@app/core/template';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { type Service } from './regles';
import { SimulateurProvider } from './simulateur.provider';

/** What the partner can work out for the saver: a quick estimate, and an analysis. */
@Component({
  selector: 'app-accueil-simulateur',
  imports: [ChargeComponent, CloneurPermDirective, TradComponent],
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
    if (this.simulateur.isConsenti(service)) this.simulateur.ouvrir(service);
    else
      this.router.navigate(['/simuler-retraite/consentements'], {
        queryParams: service === 'NIVEAU_1' ? {} : { service },
      });
  }
}
