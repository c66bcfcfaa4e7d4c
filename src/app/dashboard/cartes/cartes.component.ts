import { Component, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { type Carte, getDisponibilites } from '@app/core/dispositifs';
import { getFamilleAffichee } from '@app/core/dispositifs/types';
import { isParti, SalarieState } from '@app/core/entreprise/salaries.state';
import { getMontantEnRoute } from '@app/core/operation/parts-demandees';
import { getSommeEntiere } from '@app/core/utils/money';
import { plansEnLigne } from '@app/core/versement/ouverture';
import { getDureeCommune } from '@app/core/versement/plans';
import { DejaDemandeComponent } from '@app/shared/fonds/deja-demande.component';
import { PhraseRenteComponent } from '@app/shared/fonds/phrase-rente.component';
import { cleQuand } from '@app/shared/fonds/retraite';
import { DejaVenduComponent } from '@app/shared/operation/deja-vendu.component';
import { ArgentEnRouteProvider } from '@app/shared/operation/argent-en-route.provider';
import { EnCoursProvider } from '@app/shared/operation/en-cours.provider';
import { IconeComponent } from '@app/shared/page/icone.component';
import { PriceDirective } from '@app/shared/texte/price.directive';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Store } from '@ngxs/store';

/** The card of a plan: its holdings, or an invitation to a first payment. */
@Component({
  selector: 'app-cartes',
  imports: [
    DejaDemandeComponent,
    DejaVenduComponent,
    FormatPipe,
    IconeComponent,
    PhraseRenteComponent,
    PriceDirective,
    RouterLink,
    TradComponent,
  ],
  templateUrl: './cartes.component.html',
  styleUrl: './cartes.component.css',
})
export class CartesComponent {
  readonly carte = input.required<Carte>();
  private readonly store = inject(Store);
  protected readonly cle = this.store.selectSignal(cleQuand);
  private readonly plansEnLigne = this.store.selectSignal(plansEnLigne);
  private readonly emplois = this.store.selectSignal(SalarieState.salarieDto);

  protected readonly famille = computed(() => getFamilleAffichee(this.carte()));
  /** The text of a plan without money, by family. */
  protected readonly TEXTES = { es: 'peg', er: 'per', hes: 'hes' };
  protected readonly isFilled = computed(() => this.montant() !== 0 || this.carte().isEnRente);
  protected readonly lien = computed(() => ['/dispositif', this.carte().codeDispositifMetier]);
  protected readonly nombreFonds = computed(
    () =>
      new Set(
        this.carte().listeDispositifsDto.flatMap(({ positionsSalarieFondsDto }) =>
          positionsSalarieFondsDto.filter(({ mtBrut }) => mtBrut).map(({ idFonds }) => idFonds),
        ),
      ).size,
  );
  private readonly ordres = inject(EnCoursProvider);
  private readonly argent = inject(ArgentEnRouteProvider);
  protected readonly enRoute = computed(() => this.argent.getVers([this.carte()]));
  /** With what is on its way here; absent while the rest is not known. */
  protected readonly montant = computed(() =>
    getSommeEntiere([this.carte().mtBrut, getMontantEnRoute(this.enRoute())]),
  );
  protected readonly conseille = computed(() => this.argent.getConseille(this.carte()));
  /** An order takes money out of this plan, or brings some. */
  protected readonly isEnRoute = computed(() =>
    this.ordres
      .enCours()
      ?.suivis.some(({ id, detail }) =>
        this.carte().listeDispositifsDto.some(({ idDispositif, idContratPER }) =>
          detail && 'operation' in detail
            ? detail.operation.instructions?.some((instruction) => instruction.idDispositif === idDispositif)
            : !!idContratPER && id.startsWith(`${idContratPER}/`),
        ),
      ),
  );
  /** Nobody is invited to pay into a plan that takes nothing, or where they work no more. */
  protected readonly isInvite = computed(() => {
    const { codeDispositifMetier: code, listeDispositifsDto: plans } = this.carte();
    const isPayable = this.plansEnLigne()?.some((plan) => plan.codeDispositifMetier === code) ?? true;
    const isQuitte = this.emplois()?.some(
      (emploi) => isParti(emploi) && plans.some(({ idEntreprise }) => idEntreprise === emploi.idEntreprise),
    );
    return isPayable && !isQuitte;
  });
  /** After how many years savings are free, where the plan has a number. */
  protected readonly annees = computed(() => {
    const duree = this.famille() === 'es' && getDureeCommune(this.carte().listeDispositifsDto);
    return typeof duree === 'number' ? duree : undefined;
  });
  /** The first money of the plan to be free, now or later. */
  protected readonly disponible = computed(() =>
    getDisponibilites([this.carte()]).find(({ quand }) => quand !== 'inconnu'),
  );
  protected readonly demande = computed(() => {
    const disponible = this.disponible();
    return disponible ? this.argent.getDemandeDe([this.carte()], disponible) : 0;
  });
}
