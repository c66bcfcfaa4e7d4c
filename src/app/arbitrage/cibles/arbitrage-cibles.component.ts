import { Component, computed, inject, linkedSignal, untracked } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { TagService } from '@app/core/atinternet';
import { ActivatedRoute, RouterLink } from '@angular/router';
import { Categorie } from '@app/core/alerte';
import { getFondsChoisis } from '@app/core/fonds';
import { getResteARepartir, getUniteChoisie, type Repartition, RIEN_REPARTI } from '@app/core/utils/repartition';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { PhraseRisqueComponent } from '@app/shared/flux/effet/phrase-risque.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { ChoixFondsComponent } from '@app/shared/fonds/choix-fonds/choix-fonds.component';
import { LienDeblocageComponent } from '@app/shared/fonds/deblocage/lien-deblocage.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { ArbitrageProvider } from '../arbitrage.provider';
import { getRisques, isLibre } from '../prevision';

/** The fourth step, once for each plan that takes money: into which funds? */
@Component({
  selector: 'app-arbitrage-cibles',
  imports: [
    ChoixFondsComponent,
    EffetOrdreComponent,
    EtapeComponent,
    FormatPipe,
    InconnusComponent,
    LienDeblocageComponent,
    PhraseRisqueComponent,
    QuestionsFrequentesComponent,
    RouterLink,
    TradComponent,
  ],
  template: `@if (cible(); as cible) {
    <app-etape
      titre="arbitrage#ui.page.arbitrage.cibles.question"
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
      <app-inconnus
        [textes]="offre.value() === false ? ['ui.component.envoi.inconnus.fonds'] : []"
        (reessayer)="offre.reload()"
      />
      <app-choix-fonds
        #choix
        [total]="montant()"
        [fonds]="fonds()"
        [pilotes]="cible.pilotes"
        [categorie]="categorie"
        [flux]="provider.flux"
        (modifierProfil)="compterProfil($event)"
        [(repartition)]="repartition"
      />
      <p class="liens">
        @if (provider.cibles().length > 1) {
          <a class="bouton bouton--lien" routerLink="/arbitrage/choix-dispositif">
            <trad key="arbitrage#ui.page.arbitrage.cibles.autre_plan" />
          </a>
        }
        @if (isBloque()) {
          <app-lien-deblocage [plan]="cible" [libelle]="cible.libelle" [offersPage]="true" />
        }
      </p>
      <app-questions-frequentes type="ZARV_ARB_VEK_CIBLE" />
      @if (risques().isGarantiePerdue) {
        <p pied class="petit" role="status">
          <strong><trad key="ui.component.effet.garantie_perdue" /></strong>
        </p>
      }
      @if (!reste() && risques().risque; as risque) {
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
  protected readonly provider = inject(ArbitrageProvider);
  private readonly code = inject(ActivatedRoute).snapshot.paramMap.get('code');
  private readonly tags = inject(TagService);
  protected readonly categorie = Categorie.ARBITRAGE_FONDS_POPIN;
  protected readonly tag = { name: 'choix_fonds_destination', chapter1: 'modifier_mes_placements', level2: 2 };

  protected readonly cible = computed(() => {
    const actives = this.provider.ciblesActives();
    return actives.find(({ code }) => code === this.code) ?? actives.at(0);
  });
  protected readonly montant = computed(() => this.provider.reponses().dispositifs?.[this.cible()?.code ?? ''] ?? 0);
  protected readonly offre = rxResource({
    params: () => this.provider.depart(),
    stream: ({ params }) => this.provider.loadOfferts(params),
  });
  private readonly prix = rxResource({
    params: () => this.cible(),
    stream: ({ params }) => this.provider.getPrixRares(params),
  });
  protected readonly fonds = computed(() =>
    (this.cible()?.fonds ?? []).map((fonds) => ({
      ...fonds,
      min: Math.max(fonds.min, this.provider.minimum()),
      prochainPrix: this.prix.value()?.get(fonds.idFonds),
    })),
  );
  protected readonly repartition = linkedSignal<string | undefined, Repartition>({
    source: () => this.cible()?.code,
    computation: (code = '') => {
      const { cibles } = untracked(this.provider.reponses);
      return cibles?.[code] ?? { ...RIEN_REPARTI, unite: getUniteChoisie(cibles) };
    },
  });

  protected readonly blocage = computed(() => this.provider.getBlocage({ [this.cible()?.code ?? '']: this.montant() }));
  /** Already, or from now on. */
  protected readonly isBloque = computed(
    () => !!this.blocage() || !isLibre(this.provider.ligneSource(), this.provider.reponses().source?.echeances),
  );
  protected readonly reste = computed(() => getResteARepartir(this.montant(), this.repartition()));
  /** With the funds as they are chosen now. */
  protected readonly risques = computed(() =>
    getRisques(this.provider.ligneSource(), getFondsChoisis(this.montant(), this.repartition(), this.fonds())),
  );

  protected compterProfil(name: 'modifier' | 'valider') {
    const { chapter1 } = this.tag;
    this.tags.click({ name, chapter1, chapter2: 'profil_risque', level2: '2', type: 'action' });
  }

  constructor() {
    this.provider.flux.retenir('cibles', this.repartition);
  }

  protected next(raison: string) {
    const code = this.cible()?.code;
    if (!code || raison) return;
    this.provider.flux.repondre({ cibles: { ...this.provider.reponses().cibles, [code]: this.repartition() } });
    this.provider.chemin.avancer();
  }
}
