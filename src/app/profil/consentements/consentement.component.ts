import { Component, computed, inject, input, output, viewChild } from '@angular/core';
import { type Consentement } from '@app/core/individu';
import { type Droit } from '@app/core/security';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { AideConsentementComponent } from './aide-consentement.component';

/** A consent, and the saver's answer as it is stored: the box changes once another one is. */
@Component({
  selector: 'app-consentement',
  imports: [CloneurPermDirective, TradComponent],
  template: `
    <div class="texte">
      @if (showTitle()) {
        <h2 [attr.aria-level]="sousCategorie() ? 3 : null">
          <label [attr.for]="showSwitch() ? nom() : null"><trad [key]="cle() + '_title'" /></label>
        </h2>
      }
      <p class="petit" [id]="nom() + '-texte'" [class.doux]="showTitle()" [class.liste]="sousCategorie()">
        @if (showTitle()) {
          <trad [key]="cle() + texte()" />
        } @else {
          <label [for]="nom()"><trad [key]="cle() + '_text'" /></label>
        }
      </p>
      @if (permission()?.unAuthorized()) {
        <p class="petit doux"><trad key="ui.component.sans_droit" /></p>
      }
      @if (showHelp()) {
        <button type="button" class="bouton bouton--lien petit" (click)="openHelp()">
          <trad key="profil#ui.page.profil.consentement_help.ouvrir" /><span class="sr"
            >&nbsp;: <trad [key]="cle() + (showTitle() ? '_title' : '_text')"
          /></span>
        </button>
      }
      @if (showSwitch()) {
        <div class="petit suite">
          @if (isEnregistre()) {
            <p role="status"><trad key="profil#ui.page.profil.suite.accepte" /></p>
          }
        </div>
      }
    </div>
    @if (showSwitch()) {
      <input
        type="checkbox"
        [id]="nom()"
        [attr.aria-describedby]="showTitle() ? nom() + '-texte' : null"
        [appCloneurPerm]="[droit()]"
        [disabled]="disabled()"
        [checked]="consentement().statut === true"
        [indeterminate]="isPartiel()"
        (click)="toggle($event)"
      />
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: start;
      justify-content: space-between;
      gap: var(--e4);
    }
    h2 {
      font-size: var(--t-texte);
    }
    label {
      cursor: pointer;
    }
    .liste {
      font-style: italic;
    }
    .texte {
      flex: 1;
    }
    /* Its room is there before it: a finger is on its way to the next box. */
    .suite {
      min-height: 1.5em;
      margin-bottom: calc(-1 * var(--e1));
      color: var(--succes);
    }
    input {
      flex: none;
      width: 24px;
      height: 24px;
      margin: 0;
      accent-color: var(--marque);
    }
  `,
})
export class ConsentementComponent {
  private readonly dialogs = inject(Dialogs);

  readonly consentement = input.required<Pick<Consentement, 'nomProduit' | 'statut'>>();
  readonly key = input('consentements_page');
  /** The end of the key of what is said about it. */
  readonly texte = input('_text');
  readonly disabled = input(false);
  readonly showHelp = input(true);
  readonly showTitle = input(true);
  /** Without one, the saver answers with something else. */
  readonly showSwitch = input(true);
  /** The consent stands with others under a common heading. */
  readonly sousCategorie = input(false);
  readonly droit = input<Droit>('individuOperation.valider');
  /** Some of what the box stands for is accepted, not all. */
  readonly isPartiel = input(false);
  /** The saver's last change was this one, and it is stored. */
  readonly isEnregistre = input(false);
  readonly updateConsentements = output();

  protected readonly permission = viewChild(CloneurPermDirective);
  protected readonly nom = computed(() => this.consentement().nomProduit.toLowerCase());
  protected readonly cle = computed(() => `profil#ui.page.profil.${this.key()}.${this.nom()}`);

  protected toggle(event: Event) {
    event.preventDefault();
    this.updateConsentements.emit();
  }

  protected openHelp() {
    this.dialogs.open(AideConsentementComponent, { data: this.nom() });
  }
}
