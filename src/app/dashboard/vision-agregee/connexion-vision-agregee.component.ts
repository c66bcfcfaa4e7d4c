import { afterRenderEffect, Component, computed, type ElementRef, inject, signal, viewChild } from '@angular/core';
import { MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { Envois, getRaison } from '@app/core/envoi';
import { lireChiffres, lireIdentifiant, lireVisible } from '@app/core/utils/chiffres';
import { LexivoDirective, TradComponent, TranslatePipe } from '@app/shared/texte';
import { AppProvider } from '@app/core/app/app.provider';
import { IndividuProvider } from '@app/core/individu/individu.provider';

/** Links the saver's account on a sister site. Closes with `true` once it is linked. */
@Component({
  selector: 'app-connexion-visionagregee',
  imports: [LexivoDirective, MatDialogModule, TradComponent, TranslatePipe],
  template: `
    <h2 mat-dialog-title><trad key="dashboard#dashboard.vision_agreg_carte_saisie_title" /></h2>
    <form (submit)="checkUserPassword($event)">
      <mat-dialog-content>
        @if (codeSentTo() === undefined) {
          <p><trad key="dashboard#dashboard.vision_agreg_carte_saisie_description" /></p>
          <div class="champ">
            <label for="identifiant"><trad key="dashboard#dashboard.vision_agreg_identifiant" /></label>
            <input
              id="identifiant"
              autocomplete="off"
              [disabled]="pending()"
              [value]="identifiant()"
              (input)="identifiant.set($any($event.target).value)"
            />
          </div>
          <div class="champ">
            <label for="password"><trad key="dashboard#dashboard.vision_agreg_mot_de_passe" /></label>
            <input
              id="password"
              type="password"
              autocomplete="off"
              [disabled]="pending()"
              [value]="password()"
              (input)="password.set($any($event.target).value)"
            />
          </div>
        } @else {
          <ng-container *lexivo="'connexion'">
            <p><trad key="connexion#connexion.twofa.explication" /></p>
            <div class="champ">
              <label for="code"><trad key="connexion#connexion.twofa.code" /></label>
              <input
                #champCode
                id="code"
                inputmode="numeric"
                autocomplete="one-time-code"
                [placeholder]="
                  'connexion#connexion.twofa.modal_input_placeholder' | translate: { message: codeSentTo() }
                "
                [disabled]="pending()"
                [value]="code()"
                (input)="code.set(lireChiffres($any($event.target).value))"
              />
            </div>
          </ng-container>
        }
        @if (erreur(); as erreur) {
          <p class="message message--erreur" role="alert"><trad [key]="'dashboard#dashboard.' + erreur" /></p>
        }
      </mat-dialog-content>
      <mat-dialog-actions>
        <button type="button" class="bouton bouton--clair" mat-dialog-close [disabled]="pending()">
          <trad key="ui.button.abandon" />
        </button>
        <button class="bouton bouton--fort" [disabled]="!isComplete() || pending()">
          @if (pending()) {
            <span class="roue" aria-hidden="true"></span>
          }
          <trad key="ui.button.confirm" />
        </button>
      </mat-dialog-actions>
    </form>
  `,
})
export class ConnexionVisionAgregeeComponent {
  private readonly app = inject(AppProvider);
  private readonly provider = inject(IndividuProvider);
  private readonly envois = inject(Envois);
  private readonly dialog = inject<MatDialogRef<ConnexionVisionAgregeeComponent, boolean>>(MatDialogRef);

  protected readonly identifiant = signal('');
  protected readonly password = signal('');
  /** Where the code was sent that this account wants too. */
  protected readonly codeSentTo = signal<string | undefined>(undefined);
  protected readonly code = signal('');
  protected readonly lireChiffres = lireChiffres;
  protected readonly isComplete = computed(() =>
    this.codeSentTo() === undefined ? !!this.identifiant().trim() && !!this.password() : !!this.code(),
  );
  protected readonly pending = signal(false);
  /** The failure, as the end of its key. */
  protected readonly erreur = signal('');
  private readonly champCode = viewChild<ElementRef<HTMLInputElement>>('champCode');

  constructor() {
    afterRenderEffect(() => this.pending() || this.champCode()?.nativeElement.focus());
  }

  protected async checkUserPassword(event: Event) {
    event.preventDefault();
    if (this.pending()) return;
    this.pending.set(true);
    this.erreur.set('');
    const issue = await this.envois.envoyer(
      this.provider.linkAccount(
        lireIdentifiant(this.identifiant()),
        lireVisible(this.password()),
        this.code() || undefined,
      ),
    );
    this.pending.set(false);
    this.code.set('');
    if (issue?.etat === 'accepte') {
      this.app.showSnackBar({ message: 'ui.page.error.demande_acceptee', opts: { duration: 5000, isFait: true } });
      this.dialog.close(true);
    } else if (issue?.etat === 'refuse' && issue.refus.status === 428) {
      this.codeSentTo.set(getRaison(issue.refus));
    } else if (issue?.etat === 'refuse' && this.codeSentTo() !== undefined) {
      this.erreur.set('vision_agreg_code_error');
    } else if (issue) {
      // Without an answer nobody knows whether the code has served: the next try sends another one.
      this.codeSentTo.set(undefined);
      this.password.set('');
      this.erreur.set('vision_agreg_saisie_error');
    }
  }
}
