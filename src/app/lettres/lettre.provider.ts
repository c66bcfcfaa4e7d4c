import { type Signal } from '@angular/core';
import { type Alerte } from '@app/core/alerte';
import { type comparerRisques, type Texte, type Trace } from '@app/core/flux';
import { type CredentialOrSMSCode } from '@app/core/security';
import { type Observable } from 'rxjs';
import { type Destination } from './destinations';
import { type Lettre } from './lettre';
import { type PaiementLettre } from './paiement';
import { type ParcoursLettre } from './parcours';
import { type PrevisionLettre } from './prevision';
import { type PlacementLettre, type ReponseLettre } from './reponse';

/** What another answer would bring. `page` asks for it: the first question, where it names none. */
export interface Conseil extends Texte {
  page?: string;
}

/** A kind of letter as the pages of all letters see it. Each puts itself together from the parts beside this file. */
export abstract class LettreProvider<Ordre = unknown> {
  abstract readonly lettre: Lettre;
  abstract readonly reponse: ReponseLettre;
  abstract readonly parcours: ParcoursLettre;
  /** Where the letter can pay something out. */
  readonly paiement?: PaiementLettre;

  /** Messages of the account keeper on the way. */
  readonly messages?: Signal<Partial<Record<'bandeau' | 'haut' | 'popin' | 'recap', Alerte[]>> | undefined>;
  /** Topic of the questions that savers ask about the letter. */
  readonly faq?: () => string;
  /** The same about what can be done with the money: the page of the plans has them, where there is a choice. */
  readonly faqUsages?: () => string;
  /** The fund of money that is there already. */
  readonly tenu?: () => Parameters<typeof comparerRisques>[0][number];
  /** The order does not wait for them. */
  readonly conseils?: () => readonly Conseil[];
  /** What the saver can't decide about this letter. */
  readonly contrainte?: () => string | undefined;
  /** The money is available: a withdrawal pays it out sooner than the letter, which waits for its deadline. As a text's key. */
  readonly plusTot?: () => string;
  /** Nothing is to be agreed to about the documents of the funds. */
  readonly isSansAccord?: boolean;

  abstract load(): Observable<unknown>;
  abstract commencer(): Promise<void>;
  /** Called before the saver leaves the funds of a plan, with those that take something. */
  avantSuite?(destination: Destination, fonds: PlacementLettre['fonds']): Promise<unknown>;

  /** From the letter as it stands now. */
  abstract prevoir(): Observable<PrevisionLettre<Ordre>>;
  abstract envoyer(ordre: Ordre, proof: CredentialOrSMSCode): Observable<Trace[]>;
}
