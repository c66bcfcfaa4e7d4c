import { CENTS_PERDUS } from '@vek/common';
import { type Plan } from '@app/core/dispositifs/dispositifs.model';
import { getGenre } from '@app/core/operation/genres';
import { type Instruction, type Operation } from '@app/core/operation/operation.model';
import {
  getDisponibleEnVente,
  getEchuDemande,
  getEnRoute,
  getInstructionsDisponibles,
  getMontantEnCours,
  getMontantEnRoute,
  getPartLibre,
  getVersPlans,
} from '@app/core/operation/parts-demandees';
import {
  getCotes,
  getMontantInstruction,
  getRetenues,
  isArgentNeuf,
  isPaiementAttendu,
} from '@app/core/operation/reglements';
import { getEnPlacement, isFerme } from '@app/core/rachat/epargne-retirable';
import { addWorkingDaysToDate, getJour } from '@app/core/utils/dates';
import { getReste, getSomme } from '@app/core/utils/money';
import { getPlacement } from '@app/core/versement/encore-abonde';
import { type Retraite } from '@app/core/versement/plans';

/** Money that a withdrawal can't take now, since an order moves it. */
export interface EnMouvement {
  montant: number;
  /** What of it is still in its fund. */
  tenu: number;
  /** From then on it can be taken out; nobody knows while the order waits for a price. */
  jour?: string;
  /** The key of its text: it changes funds, waits for the saver's payment, or is placed. */
  nom: 'change' | 'change_jour' | 'attendu' | 'place' | 'place_jour';
  /**
   * What the saver can do to take it out by the same event, or that it needs none. Without the orders, nobody knows whether
   * there is any.
   */
  suite?:
    | 'appeler'
    | 'attendre'
    | 'annuler'
    | 'annuler_attendre'
    | 'repondre'
    | 'repondre_attendre'
    | 'trop_tard'
    | 'partie'
    | 'sans_lui'
    | 'inconnu';
  /** The last day for who waits. */
  fin?: Date;
}

/** An event of the saver's life: the plans that it frees, and until when, where it has a last day. */
export interface Evenement {
  plans: readonly Plan[];
  fin?: Date;
}

/** By an event, what is locked; else what is available, and will be again. */
export function getEnMouvement(
  operations: readonly Operation[] | undefined,
  plans: readonly Plan[],
  aujourdhui: Date,
  epargnant?: Retraite,
  evenement?: Evenement,
): EnMouvement[] {
  if (!operations) return evenement ? [{ montant: 0, tenu: 0, nom: 'change', suite: 'inconnu' }] : [];
  return operations
    .filter((operation) => getGenre(operation).vers === 'epargne')
    .map((operation) => {
      const vises = getVersPlans(getEnRoute([operation], plans, aujourdhui, epargnant), evenement?.plans ?? plans);
      const ouverts = vises.filter((un) => !evenement || !isFerme(un, evenement.plans));
      const enRoute = ouverts.length ? ouverts : vises;
      const disponible = getSomme(enRoute.map((un) => un.disponible));
      const tenu = evenement
        ? getBloque(operation, evenement, plans, aujourdhui, epargnant)
        : getDisponibleEnVente(operation, plans, aujourdhui, epargnant);
      const neuf = evenement ? getNeuf(operation, evenement) : 0;
      return {
        montant: getSomme([evenement ? getReste(getMontantEnRoute(enRoute), [disponible]) : disponible, tenu, neuf]),
        tenu,
        jour: operation.datePrevComptaFCP,
        nom: getNom(operation),
        ...(evenement && getSuite(operation, evenement, aujourdhui, epargnant)),
      };
    })
    .filter(({ montant }) => montant > CENTS_PERDUS);
}

function getNom(operation: Operation): EnMouvement['nom'] {
  if (isPaiementAttendu(operation)) return 'attendu';
  const nom = getGenre(operation).ordre === 'arbitrage' ? 'change' : 'place';
  return operation.datePrevComptaFCP ? `${nom}_jour` : nom;
}

/** New money that these plans will get. */
const getNeuf = (operation: Operation, { plans }: Evenement) =>
  getSomme(
    getEnPlacement(operation)
      .filter((ligne) => plans.some(({ idDispositif }) => idDispositif === ligne.idDispositif))
      .map((ligne) => getMontantInstruction(ligne, operation)),
  );

/** All of it is placed while the event still frees money. */
const isATemps = (jour: string | undefined, fin?: Date) => !!jour && (!fin || getJour(jour) <= getJour(fin));

/** The sales of locked money that the event does not free where it is. */
function getBloqueesAilleurs(operation: Operation, plans: readonly Plan[], aujourdhui: Date): Instruction[] {
  const disponibles = getInstructionsDisponibles([operation], aujourdhui);
  return getRetenues(operation).filter(
    (ligne) =>
      ligne.indicateurArbitrage === 'Source' &&
      !disponibles.includes(ligne) &&
      !plans.some(({ idDispositif }) => idDispositif === ligne.idDispositif),
  );
}

/**
 * The locked money of these plans that a switch will sell, and what comes to be locked in one of them: it is available, or locked
 * where the event frees nothing. Where it can't be taken back, what other plans and closed funds get is lost to the event: only
 * the rest is named, if there is any.
 */
function getBloque(
  operation: Operation,
  { plans, fin }: Evenement,
  tous: readonly Plan[],
  aujourdhui: Date,
  epargnant?: Retraite,
): number {
  const isLibere = ({ idDispositif }: Instruction) => plans.some((plan) => plan.idDispositif === idDispositif);
  const { ventes, achats } = getCotes(getRetenues(operation));
  const disponibles = getInstructionsDisponibles([operation], aujourdhui);
  const [libres, bloquees] = [true, false].map((isLibre) =>
    ventes.filter((vente) => disponibles.includes(vente) === isLibre),
  );
  const [place, garde] = [achats, achats.filter((achat) => isLibere(achat) && !isFerme(achat, plans))].map((siens) =>
    getSomme(siens.map((achat) => getMontantInstruction(achat, operation))),
  );
  const part = operation.operationAnnulable || !garde ? 1 : garde / place;
  const isGagne =
    isATemps(operation.datePrevComptaFCP, fin) && achats.every((achat) => isLibere(achat) && !isFerme(achat, plans));
  const rebloquants = achats.filter((achat) => !getPartLibre(achat, ventes, 1, epargnant));
  // Of savings that have fallen due, only what will be placed is named.
  const isEchu = getEchuDemande(operation, tous, aujourdhui) > 0;
  return getSomme([
    ...(isEchu ? rebloquants.filter(isLibere).map((achat) => getMontantInstruction(achat, operation)) : []),
    part * getMontantEnCours([{ instructions: bloquees.filter(isLibere) }], plans),
    isGagne ? getMontantEnCours([{ instructions: getBloqueesAilleurs(operation, plans, aujourdhui) }], tous) : 0,
    rebloquants.every(isLibere)
      ? getReste(getMontantEnCours([{ instructions: libres }], plans), [
          getDisponibleEnVente(operation, plans, aujourdhui, epargnant),
        ])
      : 0,
  ]);
}

/** Who waits finds the money in the plan that gets it: the event has to free that one too, and still, and its fund be open. */
function getSuite(
  operation: Operation,
  { plans, fin }: Evenement,
  aujourdhui: Date,
  epargnant?: Retraite,
): Pick<EnMouvement, 'suite' | 'fin'> {
  const { instructions = [], operationAnnulable } = operation;
  const achats = instructions.filter((ligne) => ligne.indicateurArbitrage === 'Cible' && ligne.statut !== 'ANNULE');
  const ventes = instructions.filter((ligne) => ligne.indicateurArbitrage === 'Source');
  // Money that is awaited may come today.
  const placement = isPaiementAttendu(operation) ? getJour(getPlacement(operation, aujourdhui)) : undefined;
  const isAvant = isATemps(placement ?? operation.datePrevComptaFCP, fin);
  // Whether the event frees new money once it is placed is the account keeper's rule.
  if (isArgentNeuf(operation)) return isAvant ? { suite: 'appeler', fin } : {};
  // Who has retired moves it to a plan that frees all.
  if (achats.length && achats.every((achat) => getPartLibre(achat, ventes, 0, epargnant))) return { suite: 'sans_lui' };
  const vises = achats.filter((achat) => plans.some(({ idDispositif }) => idDispositif === achat.idDispositif));
  const liberes = vises.filter((achat) => !isFerme(achat, plans));
  // A letter is answered anew; of its savings too only what these plans get is named.
  const { lettre } = getGenre(operation);
  const isLibere = operationAnnulable ? liberes.length === (lettre ? vises : achats).length : liberes.length > 0;
  const defaire = lettre ? 'repondre' : 'annuler';
  // Cancelled, it would be locked again where the event frees nothing.
  const isDefaisable = operationAnnulable && !getBloqueesAilleurs(operation, plans, aujourdhui).length;
  if (isAvant && isLibere) return { suite: isDefaisable ? `${defaire}_attendre` : 'attendre', fin };
  if (operationAnnulable) return { suite: defaire };
  // Each fund is bought on a day of its own.
  const isPartie = liberes.some(
    ({ dateVlExecution: prix, dateVlReel }) =>
      fin && prix && !dateVlReel && getJour(addWorkingDaysToDate(prix, 1)) <= getJour(fin),
  );
  return isPartie ? { suite: 'partie', fin } : { suite: 'trop_tard' };
}
