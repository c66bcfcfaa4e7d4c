import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  model,
  output,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { donnerFocus } from '@app/core/app/focus';
import { SecurityService, type VirtualKeyboard } from '@app/core/security';
import { fromEvent, type Subscription } from 'rxjs';
import { LexivoDirective, TradComponent, TranslatePipe } from '../../texte';
import { ATTENTE, KeySound } from './key-sound';

/** Milliseconds after which other keys take the place of a drawing. */
const REFRESH = 600_000;
/** Milliseconds for which the back end surely knows one: what was typed on it stays as long. */
const VALIDITE = 840_000;
/** How often, in milliseconds, the clock is read. */
const TOUR = 15_000;
/** Milliseconds within which the browser's own click follows a finger. */
const SUITE = 500;
/** Pixels of a page on which the keypad has its full width. */
const PLEINE_LARGEUR = 440;
const POSITIONS = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9];

/**
 * The keypad that the back end draws. It tells only which key was pressed: nothing here knows the digit on it.
 * Given another keypad's drawing (`clone`), it shows that one.
 */
@Component({
  selector: 'app-virtual-keyboard',
  imports: [LexivoDirective, TradComponent, TranslatePipe],
  templateUrl: './virtual-keyboard.component.html',
  styleUrl: './virtual-keyboard.component.css',
  host: {
    '(document:pointerdown)': 'poser($event)',
    '(document:pointerup)': 'lever($event)',
    '(document:pointercancel)': 'lacher($event)',
  },
})
export class VirtualKeyboardComponent {
  private readonly securityService = inject(SecurityService);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  protected readonly sound = inject(KeySound);

  readonly display = input(true);
  /** The drawing of another keypad, shown in place of one of its own. */
  readonly clone = input<VirtualKeyboard>();
  /** Each new value discards the drawing and asks for another. */
  readonly reload = input(0);

  /** The positions pressed so far. */
  readonly saisie = input.required<string>();

  readonly keyboard = model<VirtualKeyboard>();
  readonly keyPad = output<number>();
  readonly efface = output();

  protected readonly positions = POSITIONS;
  protected readonly failed = signal(false);
  /** Something was typed on keys that have made room. */
  private readonly isTapee = signal(false);
  /** It went with them. That is said until the next password leaves: no key moves under the finger that types it. */
  protected readonly isPerdue = linkedSignal({
    source: () => ({ isTapee: this.isTapee(), saisie: this.saisie() }),
    computation: ({ isTapee, saisie }, avant?: { value: boolean }): boolean => isTapee && (!saisie || !!avant?.value),
  });
  /** A picture of the pressed key tells nobody its digit. */
  protected readonly isTenu = signal(false);
  private readonly sounds = signal<string[]>([]);
  protected readonly drawing = computed(() => {
    const keyboard = this.clone() ?? this.keyboard();
    return keyboard && `url("data:image/png;base64,${keyboard.image}")`;
  });

  /** Where each finger on the screen has come down, in the order in which they came. */
  private readonly doigts = new Map<number, PointerEvent>();
  /** When the first one came, since when there is always one. */
  private poseA = 0;
  /** When the last one was lifted. */
  private leveA = -SUITE;
  /** The key that it has pressed, until the end of the turn. */
  private touchee?: EventTarget;
  /** The key that the pointer has just pressed: who then presses Enter wants to go on, not the same digit again. */
  private cliquee?: EventTarget | null;
  /** The key that the saver is on, which is heard once its sound is there. */
  private atteinte?: number;
  private request?: Subscription;
  private demandeA = 0;
  private timer?: ReturnType<typeof setInterval>;

  constructor() {
    effect(() => {
      this.reload();
      this.isTapee.set(false);
      if (!this.clone()) this.load();
    });
    // A new drawing has other digits: what was heard for the old one is wrong.
    effect((onCleanup) => {
      const id = (this.clone() ?? this.keyboard())?.id;
      this.sounds.set([]);
      if (!this.sound.isVoulu() || !id) return;
      const next = ({ sounds }: { sounds: string[] }) => {
        this.sounds.set(sounds);
        this.say(this.atteinte);
      };
      const request = this.securityService.getSounds(id).subscribe({ next, error: () => this.sound.isMuet.set(true) });
      onCleanup(() => request.unsubscribe());
    });
    fromEvent(document, 'visibilitychange')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.renouveler());
    fromEvent(document, 'submit', { capture: true })
      .pipe(takeUntilDestroyed())
      .subscribe((event) => this.retenir(event));
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  protected load() {
    this.stop();
    this.keyboard.set(undefined);
    this.failed.set(false);
    this.demandeA = Date.now();
    this.request = this.securityService.getVirtualKeyboard({ textColor: '17202B', fontSize: getTaille() }).subscribe({
      // On keys without a digit, every password would be a wrong one.
      next: (keyboard) => (keyboard.image ? this.keyboard.set(keyboard) : this.failed.set(true)),
      error: () => this.failed.set(true),
    });
    this.timer = setInterval(() => this.renouveler(), TOUR);
  }

  /** Old keys make room for others. A device that sleeps stops all timers, not the clock of the back end. */
  private renouveler() {
    const age = this.saisie() ? VALIDITE : REFRESH;
    if (this.clone() || Date.now() - this.demandeA < age) return;
    if (this.saisie()) this.isTapee.set(true);
    this.load();
  }

  /** On keys that the back end has forgotten the right password is a wrong one: it does not leave. */
  private retenir(event: Event) {
    this.renouveler();
    if (this.clone() || !(event.target as Element).contains(this.element)) return;
    if (this.keyboard()) return this.isTapee.set(false);
    event.preventDefault();
    event.stopPropagation();
    const suivre = () => donnerFocus(this.element.querySelector<HTMLElement>('.nombre'));
    afterNextRender(suivre, { injector: this.injector });
  }

  protected toggleSound() {
    this.sound.preparer();
    this.sound.isMuet.set(false);
    this.sound.isVoulu.update((isVoulu) => !isVoulu);
  }

  /** The button that was pressed rests now: the next digits are typed from the first key on. */
  protected effacer() {
    this.efface.emit();
    this.cliquee = undefined;
    donnerFocus(this.element.querySelector<HTMLElement>('.touches button'));
  }

  protected poser(event: PointerEvent) {
    if (event.pointerType !== 'touch') return;
    if (event.isPrimary) this.poseA = event.timeStamp;
    this.doigts.set(event.pointerId, event);
  }

  /** Two thumbs that take turns type: browsers believe that they enlarge the page, and take them from it. */
  protected alterner(event: Event) {
    if (this.leveA > this.poseA) event.preventDefault();
  }

  /** Who leaves the key wants to scroll. */
  protected suivre({ pointerId, clientX, clientY }: PointerEvent) {
    const pose = this.doigts.get(pointerId);
    if (!pose) return;
    const ecart = Math.hypot(clientX - pose.clientX, clientY - pose.clientY);
    if (ecart > (pose.target as HTMLElement).offsetWidth / 2) this.doigts.delete(pointerId);
  }

  /** The page rests under a finger that types; two may enlarge it. */
  protected tenirPage(event: Event) {
    if (this.doigts.size === 1 && event.cancelable) event.preventDefault();
  }

  protected lacher({ pointerId }: PointerEvent) {
    this.isTenu.set(false);
    this.doigts.delete(pointerId);
  }

  /**
   * Browsers make no click of a finger that stays, slides a little, or overlaps with another one: here a key is clicked as its
   * finger lifts, or one that came after it.
   */
  protected lever(event: PointerEvent) {
    this.suivre(event);
    this.leveA = -SUITE;
    this.touchee = undefined;
    const dernier = this.doigts.get(event.pointerId);
    for (const pose of dernier ? this.doigts.values() : []) {
      this.cliquer(pose, event.timeStamp);
      this.doigts.delete(pose.pointerId);
      if (pose === dernier) break;
    }
    if (event.pointerType === 'touch') this.leveA = event.timeStamp;
    this.isTenu.set(false);
  }

  /** Where the digits are heard, a key that was held until it spoke was only listened to. */
  private cliquer({ target, timeStamp, clientX, clientY }: PointerEvent, maintenant: number) {
    const touche = target as HTMLElement;
    const isEcoutee = this.sound.isVoulu() && maintenant - timeStamp > ATTENTE;
    if (isEcoutee || !this.element.contains(touche) || !touche.matches('.touches :enabled')) return;
    touche.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1, clientX, clientY }));
    this.touchee = touche;
    setTimeout(() => (this.touchee = undefined));
  }

  protected presser(position: number, { detail, timeStamp, currentTarget }: MouseEvent) {
    // The browser's own click follows the finger that has counted. A screen reader sends both at once, as a key's click.
    if (currentTarget === this.touchee || (detail && timeStamp < this.leveA + SUITE)) return;
    this.cliquee = detail ? currentTarget : undefined;
    this.keyPad.emit(position);
  }

  protected onEnter(event: Event) {
    const { repeat, currentTarget } = event as KeyboardEvent;
    // Who holds Enter down means one digit.
    if (!repeat && currentTarget !== this.cliquee) return;
    event.preventDefault();
    if (!repeat) (currentTarget as HTMLButtonElement).form?.requestSubmit();
  }

  protected say(position?: number) {
    this.atteinte = position;
    if (this.sound.isVoulu()) this.sound.play(position === undefined ? undefined : this.sounds()[position]);
  }

  private stop() {
    clearInterval(this.timer);
    this.request?.unsubscribe();
  }
}

/**
 * The drawn digits grow with the saver's text, as far as the keys have room. A phone that enlarges all it shows has a narrower
 * page, and a smaller picture on it: its digits are drawn larger.
 */
function getTaille(): number {
  const texte = parseFloat(getComputedStyle(document.documentElement).fontSize) || 16;
  return Math.round(15 * Math.min(2, Math.max(1, texte / 16) * Math.max(1, PLEINE_LARGEUR / innerWidth)));
}
