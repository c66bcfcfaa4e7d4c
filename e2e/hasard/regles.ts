import { type EffetOrdre, isJuste, type Prevision } from '@app/core/flux';
import { type Operation } from '@app/core/operation';
import { getSomme } from '@app/core/utils/money';
import { avoirsLibres } from '../../demo-backend/ordres.ts';
import { isDisponible } from '../../demo-backend/portefeuille.ts';
import { type Saver } from '../../demo-backend/savers/saver.ts';
import { type Signature } from './pages.ts';

/** What became of a saver's way through the pages. */
export interface Parcours {
  /** The addresses that were opened, and the answers that were given there. */
  chemin: readonly string[];
  reponses?: unknown;
  /** The home has led there. */
  isOffert: boolean;
  /** Why the first page can't be used. */
  ferme?: string;
  /** Why a page on the way could not be left. */
  impasse?: string;
  /** What was thrown. */
  echec?: unknown;
  /** The order, once it was signed. */
  ordre?: OrdreSigne;
}

export interface OrdreSigne extends Omit<Signature, 'prevision' | 'envoyer'> {
  signe: Prevision;
  /** Why the back end did not take it. */
  refus?: string;
  /** The new operations, as savers open them, and what their details tell. */
  operations: readonly Operation[];
  details: readonly EffetOrdre[];
  avant: Saver;
  apres: Saver;
}

/** Some weeks after the orders. */
export interface Suite {
  avant: Saver;
  ordres: readonly OrdreSigne[];
  apres: Saver;
}

/** A rule answers what breaks it. */
type Regle<T> = (sur: T) => unknown;

/** What must hold for each way through the pages. */
const PARCOURS: Record<string, Regle<Parcours>> = {
  'what the home offers is open': ({ isOffert, ferme }) => isOffert && ferme,
  'a page that opens can be answered': ({ impasse }) => impasse,
  'nothing fails on the way': ({ echec }) => echec,
};

/** The company alone pays into the other pockets. */
const POCHES = new Map([
  ['VVDF', true],
  ['VVNDF', false],
]);

/** What must hold for each order that the pages let a saver sign. */
const ORDRES: Record<string, Regle<OrdreSigne>> = {
  'the back end takes it': ({ refus }) => refus,
  'its lines make its total': ({ signe, details, isRegulier }) =>
    !isRegulier && [signe.effet, ...details].filter((effet) => !isJuste(effet)),
  'its funds make its plans': ({ signe, details }) =>
    [signe.effet, ...details].flatMap(({ arrivees = [] }) =>
      arrivees.filter(({ montant, fonds }) => fonds && montant && getSomme(fonds.map((f) => f.montant)) !== montant),
    ),
  'two of its lines never read the same': ({ signe, details }) =>
    [signe.effet, ...details].flatMap(({ arrivees = [] }) => [
      ...getDoubles(arrivees.map(({ type, libelle, detail, notes, profil }) => [type, libelle, detail, notes, profil])),
      ...arrivees.flatMap(({ fonds = [] }) => getDoubles(fonds.map(({ libelleFonds }) => libelleFonds))),
    ]),
  'what was signed is recorded': ({ signe, details }) =>
    details.length && ecart(signe.effet.depart?.montant, getSomme(details.map(({ depart }) => depart?.montant))),
  'what was chosen is signed, but for whole parts': ({ signe, voulu }) =>
    ecart(voulu, signe.sansArrondi ?? signe.montant),
  '"all" leaves nothing': ({ tout, operations, apres }) =>
    tout &&
    operations
      .flatMap(({ instructions = [] }) => instructions)
      .filter(({ indicateurArbitrage }) => indicateurArbitrage !== 'Cible')
      .flatMap(({ idDispositif = '', idFonds }) =>
        avoirsLibres(apres, idDispositif).filter((avoir) => avoir.idFonds === idFonds),
      )
      .filter((avoir) => avoir.nbParts && (tout === 'bloque' || isDisponible(avoir))),
  'a payment goes into the pocket that was named': ({ deductibles, operations, apres }) =>
    deductibles &&
    operations
      .flatMap(({ instructions = [] }) => instructions)
      .filter(({ origineAvoirs }) => origineAvoirs !== 'ABD')
      .map(({ idDispositif }) => apres.plans.find((plan) => plan.idDispositif === idDispositif)?.naturePoche)
      .filter((poche) => poche && !deductibles.includes(POCHES.get(poche))),
};

/** What must hold once all orders had their days. */
const SUITES: Record<string, Regle<Suite>> = {
  'orders move the parts that they tell': ({ avant, apres }) => {
    const tenues = [
      getParts(avant.plans, 1),
      ...(apres.operations ?? []).map(getPartsOrdre),
      getParts(apres.plans, -1),
    ];
    // An insurer tells what it is paid apart.
    const assures = avant.plans.filter(({ idContratPER }) => idContratPER).map(({ idDispositif }) => idDispositif);
    return getSommes(tenues.flat()).filter(([fonds, parts]) => parts && !assures.includes(fonds.split('/')[0]));
  },
  'nothing is held below zero': ({ apres }) => getSommes(getParts(apres.plans, 1)).filter(([, parts]) => parts < 0),
  'what a switch sold is what it bought': ({ apres }) =>
    getComptables(apres, 'ARB').filter(({ instructions = [] }) => {
      const [vendu, achete] = ['Source', 'Cible'].map((sens) =>
        getSomme(instructions.filter((une) => une.indicateurArbitrage === sens).map(({ montantNet }) => montantNet)),
      );
      return vendu !== achete;
    }),
  'a regular withdrawal takes from the plans that it names': ({ ordres: [ordre, autre], apres }) => {
    if (!ordre?.isRegulier || autre) return false;
    const nommes = ordre.signe.effet.depart?.libelle.split(', ');
    const vendus = getComptables(apres, 'RACH').flatMap(({ instructions = [] }) => instructions);
    return apres.plans
      .filter(({ idDispositif }) => vendus.some((une) => une.idDispositif === idDispositif))
      .filter(({ libelleDispositifMetier = '' }) => !nommes?.includes(libelleDispositifMetier));
  },
  'what a withdrawal leaves is paid out': ({ apres }) =>
    getComptables(apres, 'RACH').filter(
      ({ montantNet, reglements = [] }) => getSomme(reglements.map(({ montant }) => montant)) !== montantNet,
    ),
};

type Parts = readonly [fonds: string, parts: number];
const getParts = (plans: Saver['plans'], sens: number): Parts[] =>
  plans.flatMap(({ idDispositif, avoirs }) =>
    avoirs.map(({ idFonds, nbParts }) => [`${idDispositif}/${idFonds}`, sens * nbParts] as const),
  );
const getPartsOrdre = ({ type, instructions = [] }: Operation): Parts[] =>
  instructions
    .filter(({ statut, dateVlReel }) => statut !== 'ANNULE' && dateVlReel)
    .map(({ idDispositif, idFonds, indicateurArbitrage, nombreDeParts = 0 }) => [
      `${idDispositif}/${idFonds}`,
      indicateurArbitrage === 'Source' || type.startsWith('RACH') ? -nombreDeParts : nombreDeParts,
    ]);
const getSommes = (parts: readonly Parts[]) =>
  [...new Set(parts.map(([fonds]) => fonds))].map((fonds): Parts => [
    fonds,
    getSomme(
      parts.filter(([autre]) => autre === fonds).map(([, nombre]) => nombre),
      5,
    ),
  ]);
const getComptables = ({ operations = [] }: Saver, genre: string) =>
  operations.filter(({ type, statut }) => statut === 'CPTA' && type.startsWith(genre));

const getDoubles = (lignes: readonly unknown[]) => {
  const lues = lignes.map((ligne) => JSON.stringify(ligne));
  return lues.filter((ligne, i) => lues.indexOf(ligne) < i);
};

const ecart = (a?: number, b?: number) => a !== undefined && a !== b && `${a} became ${b}`;

export interface Faute {
  regle: string;
  quoi: unknown;
}

const getPremiere = <T>(regles: Record<string, Regle<T>>, sur: T): Faute | undefined =>
  Object.entries(regles)
    .map(([regle, verifier]) => ({ regle, quoi: verifier(sur) }))
    .find(({ quoi }) => (Array.isArray(quoi) ? quoi.length : quoi));

export const getFaute = (parcours: Parcours) =>
  getPremiere(PARCOURS, parcours) ?? (parcours.ordre && getPremiere(ORDRES, parcours.ordre));
export const getFauteSuite = (suite: Suite) => getPremiere(SUITES, suite);
