import { Component, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { Envois } from '@app/core/envoi';
import { lireChiffres, lireVisible } from '@app/core/utils/chiffres';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { IndividuProvider } from '@app/core/individu/individu.provider';

export type TelephoneFixe = 'domicile' | 'bureau';

const FAUX = 'profil#ui.page.profil.mes_coordonnees.label_tel_error';
/** The digits of an extension would become part of the number. */
const LETTRES = 'profil#ui.page.profil.mes_coordonnees.label_tel_lettres';

/** A landline number, at home or at work: digits alone, nothing confirms it. */
@Component({
  selector: 'app-input-tel',
  imports: [CloneurPermDirective, MatDialogModule, TradComponent],
  template: `
    <h2 mat-dialog-title><trad [key]="'profil#ui.page.profil.mes_coordonnees.renseigner_' + type" /></h2>
    <form (submit)="valider($event)">
      <mat-dialog-content>
        <div class="champ">
          <label for="phone"><trad key="profil#ui.page.profil.mes_coordonnees.label_tel" /></label>
          <input
            id="phone"
            name="phone"
            inputmode="numeric"
            autocomplete="tel"
            aria-describedby="phone-erreur"
            [attr.aria-invalid]="fautes.includes(erreur())"
            [value]="tel()"
            (input)="tel.set($any($event.target).value); erreur.set('')"
          />
          @if (erreur(); as cle) {
            <span id="phone-erreur" class="petit erreur" role="alert"><trad [key]="cle" /></span>
          }
        </div>
      </mat-dialog-content>
      <mat-dialog-actions>
        <button type="button" class="bouton bouton--clair" mat-dialog-close [disabled]="pending()">
          <trad key="ui.button.cancel" />
        </button>
        <button class="bouton bouton--fort" [appCloneurPerm]="['individuEmail.modifier']" [disabled]="pending()">
          @if (pending()) {
            <span class="roue" aria-hidden="true"></span>
          }
          <trad key="ui.button.confirm" />
        </button>
      </mat-dialog-actions>
    </form>
  `,
})
export class TelephoneFixeComponent {
  private readonly provider = inject(IndividuProvider);
  private readonly envois = inject(Envois);
  private readonly dialog = inject<MatDialogRef<TelephoneFixeComponent, boolean>>(MatDialogRef);
  protected readonly type = inject<TelephoneFixe>(MAT_DIALOG_DATA);

  protected readonly fautes = [FAUX, LETTRES];
  protected readonly tel = signal('');
  protected readonly pending = signal(false);
  /** As a translation key. */
  protected readonly erreur = signal('');

  /** The digits of the number, as it is dialled from France. A "(0)" behind a prefix is not dialled. */
  private lire() {
    const tel = lireVisible(this.tel())
      .trim()
      .replace(/^((?:\+|00)[\d\s.-]+)\(0\)/, '$1');
    return lireChiffres(tel.replace(/^(\+|00)33\s*0?/, '0').replace(/^\+/, '00'));
  }

  protected async valider(event: Event) {
    event.preventDefault();
    if (this.pending()) return;
    const tel = this.lire();
    if (/\p{L}/u.test(this.tel())) return this.erreur.set(LETTRES);
    if (tel.length < 10) return this.erreur.set(FAUX);
    this.pending.set(true);
    this.erreur.set('');
    const issue = await this.envois.envoyer(this.provider.majTelephone(tel, this.type));
    this.pending.set(false);
    if (issue?.etat === 'accepte') this.dialog.close(true);
    else if (issue) this.erreur.set(issue.etat === 'refuse' ? FAUX : 'ui.component.envoi.sans_reponse');
  }
}
