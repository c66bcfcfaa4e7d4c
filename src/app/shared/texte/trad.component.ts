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
      // A name that comes from outside in place of a key has no text, whatever it holds.
      const text = this.lexivo.translateKey(cle, { defaultValue: '', ...this.interpolation() });
      if (text) return text;
    }
    return this.sansTexte();
  });
  private readonly cles = computed(() => [this.key(), ...this.fallback()].filter(Boolean));
  protected readonly sansTexte = computed(() => enTexte(this.cles().at(-1) ?? ''));

  /** Most texts are bare words, which need no costly cleaning, nor a part of the page that comes and goes. */
  protected readonly isHtml = computed(() => /[<&]/.test(this.text()));
  protected readonly mots = computed(() => (this.debug() || this.isHtml() ? '' : this.text()));

  protected async open(event: Event) {
    event.preventDefault();
    const { editTranslation } = await import('./modal-lexivo.component');
    const [key, ns = 'default'] = this.key().split('#').reverse();
    const edited = await editTranslation(this.injector, { key, ns, translation: this.text() });
    if (edited !== undefined) this.text.set(edited);
  }
}

/** A name is no HTML, and a key without text shows without its namespace. */
const enTexte = (name: string) =>
  name.replace(/^[\w:.-]+#(?=[\w.-]+$)/, '').replace(/[&<>]/g, (sign) => `&#${sign.charCodeAt(0)};`);
