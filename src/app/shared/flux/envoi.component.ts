import { NgTemplateOutlet } from '@angular/common';
import { type HttpErrorResponse } from '@angular/common/http';
import {
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  signal,
  type TemplateRef,
  untracked,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { type PageTag } from '@app/core/atinternet';
import { type Chercher, getEchec, getRaison, toTrace } from '@app/core/envoi';
import {
  type Difference,
  type Flux,
  getDifference,
  type OrdreSigne,
  type Prevision,
  type Signe,
  type Texte,
  type Trace,
  type Valeur,
} from '@app/core/flux';
import { type OperationCode } from '@app/core/individu';
import { isPreuveReservee } from '@app/core/individu/preuve';
import { type GenreOrdre, getTypes, OperationService } from '@app/core/operation';
import { AuthState, type CredentialOrSMSCode, hasDroit } from '@app/core/security';
import { Store } from '@ngxs/store';
import { map, type Observable } from 'rxjs';
import { AccordsOrdre } from './accord.component';
import { InconnusComponent } from '../messages/inconnus.component';
import { AttenteComponent } from '../page/attente.component';
import { PourEpargnantComponent } from '../page/pour-epargnant.component';
import { TradComponent, TranslatePipe } from '../texte';
import { FormatPipe } from '../texte/format.pipe';
import { type Avis, EnvoiAvisComponent } from './envoi-avis.component';
import { EtapeComponent } from './etape.component';
import { IssueEnvoiComponent, OPERATIONS } from './issue-envoi.component';
import { getDroit, PARCOURS } from './parcours';
import { PhraseOrdreComponent } from './phrase-ordre.component';
import { type Prevue } from './prevue';
import { SecurisationService } from './securisation/securisation.service';

const REFUS = 'ui.component.envoi.refus';
const getInconnus = ({ inconnus = {} }: Partial<Prevision> = {}) =>
  Object.entries(inconnus).flatMap(([nom, isInconnu]) => (isInconnu ? nom : []));
const UNITES = { amount: '\u00a0€', nb_parts: '', taux: '' };

/**
 * The step that sends the order: what the saver agrees to stands inside, as in `<app-etape>`. It waits for what the order
 * comes to, says when that is not what was chosen, proves, looks once more, sends once, and tells what became of it.
 */
@Component({
  selector: 'app-envoi',
  imports: [
    AttenteComponent,
    EnvoiAvisComponent,
    EtapeComponent,
    FormatPipe,
    InconnusComponent,
    IssueEnvoiComponent,
    NgTemplateOutlet,
    PhraseOrdreComponent,
    PourEpargnantComponent,
    TradComponent,
  ],
  providers: [AccordsOrdre],
  template: `
    @if (flux().isEnvoye() && !pending()) {
      <app-issue-envoi
        [flux]="flux()"
        [suite]="suite()"
        [chercher]="traces()"
        [suivi]="suivi()"
        [precision]="inconnu()"
        [sansReponse]="sansReponse()"
      />
    } @else {
      <app-etape
        titre="ui.component.envoi.titre"
        [tag]="tag()"
        [raison]="obstacle()"
        [pending]="pending()"
        [isAttendu]="isAttendu()"
        [action]="action()"
        (suivant)="envoyerOrdre()"
      >
        @if (phrase(); as phrase) {
          <p sousTitre><app-phrase-ordre [phrase]="phrase" [arrivees]="arrivees()" /></p>
        }
        <ng-content select="[sousTitre]" ngProjectAs="[sousTitre]" />
        <app-envoi-avis [avis]="avis()" />
        @if (difference(); as difference) {
          <p class="message message--attention" role="alert">
            <span>
              <trad key="ui.component.envoi.autre" />&ngsp;
              @if (difference.key) {
                <strong><trad [key]="difference.key" [interpolation]="difference.interpolation" /></strong>
              }
            </span>
          </p>
        } @else if (change(); as change) {
          <p
            [class]="change.isPerdu ? 'message message--attention' : 'doux'"
            [attr.role]="change.isPerdu ? 'alert' : null"
          >
            <trad
              [key]="'ui.component.envoi.' + (change.isPerdu ? 'change' : 'parts_entieres')"
              [interpolation]="{ voulu: change.voulu | format: 'amount', montant: change.montant | format: 'amount' }"
            />
          </p>
        }
        <ng-content select="[pied]" ngProjectAs="[pied]" />
        <app-pour-epargnant pied class="petit" />
        <app-inconnus [textes]="inconnus()" (reessayer)="prevision().charge.reload()" />
        <ng-content />
        @if (!prevision()()) {
          <app-attente [de]="prevision().charge" [hauteur]="320" />
        }
      </app-etape>
    }
    <ng-template #confirme>
      @if (phrase(); as phrase) {
        <p>
          <strong><app-phrase-ordre [phrase]="phrase" [arrivees]="arrivees()" /></strong>
        </p>
      }
      <ng-container [ngTemplateOutlet]="apercu() ?? null" />
    </ng-template>
  `,
})
export class EnvoiComponent<P extends Prevision, S extends OrdreSigne> {
  private readonly router = inject(Router);
  private readonly operations = inject(OperationService);
  private readonly securisation = inject(SecurisationService);
  private readonly translate = inject(TranslatePipe);
  private readonly format = inject(FormatPipe);
  private readonly destroyRef = inject(DestroyRef);

  readonly tag = input.required<PageTag>();
  /** What else is missing. The order's own obstacle stands in its `prevision`, and its consents are `<app-accord>`s. */
  readonly raison = input('');
  readonly action = input('ui.component.envoi.envoyer');
  /** As in `<app-etape>`. */
  readonly isAttendu = input(false);

  readonly prevision = input.required<Prevue<P>>();
  /** The euros that the saver chose. */
  readonly voulu = input<number>();

  readonly flux = input.required<Flux<object, S>>();
  readonly code = input.required<OperationCode>();
  /** Answers the references of the recorded operations. */
  readonly envoyer = input.required<(prevision: P, proof: CredentialOrSMSCode) => Observable<readonly Trace[]>>();
  /** Picks the members of the `prevision` that the confirmation needs besides the effect. */
  readonly signer = input<(prevision: P) => Partial<S & Signe>>();
  /** The address of the confirmation. */
  readonly suite = input.required<string>();
  /** What it is among the operations. */
  readonly ordre = input<GenreOrdre>();
  /** Where it shows when it makes no operation. */
  readonly chercher = input<Chercher>();
  /** Where it shows, when not among the operations. */
  readonly suivi = input(OPERATIONS);
  /** A rule of this order that holds even when nobody knows whether it arrived, as a text's key. */
  readonly inconnu = input('');
  /** What to do while nobody knows whether it arrived, where that is not to wait and to call. */
  readonly sansReponse = input<Texte>();
  /** Details of the order, beside the code. */
  readonly apercu = input<TemplateRef<unknown>>();
  private readonly confirme = viewChild.required<TemplateRef<unknown>>('confirme');

  protected readonly traces = computed((): Chercher | undefined => {
    const ordre = this.ordre();
    if (!ordre) return this.chercher();
    const wanted = { typeOI: getTypes(ordre), offset: 0, limit: 20 };
    return () => this.operations.getOperations(wanted).pipe(map((toutes) => toutes.map(toTrace)));
  });
  protected readonly phrase = computed(() => this.prevision()()?.effet.phrase);
  protected readonly arrivees = computed(() => this.prevision()()?.effet.arrivees);
  /** Data that could not be loaded. */
  protected readonly inconnus = computed(() =>
    getInconnus(this.prevision()()).map((nom) => `ui.component.envoi.inconnus.${nom}`),
  );
  /** The order moves another amount than the chosen one: less is held, or only whole parts can be sold. */
  protected readonly change = computed(() => {
    const { montant, sansArrondi = montant } = this.prevision()() ?? {};
    const voulu = this.voulu();
    if (voulu === undefined || montant === undefined || montant === voulu) return undefined;
    return { voulu, montant, isPerdu: sansArrondi !== voulu };
  });
  private readonly store = inject(Store);
  private readonly parcours = inject(PARCOURS).provider;
  private readonly session = this.store.selectSnapshot(AuthState.authentication);
  private readonly isPreuveReservee = this.store.selectSignal(isPreuveReservee);
  protected readonly obstacle = computed(() => {
    if (!hasDroit(this.session, getDroit(this.parcours)) || this.isPreuveReservee())
      return 'ui.component.envoi.conseiller';
    const prevision = this.prevision()();
    if (prevision) return prevision.raison || this.raison() || this.accords.raison();
    return this.prevision().charge.isLoading() ? 'ui.component.chargement' : 'ui.component.envoi.attente';
  });
  private readonly accords = inject(AccordsOrdre);
  protected readonly pending = signal(false);
  protected readonly avis = signal<Avis | undefined>(undefined);
  private readonly autre = signal<Difference | undefined>(undefined);
  /** The line of the signed order that has changed since, as a text with its values. */
  protected readonly difference = computed((): Texte | undefined => {
    const autre = this.autre();
    if (!autre?.key) return autre && { key: '' };
    const [signe, actuel] = [autre.signe, autre.actuel].map((valeur) => this.dire(valeur, autre.format));
    const quoi = this.translate.transform(autre.key, autre.interpolation);
    const suite = actuel ? (signe ? 'au_lieu' : 'ajoute') : 'retire';
    return { key: `ui.component.envoi.${suite}`, interpolation: { quoi, signe, actuel } };
  });

  constructor() {
    effect(() => {
      this.prevision()();
      untracked(() => this.accords.oublier());
    });
    effect(() => this.accords.isAttendu.set(this.obstacle() === this.accords.raison()));
  }

  private dire(valeur?: Valeur, format?: Difference['format']) {
    // A whole sentence stands inside another one.
    if (typeof valeur === 'object')
      return this.translate.transform(valeur.key, valeur.interpolation).replace(/\.$/, '');
    if (format && valeur !== undefined) return this.format.transform(valeur, format) + UNITES[format];
    return /^\d{4}-\d\d-\d\d/.test(`${valeur}`) ? this.format.transform(valeur, 'date') : valeur;
  }

  protected async envoyerOrdre() {
    if (this.obstacle() || this.pending()) return;
    this.pending.set(true);
    this.avis.set(undefined);
    this.autre.set(undefined);
    const signee = this.prevision()()!;
    let actuelle = signee;
    let autre: Difference | undefined;
    const signer = (prevision: P) => ({
      effet: prevision.effet,
      commande: prevision.commande,
      inconnus: getInconnus(prevision),
      ...this.signer()?.(prevision),
    });
    const signe = signer(signee);
    // Works the order out once more when the proof is there. It leaves only as it was signed.
    const regarder = () =>
      this.prevision()
        .prevoir()
        .pipe(
          takeUntilDestroyed(this.destroyRef),
          map((prevision) => {
            actuelle = prevision;
            // Of an order that can't be made any more, the figures say nothing.
            autre = actuelle.raison ? {} : getDifference(signee, actuelle);
            if (autre) throw new Error('This is not what was signed');
            // The confirmation also tells what could not be asked for before.
            if (!getInconnus(actuelle).length) Object.assign(signe, signer(actuelle));
          }),
        );
    try {
      const issue = await this.securisation.securiser(
        this.code(),
        (proof) => this.envoyer()(actuelle, proof).pipe(map((traces) => ({ traces }))),
        this.confirme(),
        {
          avant: regarder,
          flux: this.flux(),
          signe,
          chercher: this.traces(),
          change: 'operation',
          lieu: this.suivi().adresse,
        },
      );
      if (issue?.etat === 'refuse') {
        this.avis.set({ key: REFUS, raison: getRaison(issue.refus) });
        this.prevision().charge.set(undefined);
        this.prevision().charge.reload();
      }
      // The next page can fail without the order: this page then tells that it was accepted.
      if (issue && this.flux().isAccepte()) {
        await this.router.navigateByUrl(this.suite(), { replaceUrl: true }).catch(() => 0);
      }
    } catch (failure) {
      // Refused by the last look: to try again would not help.
      if (autre) {
        this.prevision().charge.set(actuelle);
        this.autre.set(autre);
      } else if (getEchec(failure) === 'refus') {
        this.avis.set({ key: REFUS, raison: getRaison(failure as HttpErrorResponse) });
      } else this.avis.set({ key: 'ui.component.envoi.echec' });
    } finally {
      this.pending.set(false);
    }
  }
}
