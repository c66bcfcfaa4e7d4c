import { Component, computed, effect, inject, signal } from '@angular/core';
import { CarrouselComponent } from '@app/shared/page/carrousel/carrousel.component';
import { TradComponent } from '@app/shared/texte';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { SupportListComponent } from '../support-list/support-list.component';
import { OrigineComponent } from './origine.component';
import { getFaqType } from '@app/core/dispositifs/questions';
import { getOrigines, getTitreOrigines } from './origines';
import { AppProvider } from '@app/core/app/app.provider';
import { DispositifsProvider } from '../dispositif.provider';
import { EnPlacementComponent } from '../en-placement.component';
import { ArgentEnRouteProvider } from '@app/shared/operation/argent-en-route.provider';
import { EnCoursProvider } from '@app/shared/operation/en-cours.provider';

/** Where the money of a plan comes from, with the funds of the origin in front. */
@Component({
  selector: 'app-detail-origine',
  imports: [
    CarrouselComponent,
    EnPlacementComponent,
    InconnusComponent,
    OrigineComponent,
    QuestionsFrequentesComponent,
    SubnavComponent,
    SupportListComponent,
    TradComponent,
  ],
  templateUrl: './detail-origine.component.html',
  host: { class: 'colonne' },
})
export class DetailOrigineComponent {
  protected readonly provider = inject(DispositifsProvider);
  protected readonly ordres = inject(EnCoursProvider);
  private readonly argent = inject(ArgentEnRouteProvider);
  protected readonly carte = computed(() => this.provider.carte()!);
  protected readonly titre = computed(() => getTitreOrigines(this.carte()));
  protected readonly origines = computed(() => getOrigines(this.carte(), this.argent.enRoute()));
  protected readonly index = signal(0);
  protected readonly origine = computed(() => this.origines().at(this.index()) ?? this.origines().at(0));
  protected readonly faqType = computed(() => getFaqType(this.carte(), this.origine()?.nature));

  constructor() {
    const app = inject(AppProvider);
    app.setTc_vars({ name: 'consultation_compartiment', chapter1: '', level2: 1 });
    effect(() => app.titre.set(this.titre()));
  }
}
