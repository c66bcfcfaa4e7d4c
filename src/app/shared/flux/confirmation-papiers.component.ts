import { Component, computed, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { Router, RouterLink } from '@angular/router';
import { type PageTag } from '@app/core/atinternet';
import { type Demande } from '@app/core/demandes';
import { type Texte } from '@app/core/flux';
import { type ContratPer } from '@app/core/individu';
import { getPiecesDues } from '@app/core/juridique';
import { type Observable } from 'rxjs';
import { NomsPiecesComponent } from '../champs/documents/noms-pieces.component';
import { InconnusComponent } from '../messages/inconnus.component';
import { TradComponent } from '../texte';
import { ConfirmationComponent } from './confirmation.component';

/** The sent request, as the flow keeps it. */
export interface DemandeEnregistree {
  /** All papers came with it. */
  isComplet: boolean;
}

/**
 * The confirmation of `<app-envoi-papiers>`: the reference, and the papers that the request still waits for. What else leads
 * on stands inside, as in `<app-confirmation>`.
 */
@Component({
  selector: 'app-confirmation-papiers',
  imports: [ConfirmationComponent, InconnusComponent, NomsPiecesComponent, RouterLink, TradComponent],
  template: `<app-confirmation
    sansMail
    [phrase]="phrase()"
    [references]="references()"
    [contrat]="contrat()"
    [tag]="tag()"
    [aFaire]="isIncomplete() && !!demande()"
    [suivi]="suivi()"
  >
    <app-inconnus
      manque
      [textes]="relue.error() ? ['ui.component.demandes_inconnues'] : []"
      (reessayer)="relue.reload()"
    />
    @if (isIncomplete()) {
      <div manque class="message message--attention formulaire" role="alert">
        <p><trad key="ui.component.envoi_papiers.a_envoyer" /></p>
        @if (dues().length) {
          <app-noms-pieces [codes]="dues()" />
        }
        @if (demande(); as demande) {
          <a class="bouton bouton--fort" routerLink="/upload" [queryParams]="{ reference: demande.id }">
            <trad key="ui.component.upload.envoyer" />
          </a>
        }
      </div>
    }
    <ng-content select="[suite]" ngProjectAs="[suite]" />
  </app-confirmation>`,
})
export class ConfirmationPapiersComponent {
  private readonly router = inject(Router);

  readonly phrase = input.required<Texte>();
  readonly enregistree = input<DemandeEnregistree>();
  /** From which it takes the money: the reference alone tells it from the one of another contract. */
  readonly contrat = input<ContratPer>();
  /** The request as the back end holds it. */
  readonly trouver = input.required<() => Observable<Demande | undefined>>();
  readonly tag = input.required<PageTag>();

  protected readonly relue = rxResource({ stream: () => this.trouver()() });
  protected readonly demande = computed(() => (this.relue.hasValue() ? this.relue.value() : undefined));
  protected readonly references = computed(() => {
    const reference = this.demande()?.referenceDS;
    return reference ? [reference] : [];
  });
  protected readonly dues = computed(() => getPiecesDues(this.demande()));
  protected readonly isIncomplete = computed(() =>
    this.demande() ? this.dues().length > 0 : !this.relue.isLoading() && !this.enregistree()?.isComplet,
  );
  /** Its own page tells where it stands: among the operations such a request may not be shown. */
  protected readonly suivi = computed(() => {
    const reference = !this.isIncomplete() && this.demande()?.id;
    return reference ? this.router.createUrlTree(['/upload'], { queryParams: { reference } }) : '/operations';
  });
}
