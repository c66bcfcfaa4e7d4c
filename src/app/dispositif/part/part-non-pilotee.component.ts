import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { getFondsActifs } from '../fonds-actifs';
import { getSommeEntiere } from '@app/core/utils/money';
import { MontantComponent } from '../montant.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { TradComponent } from '@app/shared/texte';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { SupportListComponent } from '../support-list/support-list.component';
import { DispositifsProvider } from '../dispositif.provider';
import { EnPlacementComponent } from '../en-placement.component';
import { EnCoursProvider } from '@app/shared/operation/en-cours.provider';

/** The funds that the saver chose, or those of the plans that `type` names in the address. */
@Component({
  selector: 'app-part-non-pilotee',
  imports: [
    EnPlacementComponent,
    InconnusComponent,
    MontantComponent,
    SubnavComponent,
    SupportListComponent,
    TradComponent,
  ],
  template: `
    <app-subnav decritPar="entreprise" [navInfo]="{ text: { key: titre() } }" />
    <p id="entreprise" class="doux">{{ provider.situer(titre()) }}</p>
    <app-inconnus [textes]="provider.inconnus()" (reessayer)="provider.reessayer()" />
    <app-inconnus [textes]="ordres.inconnus()" (reessayer)="ordres.reload()" />
    @if (plans().at(0); as premier) {
      <section class="carte">
        <p class="doux"><trad [key]="'ui.gestion.' + premier.gestion" /></p>
        <app-montant total [de]="total()" />
        <app-en-placement [plans]="plans()" />
      </section>
      @if (fondsActifs().length) {
        <app-support-list
          [supportList]="fondsActifs()"
          [displayPmv]="provider.isGainMontre()"
          [codeDispositifMetier]="carte().codeDispositifMetier"
        />
      }
    } @else {
      <p><trad key="dispositif#ui.page.dispositif.part_vide" /></p>
    }
  `,
  host: { class: 'colonne' },
})
export class PartNonPiloteeComponent {
  protected readonly provider = inject(DispositifsProvider);
  protected readonly ordres = inject(EnCoursProvider);
  private readonly query = toSignal(inject(ActivatedRoute).queryParamMap);

  protected readonly carte = computed(() => this.provider.carte()!);
  protected readonly plans = computed(() => {
    const type = this.query()?.get('type')?.split(',');
    return this.carte().listeDispositifsDto.filter((plan) =>
      type ? type.includes(plan.idDispositif) : plan.gestion === 'libre',
    );
  });
  protected readonly titre = computed(() => {
    const [seul, autre] = this.plans();
    return seul && !autre ? seul.libelleDispositif : this.carte().libelleCarte;
  });
  protected readonly fondsActifs = computed(() => getFondsActifs(this.plans()));
  protected readonly total = computed(() => getSommeEntiere(this.fondsActifs().map(({ mtBrut }) => mtBrut)));
}
