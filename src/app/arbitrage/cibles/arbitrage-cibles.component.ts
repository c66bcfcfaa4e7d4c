import { Component, computed, effect, inject, linkedSignal, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { Categorie } from '@app/core/alerte';
import { getFondsChoisis } from '@app/core/fonds';
import { type Repartition, RIEN_REPARTI } from '@app/core/utils/repartition';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { PhraseRisqueComponent } from '@app/shared/flux/effet/phrase-risque.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { ChoixFondsComponent } from '@app/shared/fonds/choix-fonds/choix-fonds.component';
import { LienDeblocageComponent } from '@app/shared/fonds/deblocage/lien-deblocage.component';
import { PlanPiloteComponent } from '@app/shared/fonds/grille-pilote/plan-pilote.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { ETAPES } from '../arbitrage.provider';
import { ArbitrageProvider } from '../arbitrage.provider';

/** The fourth step, once for each plan that takes money: into which funds? */
@Component({
  selector: 'app-arbitrage-cibles',
  imports: [
    ChoixFondsComponent,
    EffetOrdreComponent,
    EtapeComponent,
    FormatPipe,
    LienDeblocageComponent,
    PhraseRisqueComponent,
    PlanPiloteComponent,
    RouterLink,
    TradComponent,
  ],
  template: `@if (cible(); as cible) {
    <app-etape
      [numero]="3"
      [total]="total"
      titre="arbitrage#ui.page.arbitrage.cibles.question"
      [retour]="retour()"
      [tag]="tag"
      [raison]="choix.raison()"
      (suivant)="next(choix.raison())"
    >
      <p sousTitre class="doux">
        <trad
          key="arbitrage#ui.page.arbitrage.cibles.explication"
          [interpolation]="{ montant: montant() | format: 'amount', plan: cible.libelle, entreprise: cible.entreprise }"
        />
      </p>
      @if (blocage(); as blocage) {
        <app-effet-ordre [effet]="{ blocage }" [compact]="true" />
      }
      <app-choix-fonds
        #choix
        [total]="montant()"
        [fonds]="fonds()"
        [pilote]="provider.getPilote(cible)"
        [categorie]="categorie"
        [avertis]="provider.flux.avertis()"
        (averti)="provider.flux.avertir($event)"
        [(repartition)]="repartition"
      />
      @for (plan of provider.getPilotes(cible, repartition().lignes); track plan.idDispositif) {
        <app-plan-pilote [dispositif]="plan" />
      }
      <p class="liens">
        @if (provider.cibles().length > 1) {
          <a class="bouton bouton--lien" routerLink="/arbitrage/choix-dispositif">
            <trad key="arbitrage#ui.page.arbitrage.cibles.autre_plan" />
          </a>
        }
        <app-lien-deblocage [typeDispositif]="cible.dispositifs[0].typeDeDispositif" [libelle]="cible.libelle" />
      </p>
      @if (risque(); as risque) {
        <p pied class="petit">
          <trad key="ui.component.effet.risque" />&ngsp;
          <strong><app-phrase-risque [risque]="risque" /></strong>
        </p>
      }
    </app-etape>
  }`,
  styles: `
    .liens {
      display: flex;
      flex-wrap: wrap;
      gap: 0 var(--e5);
    }
  `,
})
export class ArbitrageCiblesComponent {
  private readonly router = inject(Router);
  protected readonly provider = inject(ArbitrageProvider);
  private readonly params = toSignal(inject(ActivatedRoute).paramMap);
  protected readonly total = ETAPES;
  protected readonly categorie = Categorie.ARBITRAGE_FONDS_POPIN;
  protected readonly tag = { name: 'choix_fonds_destination', chapter1: 'modifier_mes_placements', level2: 2 };

  private readonly codes = computed(() => this.provider.ciblesActives().map(({ code }) => code));
  private readonly place = computed(() => this.codes().indexOf(this.params()?.get('code') ?? ''));
  protected readonly cible = computed(() => this.provider.ciblesActives().at(Math.max(0, this.place())));
  protected readonly retour = computed(() => {
    if (this.place() > 0) return `/arbitrage/choix-cible/${this.codes()[this.place() - 1]}`;
    return this.provider.isPropose() ? '/arbitrage/choix-source' : '/arbitrage/choix-dispositif';
  });
  protected readonly montant = computed(() => this.provider.reponses().dispositifs?.[this.cible()?.code ?? ''] ?? 0);
  protected readonly fonds = computed(() => {
    const cible = this.cible();
    return cible ? this.provider.fondsCible(cible) : [];
  });
  /** What was typed here before. */
  protected readonly repartition = linkedSignal(
    () => this.provider.reponses().cibles?.[this.cible()?.code ?? ''] ?? RIEN_REPARTI,
  );

  protected readonly blocage = computed(() => this.provider.getBlocage({ [this.cible()?.code ?? '']: this.montant() }));
  /** With the funds as they are chosen now. */
  protected readonly risque = computed(() =>
    this.provider.getRisque(getFondsChoisis(this.montant(), this.repartition(), this.fonds())),
  );

  constructor() {
    // Also who goes back finds here what was typed.
    effect(() => {
      const repartition = this.repartition();
      untracked(() => {
        const code = this.cible()?.code;
        const gardee = code && this.provider.reponses().cibles?.[code];
        if (code && repartition !== RIEN_REPARTI && repartition !== gardee) this.garder(code, repartition);
      });
    });
  }

  private garder(code: string, repartition: Repartition) {
    this.provider.flux.repondre({ cibles: { ...this.provider.reponses().cibles, [code]: repartition } });
  }

  protected next(raison: string) {
    const code = this.cible()?.code;
    if (!code || raison) return;
    this.garder(code, this.repartition());
    const suivant = this.codes()[this.codes().indexOf(code) + 1];
    this.router.navigate(suivant ? ['/arbitrage/choix-cible', suivant] : ['/arbitrage/recapitulatif']);
  }
}
