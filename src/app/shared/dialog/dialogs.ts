import { type InteractivityChecker } from '@angular/cdk/a11y';
import { hasModifierKey } from '@angular/cdk/keycodes';
import { type ComponentType } from '@angular/cdk/portal';
import { afterNextRender, effect, inject, Injectable, Injector, type TemplateRef } from '@angular/core';
import { type MatDialog, type MatDialogConfig, type MatDialogRef } from '@angular/material/dialog';
import { NavigationEnd, NavigationStart, Router } from '@angular/router';
import { getDernierFocus, reprendreFocus } from '@app/core/app/focus';
import { accorderPlaces, oublierPlaces, ouvrirPlace } from '@app/core/app/ouverts';
import { type UploadService } from '@app/core/documents/upload.service';
import { type Envois } from '@app/core/envoi';
import { HttpCancelService } from '@vek/calls';
import { filter, firstValueFrom, merge, switchMap, take, tap } from 'rxjs';

const PERTE = {
  title: 'ui.component.abandon.fermer',
  text: 'ui.component.abandon.perte',
  confirm: 'ui.component.abandon.quitter',
  cancel: 'ui.component.abandon.continuer',
};

const A_ATTEINDRE = 'a, button, input, select, textarea, summary, [tabindex]';

type Content = ComponentType<unknown> | TemplateRef<unknown>;

interface Config<Data> extends MatDialogConfig<Data> {
  /** It opens with what was typed before. */
  isRempli?: boolean;
  /** It asks for nothing, and can be closed while what it has sent is on its way. */
  isLibre?: boolean;
  /** Where the saver goes on after it, in place of what opened it. */
  restoreFocus?: string;
}

/** A tap beside the dialog, or Escape. */
export const onAbandon = (dialog: MatDialogRef<unknown>) =>
  merge(
    dialog.backdropClick(),
    dialog.keydownEvents().pipe(filter((event) => event.key === 'Escape' && !hasModifierKey(event))),
  );

let textesLus = 0;

/** The text above all that can be reached is heard as the dialog opens: the focus passes it over, unless it leads there. */
function decrire(id: string) {
  const dialog = document.getElementById(id);
  const texte = dialog?.querySelector('mat-dialog-content');
  if (!dialog || !texte) return;
  const premier = texte.querySelector(A_ATTEINDRE);
  const passes = [...texte.querySelectorAll('p')].filter(
    (p) => premier && p.compareDocumentPosition(premier) === Node.DOCUMENT_POSITION_FOLLOWING,
  );
  const lus = texte.matches('[role=region]') ? [] : premier ? passes : [texte];
  for (const lu of lus) lu.id ||= `texte-lu-${textesLus++}`;
  if (lus.length) dialog.setAttribute('aria-describedby', lus.map((lu) => lu.id).join(' '));
  else dialog.removeAttribute('aria-describedby');
}

/** No key would scroll a long text, and the focus would pass it over, where nothing in its visible part can be reached. */
function arreter(id: string) {
  const texte = document.getElementById(id)?.querySelector<HTMLElement>('mat-dialog-content');
  if (!texte || texte.tabIndex === 0 || texte.scrollHeight <= texte.clientHeight) return;
  const premier = texte.querySelector(A_ATTEINDRE);
  const isEnVue = premier && premier.getBoundingClientRect().top < texte.getBoundingClientRect().bottom;
  if (isEnVue || premier?.matches('input, select, textarea')) return;
  texte.tabIndex = 0;
  // The dialog has said it already.
  texte.setAttribute('role', 'group');
}

/** The widget leads to what is folded, where the focus can't stay, and not to what unfolds it: the page behind had it next. */
function suivrePlis(checker: InteractivityChecker) {
  const isFocusable = checker.isFocusable.bind(checker);
  checker.isFocusable = (element, config) =>
    !element.closest('details:not([open]) > :not(summary)') &&
    (element.matches('summary') ? checker.isVisible(element) : isFocusable(element, config));
}

const isEnAttente = (id: string) => !!document.getElementById(id)?.querySelector('mat-dialog-content [aria-busy=true]');

/** Where the saver is at the buttons below. */
function lireDuTitre(id: string): boolean {
  const titre = document.getElementById(id)?.querySelector<HTMLElement>('[mat-dialog-title]');
  if (!titre || !document.activeElement?.closest(`#${id} mat-dialog-actions`)) return false;
  titre.tabIndex = -1;
  titre.focus();
  return true;
}

interface Opened {
  content: Content;
  dialog: MatDialogRef<unknown>;
  /** The address of the page that opened it. */
  page: string;
  /** Ends with its place in the browser's history. */
  ferme: Promise<unknown>;
  /** Its page was left while it was open, or the session has ended. */
  isQuitte?: boolean;
}

/** `MatDialogState.OPEN`: its name would load the widget. */
const isOuvert = ({ dialog }: Opened) => dialog.getState() === 0;

/**
 * The one way to open a dialog. The widget is loaded with the first one. A dialog belongs to its page and to the session:
 * it closes with them.
 *
 * The browser's Back does what a tap beside the dialog does, or presses the button that is marked `data-retour`; where a
 * tap does nothing (`disableClose`), it closes without a question. Who leads on elsewhere waits for `open`, or lets the
 * next page close the dialog.
 */
@Injectable({ providedIn: 'root' })
export class Dialogs {
  private readonly injector = inject(Injector);
  private readonly router = inject(Router);
  private widgetLoaded?: MatDialog;
  private envois?: Envois;
  private uploads?: UploadService;
  private opened: Opened[] = [];
  private readonly awaited = new Set<Content>();
  private moves = 0;
  /** How many were asked for: whoever waits for an answer sees that the saver has gone on. */
  demandes = 0;
  /** The dialogs in which something was typed or chosen, by id. */
  private readonly filled = new Set<string>();

  constructor() {
    document.addEventListener('input', ({ target }) => {
      const dialog = target instanceof Element && target.closest('mat-dialog-container');
      if (dialog) this.filled.add(dialog.id);
    });
    // Either page may open a dialog while the move is ending: only those of the former one close.
    let before: Opened[] = [];
    this.router.events.subscribe((event) => {
      if (event instanceof NavigationStart) {
        this.moves++;
        before = this.opened;
      }
      if (event instanceof NavigationEnd) {
        this.leave(this.opened.filter((one) => before.includes(one) || one.page !== this.router.url));
        accorderPlaces();
      }
    });
    inject(HttpCancelService)
      .onSessionEnded()
      .subscribe(() => {
        oublierPlaces();
        this.leave(this.opened);
      });
  }

  /**
   * Ends when the dialog closes, with what it answers. Nothing opens twice, nor after its page was left, also while its
   * script was on the way: `open(import('./x.component').then((m) => m.XComponent))`.
   */
  async open<Result = unknown, Data = unknown>(
    contenu: Content | Promise<Content>,
    config?: Config<Data>,
  ): Promise<Result | undefined> {
    return (await this.ouvrir<Result, Data>(contenu, config))?.ferme;
  }

  /** As `open`, but answers whether the saver has closed the dialog: what its page closes may not have been read. */
  async montrer<Data>(contenu: Content | Promise<Content>, config: Config<Data>): Promise<boolean> {
    // The widget itself would close it with a move of the browser, as if the saver did.
    const dialog = await this.ouvrir(contenu, { ...config, closeOnNavigation: false });
    await dialog?.ferme;
    return !!dialog && !dialog.opened.isQuitte;
  }

  private async ouvrir<Result, Data>(
    contenu: Content | Promise<Content>,
    config?: Config<Data>,
  ): Promise<{ ferme: Promise<Result | undefined>; opened: Opened } | undefined> {
    const { moves } = this;
    this.demandes++;
    const content = await contenu;
    if (this.awaited.has(content) || this.isOpen(content)) return undefined;
    this.awaited.add(content);
    const dialogs = await this.charger().finally(() => this.awaited.delete(content));
    if (moves !== this.moves) return undefined;

    const ouvreur = getDernierFocus();
    const dialog = dialogs.open<unknown, Data, Result>(content, {
      panelClass: 'mat-vek-dialog',
      ...config,
      disableClose: true,
      // It would move the page.
      restoreFocus: false,
    });
    if (!config?.isLibre) this.reposer(dialog);
    if (config?.isRempli) this.filled.add(dialog.id);
    if (!config?.disableClose) this.closeOnTap(dialog);
    const libre = this.tenirPlace(dialog, () => this.revenir(dialog, config?.disableClose));
    const oublier = () => {
      this.opened = this.opened.filter((other) => other !== opened);
      reprendreFocus((config?.restoreFocus && document.querySelector<HTMLElement>(config.restoreFocus)) || ouvreur);
    };
    const answer = firstValueFrom(dialog.afterClosed().pipe(tap(oublier)));
    const ferme = libre.then(() => answer);
    const opened: Opened = { content, dialog, page: this.router.url, ferme };
    this.opened = [...this.opened, opened];
    this.holdFocus(dialog, !config?.ariaDescribedBy);
    return { ferme, opened };
  }

  /** Back does what `revenir` does. Ends once the dialog has closed and has no place in the browser's history any more. */
  tenirPlace(dialog: MatDialogRef<unknown>, revenir: () => void): Promise<void> {
    const quitterPlace = ouvrirPlace(revenir);
    // At once: what is closing after Back takes no place again.
    return firstValueFrom(merge(dialog.beforeClosed(), dialog.afterClosed()).pipe(take(1), switchMap(quitterPlace)));
  }

  private closeOnTap(dialog: MatDialogRef<unknown>) {
    onAbandon(dialog).subscribe((event) => {
      event.preventDefault();
      if (!this.isEnRoute()) this.quitter(dialog);
    });
  }

  private revenir(dialog: MatDialogRef<unknown>, isGarde = false) {
    if (this.isEnRoute()) return;
    const bouton = document.getElementById(dialog.id)?.querySelector<HTMLElement>('[data-retour]');
    if (bouton) bouton.click();
    else this.quitter(dialog, isGarde);
  }

  /** Once the saver agrees to lose what was typed there; never while that is on its way. */
  private async quitter(dialog: MatDialogRef<unknown>, isGarde = false) {
    if (!isGarde && this.filled.has(dialog.id)) {
      const { ValidationDialogComponent } = await import('./validation-dialog.component');
      if (!(await this.open(ValidationDialogComponent, { data: PERTE }))) return;
    }
    dialog.close();
  }

  /** What was typed there is saved, or gives way to what is on record. */
  oublierSaisie(element: Element) {
    this.filled.delete(element.closest('mat-dialog-container')?.id ?? '');
  }

  /** What the page has sent, or its files, have no answer yet. */
  isEnRoute() {
    return !!this.envois?.isEnRoute() || !!this.uploads?.enCours$.value;
  }

  /** What it sends is what stands there: all of it rests meanwhile. */
  private reposer(dialog: MatDialogRef<unknown>) {
    const surface = [...document.querySelectorAll('.mat-mdc-dialog-surface')].at(-1);
    if (!surface) return;
    const repos = Object.assign(document.createElement('fieldset'), { className: 'repos', role: 'none' });
    repos.append(...surface.childNodes);
    surface.append(repos);
    // What a page before has sent is not the dialog's.
    let isSien = false;
    const suivre = () => {
      const isEnRoute = !!this.envois?.isEnRoute();
      isSien ||= !isEnRoute;
      repos.disabled = isSien && isEnRoute;
    };
    const suivi = effect(suivre, { injector: this.injector });
    dialog.afterClosed().subscribe(() => suivi.destroy());
  }

  /** Whose button has made room for the next step, or rests after a failure, goes on in the dialog, and not behind it. */
  private holdFocus(dialog: MatDialogRef<unknown>, isALire: boolean) {
    let isAttendu = false;
    const steps = new MutationObserver(() => {
      if (isALire) decrire(dialog.id);
      arreter(dialog.id);
      // What comes late stands above the buttons, where the focus had to go: it is read from the title on.
      // Who is at a field already is led nowhere, then or later.
      if (isAttendu && !isEnAttente(dialog.id))
        isAttendu = !lireDuTitre(dialog.id) && !document.activeElement?.closest(`#${dialog.id} mat-dialog-content`);
      const isLost = document.activeElement === document.body;
      if (isLost && this.opened.at(-1)?.dialog === dialog) document.getElementById(dialog.id)?.focus();
    });
    const start = () => {
      const container = document.getElementById(dialog.id);
      if (isALire) decrire(dialog.id);
      arreter(dialog.id);
      isAttendu = isEnAttente(dialog.id);
      if (container) steps.observe(container, { childList: true, subtree: true });
    };
    afterNextRender(start, { injector: this.injector });
    dialog.beforeClosed().subscribe(() => steps.disconnect());
  }

  async closeAll() {
    const fermes = this.opened.map(({ ferme }) => ferme);
    this.widgetLoaded?.closeAll();
    await Promise.all(fermes);
  }

  private leave(opened: Opened[]) {
    for (const one of opened) {
      one.isQuitte ||= isOuvert(one);
      one.dialog.close();
    }
  }

  /** A dialog that is closing makes room for the next. */
  isOpen(content?: Content) {
    return this.opened.some((opened) => (!content || opened.content === content) && isOuvert(opened));
  }

  /** What every dialog needs, so that the next one opens at once. */
  async charger() {
    if (!this.widgetLoaded) {
      const [{ MatDialog }, { InteractivityChecker }, { Envois }, { UploadService }] = await Promise.all([
        import('@angular/material/dialog'),
        import('@angular/cdk/a11y'),
        import('@app/core/envoi'),
        import('@app/core/documents/upload.service'),
      ]);
      this.envois = this.injector.get(Envois);
      this.uploads = this.injector.get(UploadService);
      suivrePlis(this.injector.get(InteractivityChecker));
      this.widgetLoaded = this.injector.get(MatDialog);
    }
    return this.widgetLoaded;
  }
}
