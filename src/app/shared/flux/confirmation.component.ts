import { booleanAttribute, Component, computed, inject, input, type OnInit, viewChild } from '@angular/core';
import { RouterLink, type UrlTree } from '@angular/router';
import { AppProvider } from '@app/core/app/app.provider';
import { type PageTag } from '@app/core/atinternet';
import { type EffetOrdre, type Texte } from '@app/core/flux';
import { type ContratPer, IndividuState, lireCoordonnee } from '@app/core/individu';
import { Store } from '@ngxs/store';
import { PapiersComptesComponent } from '../identite/iban/papiers-comptes.component';
import { TradComponent } from '../texte';
import { EffetOrdreComponent } from './effet/effet-ordre.component';
import { type EtatRecu } from './ordre-recu';
import { PhraseOrdreComponent } from './phrase-ordre.component';

/**
 * An order is recorded: what happens to the money in one sentence, the same effect as before it was sent, and its
 * reference. What is still missing comes first, as `<div manque>`, and is strong with `aFaire`; the rest stands inside, what
 * else leads on as `<a suite class="bouton bouton--lien">`. `<a action class="bouton bouton--fort">` stands for the way to
 * follow it.
 */
@Component({
  selector: 'app-confirmation',
  imports: [EffetOrdreComponent, PapiersComptesComponent, PhraseOrdreComponent, RouterLink, TradComponent],
  template: `<main class="page page--lecture">
      @if (etat() === 'annule') {
        <h1><trad key="ui.component.confirmation.annule" /></h1>
        <p class="message message--info" role="status"><trad key="ui.component.confirmation.annule_texte" /></p>
      } @else {
        <h1><trad [key]="titre()" /></h1>
        <div class="message message--succes formulaire" role="status">
          @if (phrase() ?? effet()?.phrase; as phrase) {
            <p>
              <strong><app-phrase-ordre [phrase]="phrase" [arrivees]="effet()?.arrivees" /></strong>
            </p>
          }
          @if (!sansMail() && !email.isEnAttente && email.valeur; as email) {
            <p><trad key="ui.label.confirm_mail_reception" [interpolation]="{ email }" /></p>
          }
        </div>
        <ng-content select="[manque]" />
        @if (isParCompte()) {
          <app-papiers-comptes [isFort]="!aFaire()" />
        }
        <ng-content />
        @if (etat() === 'signe') {
          <p class="doux"><trad key="ui.component.confirmation.signe" /></p>
        }
        @for (inconnu of nonDits(); track inconnu) {
          <p class="message message--info"><trad [key]="'ui.component.confirmation.inconnus.' + inconnu" /></p>
        }
        @if (effet(); as effet) {
          <app-effet-ordre [effet]="effet" />
        }
        @if (references().length || entreprise()) {
          <section class="carte">
            <ul class="lignes">
              @for (reference of references(); track reference) {
                <li>
                  <span>
                    @if (noms()[$index]; as nom) {
                      {{ nom }}<br />
                    }
                    <trad key="ui.label.reference" [class]="noms()[$index] ? 'doux petit' : ''" />
                  </span>
                  <strong>{{ reference }}</strong>
                </li>
              }
              @if (contrat(); as contrat) {
                <li>
                  <trad key="ui.label.contrat" /><strong
                    >{{ contrat.nomEntreprise }}, {{ contrat.numeroContrat }}</strong
                  >
                </li>
              }
              @if (entreprise(); as entreprise) {
                <li>
                  <trad key="ui.label.entreprise" /><strong>{{ entreprise }}</strong>
                </li>
              }
            </ul>
          </section>
        }
        @if (!isParCompte()) {
          <app-papiers-comptes />
        }
        <ng-content select="[suite]" />
      }
    </main>
    <footer class="pied">
      <a class="bouton bouton--clair" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
      @if (etat() === 'annule') {
        <a class="bouton bouton--fort" [routerLink]="suivi()"><trad key="ui.button.operations" /></a>
      } @else {
        <ng-content select="[action]">
          <a class="bouton" [class]="isSuiviFort() ? 'bouton--fort' : 'bouton--clair'" [routerLink]="suivi()">
            <trad key="ui.label.confirm_go_journal" />
          </a>
        </ng-content>
      }
    </footer>`,
  host: { class: 'avec-pied' },
})
export class ConfirmationComponent implements OnInit {
  private readonly app = inject(AppProvider);
  protected readonly email = lireCoordonnee(inject(Store).selectSnapshot(IndividuState.individu), 'email');

  readonly titre = input('ui.component.envoi.accepte');
  /** "300 € partent de votre compte le 28 décembre ; votre entreprise ajoute 220 €." */
  readonly phrase = input<Texte | undefined>();
  /** The recorded order, or the signed one as long as that can't be read. */
  readonly effet = input<EffetOrdre>();
  readonly etat = input<EtatRecu>('lu');
  /** What the order left without: see `Signe`. */
  readonly inconnus = input<readonly string[]>();
  /** What its operation does not tell either, or does not yet. */
  protected readonly nonDits = computed(() => [
    ...(this.effet()?.arrivees?.some(({ type }) => type === 'recu') ? ['paiement'] : []),
    ...['reguliers', 'anciens', 'versements'].filter((nom) => this.inconnus()?.includes(nom)),
  ]);
  readonly references = input.required<readonly string[]>();
  /** What each of several references is about. */
  readonly noms = input<readonly string[]>([]);
  readonly entreprise = input<string>();
  /** The retirement contract that it is about: no request tells it afterwards. */
  readonly contrat = input<Pick<ContratPer, 'nomEntreprise' | 'numeroContrat'>>();
  /** The saver has something to do first: its button, which the page gives, is the strong one. */
  readonly aFaire = input(false, { transform: booleanAttribute });
  private readonly comptes = viewChild(PapiersComptesComponent);
  /** The order waits for no account where its effect names none: the papers of a new one come last then. */
  protected readonly isParCompte = computed(() => {
    const { depart, arrivees = [] } = this.effet() ?? {};
    return !this.effet() || depart?.type === 'prelevement' || arrivees.some(({ type }) => type === 'compte');
  });
  protected readonly isSuiviFort = computed(
    () => !this.aFaire() && !(this.isParCompte() && this.comptes()?.attendus().length),
  );
  /** No e-mail confirms it. */
  readonly sansMail = input(false, { transform: booleanAttribute });
  /** Where the order shows from now on. */
  readonly suivi = input<string | UrlTree>('/operations');
  readonly tag = input.required<PageTag>();

  ngOnInit() {
    this.app.titre.set(this.etat() === 'annule' ? 'ui.component.confirmation.annule' : this.titre());
    this.app.setTc_vars(this.tag());
  }
}
