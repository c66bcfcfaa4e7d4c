import { type HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable, Injector } from '@angular/core';
import { type MatSnackBarRef } from '@angular/material/snack-bar';
import { Router } from '@angular/router';
import { LexivoProvider } from '@vek/texts';
import { HttpCancelService } from '@vek/calls';
import { catchError, EMPTY, firstValueFrom, timeout } from 'rxjs';
import { ApresChangement } from '../app/apres-changement';
import { type Flux, type Signe, type Texte, type Trace } from '../flux';
import { getSiennes } from './commande';
import { EnRoute, getPage } from './en-route';
import { type Chercher, type Envoi } from './envoi';
import { getEchec, getRaison } from './issue';
import { ToastService } from '@app/core/app/toast.service';

/** Accepted: with its answer, or with its traces when that was lost. */
export type Issue<Recu> =
  | { etat: 'accepte'; reponse?: Recu; traces?: readonly Trace[] }
  | { etat: 'refuse'; refus: HttpErrorResponse; isPreuveFausse: boolean }
  | { etat: 'inconnu' };

/** Without an answer for so long, nobody knows what became of it. */
const SILENCE = 60_000;

/** A look that takes longer tells nothing. */
const LECTURE = 10_000;

/** The page of an order leads elsewhere by itself, and says why: nobody else tells that nothing has left. */
export const CONDUIT = { replaceUrl: true, info: Symbol() };

/**
 * Sends what must not be done twice, and finds out what became of it. Who has left the page meanwhile is told in one line
 * and not moved: the page gets no issue then, nor after the end of the session.
 */
@Injectable({ providedIn: 'root' })
export class Envois {
  private readonly router = inject(Router);
  private readonly injector = inject(Injector);
  private readonly session = inject(HttpCancelService);
  private readonly toast = inject(ToastService);
  private readonly apresChangement = inject(ApresChangement);
  private readonly enRoute = inject(EnRoute);
  /** The last notice that nothing has left: it would deny what is sent next. */
  private nonParti?: MatSnackBarRef<unknown>;
  private envoyes = 0;

  /** The page that is open waits for what it has sent. */
  isEnRoute() {
    return this.enRoute.isIci();
  }

  async envoyer<Recu>(envoi: Envoi<Recu>): Promise<Issue<Recu> | undefined> {
    const { avant, flux, signe, change, lieu = '/operations' } = envoi;
    const { url } = this.router;
    const page = getPage(this.router);
    this.envoyes++;
    this.nonParti?.dismiss();
    this.toast.oublierEchec(true);
    let isLeft = false;
    let isConduit = false;
    let isOver = false;
    const end = this.session.onSessionEnded().subscribe(() => (isOver = true));
    // A saver who comes back finds a new page, which asked for nothing.
    const suivre = () => {
      if (isLeft || getPage(this.router) === page) return;
      isLeft = true;
      isConduit = this.isConduit();
    };
    end.add(this.router.events.subscribe(suivre));
    // The next page may be long in coming.
    const isQuittee = () =>
      isLeft || getPage({ url: this.router.currentNavigation()?.extractedUrl.toString() ?? page }) !== page;
    this.enRoute.pages.update((pages) => [...pages, page]);
    try {
      if (flux && !(await flux.isLibre())) return { etat: 'inconnu' };
      const lot = (avant && (await firstValueFrom(avant(), { defaultValue: undefined }))) || undefined;
      const connues = await this.lire(envoi.chercher);
      if (isOver) return undefined;
      // A flow that was left begins anew: nothing of it is sent.
      if (flux && isLeft) return isConduit ? undefined : this.dire('non_parti', url, { isNonParti: true });
      if (flux && !(await flux.envoyer(connues, signe))) return { etat: 'inconnu' };
      const id = flux?.id();
      const issue = await this.attendre({ ...envoi, envoyer: () => envoi.envoyer(lot) }, connues);
      if (isOver) return undefined;
      if (change && !(issue.etat === 'refuse' && issue.isPreuveFausse))
        void this.apresChangement.reload(change, issue.etat === 'accepte');
      // An order that began meanwhile under the same name is another one.
      if (flux && flux.id() === id) this.noter(issue, flux);
      if (!isQuittee()) return issue;
      if (!lieu) return undefined;
      if (issue.etat === 'accepte' && envoi.fait) return this.dire(envoi.fait, lieu);
      return this.dire(issue.etat, lieu, { raison: issue.etat === 'refuse' ? getRaison(issue.refus) : '' });
    } catch (failure) {
      if (!isQuittee()) throw failure;
      return isOver || !lieu ? undefined : this.dire(envoi.nonParti ?? 'non_parti', url, { isNonParti: true });
    } finally {
      end.unsubscribe();
      this.enRoute.pages.update((pages) => pages.filter((_, i) => i !== pages.indexOf(page)));
    }
  }

  private isConduit() {
    return this.router.currentNavigation()?.extras.info === CONDUIT.info;
  }

  /** The saver is leaving what has not been sent yet. It can be begun anew: on its page, where that was left too. */
  async quitter(page?: string, dit: 'non_parti' | Texte = 'non_parti'): Promise<void> {
    if (!this.isConduit()) await this.dire(dit, page, { isNonParti: true });
  }

  /** The references that are known now; none when they can't be read. */
  private async lire(chercher?: Chercher): Promise<string[] | undefined> {
    if (chercher?.isEtat) return [];
    return (await this.relever(chercher))?.map(({ idOpeInd }) => idOpeInd);
  }

  /** The traces that were not there before and fit the signed order. Undefined when nobody can tell. */
  async trouver(chercher?: Chercher, connues?: readonly string[], signe?: Signe) {
    const traces = connues && (await this.relever(chercher));
    const nouvelles = traces?.filter(({ idOpeInd }) => !connues!.includes(idOpeInd));
    return nouvelles && getSiennes(nouvelles, signe);
  }

  private relever(chercher?: Chercher): Promise<readonly Trace[] | undefined> {
    const traces$ = (chercher?.() ?? EMPTY).pipe(
      timeout(LECTURE),
      catchError(() => EMPTY),
    );
    return firstValueFrom(traces$, { defaultValue: undefined });
  }

  private noter(issue: Issue<unknown>, flux: Flux) {
    if (issue.etat === 'refuse') flux.rouvrir();
    else if (issue.etat === 'accepte') flux.accepter(issue.traces ? { traces: issue.traces } : Object(issue.reponse));
  }

  private async attendre<Recu>(
    { envoyer, chercher, refus, signe, isProuve }: Envoi<Recu>,
    connues: readonly string[] | undefined,
  ): Promise<Issue<Recu>> {
    try {
      return { etat: 'accepte', reponse: await firstValueFrom(envoyer().pipe(timeout(SILENCE))) };
    } catch (failure) {
      const echec = getEchec(failure, refus);
      const isRefus = echec === 'refus' || echec === 'preuve';
      // A browser may repeat by itself what it lost: without a proof, what is refused then may be the second one.
      const traces = isRefus && isProuve ? [] : await this.trouver(chercher, connues, signe);
      if (traces?.length) return { etat: 'accepte', traces };
      if (!isRefus) return { etat: 'inconnu' };
      return { etat: 'refuse', refus: failure as HttpErrorResponse, isPreuveFausse: echec === 'preuve' };
    }
  }

  /** Tells the end in one line, which stays until it is closed, and leads to where it shows. */
  private async dire(fin: string | Texte, lieu?: string, { raison = '', isNonParti = false } = {}): Promise<undefined> {
    const lexivo = this.injector.get(LexivoProvider);
    const { key, interpolation }: Texte = typeof fin === 'string' ? { key: `ui.component.envoi.tard.${fin}` } : fin;
    const texte = `${lexivo.translateText(key, interpolation)} ${raison}`.trim();
    const { envoyes } = this;
    // It may be long in coming.
    await this.toast.charger();
    if (isNonParti && envoyes !== this.envoyes) return;
    const avis = lieu
      ? await this.toast.showLink(
          texte,
          {
            texte: lexivo.translateText(`ui.component.envoi.tard.${fin === 'non_parti' ? 'recommencer' : 'voir'}`),
            open: () => this.router.navigateByUrl(lieu),
          },
          lexivo.translateText('ui.button.close'),
        )
      : await this.toast.showSnackBar(texte, undefined, { isSort: true });
    if (isNonParti) this.nonParti = avis;
  }
}
