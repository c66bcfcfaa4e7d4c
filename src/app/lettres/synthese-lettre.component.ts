import { Component, computed, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { attendChoix, getSuivi, OperationService, trierSuivis } from '@app/core/operation';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { ConfirmationComponent } from '@app/shared/flux/confirmation.component';
import { ordreRecu } from '@app/shared/flux/ordre-recu';
import { CompteAVerifierComponent } from '@app/shared/identite/iban/compte-a-verifier.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { LigneEtapeComponent } from '@app/shared/operation/detail/ligne-etape.component';
import { LexivoDirective, TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { JusquePipe } from '@app/shared/texte/jusque.pipe';
import { LettreProvider } from './lettre.provider';
import { getCleJour, getPhraseLettre } from './prevision';
import { TextesLettre } from './textes-lettre';

/** The answer is recorded, and can be changed until the deadline. Another letter may wait. */
@Component({
  selector: 'app-synthese-lettre',
  imports: [
    CompteAVerifierComponent,
    ConfirmationComponent,
    FormatPipe,
    InconnusComponent,
    JusquePipe,
    LexivoDirective,
    LigneEtapeComponent,
    RouterLink,
    TradComponent,
  ],
  template: `<ng-container *lexivo="'bulletin,suivi,quor-core:operations'">
    @if (recu()?.etat === 'annule') {
      <main class="page page--lecture">
        <h1><trad key="bulletin#bulletin.synthese.efface" /></h1>
        <p class="message message--attention" role="alert">
          <trad key="bulletin#bulletin.synthese.attend" [interpolation]="{ jusque: lettre.limite() | jusque }" />
        </p>
        <a class="bouton bouton--fort" [routerLink]="lettre.adresse()">
          <trad key="bulletin#bulletin.synthese.repondre" />
        </a>
        <a class="bouton bouton--lien" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
      </main>
    } @else if (recu(); as recu) {
      <app-confirmation
        titre="bulletin#bulletin.synthese.titre"
        [phrase]="recu.inconnus?.includes('ajout') ? getPhraseLettre(recu.effet, textes) : undefined"
        [effet]="recu.effet"
        [etat]="recu.etat"
        [inconnus]="recu.inconnus"
        [references]="provider.reponse.flux.references()"
        [entreprise]="lettre.nomEntreprise()"
        [tag]="{ name: 'confirmation', chapter1: lettre.page, level2: 2 }"
      >
        @for (texte of provider.conseils?.(); track texte.key) {
          <p class="message message--attention">
            <trad [key]="texte.key" [interpolation]="texte.interpolation" />
          </p>
        }
        @let cleJour = getCleJour(recu.effet, provider.paiement?.isSansJour());
        @if (cleJour && lettre.comptabilisation(); as jour) {
          <p><trad [key]="cleJour" [interpolation]="{ date: jour | format: 'date' }" /></p>
        }
        @if (provider.paiement?.isOppose()) {
          <p class="message message--attention"><trad key="ui.component.operation_timeline.opposition" /></p>
        }
        @if (provider.paiement?.isRetenu()) {
          <div class="message message--attention formulaire">
            <p><trad key="bulletin#bulletin.synthese.ofac" /></p>
            <a class="bouton bouton--clair" routerLink="/profil/etat-civil"><trad key="suivi#action.naissance" /></a>
          </div>
        }
        @if (provider.paiement?.isCompteAVerifier()) {
          <app-compte-a-verifier />
        }
        <app-inconnus
          [textes]="lettres.error() ? ['ui.component.inconnus.partie'] : []"
          (reessayer)="lettres.reload()"
        />
        @if (suivante(); as suivante) {
          <section class="carte formulaire">
            <h2><trad key="bulletin#bulletin.synthese.autre" /></h2>
            <p>
              @if (suivante.lieu) {
                {{ suivante.lieu }} ·
              }
              <trad [key]="suivante.nom" [fallback]="suivante.genre" />
              @if (suivante.suite; as limite) {
                <br /><app-ligne-etape [ligne]="limite" />
              }
            </p>
            <a class="bouton bouton--clair" [routerLink]="suivante.action!.page">
              <trad key="bulletin#bulletin.synthese.repondre" />
            </a>
          </section>
        }
        <button suite type="button" class="bouton bouton--lien" (click)="modifier(lettre.id())">
          <trad key="bulletin#bulletin.accueil.modifier" />
        </button>
      </app-confirmation>
    }
  </ng-container>`,
})
export class SyntheseLettreComponent {
  private readonly dialogs = inject(Dialogs);
  private readonly operations = inject(OperationService);
  protected readonly provider = inject(LettreProvider);
  protected readonly lettre = this.provider.lettre;
  protected readonly textes = inject(TextesLettre);
  protected readonly getCleJour = getCleJour;
  /** What the employer adds, where only the record tells it. */
  protected readonly getPhraseLettre = getPhraseLettre;
  protected readonly recu = ordreRecu(this.provider.reponse.flux);
  protected readonly lettres = rxResource({ stream: () => this.operations.getBulletinOptions() });
  /** The letter to answer next: the one that closes first, whatever it is about. */
  protected readonly suivante = computed(() => {
    const autres = this.lettres.hasValue() ? this.lettres.value() : [];
    const suivis = autres
      .filter(({ idOpeInd }) => idOpeInd !== this.lettre.id())
      .map((autre) => ({ ...getSuivi(autre, {}), lieu: autre.operationCollective?.nomEntreprise }));
    return trierSuivis(suivis).find(attendChoix);
  });

  protected async modifier(idOp: string) {
    await this.dialogs.open(
      import('@app/shared/operation/bo-modifier.component').then((m) => m.BoModifierComponent),
      { data: { idOp } },
    );
  }
}
