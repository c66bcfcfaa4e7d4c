import { Component, computed, effect, inject, linkedSignal, signal, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { getCleFonds } from '@app/core/fonds';
import { getTotal, type Repartition, RIEN_REPARTI } from '@app/core/utils/repartition';
import { repartirCommeAvoirs } from '@app/core/versement';
import { firstValueFrom } from 'rxjs';
import { ChoixFondsComponent } from '@app/shared/fonds/choix-fonds/choix-fonds.component';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { LexivoComponent, TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { PhraseRisqueComponent } from '@app/shared/flux/effet/phrase-risque.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { BulletinProvider } from './bulletin.provider';

/**
 * Once for each plan that leaves a choice: into which funds, or with which profile? What a flow has to say stands inside,
 * below the funds or above as `<p avant>`, and reads `fonds.repartition()`.
 */
@Component({
  selector: 'app-fonds-bulletin',
  imports: [
    ChoixFondsComponent,
    EtapeComponent,
    FormatPipe,
    LexivoComponent,
    PhraseRisqueComponent,
    QuestionsFrequentesComponent,
    TradComponent,
  ],
  template: `<lexivo ns="bulletin"
    ><ng-template>
      @if (provider.ouverte(); as plan) {
        <app-etape
          [chemin]="provider.chemin"
          titre="bulletin#bulletin.fonds.titre"
          [tag]="{ name: 'choix_placements', chapter1: provider.page, level2: 2 }"
          [raison]="choix.raison()"
          [pending]="pending()"
          (suivant)="next()"
        >
          <p sousTitre class="doux">
            <trad
              [key]="'bulletin#bulletin.fonds.' + (montant() === undefined ? 'jours' : 'explication')"
              [interpolation]="{
                montant: montant() | format: 'amount',
                jours: provider.reponses().plans?.[plan.cle] | format: 'jours',
                plan: plan.libelle,
              }"
            />
            @if (provider.direBlocage(plan.blocage); as blocage) {
              &ngsp;{{ blocage }}.
            }
          </p>
          @if (provider.direProposition(plan, repartition()); as texte) {
            <p sousTitre><trad [key]="texte.key" [interpolation]="texte.interpolation" /></p>
          }
          @if (offersAvoirs()) {
            <button type="button" class="bouton bouton--clair avoirs" (click)="repartirCommeAvoirs()">
              <trad key="bulletin#bulletin.fonds.comme_avoirs" />
            </button>
          }
          <ng-content select="[avant]" />
          <app-choix-fonds
            #choix
            [total]="montant()"
            [fonds]="fonds()"
            [pilotes]="plan.pilotes"
            [categorie]="provider.notices"
            [avertis]="provider.flux.avertis()"
            (averti)="provider.flux.avertir($event)"
            [proposees]="proposees()"
            [(repartition)]="repartition"
          />
          <ng-content />
          @if (failed()) {
            <p class="message message--erreur" role="alert"><trad key="bulletin#bulletin.fonds.echec" /></p>
          }
          <app-questions-frequentes [type]="provider.faqFonds()" />
          @if (risque(); as risque) {
            <p pied class="petit">
              <trad key="ui.component.effet.risque" />&ngsp;
              <strong><app-phrase-risque [risque]="risque" /></strong>
            </p>
          }
        </app-etape>
      }</ng-template
  ></lexivo>`,
  styles: `
    .avoirs {
      justify-self: start;
    }
  `,
})
export class FondsBulletinComponent {
  protected readonly provider = inject(BulletinProvider);

  protected readonly montant = computed(() => this.provider.getMontant(this.provider.ouverte()?.cle ?? ''));
  /** No fund asks for more than the plan was given. */
  protected readonly fonds = computed(() => {
    const { fonds = [], seuil } = this.provider.ouverte() ?? {};
    const min = seuil && Math.min(seuil, this.montant() ?? seuil);
    return fonds.map((fond) => ({ ...fond, min }));
  });
  readonly repartition = linkedSignal<Repartition>(() => {
    const ouverte = this.provider.ouverte();
    return ouverte ? this.provider.getRepartition(ouverte) : RIEN_REPARTI;
  });
  protected readonly proposees = computed(() => {
    const ouverte = this.provider.ouverte();
    const isDonnee = !ouverte || this.provider.reponses().fonds?.[ouverte.cle];
    return isDonnee ? {} : this.provider.getRepartition(ouverte).lignes;
  });
  protected readonly risque = computed(() => {
    const ouverte = this.provider.ouverte();
    const fonds = ouverte ? this.provider.getFonds(ouverte, this.repartition()) : [];
    return this.provider.getRisque(fonds.map((fond) => this.provider.toFondsDit(ouverte!, fond)));
  });
  protected readonly pending = signal(false);
  protected readonly failed = signal(false);

  /** A split like that of the money already there needs some, in funds that have nothing to say first. */
  private readonly tenus = computed(() =>
    this.fonds().filter((fonds) => fonds.mtBrut && !this.provider.isFerme(fonds)),
  );
  private readonly commeAvoirs = computed(() => {
    const total = getTotal(this.montant(), this.repartition()) ?? 0;
    return this.tenus().length ? repartirCommeAvoirs(total, this.tenus()) : {};
  });
  protected readonly offersAvoirs = computed(() => {
    const [actuelles, { lignes }] = [this.commeAvoirs(), this.repartition()];
    const isAutre = (cle: string) => (actuelles[cle] ?? 0) !== (lignes[cle] ?? 0);
    return (
      this.tenus().length > 0 && this.fonds().length > 1 && this.fonds().some((fonds) => isAutre(getCleFonds(fonds)))
    );
  });
  protected repartirCommeAvoirs() {
    this.repartition.update(({ unite }) => ({ unite, lignes: this.commeAvoirs() }));
  }

  constructor() {
    const router = inject(Router);
    // The browser's history may lead to a plan that takes nothing any more.
    effect(() => {
      this.provider.chemin.url();
      if (untracked(() => this.provider.ouverte())) return;
      router.navigateByUrl(
        untracked(() => this.provider.getAFaire()),
        { replaceUrl: true },
      );
    });
  }

  protected async next() {
    const ouverte = this.provider.ouverte();
    if (!ouverte || this.pending()) return;
    this.pending.set(true);
    this.failed.set(false);
    try {
      await firstValueFrom(this.provider.avantSuite(ouverte, this.repartition()), { defaultValue: undefined });
      this.provider.repondreFonds(ouverte, this.repartition());
      await this.provider.avancer();
    } catch {
      this.failed.set(true);
    } finally {
      this.pending.set(false);
    }
  }
}
