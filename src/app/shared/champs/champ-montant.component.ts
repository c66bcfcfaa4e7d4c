import {
  Component,
  computed,
  DestroyRef,
  inject,
  input,
  linkedSignal,
  model,
  type OnInit,
  signal,
} from '@angular/core';
import { isRetape } from '@app/core/app/double-clic';
import { apresPression } from '@app/core/app/en-place';
import { getArrondisInf } from '@app/core/utils/money';
import { TradComponent } from '../texte';
import { FormatPipe } from '../texte/format.pipe';
import { EffacableComponent } from './effacable.component';
import { ecrireNombre, getSigne, lireNombre } from './saisie';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';

/** Time that a saver has to go on typing before too large an amount is brought down. */
const PAUSE = 300;
/** Where nothing else limits an amount, its figures stay exact and find their place. */
const MAXIMUM = 999_999_999.99;

/** The amount fields of a page, whose button asks them all: an amount that can't be read is not left out in silence. */
export class ChampsMontant {
  private readonly champs = signal<readonly Pick<ChampMontantComponent, 'isIllisible' | 'isFaux' | 'isRefuse'>[]>([]);
  readonly isIllisible = computed(() => this.champs().some((champ) => champ.isIllisible()));
  /** One of them says so. */
  readonly isFaux = computed(() => this.champs().some((champ) => champ.isFaux()));
  /** What was typed in one of them finds no place. */
  readonly isRefuse = computed(() => this.champs().some((champ) => champ.isRefuse()));

  suivre(champ: ChampMontantComponent, destroyRef: DestroyRef) {
    this.champs.update((autres) => [...autres, champ]);
    destroyRef.onDestroy(() => this.champs.update((autres) => autres.filter((autre) => autre !== champ)));
  }
}

/**
 * A field for an amount, read in the saver's language. What it gives is never below `min` nor above `max`, whatever the
 * field still shows. `<app-champ-montant champ="montant" [max]="disponible()" [(montant)]="montant" />`
 */
@Component({
  selector: 'app-champ-montant',
  imports: [EffacableComponent, FormatPipe, TradComponent],
  template: `<app-effacable
      [nom]="effacable()"
      [isDebut]="true"
      [isRempli]="!!effacable() && (!!montant() || isIllisible() || isRefuse())"
      (efface)="onInput('')"
      ><input
        inputmode="decimal"
        autocomplete="off"
        [id]="champ()"
        [attr.aria-label]="label() || null"
        [attr.aria-describedby]="decritPar() + ' ' + champ() + '-avis'"
        [attr.aria-invalid]="isFaux() || isHorsLimite() || null"
        [disabled]="disabled()"
        [value]="texte()"
        (mousedown)="presser($event)"
        (focus)="entrer($any($event.target))"
        (click)="toucher($any($event))"
        (input)="effacer($any($event)); onInput($any($event.target).value)"
        (blur)="quitter()"
    /></app-effacable>
    @if (isFaux()) {
      <span class="petit erreur" role="alert" [id]="champ() + '-avis'"
        ><trad key="ui.component.champ_illisible"
      /></span>
    } @else if (isCoupe()) {
      <span class="petit coupe" role="status" [id]="champ() + '-avis'"
        ><trad
          [key]="'ui.component.repartition.limite.' + (isRefuse() ? 'plein' : 'maximum')"
          [interpolation]="{
            quantite: isPart() ? (maximum() | format: 'taux') : ecrire(maximum()) + ' ' + unite(),
          }"
      /></span>
    }`,
  // What is left to share out stands fast at the top of the page, and never covers the field.
  styles: `
    input {
      scroll-margin-top: 112px;
    }
    .coupe {
      color: var(--attention);
    }
  `,
  host: { class: 'champ champ--montant' },
})
export class ChampMontantComponent implements OnInit {
  private readonly champs = inject(ChampsMontant, { optional: true });
  private readonly destroyRef = inject(DestroyRef);
  private readonly lng = inject(Store).selectSignal(LexivoState.activeLng);

  /** The id of the input itself, for its label. */
  readonly champ = input.required<string>();
  readonly label = input('');
  readonly decritPar = input('');
  /** What a cross in the field empties; without it there is none. */
  readonly effacable = input('');
  readonly montant = model<number | undefined>();
  readonly max = input<number | undefined>();
  /** The least that counts, also while nothing is typed. */
  readonly min = input(0);
  readonly decimals = input(2);
  /** A part of a hundred, in percent. */
  readonly isPart = input(false);
  /** Other amounts beside it take of the same whole. */
  readonly isPartage = input(false);
  /** What the amount counts, as it stands after the most that is possible. */
  readonly unite = input('€');
  /** The page says what is wrong with the amount. */
  readonly isHorsLimite = input(false);
  readonly disabled = input(false);

  /** The text while it is being typed. */
  protected readonly saisie = signal<string | undefined>(undefined);
  protected readonly texte = computed(() => this.saisie() ?? this.ecrire(this.montant()));
  /** Something stands there that is no amount: it is left to the saver to correct. */
  readonly isIllisible = computed(() => !!this.saisie()?.trim() && this.lire(this.saisie()!) === undefined);
  /** The next figures may make it an amount: "1 5" on the way to "1 500". */
  private readonly isEnCours = signal(false);
  readonly isFaux = computed(() => this.isIllisible() && !this.isEnCours());
  protected readonly maximum = computed(() => getArrondisInf(this.max() ?? MAXIMUM, this.decimals()));
  /** More was typed than is possible; another amount, from elsewhere too, makes it forgotten. */
  private readonly isTropTape = linkedSignal({ source: () => this.montant() ?? 0, computation: () => false });
  /** Until more is possible. */
  protected readonly isCoupe = computed(() => this.isTropTape() && (this.montant() ?? 0) === this.maximum());
  /** The other amounts take all. */
  readonly isRefuse = computed(() => this.isCoupe() && this.isPartage() && !this.maximum());
  private timer?: ReturnType<typeof setTimeout>;
  /** The saver has just come here: the end of the press that brings the focus would place the cursor. */
  private isEntree = false;
  private tape?: PointerEvent;

  ngOnInit() {
    this.champs?.suivre(this, this.destroyRef);
  }

  /** What is typed takes the place of what stands there. */
  protected entrer(input: HTMLInputElement) {
    if (!this.isEntree) this.selectionner(input);
    this.isEntree = true;
  }

  /** A mouse selects what it passes over: what is selected already, it would carry into another field. */
  protected presser({ target, button, shiftKey }: MouseEvent) {
    if (button) return;
    const input = target as HTMLInputElement;
    this.isEntree = document.activeElement !== input;
    if (!this.isEntree && !shiftKey) input.setSelectionRange(0, 0);
  }

  /** The second tap places the cursor: under a finger, browsers would keep the selection. Two quick ones select all. */
  protected toucher(tape: PointerEvent) {
    const input = tape.target as HTMLInputElement;
    const isSelected = input.selectionStart !== input.selectionEnd;
    const isAuDoigt = tape.pointerType === 'touch';
    const isDouble = isAuDoigt && !!this.tape && isRetape(tape, this.tape);
    if (isDouble || (this.isEntree && !isSelected)) this.selectionner(input);
    else if (!this.isEntree && isSelected && isAuDoigt) this.selectionner(input, input.value.length);
    this.isEntree = false;
    this.tape = tape;
  }

  private selectionner(input: HTMLInputElement, debut = 0) {
    input.setSelectionRange(debut, input.value.length);
  }

  /** Nobody has typed what stands between thousands: who deletes it means the digit beyond, or "1 500" becomes 15 000. */
  protected effacer({ target, inputType }: InputEvent) {
    const input = target as HTMLInputElement;
    const pas = { deleteContentForward: 0, deleteContentBackward: -1 }[inputType];
    const place = input.selectionStart;
    if (pas === undefined || !place) return;
    const groupe = getSigne(this.lng(), 'group');
    if (input.value.slice(0, place) + groupe + input.value.slice(place) !== this.texte()) return;
    input.setSelectionRange(place + pas, place + pas + 1);
    // What is written in other ways can't be undone.
    document.execCommand('insertText', false, groupe);
    if (pas) input.setSelectionRange(place - 1, place - 1);
  }

  protected onInput(texte: string) {
    clearTimeout(this.timer);
    this.isEntree = false;
    this.saisie.set(texte);
    this.isEnCours.set(['0', '00', '000'].some((suite) => this.lire(texte + suite) !== undefined));
    const montant = this.lire(texte);
    const max = this.maximum();
    const isTooMuch = montant !== undefined && montant > max;
    // Who types slowly goes on after the cut.
    const isTropTape = isTooMuch || (this.isTropTape() && montant === max && texte.startsWith(this.ecrire(max)));
    this.montant.set(isTooMuch ? max : Math.max(this.min(), montant ?? 0) || montant);
    this.isTropTape.set(isTropTape);
    if (isTooMuch) {
      this.timer = setTimeout(() => this.saisie.update((saisie) => saisie && this.ecrire(max)), PAUSE);
    }
  }

  protected quitter() {
    this.isEntree = false;
    apresPression(() => this.isEnCours.set(false));
    if (!this.isIllisible()) this.saisie.set(undefined);
  }

  private lire(texte: string) {
    return lireNombre(texte, this.lng(), this.decimals(), this.isPart());
  }

  protected ecrire(montant?: number) {
    return montant === undefined ? '' : ecrireNombre(montant, this.lng(), this.decimals());
  }
}
