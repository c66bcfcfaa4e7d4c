import { type Interpolation } from '@vek/texts';
import { type Seuil } from '../dispositifs/dispositifs.model';
import { type FondsOffert } from '../fonds';
import { type JoursEchange, type JourPrix } from '../fonds/fonds.model';
import { addDaysToDate, getAujourdhui, getAVenir, getJour, type Jour } from '../utils/dates';
import { getSeul } from '../utils/lists';
import { getArrondis, getRepartition, getSomme } from '../utils/money';

/**
 * Until when money is locked: a day, for some years, until retirement, until an annuity is asked for, never, or as only the
 * rules of the plan tell.
 */
export type Blocage = Jour | number | 'retraite' | 'rente' | 'disponible' | 'regles';

/** Until when an order can be taken back: a day, as long as nothing is sold or placed, or never. */
export type Delai = Jour | 'avant_vente' | 'avant_achat' | 'non';

/** A text by its key, with its values. */
export interface Texte {
  key: string;
  interpolation?: Interpolation;
}

/** The part of a fund that is sold or bought. Without an amount its parts are known, or its share (`part`) of the whole. */
export interface PartFonds extends JourPrix {
  /** The days of other prices that count, after that of the first. */
  ensuite?: readonly string[];
  montant: number;
  parts?: number;
  part?: number;
  /** The prices that were applied, with the parts at each, and those of them that the employer gave. */
  prix?: readonly { jour: string; vl: number; parts: number; ajout: number }[];
}

/** Money on its way out of or into something, in euros. */
export interface Mouvement {
  montant: number;
  /** Its price is still to come. */
  isEstime?: boolean;
  /** The plan, the fund or the account. */
  libelle: string;
  /** More about where the money is. */
  detail?: string;
  /** Of a piloted plan, which stands for its funds, with what of its amount the employer gives, and its share. */
  profil?: string;
  ajout?: number;
  part?: number;
  /** Its share of the fees, which are taken before it. */
  frais?: number;
  /** Parts sold. */
  parts?: number;
  /** Only money of these days is sold; "" for what was available. */
  echeances?: readonly string[];
  /** Notes about the money, as texts' keys. */
  notes?: readonly string[];
  /** `ajout` and `frais` as above. */
  fonds?: readonly (FondsOffert & PartFonds & { ajout?: number; frais?: number })[];
}

/** A sale from a fund. */
export interface Vente extends PartFonds {
  idFonds?: string;
  libelle: string;
  /** The plan, where several are sold from. */
  plan?: string;
  /** Which of the fund's money, as a text's key. */
  note?: string;
  /** How that money is managed and taxed, as texts' keys. */
  notes?: readonly string[];
}

/** The effect of an order on the saver's money. A line that is absent does not concern it, and is not shown. */
export interface EffetOrdre {
  /** All of it in one sentence, read before it is signed, beside the code and afterwards. */
  phrase?: Texte;
  /** The order is carried out: until then nothing is told as done. */
  isFait?: boolean;
  /**
   * Sold in a plan, debited from an account, paid otherwise by the saver or by whom no record tells, or by the
   * employer, taken out of a bonus or of time savings, or sent by another account keeper. `brut`: before levies, where
   * these came out of it first.
   */
  depart?: Mouvement &
    JourPrix & {
      type: 'vente' | 'prelevement' | 'versement' | 'entreprise' | 'apport' | 'ailleurs' | 'origine' | 'brut';
      brut?: number;
      ventes?: readonly Vente[];
      /** Each of them, where it is paid in several ways. */
      paiements?: readonly (Pick<Mouvement, 'montant' | 'libelle' | 'notes'> & {
        type: 'prelevement' | 'versement' | 'entreprise' | 'ailleurs';
      })[];
    };
  /** The employer's top-up, and the rest of it after levies. */
  ajout?: { montant: number; net?: number };
  /** 0 says that there are none. */
  frais?: number;
  /** Each of them, by the key of its name. */
  detailFrais?: readonly { nom: string; montant: number }[];
  /** In percent. */
  tauxFrais?: number;
  prelevements?: number;
  /** Debts, which are paid first, and to whom each. */
  dettes?: number;
  creanciers?: readonly { nom: string; montant?: number }[];
  /** Income tax, in a sentence of the flow: its text's key. */
  impots?: string;
  /** The values in that sentence. */
  impotsValeurs?: Record<string, unknown>;
  /**
   * Into funds or plans, or left there, to the saver or the saver's notary, to somebody else, to another account
   * keeper, or paid by the employer itself; `recu` where nobody knows how the saver is paid.
   */
  arrivees?: readonly (Mouvement &
    JourPrix & {
      /** The pocket of the plan, where the flow tells each apart. */
      idDispositif?: string;
      type:
        'place' | 'garde' | 'compte' | 'carte' | 'cheque' | 'notaire' | 'tiers' | 'transfert' | 'employeur' | 'recu';
      blocage?: Blocage;
      /** An insurer holds the plan. */
      isAssure?: boolean;
      /** A rule of the plan, in bold. */
      mention?: string;
    })[];
  /** Risk classes, 1 to 7. */
  risque?: { avant: number; apres: number };
  /** Money leaves a fund that can't fall for one that can. */
  isGarantiePerdue?: boolean;
  /**
   * The days whose prices count, the deadline after which a letter is paid, the arrival on an account, and the day on which a
   * cheque leaves: nobody can promise when that arrives.
   */
  dates?: { vente?: string; achat?: string; paiement?: string; arrivee?: string; envoi?: string };
  /** Sold besides, once a price is reached: the flow tells them itself. */
  attendus?: readonly {
    libelle: string;
    montant: number;
    parts: number;
    seuil: Seuil;
  }[];
  /** The price that the order waits for. */
  seuil?: Seuil;
  /** `disponible`: what of the money is available today. */
  blocage?: { jusque: Blocage; disponible?: number };
  /** What it changes about regular withdrawals. */
  reguliers?: readonly Texte[];
  /** Letters that wait for an answer, and pay this money no more. Absent where they are not known. */
  courriers?: readonly Texte[];
  /** What still buys the fund that it leaves, answered letters and regular payments, with the page that changes it afterwards. */
  primes?: readonly (Texte & { page?: readonly string[] })[];
  /** Until when the order can be taken back. */
  annulable?: Delai;
  /** The first of regular payments: those that follow can be stopped later too. */
  isPremier?: boolean;
}

/** Whether the lines add up: departures and additions, less the costs, make the arrivals. */
export function isJuste({ depart, ajout, frais, prelevements, dettes, arrivees = [] }: EffetOrdre): boolean {
  const couts = [frais, prelevements, dettes].map((cout) => -(cout ?? 0));
  const attendu = getSomme([depart?.montant, ajout?.net ?? ajout?.montant, ...couts]);
  return getSomme(arrivees.map(({ montant }) => montant)) === attendu;
}

/** `annulable`, as the last day where it is known: once a first price is applied, nothing can be taken back. */
export function getFinAnnulation({ annulable, depart, arrivees = [], dates = {} }: EffetOrdre): Delai | undefined {
  if (annulable !== 'avant_vente' && annulable !== 'avant_achat') return annulable;
  const isVente = annulable === 'avant_vente';
  const lignes: readonly JourPrix[] = isVente
    ? (depart?.ventes ?? [])
    : arrivees.flatMap<JourPrix>(({ fonds }) => fonds ?? [{}]);
  const commun = isVente ? dates.vente : dates.achat;
  // A price whose day is not known may be the first.
  const premier = commun ?? lignes.map(({ jour = '' }) => jour).sort()[0];
  return premier ? getAVenir(getJour(addDaysToDate(premier, -1))) : annulable;
}

/**
 * What can be unknown of an order, each with the end of its text's key. `reguliers`: what it changes about regular withdrawals;
 * `anciens`: the regular payments beside a new one; `versements`: those that may still buy the fund that it leaves.
 */
export type Inconnu =
  'ajout' | 'jours' | 'arrivee' | 'paiement' | 'prix' | 'fonds' | 'reguliers' | 'anciens' | 'versements';

/**
 * Forecast of an order, from what is held when its last page opens, and again before it leaves. Recap, code dialog,
 * request and confirmation are made of this one value. All that the saver agrees to stands in `montant` and `effet`.
 */
export interface Prevision {
  /** Euros that the order moves. */
  montant: number;
  /** The euros before they became whole parts. */
  sansArrondi?: number;
  effet: EffetOrdre;
  /** Why the order can't be sent, as a text's key. */
  raison?: string;
  /** The texts that name the order: see `COMMANDES`. */
  commande?: readonly string[];
  /** What could not be asked for: the order can leave without it. */
  inconnus?: Partial<Record<Inconnu, boolean>>;
}

/** The days of what is sold, as `echeances` tells them: what was available on the day of the order has none. */
export const getEcheancesVendues = (jours: readonly string[], demande = getJour(getAujourdhui())) =>
  [...new Set(jours.map((jour) => (jour > demande ? jour : '')))].sort();

/** The part of a signed order that the tab keeps for the confirmation. */
export interface OrdreSigne {
  effet: EffetOrdre;
}

/** A fund that takes money, as the page shows it and the tab keeps it for the confirmation. */
export const toFondsPlace = ({ idFonds, libelleFonds, SRRI, montant }: FondsOffert & { montant: number }) => ({
  idFonds,
  libelleFonds,
  SRRI,
  montant,
});

/** The risk class of money in several funds, by weight; none when a fund does not tell its own. */
export function getRisque(fonds: readonly { montant: number; SRRI?: number | string }[]): number | undefined {
  const total = getSomme(fonds.map(({ montant }) => montant));
  const risques = fonds.filter(({ montant }) => montant).map(({ montant, SRRI }) => montant * Number(SRRI || NaN));
  const risque = getArrondis(risques.reduce((a, b) => a + b, 0) / total, 0);
  return risque >= 1 && risque <= 7 ? risque : undefined;
}

type Garantissable = Pick<FondsOffert, 'vlGarantie'> & { montant: number };

/** Less of the money is in funds that guarantee it. */
export function isGarantiePerdue(avant: readonly Garantissable[], apres: readonly Garantissable[]): boolean {
  const [partAvant, partApres] = [avant, apres].map((fonds) => {
    const [garanti, tout] = [fonds.filter(({ vlGarantie }) => vlGarantie), fonds].map((siens) =>
      getSomme(siens.map(({ montant }) => montant)),
    );
    return getArrondis(garanti / tout, 2);
  });
  return partApres < partAvant;
}

/** What can be lost, before and after: nothing is told of a risk that is not known. */
export function comparerRisques(
  tenus: readonly (Garantissable & Pick<FondsOffert, 'SRRI'>)[],
  voulus: readonly (Garantissable & Pick<FondsOffert, 'SRRI'>)[],
): Pick<EffetOrdre, 'risque' | 'isGarantiePerdue'> {
  const [avant, apres] = [getRisque(tenus), getRisque(voulus)];
  return { risque: avant && apres ? { avant, apres } : undefined, isGarantiePerdue: isGarantiePerdue(tenus, voulus) };
}

/** Money is taken from all due dates in proportion: how much of an amount was available on a day. */
export function getPartDisponible(
  montant: number,
  echeances: readonly { dateEcheance?: string | null; montant: number }[],
  jour: string,
): number {
  const parts = getRepartition(
    montant,
    echeances.map((echeance) => echeance.montant),
  );
  return getSomme(parts.filter((_, i) => (echeances[i].dateEcheance ?? '').slice(0, 10) <= jour));
}

/** With the days whose prices count: one for all funds, else each fund has its own. */
export function dater(effet: EffetOrdre, { ventes, achats }: JoursEchange): EffetOrdre {
  const [vente, achat] = [ventes, achats].map((jours) => getSeul([...jours.values()].map(({ jour }) => jour)));
  const [seule] = ventes.values();
  return {
    ...effet,
    dates: { vente, achat },
    depart: effet.depart && {
      ...effet.depart,
      ...(effet.depart.ventes ? undefined : seule),
      ventes: effet.depart.ventes?.map((une) => ({ ...une, ...ventes.get(une.idFonds ?? '') })),
    },
    arrivees: effet.arrivees?.map((arrivee) => ({
      ...arrivee,
      ...(arrivee.fonds ? undefined : achats.get(arrivee.idDispositif ?? '')),
      fonds: arrivee.fonds?.map((fonds) => ({ ...fonds, ...achats.get(String(fonds.idFonds)) })),
    })),
  };
}
