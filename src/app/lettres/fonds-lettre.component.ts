import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { Presence } from '@app/core/app/presence.service';
import { getRisque, isGarantiePerdue, type Texte } from '@app/core/flux';
import { type FondsOffert, getCleFonds } from '@app/core/fonds';
import { getResteARepartir, preremplir, type Repartition, RIEN_REPARTI } from '@app/core/utils/repartition';
import { type ReglesAbondement } from '@app/core/versement/regles-abondement';
import { ChoixFondsComponent } from '@app/shared/fonds/choix-fonds/choix-fonds.component';
import { LienDeblocageComponent } from '@app/shared/fonds/deblocage/lien-deblocage.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { LexivoDirective, TradComponent } from '@app/shared/texte';
import { BlocagePipe } from '@app/shared/texte/blocage.pipe';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { PhraseRisqueComponent } from '@app/shared/flux/effet/phrase-risque.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { type Observable } from 'rxjs';
import { LettreProvider } from './lettre.provider';
import { getRisques } from './prevision';
import { TextesLettre } from './textes-lettre';

/**
 * Once for each plan that leaves a choice: into which funds, or with which profile? What a flow has to say stands inside,
 * below the funds or as `<p pied>` in the foot, and reads `fonds.repartition()`.
 */
@Component({
  selector: 'app-fonds-lettre',
  imports: [
    BlocagePipe,
    ChoixFondsComponent,
    EtapeComponent,
    FormatPipe,
    InconnusComponent,
    LexivoDirective,
    LienDeblocageComponent,
    PhraseRisqueComponent,
    QuestionsFrequentesComponent,
    TradComponent,
  ],
  template: `<ng-container *lexivo="'bulletin'">
    @if (parcours.ouverte(); as plan) {
      <app-etape
        titre="bulletin#bulletin.fonds.titre"
        [tag]="{ name: 'choix_placements', chapter1: provider.lettre.page, level2: 2 }"
        [raison]="choix.raison()"
        [pending]="pending()"
        (suivant)="next()"
      >
        <p sousTitre class="doux">
          <trad
            [key]="'bulletin#bulletin.fonds.' + (montant() === undefined ? 'jours' : 'explication')"
            [interpolation]="{
              montant: montant() | format: 'amount',
              jours: reponse.reponses().plans?.[plan.cle] | format: 'jours',
              plan: plan.nom,
            }"
          />
          @if (plan.blocage | blocage; as blocage) {
            &ngsp;{{ blocage }}.
            @if (reponse.isSeulBloque(plan)) {
              &ngsp;<app-lien-deblocage [plan]="plan" [libelle]="plan.libelle" [offersPage]="true" />
            }
          }
        </p>
        @if (proposition(); as texte) {
          <p sousTitre><trad [key]="texte.key" [interpolation]="texte.interpolation" /></p>
        }
        <app-inconnus
          [textes]="isExempleInconnu() ? ['bulletin#bulletin.fonds.avoirs_inconnus'] : []"
          (reessayer)="reponse.tenue.load()"
        />
        @if (offersAvoirs()) {
          <button type="button" class="bouton bouton--clair avoirs" (click)="repartirCommeAvoirs()">
            <trad [key]="'bulletin#bulletin.fonds.comme_' + exemple()" />
          </button>
        }
        <app-choix-fonds
          #choix
          [total]="montant()"
          [fonds]="fonds()"
          [pilotes]="plan.pilotes"
          [montrerRegle]="montrerRegle()"
          [getRegles]="getRegles()"
          [categorie]="reponse.notices()"
          [flux]="reponse.flux"
          [sans]="sans()"
          [repartition]="repartition()"
          (repartitionChange)="saisie.set($event)"
        />
        @if (failed()) {
          <p class="message message--erreur" role="alert"><trad key="bulletin#bulletin.fonds.echec" /></p>
        }
        <ng-content />
        <app-questions-frequentes [type]="sujets()" />
        <ng-content select="[pied]" ngProjectAs="[pied]" />
        @if (isGarantiePerdue()) {
          <p pied class="petit" role="status">
            <strong><trad key="ui.component.effet.garantie_perdue" /></strong>
          </p>
        }
        @if (!reste() && risque(); as risque) {
          <p pied class="petit">
            <trad key="ui.component.effet.risque" />&ngsp;
            <strong><app-phrase-risque [risque]="risque" /></strong>
          </p>
        }
      </app-etape>
    }
  </ng-container>`,
  styles: `
    .avoirs {
      justify-self: start;
    }
  `,
})
export class FondsLettreComponent {
  private readonly presence = inject(Presence);
  protected readonly provider = inject(LettreProvider);
  protected readonly reponse = this.provider.reponse;
  protected readonly parcours = this.provider.parcours;
  private readonly textes = inject(TextesLettre);

  /** Topics of the questions that savers ask. */
  readonly faq = input('ZARV_VV_REPART');
  protected readonly sujets = computed(() => {
    const usages = this.reponse.lignes().length === 1 ? this.provider.faqUsages?.() : undefined;
    return [this.faq(), usages].filter(Boolean).join();
  });
  /** Opens the employer's rule about a fund, or a piloted plan. */
  readonly montrerRegle = input<(fonds: Partial<FondsOffert>) => void>();
  readonly getRegles = input<(idDispositif: string) => Observable<ReglesAbondement>>();

  protected readonly montant = computed(() => this.reponse.getMontant(this.parcours.ouverte()?.cle ?? ''));
  protected readonly fonds = computed(() => {
    const ouverte = this.parcours.ouverte();
    return ouverte ? this.reponse.getOfferts(ouverte) : [];
  });
  /** What the saver has typed: neither another risk nor an accepted notice changes it. */
  protected readonly saisie = signal<Repartition | undefined>(undefined);
  private readonly depart = computed(() => {
    const ouverte = this.parcours.ouverte();
    return ouverte ? this.reponse.getRepartition(ouverte) : RIEN_REPARTI;
  });
  readonly repartition = computed(() => this.saisie() ?? this.depart());
  protected readonly reste = computed(() => getResteARepartir(this.montant(), this.repartition()));
  /** The split that is proposed first, in the unit in which the saver shares out. */
  private readonly proposee = computed(() => {
    const ouverte = this.parcours.ouverte();
    return ouverte ? this.reponse.proposer(ouverte, this.repartition().unite) : { lignes: {}, sans: [] };
  });
  private readonly isProposee = computed(() =>
    this.fonds().every((fonds) => {
      const cle = getCleFonds(fonds);
      return (this.proposee().lignes[cle] ?? 0) === (this.repartition().lignes[cle] ?? 0);
    }),
  );
  /** The proposed split is that of the answer that was erased, or of the money that is there. */
  protected readonly exemple = computed(() => {
    const ouverte = this.parcours.ouverte();
    return ouverte && this.reponse.getPartAvant(ouverte) ? 'avant' : 'avoirs';
  });
  /** It has an example, in funds that have nothing to say first. */
  private readonly isCommeAvoirs = computed(() =>
    this.fonds().some((fonds) => fonds.mtBrut && !this.reponse.isFerme(fonds)),
  );
  /** Where the split comes from, as long as it stands. */
  protected readonly proposition = computed((): Texte | undefined => {
    const propose = this.fonds().find((fonds) => this.proposee().lignes[getCleFonds(fonds)]);
    if (!propose || this.fonds().length === 1 || !this.isProposee()) return undefined;
    if (this.isCommeAvoirs()) return { key: `bulletin#bulletin.fonds.propose_${this.exemple()}` };
    const { libelleFonds: fonds } = this.textes.nommer(this.parcours.ouverte()!, propose);
    return { key: 'bulletin#bulletin.fonds.propose', interpolation: { fonds } };
  });
  protected readonly sans = computed(() => (this.proposition() ? this.proposee().sans : []));
  protected readonly isExempleInconnu = computed(() => {
    const { fonds = [] } = this.parcours.ouverte() ?? {};
    const isExemple = this.exemple() === 'avoirs' && fonds.some(({ mtBrut }) => mtBrut);
    return fonds.length > 1 && isExemple && this.reponse.tenue.isInconnue();
  });
  protected readonly offersAvoirs = computed(
    () => this.isCommeAvoirs() && this.fonds().length > 1 && !this.isProposee(),
  );
  protected repartirCommeAvoirs() {
    this.saisie.set(preremplir({ unite: this.repartition().unite, lignes: this.proposee().lignes }));
  }
  private readonly choisis = computed(() => {
    const ouverte = this.parcours.ouverte();
    const fonds = ouverte ? this.reponse.getFonds(ouverte, this.repartition()) : [];
    return fonds.map((fond) => this.textes.nommer(ouverte!, fond));
  });
  private readonly tenus = computed(() => (this.provider.tenu ? [this.provider.tenu()] : []));
  protected readonly risque = computed(() => getRisques(this.choisis(), getRisque(this.tenus())));
  protected readonly isGarantiePerdue = computed(() => isGarantiePerdue(this.tenus(), this.choisis()));
  protected readonly pending = signal(false);
  protected readonly failed = signal(false);

  constructor() {
    this.reponse.flux.retenir('fonds', this.saisie);
    const router = inject(Router);
    // The browser's history may lead to a plan that takes nothing any more.
    effect(() => {
      this.parcours.chemin.url();
      if (untracked(() => this.parcours.ouverte())) return;
      router.navigateByUrl(
        untracked(() => this.parcours.getAFaire()),
        { replaceUrl: true },
      );
    });
  }

  protected async next() {
    const ouverte = this.parcours.ouverte();
    if (!ouverte || this.pending()) return;
    // The plans may be loaded anew on the way: what stands there now is kept.
    const repartition = this.repartition();
    this.pending.set(true);
    this.failed.set(false);
    try {
      const fonds = this.reponse.getFonds(ouverte, repartition);
      await this.presence.attendre(Promise.resolve(this.provider.avantSuite?.(ouverte, fonds)));
      this.reponse.repondreFonds(ouverte, repartition);
      await this.parcours.avancer();
    } catch {
      this.failed.set(true);
    } finally {
      this.pending.set(false);
    }
  }
}
