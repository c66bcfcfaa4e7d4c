import { Component, computed, effect, inject } from '@angular/core';
import { rxResource, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { getCompartimentDetail, getOriginDetail } from '@app/core/dispositifs';
import { isRegleDite } from '@app/core/versement/regles-abondement';
import { getFondsActifs } from '../fonds-actifs';
import { MontantComponent } from '../montant.component';
import { FicheFondComponent } from '@app/shared/fonds/fiche-fond/fiche-fond.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { ArgentEnRouteProvider } from '@app/shared/operation/argent-en-route.provider';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { TradComponent } from '@app/shared/texte';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { map } from 'rxjs';
import { AppProvider } from '@app/core/app/app.provider';
import { DispositifsProvider } from '../dispositif.provider';

/** The page of a fund, with all that the open plan holds of it. */
@Component({
  selector: 'app-detail-fond',
  imports: [AttenteComponent, FicheFondComponent, InconnusComponent, MontantComponent, SubnavComponent, TradComponent],
  template: `
    @if (fond(); as fond) {
      <app-subnav decritPar="plan" [navInfo]="{ text: { key: fond.libelleFonds } }" />
      <p id="plan" class="doux">{{ provider.situer() }}</p>
      <app-inconnus [textes]="provider.inconnus()" (reessayer)="provider.reessayer()" />
      <section class="carte">
        <p class="doux"><trad key="dispositif#ui.page.dispositif.montant_fonds" /></p>
        <app-montant total [de]="detenu() ? fond.mtBrut : 0" />
      </section>
      <app-fiche-fond
        [fond]="fond"
        [originDetail]="originDetail()"
        [compartimentDetail]="compartimentDetail()"
        [displayPmv]="provider.isGainMontre()"
        [plans]="carte().listeDispositifsDto"
        [demande]="argent.getDemande([carte()], fond)"
        [isAbonde]="abondement() !== 'aucun'"
        [idEntr]="provider.flagGroupeTova() ? carte().listeDispositifsDto[0].idEntreprise : undefined"
        [codeDispositifMetier]="isRegleDite(abondement()) ? carte().codeDispositifMetier : undefined"
      />
    } @else if (fond() === null) {
      <app-subnav [navInfo]="{ text: { key: carte().libelleCarte } }" />
      <p><trad key="dispositif#ui.page.dispositif.fonds_inconnu" /></p>
    } @else {
      <app-subnav [navInfo]="{ text: { key: carte().libelleCarte } }" />
      <app-attente [de]="offert" />
    }
  `,
  host: { class: 'colonne' },
})
export class DetailFondComponent {
  protected readonly provider = inject(DispositifsProvider);
  protected readonly argent = inject(ArgentEnRouteProvider);
  protected readonly isRegleDite = isRegleDite;
  private readonly params = toSignal(inject(ActivatedRoute).paramMap);
  private readonly idFond = computed(() => this.params()?.get('idFond') ?? '');

  protected readonly carte = computed(() => this.provider.carte()!);
  protected readonly detenu = computed(() =>
    getFondsActifs(this.carte().listeDispositifsDto).find(({ idFonds }) => idFonds === this.idFond()),
  );
  /** A fund that the plan offers, and of which it holds nothing. */
  protected readonly offert = rxResource({
    params: () => (this.detenu() ? undefined : this.idFond()),
    stream: ({ params: id }) =>
      this.provider
        .getFondsOfferts(this.carte())
        .pipe(map((fonds) => fonds.find(({ idFonds }) => idFonds === id) ?? null)),
  });
  /** Absent while it is looked for. */
  protected readonly fond = computed(() => this.detenu() ?? (this.offert.hasValue() ? this.offert.value() : undefined));
  protected readonly originDetail = computed(() =>
    this.carte().flagDeployePacte ? getOriginDetail(this.carte(), this.idFond()) : undefined,
  );
  protected readonly compartimentDetail = computed(() =>
    this.carte().flagDeployePacte ? undefined : getCompartimentDetail(this.carte(), this.idFond()),
  );
  /** Also where only a bonus earns something. */
  protected readonly abondement = computed(() => {
    const { flagAbondableVV, flagAbondableINT, flagAbondableRSP } = this.fond() ?? {};
    return this.provider.getAbondement(!!(flagAbondableVV || flagAbondableINT || flagAbondableRSP));
  });

  constructor() {
    const app = inject(AppProvider);
    app.setTc_vars({ name: 'details_placement', chapter1: '', level2: 1 });
    effect(() => {
      if (this.provider.carte()) app.titre.set(this.fond()?.libelleFonds ?? this.carte().libelleCarte);
    });
  }
}
