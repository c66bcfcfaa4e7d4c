/** What an order does to the money of plans: one under way, or one to come. */
export interface Mouvement {
  ventes: Vente[];
  /** The money that stays in plans, and can be withdrawn from there as before. */
  achats: Achat[];
}

export interface Achat {
  idDispositif: string;
  /** Absent: those that the plan has. */
  idFonds?: string;
  montant: number;
  /** The last day on which it changes funds; absent while nobody knows. */
  fin?: string;
  /** The day that ends its lock, where it is locked anew. */
  libre?: string;
}

export interface Vente {
  idDispositif: string;
  idFonds?: string;
  montant: number;
  /** From when on it was available: a day, or now; or it is freed before that, whatever its day is. */
  echeance?: string;
  isLibere?: boolean;
  /** It is in no plan any more. */
  isVendu?: boolean;
}
