import { Component, inject, input, output } from '@angular/core';
import { type DemandeObj } from '@app/core/demandes';
import { type Droit } from '@app/core/security';
import { CloneurPermDirective } from '../page/cloneur-perm.directive';
import { LexivoComponent, TradComponent } from '../texte';
import { AppProvider } from '@app/core/app/app.provider';

/**
 * A pending change: it waits for documents from the saver, who can also give it up, or for the account keeper's check.
 */
@Component({
  selector: 'app-demande-en-cours',
  imports: [CloneurPermDirective, LexivoComponent, TradComponent],
  template: `<lexivo ns="profil"
    ><ng-template>
      @if (demande().state; as state) {
        <p [class]="'message message--' + TONS[state]">
          <trad [key]="texte() + state" />
        </p>
        @if (state !== 2) {
          <button
            type="button"
            class="bouton bouton--clair"
            [appCloneurPerm]="permissions()"
            (click)="app.navigate(['/upload'], { reference: demande().element.id })"
          >
            <trad key="profil#ui.page.profil.button.envoyer_justif" />
          </button>
          <button type="button" class="bouton bouton--lien" (click)="annule.emit(demande().element.id)">
            <trad key="profil#ui.page.profil.button_annuler_demande" />
          </button>
        }
      }</ng-template
  ></lexivo>`,
  host: { class: 'formulaire' },
})
export class DemandeEnCoursComponent {
  protected readonly app = inject(AppProvider);
  /** By state: papers are missing, it is being checked, other papers are needed. */
  protected readonly TONS = { 1: 'attention', 2: 'info', 3: 'erreur' };

  readonly demande = input.required<DemandeObj>();
  /** The translation key up to the digit of its state. */
  readonly texte = input.required<string>();
  /** Without them an advisor sends no papers. */
  readonly permissions = input<readonly Droit[]>([]);
  /** The saver gives up the request of this id. */
  readonly annule = output<string>();
}
