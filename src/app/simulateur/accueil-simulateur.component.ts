import { Component, computed, inject } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { HelpTabsComponent } from '@app/shared/messages/help-tabs.component';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { environment } from '@env';
import { FactureAnalyseComponent } from './facture-analyse.component';
import { type Service } from './regles';
import { SimulateurProvider } from './simulateur.provider';
import { AppProvider } from '@app/core/app/app.provider';

/** The services of the partner: a quick estimate, and an analysis. */
@Component({
  selector: 'app-accueil-simulateur',
  imports: [
    ChargeComponent,
    CloneurPermDirective,
    FactureAnalyseComponent,
    FormatPipe,
    HelpTabsComponent,
    RouterLink,
    TradComponent,
  ],
  templateUrl: './accueil-simulateur.component.html',
  host: { class: 'colonne' },
})
export class AccueilSimulateurComponent {
  private readonly router = inject(Router);
  protected readonly illustration = `${environment.path.icon}bri_telescope.svg`;
  protected readonly simulateur = inject(SimulateurProvider);

  /** Stopped by the saver, with a period that is still paid. */
  protected readonly isArrete = computed(() => {
    const { statut, libelleStatut, dateFinPeriode } = this.simulateur.analyse() ?? {};
    return !!statut && libelleStatut === 'DESABONNE' && !!dateFinPeriode;
  });

  constructor() {
    this.simulateur.failed.set(false);
    inject(AppProvider).setTc_vars({ name: 'accueil_bilan_retraite', chapter1: 'bilan_retraite', level2: 2 });
  }

  /** Opens a service, or first asks for a consent that is missing. */
  protected demander(service: Service) {
    if (!this.simulateur.isConsenti(service)) {
      const queryParams = service === 'NIVEAU_1' ? {} : { service };
      this.router.navigate(['/simuler-retraite/consentements'], { queryParams });
    } else if (service === 'NIVEAU_2' && this.simulateur.acces() === 'payant') {
      this.router.navigate(['/simuler-retraite/abonnement-er']);
    } else this.simulateur.ouvrir(service);
  }
}
