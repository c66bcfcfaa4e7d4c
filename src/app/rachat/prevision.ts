import { COMMANDES } from '@app/core/envoi/commande';
import { type Prevision } from '@app/core/flux/effet';
import { isQuotidien } from '@app/core/fonds/fonds.model';
import { type EtapeOperation } from '@app/core/operation/chronologie';
import { type Operation } from '@app/core/operation/operation.model';
import { type Raison } from '@app/core/operation/raisons';
import { getDetailFrais, getDettesPayees, getFraisSansTaxes, getMontantRecu } from '@app/core/operation/reglements';
import { type SimulationRachat } from '@app/core/rachat/rachat.model';
import { transformDateToIso } from '@app/core/utils/dates';
import { masquerIban } from '@app/core/utils/iban';
import { getSeul } from '@app/core/utils/lists';
import { getReste, getSomme, valoriser } from '@app/core/utils/money';
import { isPayeParEmployeur, type LigneRachat, type OrdreRachat } from './ordre';

const AVOIRS = ['DISPO', 'INDISPO'] as const;
/** Sorts after every day. */
const JAMAIS = '9999';

/** How much of an order waits for a price. What is told of an order that waits in part is told without that part. */
export type Attente = 'partie' | 'tout';

/** Why no day can be promised yet. */
type SansDate = NonNullable<Raison['arrivee']> | 'employeur' | 'papiers_cheque';

/** An operation to come. */
export interface SuiviRachat {
  operation: Operation;
  etapes: EtapeOperation[];
  arrivee: Pick<Arrivee, 'jour' | 'paye'> | { sansDate: SansDate };
  /** There is no day since what may hold it back could not be asked for. */
  isInconnu?: boolean;
  /** Money that was lent to the employer, who pays it back apart. */
  reste?: Arrivee;
  /** A fund has no price each day: the day can change. */
  isVariable?: boolean;
}

/** A payment, with the last day on which it arrives, or why there is none. */
export interface Arrivee {
  jour?: string;
  /** It leaves on that day, from an employer, by post, to a card or for another country: nobody here knows when it arrives. */
  paye?: 'ent_pay' | 'cheque' | 'carte' | 'etranger';
  sansDate?: SansDate;
  montant: number;
  /** The employer with whom it was saved. */
  idEnt?: string;
}

/** The signed withdrawal: the last page, the code's dialog, the order and the confirmation read this one value. */
export interface PrevisionRachat extends OrdreRachat, Prevision {
  sansArrondi: number;
  /** The amount that reaches the saver. */
  recu: number;
  suivis: SuiviRachat[];
  arrivees: Arrivee[];
  attente?: Attente;
  /** All that were recorded, with those that wait for a price. */
  operations?: readonly Operation[];
}

export const getRecu = ({ montantNet, operationsIndividuellesDto: operations }: SimulationRachat) =>
  getMontantRecu({ montantNet, reglements: getReglements(operations) });

/** What creditors get of it first. */
export const getDettes = ({ operationsIndividuellesDto: operations }: SimulationRachat) =>
  getDettesPayees({ reglements: getReglements(operations) });

/** How all of it is paid. */
const getReglements = (operations: readonly Operation[]) => operations.flatMap(({ reglements }) => reglements ?? []);

/** The employer pays all of it itself, or the saver's own choice counts. */
export const getDestination = (ordre: OrdreRachat, { operationsIndividuellesDto: operations }: SimulationRachat) =>
  getAttente(ordre) !== 'partie' && isPayeParEmployeur(operations) ? 'employeur' : ordre.destination;

export function getAttente({ demande: { instructions: lignes } }: OrdreRachat): Attente | undefined {
  if (!lignes.some(({ seuil }) => seuil)) return undefined;
  return lignes.every(({ seuil }) => seuil) ? 'tout' : 'partie';
}

/**
 * Some of it goes where the saver chose, or may still: creditors can leave nothing, and what the employer pays itself goes
 * elsewhere.
 */
export const isVerse = ({ attente, effet }: Partial<PrevisionRachat> = {}) =>
  !!attente || !!effet?.arrivees?.some(({ type }) => type !== 'employeur');

/** Where a notary is paid: what the employer pays back itself goes to the saver. */
export function getPartNotaire(prevision: Partial<PrevisionRachat> = {}) {
  const sommeOf = (type: string) =>
    getSomme((prevision.effet?.arrivees ?? []).filter((une) => une.type === type).map(({ montant }) => montant));
  return prevision.destination === 'notaire' && isVerse(prevision)
    ? { recu: sommeOf('notaire'), reste: sommeOf('employeur') }
    : undefined;
}

/** The text that tells what waits for missing papers. What is available already is sold before they have come. */
export function getTexteManque({ destination, demande }: Partial<PrevisionRachat> = {}): string {
  if (destination !== 'notaire') return 'warning_pieces';
  const isVendu = demande?.instructions.some(({ avoirs, seuil }) => avoirs === 'DISPO' && !seuil);
  return `warning_pieces_notaire${isVendu ? '_dispo' : ''}`;
}

/** One for each payment. What has no day comes last, with its reason. */
export function getArrivees(suivis: readonly SuiviRachat[]): Arrivee[] {
  const paiements = suivis
    .map(({ operation, ...suivi }) => ({ ...suivi, operation, montant: getMontantRecu(operation) }))
    // Money that pays debts and fees alone never arrives.
    .filter(({ operation, montant }) => operation.montantNet === undefined || montant)
    .flatMap(({ operation: { idEnt }, arrivee, montant, reste }): Arrivee[] => [
      { ...arrivee, idEnt, montant: getReste(montant, [reste?.montant]) },
      ...(reste ? [{ ...reste, idEnt }] : []),
    ]);
  return paiements.sort((a, b) => (a.jour ?? JAMAIS).localeCompare(b.jour ?? JAMAIS));
}

/**
 * The sale of a line, in whole parts, and the day whose price counts: none while papers or a price are awaited. A fund
 * without a price each day says so.
 */
function getVente(
  ligne: LigneRachat,
  { isSansPapiers }: OrdreRachat,
  suivis: readonly SuiviRachat[],
): { montant: number; jour?: string; notes?: readonly string[] } {
  const ventes = suivis
    .filter(({ operation }) => operation.typeAvoirs === ligne.avoirs)
    .flatMap(({ operation }) => operation.instructions ?? [])
    .filter(({ idDispositif, idFonds }) => idDispositif === ligne.idDispositif && idFonds === ligne.idFonds);
  const isChiffree = ventes.length > 0 && ventes.every((vente) => vente.nombreDeParts && vente.derniereVl);
  const date = ventes.at(0)?.dateVlExecution;
  const isAProuver = isSansPapiers && ligne.avoirs === 'INDISPO';
  return {
    // As the order's details will tell it: what is sold of one fund at several dates is rounded once.
    montant: isChiffree ? getSomme(ventes.map((vente) => vente.montantNet ?? valoriser([vente]))) : ligne.montant,
    jour: ligne.seuil || isAProuver || !date ? undefined : transformDateToIso(date),
    notes: ventes.some(({ periodVLFonds }) => !isQuotidien(periodVLFonds))
      ? ['ui.component.choix_fonds.pas_quotidien']
      : undefined,
  };
}

/** What a payment comes from: one pocket by its own name, several by that of their plan. */
function nommer(vendues: readonly { nom: string; plan: string }[]): string {
  const exacts = new Set(vendues.map(({ plan }) => plan));
  return [...(exacts.size > 1 ? new Set(vendues.map(({ nom }) => nom)) : exacts)].join(', ');
}

/** The account to which the back end pays: the saver's may have changed since it was read. */
function getCompte(operations: readonly Operation[], connu: string): string {
  const paye = getReglements(operations).find(({ type, bban }) => type === 'VIROUT' && bban);
  return paye ? masquerIban(`${paye.iso ?? ''}${paye.bban}`) : connu;
}

/** The amount that employers pay themselves, beside the transfer to the account. */
export function getPartEmployeur(operations: readonly Operation[]) {
  const payes = getReglements(operations).filter(({ type }) => type === 'ENTPAY');
  const noms = [...new Set(payes.map(({ nomBeneficiaire }) => nomBeneficiaire))];
  return payes.length ? { nom: noms.join(', '), montant: getSomme(payes.map(({ montant }) => montant)) } : undefined;
}

export function getPrevisionRachat(
  ordre: OrdreRachat,
  simulation: SimulationRachat,
  suivis: SuiviRachat[],
): PrevisionRachat {
  const { montantNet, operationsIndividuellesDto: operations } = simulation;
  const recu = getRecu(simulation);
  const attente = getAttente(ordre);
  const destination = getDestination(ordre, simulation);
  const arrivees = getArrivees(suivis);
  /** One day tells when all of it is there. */
  const isDatee = arrivees.every(({ jour, paye }) => jour && !paye);
  /** The only cheque leaves on it. */
  const envoi = arrivees.length === 1 && arrivees[0].paye === 'cheque' ? arrivees[0].jour : undefined;

  const { blocs } = ordre;
  const vendues = blocs.flatMap(({ carte, lignes }) =>
    lignes
      .filter(({ seuil }) => !seuil || attente === 'tout')
      .map((ligne) => ({
        ligne,
        nom: carte.nom,
        plan: carte.plans.find(({ idDispositif }) => idDispositif === ligne.idDispositif)!.nomExact,
        ...getVente(ligne, ordre, suivis),
      })),
  );
  const vente = getSeul(vendues.map(({ jour }) => jour));
  const isUnPlan = new Set(vendues.map(({ plan }) => plan)).size === 1;

  const bruts = operations.map(({ montantBrut }) => montantBrut);
  const vendu = getSomme(bruts.includes(undefined) ? vendues.map(({ montant }) => montant) : bruts);
  // Where one operation does not tell its fees, nobody knows them.
  const isFraisConnus = operations.every((operation) => operation.frais);
  const frais = getSomme(operations.map(getFraisSansTaxes));
  const employeur = getPartEmployeur(operations);
  const compte = ordre.destination === 'compte' ? getCompte(operations, ordre.compte) : '';
  const lignes = blocs.flatMap((bloc) => bloc.lignes);
  const isRibManquant = destination === 'notaire' && ordre.isRibManquant;
  const manque = suivis.length ? (isRibManquant ? 'rib_notaire' : '') : 'montant';
  const verse = getReste(recu, [employeur?.montant]);
  const verses = operations
    .map((une) => ({ une, montant: getReste(getMontantRecu(une), [getPartEmployeur([une])?.montant]) }))
    .filter(({ montant }) => montant > 0);
  // Each operation is paid apart, once its own amount is known, and says which money it pays out.
  const isAPart = verses.length > 1 && getSomme(verses.map(({ montant }) => montant)) === verse;
  const paiements = isAPart
    ? verses.map(({ une, montant }) => {
        const vendus = vendues.filter(
          ({ ligne }) =>
            ligne.avoirs === une.typeAvoirs &&
            une.instructions?.some(({ idDispositif }) => idDispositif === ligne.idDispositif),
        );
        return {
          montant,
          detail: [compte, nommer(vendus)].filter(Boolean).join(' · '),
          ...(ordre.demande.avoirs === 'INDISPO' && {
            notes: [`rachat#ui.page.rachat.validation.avoirs.${une.typeAvoirs}`],
          }),
        };
      })
    : [{ montant: verse }].filter(({ montant }) => montant);
  return {
    ...ordre,
    destination,
    montant: getSomme(lignes.map((ligne) => getVente(ligne, ordre, suivis).montant)),
    // As the total beside it, without what waits for its price.
    debloque: getSomme(vendues.map(({ ligne, montant }) => (ligne.avoirs === 'INDISPO' ? montant : 0))),
    raison: manque && `rachat#ui.page.rachat.raison.${manque}`,
    commande: AVOIRS.flatMap((avoirs) =>
      COMMANDES.retrait(
        avoirs,
        lignes
          .filter((ligne) => ligne.avoirs === avoirs)
          .map(({ nbParts, ...ligne }) => ({ ...ligne, montant: nbParts })),
      ),
    ),
    recu,
    suivis,
    arrivees,
    attente,
    inconnus: { arrivee: suivis.some((suivi) => suivi.isInconnu) },
    effet: {
      depart: {
        type: 'vente',
        montant: vendu,
        // Word for word as above the sales of each pocket: beside these it is not said again.
        libelle: [...new Set(vendues.map(({ plan }) => plan))].join(', '),
        ventes: vendues.map(({ ligne, plan, montant, jour, notes }) => ({
          libelle: ligne.libelleFonds,
          notes,
          ...(!isUnPlan && { plan }),
          montant,
          parts: ligne.nbParts,
          ...(ordre.demande.avoirs === 'INDISPO' && { note: `rachat#ui.page.rachat.recap.avoirs.${ligne.avoirs}` }),
          ...(!vente && { jour }),
        })),
      },
      // Sales are always accounted for.
      prelevements: Math.max(0, getReste(vendu, [montantNet, frais])),
      ...(isFraisConnus && { frais, detailFrais: operations.flatMap(getDetailFrais) }),
      dettes: getDettes(simulation),
      impots: ordre.impots,
      arrivees: [
        ...paiements.map((paiement) => ({ ...paiement, type: ordre.destination, libelle: compte })),
        ...(employeur
          ? [{ type: 'employeur' as const, montant: employeur.montant, libelle: '', detail: employeur.nom }]
          : []),
      ],
      dates: {
        vente,
        ...(envoi && { envoi }),
        ...(isDatee && { arrivee: arrivees.at(-1)?.jour }),
      },
      ...(ordre.seuils.length && { attendus: ordre.seuils }),
      annulable: 'avant_vente',
    },
  };
}
