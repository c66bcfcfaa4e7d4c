import { computed, inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { seul } from '../utils/seul';
import { type EtatFlux, FluxChange, FluxState, type Trace } from './flux.state';

/**
 * One operation, from the first answer to the confirmation. A provider names its steps in their order:
 *
 *     readonly flux = new Flux<ReponsesVersement, Recu>('versement', ['type', 'montants', 'supports', 'reglement']);
 *
 * A step that is asked for each plan keeps a record by plan.
 */
export class Flux<Reponses extends object = object, Resultat = unknown> {
  private readonly store = inject(Store);
  /** Not by their type, so that a frame takes the flow of any answers. */
  private readonly etapes: readonly PropertyKey[];
  private readonly tous = this.store.selectSignal(FluxState.tous);
  private readonly etat = computed(() => this.tous()[this.nom]);

  /** Another one for each operation, once it has an answer. */
  readonly id = computed(() => this.etat()?.id);
  readonly reponses = computed(() => (this.etat()?.reponses ?? {}) as Partial<Reponses>);
  readonly avertis = computed(() => this.etat()?.avertis ?? []);
  /** The order has left, from here or from a copy of this tab: it never leaves again. */
  readonly isEnvoye = computed(() => !!this.etat()?.sort);
  readonly isAccepte = computed(() => this.etat()?.sort === 'accepte');
  /** It has left from a copy of this tab, which knows more. */
  readonly isAilleurs = computed(() => this.etat()?.sort === 'ailleurs');
  /** What was there before it left. Undefined when nobody could tell. */
  readonly connues = computed(() => this.etat()?.connues);
  /** What was found of it when its answer was lost. */
  readonly traces = computed(() => this.etat()?.traces ?? []);
  /** What the back end recorded, with what the flow wants to show of it. */
  readonly resultat = computed(() => this.etat()?.resultat as Resultat | undefined);

  constructor(
    readonly nom: string,
    etapes: (keyof Reponses)[],
  ) {
    this.etapes = etapes;
  }

  /** Keeps answers. One that differs from the last drops the steps after it. After an order, a new flow begins. */
  repondre(reponse: Partial<Reponses>) {
    if (this.isEnvoye()) this.recommencer();
    const avant = this.reponses();
    const etapes = this.etapes as (keyof Reponses)[];
    const change = etapes.findIndex((etape) => etape in reponse && !isEqual(reponse[etape], avant[etape]));
    const perdues = change < 0 ? [] : etapes.slice(change + 1);
    const reponses = { ...avant };
    for (const etape of perdues) delete reponses[etape];
    this.change({ reponses: { ...reponses, ...reponse } });
  }

  /** The saver has accepted the notice of a fund, and is not asked again in this flow. */
  avertir(idFonds: string) {
    this.change({ avertis: [...this.avertis(), idFonds] });
  }

  /** The order leaves. False when it has left before: it must not be sent then. */
  async envoyer(connues?: string[]): Promise<boolean> {
    if (this.isEnvoye()) return false;
    const { id } = this.courant();
    const isPremier = await partis.prendre(id);
    this.change({ id, sort: isPremier ? 'parti' : 'ailleurs', connues });
    return isPremier;
  }

  accepter(resultat: Resultat) {
    this.change({ sort: 'accepte', resultat });
  }

  /** Its answer was lost, and it was found. */
  retrouver(traces: readonly Trace[]) {
    this.change({ traces });
  }

  /** The order was refused, or paid by nobody: the answers serve again. */
  rouvrir() {
    partis.rendre(this.courant().id);
    this.change({ sort: undefined, resultat: undefined, connues: undefined, traces: undefined });
  }

  recommencer() {
    this.store.dispatch(new FluxChange(this.nom));
  }

  private courant(): EtatFlux {
    return this.etat() ?? { id: crypto.randomUUID(), reponses: {} };
  }

  private change(change: Partial<EtatFlux>) {
    this.store.dispatch(new FluxChange(this.nom, { ...this.courant(), ...change }));
  }
}

/** What has left, where all tabs can read it: only random ids. */
const partis = {
  /** False when another tab was first. */
  prendre: (id: string) =>
    seul('flux-partis', () => {
      const ids = partis.lire();
      if (!ids.includes(id)) partis.ecrire([...ids, id]);
      return !ids.includes(id);
    }),
  rendre: (id: string) => seul('flux-partis', () => partis.ecrire(partis.lire().filter((parti) => parti !== id))),
  lire(): string[] {
    try {
      return JSON.parse(localStorage.getItem('flux-partis') ?? '[]');
    } catch {
      return [];
    }
  },
  ecrire(ids: string[]) {
    try {
      localStorage.setItem('flux-partis', JSON.stringify(ids.slice(-50)));
    } catch {
      // Where storage is forbidden, this tab still knows.
    }
  },
};

/** As the tab's storage would give it back. */
const isEqual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);
