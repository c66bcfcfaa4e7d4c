import { computed, DestroyRef, inject, type WritableSignal } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngxs/store';
import { VERSION } from '@vek/common';
import { getNumeroPage } from '../app/numero-page';
import { lireMarque } from '../app/page-session';
import { getNumeroVise } from '../app/pages-avant';
import { partage } from '../utils/partage';
import { type EtatFlux, FluxChange, FluxState, type Signe } from './flux.state';

/** No page has such a number: all that were opened are of orders that are over. */
const APRES_TOUTES = Number.MAX_SAFE_INTEGER;

/**
 * One operation, from the first answer to the confirmation. A provider names its answers in their order, and whether
 * another one drops those after it:
 *
 *     readonly flux = new Flux<ReponsesRente, DemandeEnregistree>('rente', { contrat: true, fiscalite: false, choix: true });
 *
 * A step that is asked for each plan keeps a record by plan.
 */
export class Flux<Reponses extends object = object, Resultat extends object = object> {
  private readonly store = inject(Store);
  private readonly router = inject(Router);
  /** Not by their type, so that a frame takes the flow of any answers. */
  private readonly etapes: readonly PropertyKey[];
  private readonly tous = this.store.selectSignal(FluxState.tous);
  private readonly garde = computed(() => this.tous()[this.nom]);
  private readonly etat = computed(() => (this.garde()?.id ? this.garde() : undefined));

  /** Each operation has its own id, once it has an answer. */
  readonly id = computed(() => this.etat()?.id);
  readonly reponses = computed(() => (this.etat()?.reponses ?? {}) as Partial<Reponses>);
  readonly avertis = computed(() => this.etat()?.avertis ?? []);
  /** The order has left, from here or from a copy of this tab: it never leaves again. */
  readonly isEnvoye = computed(() => !!this.etat()?.sort && !this.isPerdu());
  readonly isAccepte = computed(() => this.etat()?.sort === 'accepte');
  /** Nobody knows yet whether the order was recorded: only the saver gives it up. */
  readonly isEnDoute = computed(() => this.isEnvoye() && !this.isAccepte());
  /** The order has left from a copy of this tab, which knows more. */
  readonly isAilleurs = computed(() => this.etat()?.sort === 'ailleurs');
  /** The order never arrived, and can leave again. */
  readonly isPerdu = computed(() => this.etat()?.sort === 'perdu');
  /** The saver looks at another page: see `EtatFlux`. */
  readonly isLaisse = computed(() => !!this.garde()?.isLaisse);
  /** It was begun in another build, and has not left. */
  readonly isPerime = computed(() => !!this.etat() && !this.isEnvoye() && this.etat()?.version !== VERSION);
  /** The records of before the order left. Undefined when nobody could tell. */
  readonly connues = computed(() => this.etat()?.connues);
  /** The signed order once it has left. Its answer, or a trace of it, adds the references. */
  readonly resultat = computed(() => this.etat()?.resultat as (Resultat & Signe) | undefined);
  readonly references = computed(() => (this.resultat()?.traces ?? []).map(({ idOpeInd }) => idOpeInd));

  /** The number of the order's first page. Those before it are of orders that are over, and so are its own once it is. */
  private readonly debut = computed(() => {
    const isTermine = this.isAccepte() && !this.resultat()?.isOuvert;
    return isTermine ? APRES_TOUTES : (this.garde()?.debut ?? 0);
  });

  /** What was filled in on pages that were left, by their address. */
  private brouillons = new Map<string, { etape: PropertyKey; valeurs: unknown[] }>();

  constructor(
    readonly nom: string,
    reponses: Record<keyof Reponses, boolean>,
  ) {
    this.etapes = (Object.keys(reponses) as (keyof Reponses)[]).filter((reponse) => reponses[reponse]);
  }

  /** Keeps answers. One that differs from the last drops the steps after it. After an order, a new flow begins. */
  repondre(reponse: Partial<Reponses>) {
    if (this.isEnDoute()) return;
    if (this.isAccepte()) this.recommencer();
    const avant = this.reponses();
    const etapes = this.etapes as (keyof Reponses)[];
    const change = etapes.findIndex((etape) => etape in reponse && !isEqual(reponse[etape], avant[etape]));
    const perdues = change < 0 ? [] : etapes.slice(change + 1);
    const reponses = { ...avant };
    for (const etape of perdues) delete reponses[etape];
    for (const [page, { etape }] of this.brouillons)
      if (etape === 'envoi' ? change >= 0 : perdues.includes(etape as keyof Reponses)) this.brouillons.delete(page);
    this.change({ reponses: { ...reponses, ...reponse } });
  }

  /**
   * Who goes back from a page, and on again, finds there what was filled in: until an answer changes that stands before
   * the one which this page gives. `provider.flux.retenir('source', this.ligne, this.montant)`; the page that sends gives
   * `'envoi'`, which comes after them all.
   */
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- fields of any kind
  retenir(etape: keyof Reponses | 'envoi', ...champs: readonly WritableSignal<any>[]) {
    const { url } = this.router;
    const getReponse = () => (this.reponses() as Record<PropertyKey, unknown>)[etape];
    const avant = getReponse();
    // A flow that begins anew has others.
    const { brouillons } = this;
    const valeurs = brouillons.get(url)?.valeurs;
    if (valeurs) champs.forEach((champ, i) => champ.set(valeurs[i]));
    inject(DestroyRef).onDestroy(() => {
      // An answer that was given is found again by itself, also when another page has changed it since.
      if (getReponse() !== avant) brouillons.delete(url);
      else brouillons.set(url, { etape, valeurs: champs.map((champ) => champ()) });
    });
  }

  /** The saver has accepted the notice of a fund, and is not asked again in this flow. */
  avertir(idFonds: string) {
    this.change({ avertis: [...this.avertis(), idFonds] });
  }

  /** False once the order has left, also from a copy of this tab. */
  async isLibre(): Promise<boolean> {
    const { id } = this.courant();
    if (!this.isEnvoye() && (await isParti(id))) this.change({ id, sort: 'ailleurs' });
    return !this.isEnvoye();
  }

  /** The order leaves, as it was signed. False when it has left before: it must not be sent then. */
  async envoyer(connues?: readonly string[], signe?: Partial<Resultat> & Signe): Promise<boolean> {
    if (this.isEnvoye()) return false;
    const { id } = this.courant();
    // This tab decides where the browser shares nothing.
    const isPremier = await partage.ajouter(id).catch(() => true);
    this.change({ id, sort: isPremier ? 'parti' : 'ailleurs', connues, resultat: signe, page: this.router.url });
    return isPremier;
  }

  /** The order is recorded: its answer says so, or a trace of it. */
  accepter(recu: Partial<Resultat> & Signe) {
    this.change({ sort: 'accepte', resultat: { ...this.resultat(), ...recu } });
  }

  /** The order was refused, paid by nobody, or lost on its way: here the answers serve again, in a copy of the tab they don't. */
  rouvrir(sort?: 'perdu') {
    this.change({ id: crypto.randomUUID(), sort, resultat: undefined, connues: undefined });
  }

  /** The open page is of an order that is over: who comes back to it finds nothing there. */
  isFini(): boolean {
    return getNumeroVise() < this.debut();
  }

  /** Of an order that is over the tab keeps only that its pages are. So is one that was left, once another begins. */
  recommencer() {
    this.brouillons = new Map();
    const debut = this.isLaisse() ? APRES_TOUTES : this.debut();
    this.garder(debut ? { id: '', reponses: {}, debut } : undefined);
  }

  /** For a look at another page. */
  laisser() {
    if (this.garde()) this.garder({ ...this.garde()!, isLaisse: true });
  }

  /** The saver stands at this page of the order: there it goes on after a look at another one. */
  situer() {
    const etat = this.etat();
    if (etat) this.garder({ ...etat, page: this.router.url });
  }

  /**
   * Whether the order had left at whose page this saver's last session ended, also from a copy of the tab. Undefined where there
   * was none.
   */
  isPartiAvant(): Promise<boolean> | undefined {
    const avant = this.garde()?.avant;
    if (avant?.marque !== lireMarque(this.store)) return undefined;
    const { nonParti } = avant;
    return nonParti ? isParti(nonParti) : Promise.resolve(true);
  }

  /** The open page is new: the next order begins there. */
  ouvrir() {
    const garde = this.garde();
    if (garde) this.garder({ ...garde, debut: this.getDebutIci(), isLaisse: undefined });
  }

  private getDebutIci(): number {
    return Math.min(this.debut(), getNumeroPage());
  }

  private courant(): EtatFlux {
    return this.etat() ?? { id: crypto.randomUUID(), reponses: {}, version: VERSION, debut: this.getDebutIci() };
  }

  private change(change: Partial<EtatFlux>) {
    this.garder({ ...this.courant(), ...change });
  }

  private garder(etat?: EtatFlux) {
    this.store.dispatch(new FluxChange(this.nom, etat));
  }
}

/** A tab that sends an order tells its copies. */
const isParti = async (id: string) => (await partage.lire(id).catch(() => undefined)) !== undefined;

/** As the tab's storage would give it back. The way in which a split was filled in makes no other answer. */
const isEqual = (a: unknown, b: unknown) => ecrire(a) === ecrire(b);
const ecrire = (reponse: unknown) =>
  JSON.stringify(reponse, (cle, valeur: unknown) => (cle === 'avant' || cle === 'proposee' ? undefined : valeur));
