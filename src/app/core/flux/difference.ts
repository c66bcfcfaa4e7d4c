import { type Interpolation } from '@vek/texts';
import { type FondsOffert } from '../fonds';
import { type JourPrix } from '../fonds/fonds.model';
import { getSomme } from '../utils/money';
import { isJour } from '../utils/dates';
import { type Blocage, type Delai, type EffetOrdre, type Inconnu, type Prevision, type Texte } from './effet';

/** A figure, a word, a day as calls write it, or a text. */
export type Valeur = number | string | Texte;

/**
 * A line of the signed order that has changed since, without a value where it was not there, or no longer is. Without a
 * `key` the line has no name.
 */
export interface Difference {
  key?: string;
  interpolation?: Interpolation;
  /** Of a figure. */
  format?: 'amount' | 'nb_parts' | 'taux';
  signe?: Valeur;
  actuel?: Valeur;
}

type Ligne = Omit<Difference, 'signe' | 'actuel'> & { valeur?: Valeur };

const dire =
  (format?: Ligne['format']) =>
  (nom: string, valeur?: Valeur, libelle?: string): Ligne => ({
    key: `ui.component.effet.${nom}`,
    valeur: valeur === '' ? undefined : valeur,
    format,
    ...(libelle && { interpolation: { libelle } }),
  });
const euros = dire('amount');
const parts = dire('nb_parts');
const pourcent = dire('taux');
const texte = dire();

/** A lock, or the time to change one's mind, ends on a day, after some years, or as a text says. Available money has none. */
const fin = (nom: string, jusque?: Blocage | Delai) => {
  if (!jusque || jusque === 'disponible') return texte(nom);
  if (typeof jusque === 'number')
    return texte(nom, { key: 'ui.component.effet.fin_ans', interpolation: { count: jusque } });
  return texte(nom, isJour(jusque) ? jusque : { key: `ui.component.effet.fin_${jusque}` });
};

const notes = (nom: string, cles: readonly string[] = [], libelle?: string) =>
  cles.map((key) => texte(nom, { key }, libelle));

/** The lines of an order, each with its name and its value. Those that the others follow from come first. */
function getLignes({ montant, effet }: Prevision): Ligne[] {
  const { depart, ajout, arrivees = [], dates = {}, risque, impots } = effet;
  const { type = 'vente' } = depart ?? {};
  return [
    euros(type, depart?.montant),
    texte(type, depart?.libelle),
    texte(type, depart?.detail),
    ...notes(type, depart?.notes),
    euros('frais', effet.frais),
    pourcent('frais', effet.tauxFrais),
    euros('ajout', ajout?.net ?? ajout?.montant),
    euros('ajout', ajout?.montant),
    euros('prelevements', effet.prelevements),
    euros('dettes', effet.dettes),
    ...arrivees.flatMap(getArrivee),
    parts('parts_vendues', depart?.parts, depart?.libelle),
    texte('prix_vente', depart?.jour, depart?.libelle),
    ...[...(depart?.ventes ?? []), ...(effet.attendus ?? [])].flatMap((vente) => [
      euros('montant_vendu', vente.montant, vente.libelle),
      parts('parts_vendues', vente.parts, vente.libelle),
      ...('seuil' in vente ? [euros('seuil', vente.seuil.seuil)] : [texte('prix_vente', vente.jour, vente.libelle)]),
    ]),
    texte('date_vente', dates.vente),
    texte('date_achat', dates.achat),
    texte('date_arrivee', dates.arrivee),
    texte('date_envoi', dates.envoi),
    fin('bloque', effet.blocage?.jusque),
    euros('bientot_bloque', effet.blocage?.disponible),
    texte('risque', risque && { key: 'ui.component.effet.risque_change', interpolation: { ...risque } }),
    texte('risque', effet.isGarantiePerdue ? { key: 'ui.component.effet.garantie_perdue' } : undefined),
    texte('impots', impots && { key: impots, interpolation: effet.impotsValeurs }),
    ...(effet.reguliers ?? []).map((suite) => texte('reguliers.nom', suite)),
    ...(effet.courriers ?? []).map((suite) => texte('courrier.nom', suite)),
    fin('annulable', effet.annulable),
    euros('montant', montant),
    texte('demande', effet.phrase),
  ];
}

function getArrivee(arrivee: NonNullable<EffetOrdre['arrivees']>[number]): Ligne[] {
  const { type, libelle, fonds = [] } = arrivee;
  // An account is no part of the name: another one is a difference.
  const plan = ['place', 'garde', 'employeur'].includes(type) ? libelle : undefined;
  return [
    euros(type, arrivee.montant, plan),
    texte(type, plan ? undefined : libelle),
    ...[arrivee.detail, arrivee.profil, arrivee.mention].map((valeur) => texte(type, valeur, plan)),
    ...notes(type, arrivee.notes, plan),
    fin('bloque', arrivee.blocage),
    texte('prix_achat', arrivee.jour, plan),
    ...fonds.flatMap(({ libelleFonds, ...fond }) => [
      euros('place', fond.montant, libelleFonds),
      pourcent('place', fond.part, libelleFonds),
      euros('ajout', fond.ajout),
      texte('risque', fond.SRRI),
      texte('prix_achat', fond.jour, libelleFonds),
    ]),
  ];
}

/** Each line by its name: two plans may hold the same fund. */
function nommer(prevision: Prevision): Map<string, Ligne> {
  const lignes = new Map<string, Ligne>();
  for (const ligne of getLignes(prevision)) {
    let nom = JSON.stringify([ligne.key, ligne.interpolation]);
    while (lignes.has(nom)) nom += '+';
    lignes.set(nom, ligne);
  }
  return lignes;
}

/** What an effect is made of, at whatever depth. */
type Membre =
  keyof EffetOrdre | keyof NonNullable<EffetOrdre['dates']> | keyof JourPrix | keyof Pick<FondsOffert, 'idFonds'>;

/** What is left out of both, where a call did not tell it to one of them. */
const taire = (isInconnu: boolean, ...membres: Membre[]) => (isInconnu ? membres : []);

type Arrivees = EffetOrdre['arrivees'];

/** What arrives of the saver's own money. */
const sansAjout = (arrivees: Arrivees): Arrivees =>
  arrivees
    ?.map(({ fonds, ...arrivee }) => {
      const siens = fonds?.map(oterAjout).filter(({ montant }) => montant);
      return siens
        ? { ...arrivee, fonds: siens, montant: getSomme(siens.map(({ montant }) => montant)) }
        : oterAjout(arrivee);
    })
    .filter(({ montant }) => montant);
const oterAjout = <T extends { montant: number; ajout?: number }>(place: T): T => ({
  ...place,
  montant: getSomme([place.montant, -(place.ajout ?? 0)]),
});

/** Only what the saver is paid. */
const sansPaiement = (arrivees: Arrivees): Arrivees =>
  arrivees?.map((arrivee) =>
    ['place', 'garde'].includes(arrivee.type) ? arrivee : { type: 'recu', montant: arrivee.montant, libelle: '' },
  );

/** The end of a lock follows from the day of the price, unless the plan tells it in words. */
const sansFin = (arrivees: Arrivees): Arrivees =>
  arrivees?.map((arrivee) =>
    typeof arrivee.blocage === 'number' || isJour(arrivee.blocage) ? { ...arrivee, blocage: undefined } : arrivee,
  );

/** The first difference between the signed order and the same order now. What a failed call left unknown is none. */
export function getDifference(signee: Prevision, actuelle: Prevision): Difference | undefined {
  const deux = [signee, actuelle];
  const isDate = deux.every(({ effet }) => Object.values(effet.dates ?? {}).some(Boolean));
  const isUn = (nom: Inconnu) => deux.some(({ inconnus }) => inconnus?.[nom]);
  const isAjoutInconnu = isUn('ajout');
  const isPaiementInconnu = isUn('paiement');
  const isPrixInconnu = isUn('prix');
  // The employer's money may be the last to be placed.
  const isJourInconnu = isUn('jours') || (isAjoutInconnu && !isDate);
  const tus = [
    ...taire(!isDate, 'dates', 'jour', 'denouement'),
    // Taxes may name the year of those days.
    ...taire(isJourInconnu, 'impots', 'impotsValeurs', 'annulable', 'arrivee', 'envoi', 'reguliers'),
    ...taire(isAjoutInconnu, 'ajout', 'risque', 'phrase'),
    // A cheque has a day of its own, and may cost something.
    ...taire(isPaiementInconnu, 'frais', 'envoi'),
    ...taire(isUn('fonds'), 'isGarantiePerdue', 'idFonds'),
    ...taire(isPrixInconnu || isUn('anciens'), 'phrase'),
    ...taire(isUn('reguliers'), 'reguliers', 'phrase'),
    ...taire(isUn('arrivee'), 'arrivee', 'envoi', 'phrase'),
    ...taire(!deux.every(({ effet }) => effet.courriers), 'courriers', 'primes'),
    ...taire(isUn('versements'), 'primes'),
  ];
  const lire = ({ montant, effet }: Prevision): string => {
    const propres = isAjoutInconnu ? sansAjout(effet.arrivees) : effet.arrivees;
    const payees = isPaiementInconnu ? sansPaiement(propres) : propres;
    const arrivees = isJourInconnu ? sansFin(payees) : payees;
    // What turns out to be free was not told to cost anything.
    const frais = isPrixInconnu ? effet.frais || undefined : effet.frais;
    return JSON.stringify({ montant, effet: { ...effet, arrivees, frais } }, (cle, valeur) =>
      tus.includes(cle as Membre) ? undefined : valeur,
    );
  };
  const [avant, apres] = deux.map(lire);
  if (avant === apres) return undefined;
  const [signees, actuelles] = [avant, apres].map((lue) => nommer(JSON.parse(lue) as Prevision));
  for (const [nom, { valeur: _, ...ligne }] of new Map([...signees, ...actuelles])) {
    const [signe, actuel] = [signees, actuelles].map((lignes) => lignes.get(nom)?.valeur);
    if (JSON.stringify(signe) !== JSON.stringify(actuel)) return { ...ligne, signe, actuel };
  }
  return {};
}
