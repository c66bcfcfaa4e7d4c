import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, type ElementRef, inject, signal, viewChild } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { Envois } from '@app/core/envoi';
import { type Coordonnee, IndividuState, lireCoordonnee } from '@app/core/individu';
import { Store } from '@ngxs/store';
import { Dialogs } from '../dialog/dialogs';
import { CloneurPermDirective } from '../page/cloneur-perm.directive';
import { LexivoDirective, TradComponent } from '../texte';
import { CodeConfirmationComponent } from './code-confirmation.component';
import { EmailComponent } from './email/email.component';
import { MobileChangeComponent } from './mobile/mobile-change.component';
import { MobileConfirmComponent } from './mobile/mobile-confirm.component';
import { AppProvider } from '@app/core/app/app.provider';
import { IndividuProvider } from '@app/core/individu/individu.provider';

export interface DemandeCoordonnee {
  quoi: Coordonnee;
  /** The code of a change that was made earlier is still to be given. */
  etape?: 'saisie' | 'code';
}

export type SuiteCoordonnee = 'accepte' | 'annule';

const TAGS = { saisie: 'formulaire_modification', code: 'formulaire_confirmation' };

/**
 * Changes the e-mail address or the mobile number, then confirms it with the code that was sent there. Closes with what
 * became of it.
 */
@Component({
  selector: 'app-changement-coordonnee',
  imports: [
    CloneurPermDirective,
    CodeConfirmationComponent,
    EmailComponent,
    LexivoDirective,
    MatDialogModule,
    MobileChangeComponent,
    MobileConfirmComponent,
    NgTemplateOutlet,
    TradComponent,
  ],
  template: `<ng-container *lexivo="'profil'">
    <h2 mat-dialog-title #titre tabindex="-1">
      <trad [key]="'profil#ui.component.coordonnee.' + quoi + '.' + etape()" />
    </h2>
    <mat-dialog-content>
      @if (etape() === 'saisie') {
        @if (quoi === 'email') {
          <app-email (success)="onSaisie()" (skip)="dialog.close()">
            <ng-container ngProjectAs="[retour]" [ngTemplateOutlet]="retour" />
          </app-email>
        } @else {
          <app-mobile-change [originalNumberInfos]="mobile()" (success)="onSaisie()" (skip)="dialog.close()">
            <ng-container ngProjectAs="[retour]" [ngTemplateOutlet]="retour" />
          </app-mobile-change>
        }
      } @else {
        @if (quoi === 'email') {
          @if (coordonnee().isEnAttente) {
            <p>
              <trad
                key="profil#ui.component.coordonnee.email.envoye"
                [interpolation]="{ email: coordonnee().valeur }"
              />
            </p>
          }
          <app-code-confirmation confirms="email" [suite]="suite()" (success)="onCode()">
            <ng-container [ngTemplateOutlet]="liens" />
            <ng-container ngProjectAs="[retour]" [ngTemplateOutlet]="retour" />
          </app-code-confirmation>
        } @else {
          <app-mobile-confirm [suite]="suite()" (success)="onCode()">
            <ng-container [ngTemplateOutlet]="liens" />
            <ng-container ngProjectAs="[retour]" [ngTemplateOutlet]="retour" />
          </app-mobile-confirm>
        }
      }
    </mat-dialog-content>
    <ng-template #liens>
      @if (quoi === 'email' && coordonnee().isEnAttente) {
        <p class="doux"><trad key="profil#ui.page.profil.mes_coordonnees.validate_later" /></p>
      }
      @if (coordonnee().isEnAttente) {
        <div class="boites">
          <button type="button" class="bouton bouton--lien" [disabled]="pending()" (click)="show('saisie')">
            <trad [key]="'profil#ui.component.coordonnee.' + quoi + '.corriger'" />
          </button>
          @if (hasAncienne) {
            <button
              type="button"
              class="bouton bouton--lien"
              [appCloneurPerm]="['individuEmail.modifier']"
              [disabled]="pending()"
              (click)="renoncer()"
            >
              <trad [key]="'profil#ui.component.coordonnee.' + quoi + '.garder'" />
            </button>
          }
        </div>
      }
    </ng-template>
    <ng-template #retour>
      <button type="button" class="bouton bouton--clair" mat-dialog-close [disabled]="envois.isEnRoute()">
        <trad [key]="'ui.button.' + (etape() === 'code' ? 'close' : 'cancel')" />
      </button>
    </ng-template>
  </ng-container>`,
})
export class ChangementCoordonneeComponent {
  private readonly app = inject(AppProvider);
  private readonly provider = inject(IndividuProvider);
  private readonly dialogs = inject(Dialogs);
  protected readonly envois = inject(Envois);
  private readonly individu = inject(Store).selectSignal(IndividuState.individu);
  protected readonly dialog = inject<MatDialogRef<ChangementCoordonneeComponent, SuiteCoordonnee>>(MatDialogRef);
  private readonly demande = inject<DemandeCoordonnee>(MAT_DIALOG_DATA);
  protected readonly quoi = this.demande.quoi;

  private readonly titre = viewChild<ElementRef<HTMLElement>>('titre');
  protected readonly etape = signal(this.demande.etape ?? 'saisie');
  protected readonly pending = signal(false);
  /** Why the former value could not come back, as a translation key. */
  protected readonly suite = signal('');
  protected readonly coordonnee = computed(() => lireCoordonnee(this.individu(), this.quoi));
  protected readonly mobile = computed(() => ({
    telPortable: this.coordonnee().valeur,
    indicatifTelPortable: `+${this.individu()?.individuProfilDto.indicatifTelPortable || 33}`,
  }));

  /** Something was confirmed before, and can be kept. */
  protected readonly hasAncienne = this.coordonnee().isEnAttente
    ? this.coordonnee().hasAncienne
    : !!this.coordonnee().valeur;

  constructor() {
    this.tag(TAGS[this.etape()]);
  }

  private tag(chapter2: string) {
    const name = this.quoi === 'email' ? 'adresse_mail' : 'numero_mobile';
    this.app.setTc_vars({ name, chapter1: 'modifier', chapter2, level2: 3 });
  }

  protected show(etape: 'saisie' | 'code') {
    this.suite.set('');
    this.etape.set(etape);
    this.tag(TAGS[etape]);
    const titre = this.titre()?.nativeElement;
    if (!titre) return;
    titre.focus();
    // What was typed is saved, or given up.
    this.dialogs.oublierSaisie(titre);
  }

  /** An address or a number that the back end knows already needs no code. */
  protected onSaisie() {
    if (this.coordonnee().isEnAttente) this.show('code');
    else this.dialog.close('accepte');
  }

  protected onCode() {
    this.tag('validation_demande');
    this.dialog.close('accepte');
  }

  /** The former value comes back. */
  protected async renoncer() {
    if (this.pending()) return;
    this.pending.set(true);
    this.suite.set('');
    const issue = await this.envois.envoyer(this.provider.cancelOperation(this.quoi));
    this.pending.set(false);
    if (issue?.etat === 'accepte') this.dialog.close('annule');
    else if (issue)
      this.suite.set(issue.etat === 'refuse' ? 'ui.component.mobile_confirm.garde' : 'ui.page.error.generic');
  }
}
