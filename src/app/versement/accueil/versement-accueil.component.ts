import { Component, computed, inject, type OnInit } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { CartesChoixComponent, type Choix } from '@app/shared/champs/cartes-choix.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { AnnoncesComponent } from '@app/shared/messages/annonces.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { EmpechementComponent } from '@app/shared/operation/empechement.component';
import { OrdresEnRouteComponent } from '@app/shared/operation/ordres-en-route.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { getDureeBlocage } from '@app/core/versement/plans';
import { type TypeVersement } from '@app/core/versement/versement.model';
import { FermetureComponent } from '../fermeture.component';
import { VersementProvider } from '../versement.provider';

const TEXTE = 'versement#ui.page.versement.choix.';

/** The first step: what is the payment for? */
@Component({
  selector: 'app-versement-accueil',
  imports: [
    AnnoncesComponent,
    EmpechementComponent,
    CartesChoixComponent,
    EtapeComponent,
    FermetureComponent,
    InconnusComponent,
    OrdresEnRouteComponent,
    TradComponent,
  ],
  template: `
    @if (motifs().length) {
      <app-empechement [motif]="motifs()[0]">
        @for (motif of motifs().slice(1); track motif) {
          <p><trad [key]="'ui.component.empechement.' + motif" /></p>
        }
      </app-empechement>
    } @else if (offre.fermetures().length) {
      <app-empechement>
        <app-inconnus
          [textes]="offre.isPartielle() ? offre.inconnus() : []"
          (reessayer)="offre.reessayer().subscribe()"
        />
        @for (fermeture of offre.fermetures(); track fermeture.motif) {
          <p><app-fermeture [fermeture]="fermeture" /></p>
        }
      </app-empechement>
    } @else if (choix().length || offre.isPartielle()) {
      <app-etape
        titre="versement#ui.page.versement.choix.title"
        [tag]="{ name: 'type_versement', chapter1: 'versement', level2: 2 }"
        [raison]="type() ? '' : 'versement#ui.page.versement.raison.type'"
        (suivant)="next()"
      >
        <app-annonces />
        <app-cartes-choix
          nom="type"
          [choix]="choix()"
          [choisi]="type()"
          (choisiChange)="provider.flux.repondre({ type: $any($event) })"
        />
        <app-inconnus [textes]="offre.inconnus()" (reessayer)="offre.reessayer().subscribe()" />
        <app-ordres-en-route [genres]="['versement']" />
      </app-etape>
    } @else {
      <app-empechement><trad key="versement#ui.page.versement.choix.aucun" /></app-empechement>
    }
  `,
})
export class VersementAccueilComponent implements OnInit {
  private readonly router = inject(Router);
  private readonly route = inject(ActivatedRoute);
  private readonly translate = inject(TranslatePipe);
  private readonly format = inject(FormatPipe);
  protected readonly provider = inject(VersementProvider);
  protected readonly offre = this.provider.offre;

  protected readonly motifs = this.offre.empechements;
  protected readonly type = computed(() =>
    this.provider.types().find((type) => type === this.provider.reponses().type),
  );
  protected readonly choix = computed(() => this.provider.types().map((type) => this.toChoix(type)));

  private toChoix(type: TypeVersement): Choix {
    if (type === 'abondement') {
      const montant = this.format.transform(this.offre.montantAbondable(), 'amount');
      const detail = this.translate.transform(`${TEXTE}abondement_detail`, { montant });
      return { valeur: type, text: `${TEXTE}optimiser_abondement`, detail, imageLink: 'gift_grey.svg' };
    }
    if (type === 'versement-er') {
      const texte = this.offre.reduitImpot() ? 'reduire_impot' : 'preparer_retraite';
      return {
        valeur: type,
        text: TEXTE + texte,
        detail: this.getBlocageRetraite(),
        imageLink: 'rockingchair_grey.svg',
      };
    }
    return {
      valeur: type,
      text: `${TEXTE}epargne_salariale${this.duree()}`,
      detail: `${TEXTE}epargne_detail`,
      imageLink: 'picto-money.svg',
    };
  }

  /** Once the saver has retired, contracts alone lock money: beside other plans, each tells it on the next page. */
  private getBlocageRetraite(): string | undefined {
    const plans = this.offre.getPlans('versement-er');
    const [duree, autre] = new Set(plans.map((plan) => getDureeBlocage(plan, this.provider.individu())));
    if (autre) return undefined;
    // A contract from before the law of 2019 pays for no home.
    const isLogement = plans.every(({ isContrat, flagDeployePacte }) => !isContrat || flagDeployePacte);
    return duree === 'retraite'
      ? `${TEXTE}retraite_detail${isLogement ? '' : '_rente'}`
      : `ui.component.effet.place_bloque_${duree}`;
  }

  /** Most savings plans lock money for five years; some lock it longer, or otherwise. */
  private duree(): '' | '_10ans' | '_aucun' {
    const plans = this.offre.getPlans('versement-es');
    const autres = plans.filter((plan) => getDureeBlocage(plan) !== 5);
    if (!autres.length) return '';
    return autres.length === plans.length ? '_10ans' : '_aucun';
  }

  /** A single answer is no question. */
  ngOnInit() {
    const isRegulier = this.route.snapshot.queryParamMap.has('regulier');
    if (isRegulier !== !!this.provider.reponses().isRegulier) this.provider.flux.repondre({ isRegulier });
    const [type, autre] = this.provider.types();
    if (!type || autre || this.offre.isPartielle() || this.motifs().length || this.offre.fermetures().length) return;
    this.provider.flux.repondre({ type });
    this.next(true);
  }

  protected next(replaceUrl = false) {
    const type = this.type();
    if (!type) return;
    const { isRegulier, rythme: choisi } = this.provider.reponses();
    const rythme = this.provider.getRythmeSeul(type);
    const propose = rythme ?? (isRegulier ? this.provider.getRythmeRegulier(type) : undefined);
    // The employer of a payment that began on the page of the top-up stays.
    if (propose && !choisi) this.provider.flux.repondre({ rythme: propose });
    this.router.navigateByUrl(rythme ? '/versement/versement-dispositif' : '/versement/frequence-versement', {
      replaceUrl,
    });
  }
}
