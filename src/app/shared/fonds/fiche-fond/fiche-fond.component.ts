import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { RouterLink } from '@angular/router';
import {
  type CompartimentDetail,
  getDisponibilites,
  type OriginDetail,
  type Plan,
  type PositionFonds,
} from '@app/core/dispositifs';
import { ConfigState } from '@app/core/config';
import { enCle } from '@app/core/utils/cle-texte';
import { HandOffService } from '@app/core/security';
import { Store } from '@ngxs/store';
import { ResourceService } from '@vek/calls';
import { AlerteVlComponent } from '../alerte-vl/alerte-vl.component';
import { CloneurPermDirective } from '../../page/cloneur-perm.directive';
import { TagDirective } from '../../page/tag.directive';
import { LexivoDirective, TradComponent } from '../../texte';
import { DejaDemandeComponent } from '../deja-demande.component';
import { PerfPasseesComponent } from '../perf-passees.component';
import { cleQuand } from '../retraite';
import { FormatPipe } from '../../texte/format.pipe';
import { RiskBulletComponent } from '../risk-bullet.component';
import { VideoComponent } from '../../messages/video.component';

const ORIGINES = ['employeur', 'vvdf', 'vvndf', 'retraite'] as const;

/** Everything about one fund that the saver holds. */
@Component({
  selector: 'app-fiche-fond',
  imports: [
    AlerteVlComponent,
    CloneurPermDirective,
    DejaDemandeComponent,
    FormatPipe,
    LexivoDirective,
    PerfPasseesComponent,
    RiskBulletComponent,
    RouterLink,
    TagDirective,
    TradComponent,
    VideoComponent,
  ],
  templateUrl: './fiche-fond.component.html',
  styleUrl: './fiche-fond.component.css',
})
export class FicheFondComponent {
  private readonly store = inject(Store);
  private readonly handOff = inject(HandOffService);
  protected readonly resources = inject(ResourceService);
  protected readonly enCle = enCle;
  protected readonly cle = this.store.selectSignal(cleQuand);

  private readonly config = this.store.selectSignal(ConfigState.config);
  protected readonly lecteurVideo = computed(() => this.config()?.lecteurVideo);

  readonly fond = input.required<PositionFonds>();
  readonly originDetail = input<OriginDetail | undefined>();
  readonly compartimentDetail = input<CompartimentDetail | undefined>();
  readonly displayPmv = input(false);
  /** Where it is held: they tell how its money is paid out. */
  readonly plans = input<readonly Plan[]>([]);
  /** Of what is available, what is on its way out. */
  readonly demande = input(0);
  /** Opens the way to the shareholders' portal of this employer. */
  readonly idEntr = input<string | undefined>();
  /** The employer adds to what goes into it. */
  readonly isAbonde = input(false);
  readonly codeDispositifMetier = input<string | undefined>();

  protected readonly disponibilites = computed(() => {
    const tenus = this.plans().map((plan) => ({
      ...plan,
      positionsSalarieFondsDto: plan.positionsSalarieFondsDto.filter(({ idFonds }) => idFonds === this.fond().idFonds),
    }));
    const listeDispositifsDto = tenus.length ? tenus : [{ positionsSalarieFondsDto: [this.fond()] }];
    return getDisponibilites([{ listeDispositifsDto }]);
  });
  protected readonly origines = computed(() => {
    const detail = this.originDetail() ?? {};
    return ORIGINES.flatMap((origine) => {
      const part = detail[origine];
      return part ? { origine, ...part } : [];
    });
  });
  protected readonly hasAlerte = linkedSignal(
    () => !!(this.fond().flagAlerteFondsVLActive || this.fond().flagAlerteFondsReportActive),
  );

  protected getNerkToken(idEntr: string) {
    this.handOff.openShareholderPortal(idEntr);
  }
}
