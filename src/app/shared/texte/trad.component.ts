import { Component, computed, inject, Injector, input, linkedSignal } from '@angular/core';
import { type Interpolation, LexivoProvider } from '@vek/texts';

/** The text of a key, in the saver's language. */
@Component({
  selector: 'trad',
  template: `
    @if (debug()) {
      <span
        class="i18n_debug"
        [class.key_error]="text() === sansTexte()"
        [innerHTML]="text()"
        (contextmenu)="open($event)"
      ></span>
    } @else if (isHtml()) {
      <span [innerHTML]="text()"></span>
    }
    <span>{{ mots() }}</span>
  `,
  styles: `
    .i18n_debug {
      outline: 1px dashed var(--attention);
    }
    .key_error {
      outline-color: var(--erreur);
    }
  `,
})
export class TradComponent {
  private readonly lexivo = inject(LexivoProvider);
  private readonly injector = inject(Injector);

  readonly key = input('');
  readonly interpolation = input<Interpolation, Interpolation | string | undefined>(
    {},
    { transform: (value) => (typeof value === 'string' ? JSON.parse(value) : (value ?? {})) },
  );
  /** The keys to use, in their order, where the first has no text. */
  readonly fallback = input<readonly string[], string | readonly string[]>([], { transform: (cles) => [cles].flat() });

  protected readonly debug = this.lexivo.debug;

  /** A text edited in the debug mode stays until the next translation. */
  protected readonly text = linkedSignal(() => {
    this.lexivo.langue();
    for (const cle of this.cles()) {
      const text = this.translate(cle);
      if (text !== undefined) return text;
    }
    return this.sansTexte();
  });
  private readonly cles = computed(() => [this.key(), ...this.fallback()].filter(Boolean));
  protected readonly sansTexte = computed(() => enTexte(bareKey(this.cles().at(-1) ?? '')));

  /** Most texts are bare words, which need no costly cleaning, nor a part of the page that comes and goes. */
  protected readonly isHtml = computed(() => /[<&]/.test(this.text()));
  protected readonly mots = computed(() => (this.debug() || this.isHtml() ? '' : this.text()));

  /** Nothing for a name that comes from outside in place of a key. */
  private translate(key: string) {
    const text = this.lexivo.translateKey(key, this.interpolation());
    return text === bareKey(key) || text === key.split('#')[1] ? undefined : text;
  }

  protected async open(event: Event) {
    event.preventDefault();
    const { editTranslation } = await import('./modal-lexivo.component');
    const ns = this.key().includes('#') ? this.key().split('#')[0] : 'default';
    const edited = await editTranslation(this.injector, { key: bareKey(this.key()), ns, translation: this.text() });
    if (edited !== undefined) this.text.set(edited);
  }
}

/** A name is no HTML, and a key without text shows without its namespace. */
const enTexte = (name: string) =>
  name.replace(/^[\w:-]+#(?=[\w.]+$)/, '').replace(/[&<>]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/** A key without its namespace; a name may hold the same sign. */
const bareKey = (key: string) => /^[\w:.-]+#(\S+)$/.exec(key)?.[1] ?? key;
