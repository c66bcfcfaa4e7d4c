import { Component, computed, inject, input, type ResourceRef, signal, type TemplateRef } from '@angular/core';
import { Router, type UrlTree } from '@angular/router';
import { type PageTag } from '@app/core/atinternet';
import { type Chercher, getRaison } from '@app/core/envoi';
import { type Chemin, type Flux, type Prevision } from '@app/core/flux';
import { type OperationCode } from '@app/core/individu';
import { OperationService } from '@app/core/operation';
import { AuthState, type CredentialOrSMSCode } from '@app/core/security';
import { Store } from '@ngxs/store';
import { type Observable } from 'rxjs';
import { TelephoneComponent } from '../messages/telephone.component';
import { AttenteComponent } from '../page/attente.component';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';
import { EtapeComponent } from './etape.component';
import { IssueEnvoiComponent, OPERATIONS } from './issue-envoi.component';
import { SecurisationService } from './securisation/securisation.service';

/**
 * The step that sends the order: what the saver agrees to stands inside, as in `<app-etape>`. It waits for what the order
 * comes to, says when that is not what was chosen, proves, sends once, and tells what became of it.
 */
@Component({
  selector: 'app-envoi',
  imports: [AttenteComponent, EtapeComponent, FormatPipe, IssueEnvoiComponent, TelephoneComponent, TradComponent],
  template: `
    @if (flux().isAccepte() || (flux().isEnvoye() && !pending())) {
      <app-issue-envoi
        [flux]="flux()"
        [suite]="suite()"
        [chercher]="traces()"
        [suivi]="suivi()"
        [precision]="inconnu()"
      />
    } @else {
      <app-etape
        [chemin]="chemin()"
        [titre]="titre()"
        [retour]="retour()"
        [tag]="tag()"
        [raison]="obstacle()"
        [pending]="pending()"
        [action]="action()"
        (suivant)="envoyerOrdre()"
      >
        <ng-content select="[sousTitre]" ngProjectAs="[sousTitre]" />
        @if (change(); as change) {
          <p class="message message--attention" role="alert">
            <trad
              key="ui.component.envoi.change"
              [interpolation]="{ voulu: change.voulu | format: 'amount', montant: change.montant | format: 'amount' }"
            />
          </p>
        }
        <ng-content />
        @if (!isPrevu()) {
          <app-attente [de]="prevision()!" [hauteur]="320" />
        }
        @if (failed()) {
          <p class="message message--erreur" role="alert"><trad key="ui.component.envoi.echec" /></p>
        }
        @if (refus() !== undefined) {
          <p class="message message--erreur" role="alert">
            <span><trad key="ui.component.envoi.refus" /> {{ refus() }}</span>
          </p>
          <app-telephone />
        }
      </app-etape>
    }
  `,
})
export class EnvoiComponent<Recu> {
  private readonly router = inject(Router);
  private readonly operations = inject(OperationService);
  private readonly securisation = inject(SecurisationService);

  readonly chemin = input<Chemin>();
  readonly titre = input('ui.component.envoi.titre');
  readonly retour = input<string | UrlTree>();
  readonly tag = input.required<PageTag>();
  readonly raison = input('');
  readonly action = input('ui.component.envoi.envoyer');

  /** What the order comes to: loaded when this page opens, and anew after a refusal. */
  readonly prevision = input<ResourceRef<Prevision | undefined>>();
  /** The euros that the saver chose. */
  readonly voulu = input<number>();

  readonly flux = input.required<Flux<object, Recu>>();
  readonly code = input.required<OperationCode>();
  /** An advisor may prepare any order, and sends it only with this right. */
  readonly droit = input('individuOperation.valider');
  readonly envoyer = input.required<(proof: CredentialOrSMSCode) => Observable<Recu>>();
  /** The address of the confirmation. */
  readonly suite = input.required<string>();
  /** The types under which the order shows among the operations. */
  readonly typeOI = input<string>();
  /** Where it shows when it makes no operation. */
  readonly chercher = input<Chercher>();
  /** Where it shows, when not among the operations. */
  readonly suivi = input(OPERATIONS);
  /** What holds for this order even when nobody knows whether it arrived, as a text's key. */
  readonly inconnu = input('');
  /** Repeats beside the code what is being confirmed. */
  readonly apercu = input<TemplateRef<unknown>>();

  protected readonly traces = computed((): Chercher | undefined => {
    const typeOI = this.typeOI();
    return (
      this.chercher() ?? (typeOI ? () => this.operations.getOperations({ typeOI, offset: 0, limit: 20 }) : undefined)
    );
  });
  protected readonly isPrevu = computed(() => this.prevision()?.hasValue() ?? true);
  protected readonly change = computed(() => {
    const [prevision, voulu] = [this.prevision(), this.voulu()];
    const montant = prevision?.hasValue() ? prevision.value()?.montant : undefined;
    return voulu === undefined || montant === undefined || montant === voulu ? undefined : { voulu, montant };
  });
  private readonly droits = inject(Store).selectSnapshot(AuthState.authentication)?.permissions;
  protected readonly obstacle = computed(() => {
    if (!this.droits?.includes(this.droit())) return 'ui.component.envoi.conseiller';
    return this.isPrevu() ? this.raison() : 'ui.component.envoi.attente';
  });
  protected readonly pending = signal(false);
  protected readonly failed = signal(false);
  protected readonly refus = signal<string | undefined>(undefined);

  protected async envoyerOrdre() {
    if (this.obstacle() || this.pending()) return;
    this.pending.set(true);
    this.failed.set(false);
    this.refus.set(undefined);
    try {
      const issue = await this.securisation.securiser(this.code(), this.envoyer(), this.apercu(), {
        flux: this.flux(),
        chercher: this.traces(),
        change: 'operation',
        lieu: this.suivi().adresse,
      });
      if (issue?.etat === 'refuse') {
        this.refus.set(getRaison(issue.refus));
        this.prevision()?.set(undefined);
        this.prevision()?.reload();
      }
      // What follows can fail without the order: this page then tells that it was accepted.
      if (issue && this.flux().isAccepte()) {
        await this.router.navigateByUrl(this.suite(), { replaceUrl: true }).catch(() => 0);
      }
    } catch {
      this.failed.set(true);
    } finally {
      this.pending.set(false);
    }
  }
}
