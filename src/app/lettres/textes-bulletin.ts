import { type Destination } from './destinations';
import { type FormatType } from '@app/core/utils/format';
import { type Repartition } from '@app/core/utils/repartition';
import { type Support } from '@app/core/versement';
import { type Prevision, type Texte } from '@app/core/flux';

/** The answers that all letters ask for: the amount of each plan, then of its funds. */
export interface ReponsesBulletin {
  /** Euros, or days. */
  plans?: Record<string, number>;
  fonds?: Record<string, Repartition>;
}

/** The subject of the letter, as its first page tells it. */
export interface Enjeu {
  montant?: number;
  jours?: number;
  lignes: { key: string; valeur?: number | string; format?: FormatType }[];
}

/** Forecast of an answer, with all its texts, and the request that does just that. */
export interface PrevisionBulletin<Ordre = unknown> extends Prevision {
  ordre: Ordre;
  placements: readonly PlacementLettre[];
  /** Notices that the saver must know before confirming. */
  alertes: readonly Texte[];
  /** A note under the figures. */
  note?: Texte;
  /** Consents that the saver must tick, as keys of texts. */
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
