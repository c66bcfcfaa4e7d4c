import { HttpErrorResponse } from '@angular/common/http';
import { Component, inject, input, output, signal, type TemplateRef } from '@angular/core';
import { ApresChangement } from '@app/core/app/apres-changement';
import { Router, type UrlTree } from '@angular/router';
import { type PageTag } from '@app/core/atinternet';
import { type Flux } from '@app/core/flux';
import { type OperationCode } from '@app/core/individu';
import { type CredentialOrSMSCode } from '@app/core/security';
import { type Observable, tap, throwError } from 'rxjs';
import { TelephoneComponent } from '../messages/telephone.component';
import { TradComponent } from '../texte';
import { EtapeComponent } from './etape.component';
import { IssueEnvoiComponent } from './issue-envoi.component';
import { SecurisationService } from './securisation/securisation.service';
import { type Trace } from './sort-inconnu.component';

/** What the saver agrees to is known not to be booked: wrong proof, or refused. */
const RIEN_ENREGISTRE = [401, 403, 412, 422];

/**
 * The step that sends the order: what the saver agrees to stands inside, as in `<app-etape>`. It proves, sends once, and
 * tells what became of it.
 */
@Component({
  selector: 'app-envoi',
  imports: [EtapeComponent, IssueEnvoiComponent, TelephoneComponent, TradComponent],
  template: `
    @if (flux().isAccepte() || (flux().isEnvoye() && !pending())) {
      <app-issue-envoi
        [flux]="flux()"
        [suite]="suite()"
        [typeOI]="typeOI()"
        [chercher]="chercher()"
        [precision]="inconnu()"
      />
    } @else {
      <app-etape
        [numero]="numero()"
        [total]="total()"
        [titre]="titre()"
        [retour]="retour()"
        [tag]="tag()"
        [raison]="raison()"
        [pending]="pending()"
        [action]="action()"
        (suivant)="envoyerOrdre()"
      >
        <ng-content select="[sousTitre]" ngProjectAs="[sousTitre]" />
        <ng-content />
        @if (failed()) {
          <p class="message message--erreur" role="alert"><trad key="ui.component.envoi.echec" /></p>
        }
        @if (refus(); as refus) {
          <p class="message message--erreur" role="alert">
            <span><trad key="ui.component.envoi.refus" /> {{ refus }}</span>
          </p>
          <app-telephone />
        }
      </app-etape>
    }
  `,
})
export class EnvoiComponent<Recu> {
  private readonly router = inject(Router);
  private readonly apresChangement = inject(ApresChangement);
  private readonly securisation = inject(SecurisationService);

  readonly numero = input.required<number>();
  readonly total = input.required<number>();
  readonly titre = input.required<string>();
  readonly retour = input.required<string | UrlTree>();
  readonly tag = input.required<PageTag>();
  readonly raison = input('');
  readonly action = input('ui.button.confirm');

  readonly flux = input.required<Flux<object, Recu>>();
  readonly code = input.required<OperationCode>();
  readonly envoyer = input.required<(proof: CredentialOrSMSCode) => Observable<Recu>>();
  /** The address of the confirmation. */
  readonly suite = input.required<string>();
  /** The types under which the order shows among the operations. */
  readonly typeOI = input<string>();
  /** Where it shows when it makes no operation. */
  readonly chercher = input<() => Observable<Trace[]>>();
  /** What holds for this order even when nobody knows whether it arrived, as a text's key. */
  readonly inconnu = input('');
  /** Repeats beside the code what is being confirmed. */
  readonly apercu = input<TemplateRef<unknown>>();
  /** Nothing was recorded: what the order rests on is to be loaded anew. */
  readonly refuse = output();

  protected readonly pending = signal(false);
  protected readonly failed = signal(false);
  protected readonly refus = signal<string | undefined>(undefined);

  protected async envoyerOrdre() {
    if (this.raison() || this.pending()) return;
    this.pending.set(true);
    this.failed.set(false);
    this.refus.set(undefined);
    try {
      const issue = await this.securisation.securiser(this.code(), (proof) => this.submit(proof), this.apercu());
      if (issue?.etat === 'refuse') {
        this.refus.set(getMessage(issue.refus));
        this.refuse.emit();
      }
      // What follows can fail without the order: this page then tells that it was accepted.
      if (issue?.etat === 'accepte') await this.router.navigateByUrl(this.suite(), { replaceUrl: true }).catch(() => 0);
    } catch {
      this.failed.set(true);
    } finally {
      this.pending.set(false);
    }
  }

  private submit(proof: CredentialOrSMSCode): Observable<Recu> {
    const flux = this.flux();
    // It has left from a copy of this tab.
    if (!flux.envoyer()) return throwError(() => new HttpErrorResponse({ status: 409 }));
    return this.envoyer()(proof).pipe(
      tap({
        next: (recu) => {
          flux.accepter(recu);
          this.apresChangement.recharger('operation');
        },
        error: ({ status }: HttpErrorResponse) => RIEN_ENREGISTRE.includes(status) && flux.rouvrir(),
      }),
    );
  }
}

/** The reason that the back end gives, written for the saver. */
const getMessage = ({ error }: HttpErrorResponse): string => (typeof error?.message === 'string' ? error.message : '');
