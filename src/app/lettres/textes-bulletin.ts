import { type Destination } from './destinations';
import { type FormatType } from '@app/core/utils/format';
import { type Repartition } from '@app/core/utils/repartition';
import { type Support } from '@app/core/versement';
import { type Prevision, type Texte } from '@app/core/flux';

/** What the saver answers to any letter: how much goes into each plan, then into its funds. */
export interface ReponsesBulletin {
  /** Euros, or days. */
  plans?: Record<string, number>;
  fonds?: Record<string, Repartition>;
}

/** What the letter is about, as its first page tells it. */
export interface Enjeu {
  montant?: number;
  jours?: number;
  lignes: { key: string; valeur?: number | string; format?: FormatType }[];
}

/** What an answer comes to, with all that is said of it, and the request that does just that. */
export interface PrevisionBulletin<Ordre = unknown> extends Prevision {
  ordre: Ordre;
  placements: readonly PlacementLettre[];
  /** What the saver must know before confirming. */
  alertes: readonly Texte[];
  /** What belongs to the figures. */
  note?: Texte;
  /** What the saver must tick, as keys of texts. */
  consentements: readonly string[];
}

/** A plan that takes something, with its funds. */
export interface PlacementLettre {
  destination: Destination;
  /** In euros; absent for days that have no price. */
  montant?: number;
  repartition: Repartition;
  fonds: (Support & { montant: number })[];
}
