import { Component, computed, inject, signal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { ConfigState } from '@app/core/config';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { getNiveau, type Service } from './regles';
import { SimulateurProvider } from './simulateur.provider';
import { AppProvider } from '@app/core/app/app.provider';

/** The address says what was asked for. */
const toService = (service: string | null): Service =>
  service === 'NIVEAU_2' || service === 'SIMULATIONS' ? service : 'NIVEAU_1';

/** What the partner will learn, and the saver's consent to it. */
@Component({
  selector: 'app-consentements-simulateur',
  imports: [ChargeComponent, CloneurPermDirective, TradComponent],
  templateUrl: './consentements-simulateur.component.html',
  host: { class: 'colonne' },
})
export class ConsentementsSimulateurComponent {
  private readonly router = inject(Router);
  protected readonly simulateur = inject(SimulateurProvider);
  protected readonly config = inject(Store).selectSignal(ConfigState.config);

  private readonly service = toService(inject(ActivatedRoute).snapshot.queryParamMap.get('service'));
  protected readonly niveau = getNiveau(this.service);

  protected readonly consent = signal(false);
  protected readonly cgu = signal(false);
  protected readonly isComplet = computed(() => this.consent() && (this.cgu() || this.niveau === 'NIVEAU_1'));
  /** The address may name an analysis that this saver can't open. */
  protected readonly isPossible = computed(() => {
    const { acces, analyse, individu } = this.simulateur;
    if (this.service === 'NIVEAU_1') return true;
    return !!individu()?.flagAccesNiv2 && !!(this.service === 'NIVEAU_2' ? acces() : analyse());
  });

  constructor() {
    this.simulateur.failed.set(false);
    inject(AppProvider).setTc_vars({ name: 'liste', chapter1: 'simuler_retraite', level2: 5 });
  }

  /** What the saver pays is subscribed to first. */
  protected async continuer(event: Event) {
    event.preventDefault();
    if (!this.isComplet()) return;
    const consentement$ = this.simulateur.consentir(this.service);
    const isPayant = this.service === 'NIVEAU_2' && this.simulateur.acces() === 'payant';
    const isFait = isPayant
      ? await this.simulateur.suivre(() => consentement$)
      : await this.simulateur.ouvrir(this.service, consentement$);
    if (isFait) this.router.navigate([isPayant ? '/simuler-retraite/abonnement-er' : '/simuler-retraite']);
  }
}
