import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { ConfigState } from '@app/core/config';
import { AccordComponent, AccordsOrdre } from '@app/shared/flux/accord.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { getNiveau, type Service } from './regles';
import { SimulateurProvider } from './simulateur.provider';

/** The address says what was asked for. */
const toService = (service: string | null): Service =>
  service === 'NIVEAU_2' || service === 'SIMULATIONS' ? service : 'NIVEAU_1';

const CONSENTEMENTS = 'simulateur#ui.page.simulateur_retraite.consentements.';

/** The data that the partner will learn, and the saver's consent. */
@Component({
  selector: 'app-consentements-simulateur',
  imports: [AccordComponent, EtapeComponent, TradComponent],
  providers: [AccordsOrdre],
  templateUrl: './consentements-simulateur.component.html',
})
export class ConsentementsSimulateurComponent {
  private readonly router = inject(Router);
  protected readonly simulateur = inject(SimulateurProvider);
  protected readonly config = inject(Store).selectSignal(ConfigState.config);
  protected readonly tag = { name: 'liste', chapter1: 'simuler_retraite', level2: 5 };

  private readonly query = toSignal(inject(ActivatedRoute).queryParamMap, { requireSync: true });
  protected readonly service = computed(() => toService(this.query().get('service')));
  protected readonly niveau = computed(() => getNiveau(this.service()));
  /** An edition may have its own, with its code behind the key. */
  protected readonly textes = computed(() =>
    this.niveau() === 'NIVEAU_1'
      ? { intro: `${CONSENTEMENTS}intro.niv1_`, accord: `${CONSENTEMENTS}consent45S.flag_label_` }
      : { intro: `${CONSENTEMENTS}intro.niv23_`, accord: `${CONSENTEMENTS}analyse.flag_label_` },
  );
  /** An analysis that the saver pays is subscribed to next. */
  protected readonly isPayant = computed(() => this.service() === 'NIVEAU_2' && this.simulateur.acces() === 'payant');

  private readonly accords = inject(AccordsOrdre);
  /** The address may name an analysis that this saver can't open. */
  private readonly isPossible = computed(() => {
    if (this.service() === 'NIVEAU_1') return true;
    return !!(this.service() === 'NIVEAU_2' ? this.simulateur.acces() : this.simulateur.analyse());
  });
  protected readonly raison = computed(() => {
    if (!this.isPossible()) return `${CONSENTEMENTS}impossible`;
    return this.simulateur.raison || this.accords.raison();
  });

  constructor() {
    this.simulateur.failed.set(false);
  }

  protected async continuer() {
    if (this.raison()) return;
    const isPayant = this.isPayant();
    const consentement$ = this.simulateur.consentir(this.service());
    const isFait = isPayant
      ? await this.simulateur.suivre(() => consentement$)
      : await this.simulateur.ouvrir(this.service(), consentement$);
    if (isFait) await this.router.navigateByUrl(isPayant ? '/simuler-retraite/abonnement-er' : '/simuler-retraite');
  }
}
