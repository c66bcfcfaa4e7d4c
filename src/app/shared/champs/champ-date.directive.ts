import { Directive, effect, ElementRef, HostAttributeToken, inject, model } from '@angular/core';
import { apresPression } from '@app/core/app/en-place';
import { format } from '@app/core/utils/format';
import { LexivoProvider } from '@vek/texts';

/** The browser writes days its own way, whatever the language of the page: "05/12/2026" is 12 May where that is American. */
const isMoisDAbord = new Intl.DateTimeFormat().formatToParts()[0].type === 'month';
let champs = 0;

/**
 * The day in a date field, as "yyyy-MM-dd"; empty on the way, as at 31 June. Nothing is written into the field before it
 * is left: that would take away what is typed so far. Where the browser puts the month first, the day stands in words below.
 */
@Directive({
  selector: 'input[appDate]',
  host: {
    // Without it browsers take years of six digits.
    max: '9999-12-31',
    '[class.vide]': '!appDate() && !champ.validity.badInput',
    '(input)': 'taper()',
    '(blur)': 'quitter()',
    '(keydown.enter)': 'finir()',
  },
})
export class ChampDateDirective {
  readonly appDate = model.required<string>();
  protected readonly champ = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;
  /** So many years ahead people tell of what has not happened yet, as their retirement; nobody is born in days to come. */
  private readonly aVenir = inject(new HostAttributeToken('autocomplete'), { optional: true }) === 'bday' ? 0 : 30;

  constructor() {
    effect(() => {
      this.appDate();
      if (document.activeElement !== this.champ) this.ecrire();
    });
    if (isMoisDAbord) this.direEnMots();
  }

  private direEnMots() {
    const { langue } = inject(LexivoProvider);
    const mots = document.createElement('span');
    mots.className = 'petit';
    mots.id = `jour-${champs++}`;
    effect(() => {
      const jour = this.appDate();
      // The year is typed digit by digit.
      mots.textContent = jour > '1900' ? format(jour, 'date', langue()) : '';
      if (mots.textContent) this.champ.after(mots);
      else mots.remove();
      // The page has said by now what else describes the field.
      const dits = this.champ.getAttribute('aria-describedby') ?? '';
      if (!dits.includes(mots.id)) this.champ.setAttribute('aria-describedby', `${mots.id} ${dits}`);
    });
  }

  /** What is typed counts at once: no press that leaves the field comes too early. "20" may be on the way to "2026". */
  protected taper() {
    const { value } = this.champ;
    this.appDate.set(/^00(02|19|20)/.test(value) ? value : this.completer(value));
  }

  protected quitter() {
    apresPression(() => this.finir());
  }

  protected finir() {
    this.appDate.update((jour) => this.completer(jour));
    this.ecrire();
  }

  /**
   * A year of two digits is one of this century, or of the last where that is too far ahead. Browsers read "00" as the year 1:
   * nobody knows which of both was typed.
   */
  private completer(jour: string) {
    const [, court] = /^00(?!01)(\d\d-.+)/.exec(jour) ?? [];
    if (!court) return jour;
    const avant = parseInt(`20${court}`) - this.aVenir + court.slice(2);
    return (avant > this.champ.max ? '19' : '20') + court;
  }

  private ecrire() {
    if (this.champ.value !== this.appDate()) this.champ.value = this.appDate();
  }
}
