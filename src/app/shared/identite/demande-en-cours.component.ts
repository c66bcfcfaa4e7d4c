import { booleanAttribute, Component, computed, inject, input, output } from '@angular/core';
import { attendEpargnant, type DemandeObj } from '@app/core/demandes';
import { getPiecesDues } from '@app/core/juridique';
import { type Droit } from '@app/core/security';
import { NomsPiecesComponent } from '../champs/documents/noms-pieces.component';
import { CloneurPermDirective } from '../page/cloneur-perm.directive';
import { LexivoDirective, TradComponent } from '../texte';
import { AppProvider } from '@app/core/app/app.provider';

/**
 * A pending change: it waits for documents from the saver, who can also give it up, or for the account keeper's check.
 * Within an order nothing leads away to them: its confirmation does.
 */
@Component({
  selector: 'app-demande-en-cours',
  imports: [CloneurPermDirective, LexivoDirective, NomsPiecesComponent, TradComponent],
  template: `<ng-container *lexivo="'profil'">
    <div [class]="'message formulaire message--' + TONS[demande().state]" role="status">
      <p>
        @if (isRappel()) {
          <span class="sr"><trad [key]="quoi()" />&nbsp;: </span>
        }
        <trad [key]="texte()" [interpolation]="{ count: dues().length }" />
      </p>
      @if (isAttendu() && dues().length) {
        <app-noms-pieces [codes]="dues()" />
      }
      @if (isAttendu() && app.isEnSaisie()) {
        <p><trad key="profil#ui.page.profil.justif_plus_tard" [interpolation]="{ count: dues().length }" /></p>
      }
    </div>
    @if (isAttendu()) {
      @if (!app.isEnSaisie()) {
        <button
          type="button"
          class="bouton"
          [class]="isFort() ? 'bouton--fort' : 'bouton--clair'"
          [appCloneurPerm]="permissions()"
          (click)="app.navigate(['/upload'], { reference: demande().element.id })"
        >
          <trad [key]="'profil#ui.page.profil.button.envoyer_justif' + (isRappel() ? '_compte' : '')" />
          <span class="sr">&nbsp;: <trad [key]="quoi()" /></span>
        </button>
      }
      @if (!isRappel()) {
        <button type="button" class="bouton bouton--lien" data-defait (click)="annule.emit(demande().element.id)">
          <trad key="profil#ui.page.profil.button_annuler_demande" />
          <span class="sr">&nbsp;: <trad [key]="quoi()" /></span>
        </button>
      }
    }
  </ng-container>`,
  host: { class: 'formulaire' },
})
export class DemandeEnCoursComponent {
  protected readonly app = inject(AppProvider);
  /** By state: papers are missing, it is being checked, other papers are needed. */
  protected readonly TONS = { 1: 'attention', 2: 'info', 3: 'erreur' };

  readonly demande = input.required<DemandeObj>();
  protected readonly isAttendu = computed(() => attendEpargnant(this.demande()));
  protected readonly dues = computed(() => getPiecesDues(this.demande().element));
  /** The key of what changes, as it is heard: a page may have several. */
  readonly quoi = input.required<string>();
  /** The key of what its state means. */
  readonly texte = input.required<string>();
  /** Without them an advisor sends no papers. */
  readonly permissions = input<readonly Droit[]>([]);
  /** It only says what is still missing, of a new account. */
  readonly isRappel = input(false, { transform: booleanAttribute });
  /** Nothing on the page comes before them. */
  readonly isFort = input(false, { transform: booleanAttribute });
  /** The saver gives up the request of this id. */
  readonly annule = output<string>();
}
