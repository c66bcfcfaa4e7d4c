import { Component, inject, signal } from '@angular/core';
import { MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { Envois } from '@app/core/envoi';
import { lireIdentifiant } from '@app/core/utils/chiffres';
import { TradComponent } from '@app/shared/texte';
import { AppProvider } from '@app/core/app/app.provider';
import { IndividuProvider } from '@app/core/individu/individu.provider';

/** Links the saver's account on a sister site. Closes with `true` once it is linked. */
@Component({
  selector: 'app-connexion-visionagregee',
  imports: [MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title><trad key="dashboard#dashboard.vision_agreg_carte_saisie_title" /></h2>
    <form (submit)="checkUserPassword($event)">
      <mat-dialog-content>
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
        @if (failed()) {
          <p class="message message--erreur" role="alert">
            <trad key="dashboard#dashboard.vision_agreg_saisie_error" />
          </p>
        }
      </mat-dialog-content>
      <mat-dialog-actions>
        <button type="button" class="bouton bouton--clair" mat-dialog-close [disabled]="pending()">
          <trad key="ui.button.abandon" />
        </button>
        <button class="bouton bouton--fort" [disabled]="!identifiant().trim() || !password() || pending()">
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
  protected readonly pending = signal(false);
  protected readonly failed = signal(false);

  protected async checkUserPassword(event: Event) {
    event.preventDefault();
    if (this.pending()) return;
    this.pending.set(true);
    this.failed.set(false);
    const issue = await this.envois.envoyer(
      this.provider.linkAccount(lireIdentifiant(this.identifiant()), this.password()),
    );
    this.pending.set(false);
    if (issue?.etat === 'accepte') {
      this.app.showSnackBar({ message: 'ui.page.error.demande_acceptee', opts: { duration: 5000, isFait: true } });
      this.dialog.close(true);
    } else if (issue) {
      this.password.set('');
      this.failed.set(true);
    }
  }
}
