import { Component, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { RouterLink } from '@angular/router';
import { Envois } from '@app/core/envoi';
import { AuthState, hasDroit } from '@app/core/security';
import { ContenuComponent } from '@app/shared/texte/contenu.component';
import { TradComponent } from '@app/shared/texte';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { PartenairesService } from './partenaires.service';
import { AppProvider } from '@app/core/app/app.provider';

const TEXTE = 'mes-outils#ui.component.modal_valdoren.erreur_';

export interface Adhesion {
  adhesion: boolean;
  codeAdhesion: string;
  /** As the saver reads it. */
  dateAdhesion: string;
}

/** A member sees the membership; anybody else agrees to the hand-over. Closes with the address at the insurer's. */
@Component({
  selector: 'app-adhesion-dialog',
  imports: [ContenuComponent, MatDialogModule, RouterLink, TradComponent],
  template: `
    <h2 mat-dialog-title><trad key="mes-outils#ui.component.modal_valdoren.titre_valdoren" /></h2>
    <mat-dialog-content>
      <app-contenu nom="modale-offre-valdoren" [donnees]="donnees" (change)="consentir($event)" />
      @if (!isPermis) {
        <p class="doux petit"><trad key="ui.component.sans_droit" /></p>
      }
      @if (erreur(); as erreur) {
        <p class="message message--erreur" role="alert">
          <trad [key]="erreur" />
        </p>
      }
    </mat-dialog-content>
    <mat-dialog-actions>
      @if (donnees.adherent) {
        <a class="bouton bouton--clair" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
        <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.continuer" /></button>
      } @else {
        <button type="button" class="bouton bouton--clair" mat-dialog-close><trad key="ui.button.abandon" /></button>
        <button type="button" class="bouton bouton--fort" [disabled]="!isConsenti() || pending()" (click)="continuer()">
          <trad key="mes-outils#ui.component.modal_valdoren.button_continuer" />
        </button>
      }
    </mat-dialog-actions>
  `,
})
export class AdhesionDialogComponent {
  private readonly app = inject(AppProvider);
  private readonly partenaires = inject(PartenairesService);
  private readonly envois = inject(Envois);
  private readonly dialog = inject(MatDialogRef);
  private readonly destroyRef = inject(DestroyRef);
  private readonly membre = inject<Adhesion>(MAT_DIALOG_DATA);

  protected readonly donnees = {
    pathIcon: environment.path.icon,
    adherent: this.membre.adhesion,
    codeAdhesion: this.membre.codeAdhesion,
    dateAdhesion: this.membre.dateAdhesion,
  };
  /** An advisor without the right to reads the offer, and agrees to nothing. */
  protected readonly isPermis = hasDroit(
    inject(Store).selectSnapshot(AuthState.authentication),
    'individuOperation.valider',
  );
  protected readonly isConsenti = signal(false);
  protected readonly pending = signal(false);
  protected readonly erreur = signal('');

  constructor() {
    this.app.setTc_vars({ name: 'affichage', chapter1: 'pop_in', chapter2: 'modal_valdoren', level2: 5 });
  }

  /** The way on opens once the consent is recorded. */
  protected async consentir({ target }: Event) {
    if (!(target instanceof HTMLInputElement) || target.id !== 'adhesion-checkbox') return;
    this.erreur.set('');
    this.isConsenti.set(false);
    if (!this.isPermis) target.checked = false;
    if (!target.checked) return;
    target.disabled = true;
    const issue = await this.envois.envoyer({ envoyer: () => this.partenaires.consentir(), lieu: '' });
    target.disabled = false;
    this.isConsenti.set(issue?.etat === 'accepte');
    if (!issue || this.isConsenti()) return;
    target.checked = false;
    this.erreur.set(issue.etat === 'refuse' ? `${TEXTE}consentement` : 'ui.component.envoi.sans_reponse');
  }

  protected continuer() {
    this.app.tag.click({
      name: 'accepter_et_continuer',
      chapter1: 'pop_in',
      chapter2: 'modal_valdoren',
      level2: '5',
      type: 'navigation',
    });
    this.pending.set(true);
    this.erreur.set('');
    // A saver who closes the dialog stays here.
    this.partenaires
      .getEntree()
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe({
        next: (entree) => this.dialog.close(entree),
        error: () => {
          this.pending.set(false);
          this.erreur.set(`${TEXTE}depart`);
        },
      });
  }
}
