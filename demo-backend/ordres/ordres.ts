import { randomUUID } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import type { ProfilPilotage, ProjetDivep } from '../../src/app/core/dispositifs/dispositifs.model.ts';
import type { Instruction, Operation } from '../../src/app/core/operation/operation.model.ts';
import { rendreAbondement } from '../argent/abondement.ts';
import { blocageOf, isPourRetraite, liberationOf, RETRAITE } from '../argent/blocage.ts';
import { rendreDettes } from '../argent/dettes.ts';
import { ATTENTE, fondsOf, getNomAnglais } from '../argent/fonds.ts';
import { getCibles } from '../argent/pilotage.ts';
import {
  avoir,
  fondsOuverts,
  isDeplacable,
  isDisponible,
  isPilote,
  montantOf,
  partager,
  round,
  somme,
  valeurOf,
  verseOf,
} from '../argent/portefeuille.ts';
import { jour, jourDansMois, joursOuvresApres, minuit, veille } from '../commun/jours.ts';
import { modifier } from '../commun/modifier.ts';
import { Refus, trouve } from '../commun/refus.ts';
import type { Avoir, Execution, MouvementParts, Plan, Saver } from '../commun/saver.ts';
import { noter } from '../courrier/journal.ts';
import {
  executionOf,
  isAProuver,
  isAtteint,
  isAttendu,
  isEnAttente,
  isImmobile,
  partir,
  planifier,
  quitterDemande,
  rembourser,
} from './jours-ordre.ts';

/** Months for which an order waits for its price. */
const MOIS_ATTENTE = 6;

export interface Vente {
  idDispositif: string;
  idFonds: string;
  nbParts: number;
  /** The parts of each due date, as received; they add up to `nbParts`. Without them all give in proportion. */
  echeances?: { dateEcheance: string; nbParts: number }[];
  /** Only what is available, or only what is locked. */
  avoirs?: 'DISPO' | 'INDISPO';
  /** It goes to another fund: a plan may keep some of it where it is. */
  isDeplacement?: boolean;
}

export interface Achat {
  idDispositif: string;
  idFonds: string;
  montant: number;
  origineAvoirs?: string;
  /** The instruction that tells it, where the order has its own. */
  ligne?: string;
}

/** The price that an order waits for. */
export interface SeuilOrdre {
  seuil: number;
  sensPlancher: boolean;
  idInstrumentDeclenchement: string;
  type: string;
  /** The last day; half a year from now unless told. */
  fin?: string;
}

/** Money moves between funds, or between plans. */
export const isEntreFonds = ({ type }: Pick<Operation, 'type'>) => ['ARB', 'TRSF'].includes(type);

/** The given members of an operation; all others are worked out from what the order sells and buys. */
type Details = Pick<Operation, 'type' | 'codeLibelleComm'> & Partial<Operation>;

/** Parts in their smallest unit, so that sums are exact. */
const uniteOf = (idFonds: string) => 10 ** (fondsOf(idFonds).precisionParts || 4);
const unites = (idFonds: string, parts: number) => Math.round(parts * uniteOf(idFonds));

export const planOf = (saver: Saver, id: string): Plan =>
  trouve(
    saver.plans.find(({ idDispositif }) => idDispositif === id),
    'Plan inconnu',
  );

export const operationOf = (saver: Saver, id: string): Operation =>
  trouve(
    saver.operations?.find(({ idOpeInd }) => idOpeInd === id),
    'Opération inconnue',
  );

/** The parts of a plan that can be sold: other orders hold theirs back. Earliest due dates first. */
export function avoirsLibres(saver: Saver, idDispositif: string): Avoir[] {
  const libres = structuredClone(planOf(saver, idDispositif).avoirs);
  for (const { nbParts, ...retenue } of retenues(saver, idDispositif)) deplacer(libres, { ...retenue, nbParts });
  return libres.sort((a, b) => (a.echeance ?? '').localeCompare(b.echeance ?? ''));
}

/** What pending orders have still to do, by operation. */
function ordresOuverts(saver: Saver) {
  for (const operation of saver.operations ?? []) {
    if (['FIN_SAISIE', 'VALIDE'].includes(operation.statut)) executionOf(saver, operation);
  }
  return Object.entries(saver.ordres ?? {});
}

/** The parts of a plan that pending orders will sell. */
export function retenues(saver: Saver, id: string) {
  return ordresOuverts(saver)
    .flatMap(([idOperation, { mouvements }]) => mouvements.map((mouvement) => ({ ...mouvement, idOperation })))
    .filter(({ idDispositif, nbParts }) => idDispositif === id && nbParts < 0);
}

/**
 * Money of these plans changes funds, or comes in by tomorrow: who takes all of it waits for that. What others have still to
 * send, as a cheque, may never come.
 */
export const isEnMouvement = (saver: Saver, plans: readonly Plan[]) =>
  ordresOuverts(saver)
    .filter(([id]) => !saver.operations?.some((une) => une.idOpeInd === id && isEnAttente(une)))
    .flatMap(([, { mouvements }]) => mouvements)
    .filter(({ idDispositif }) => plans.some((plan) => plan.idDispositif === idDispositif))
    .some(({ isNeuf, execution }) => !!execution && (!isNeuf || execution <= joursOuvresApres(jour(), 1)));

/** New money is still to come to these plans, from a payment or the answer to a letter. A contract has its own payments. */
export const isAlimente = (saver: Saver, plans: readonly Plan[]) =>
  ordresOuverts(saver)
    .filter(([id]) => saver.operations?.some(({ idOpeInd }) => idOpeInd === id))
    .flatMap(([, { mouvements }]) => mouvements)
    .some(({ idDispositif, isNeuf }) => isNeuf && plans.some((plan) => plan.idDispositif === idDispositif));

/** What a plan is still to get from other savings. A payment comes from elsewhere. */
export const enRoute = (saver: Saver, idPlan: string) =>
  ordresOuverts(saver)
    .filter(([id]) => saver.operations?.some(({ idOpeInd, type }) => idOpeInd === id && /ARB|TRSF|ECHLEG/.test(type)))
    .flatMap(([, { mouvements }]) => mouvements)
    .filter(({ idDispositif, nbParts }) => idDispositif === idPlan && nbParts > 0);

/** A plan with what is sold, and will be placed there: its past counts that, in no fund. */
export function avecVendu(saver: Saver, plan: Plan): Plan {
  const enAttente = ordresOuverts(saver).flatMap(([id, { mouvements, vendus = [] }]) => {
    // Savings that fall due may be locked anew. Other new money comes from elsewhere.
    const isEchue = saver.operations?.some(({ idOpeInd, type }) => idOpeInd === id && type === 'ECHLEG');
    const achats = mouvements.filter(({ nbParts, isNeuf }) => nbParts > 0 && (!isNeuf || isEchue));
    const ventes = mouvements.filter(({ nbParts }) => nbParts < 0);
    const [aVendre, aPlacer] = [ventes, achats].map((siens) => somme(siens.map(({ montant }) => montant)));
    const part = Math.max(0, 1 - aVendre / aPlacer);
    const vendu = vendus.length ? totalOf(vendus) : { montant: 1, verse: 1 };
    return achats
      .filter(({ idDispositif }) => idDispositif === plan.idDispositif)
      .map(({ montant, echeance }) => ({
        ...avoir(ATTENTE.id, montant * part, echeance),
        verse: (montant * part * vendu.verse) / vendu.montant,
      }))
      .filter(({ nbParts }) => nbParts);
  });
  return { ...plan, avoirs: [...plan.avoirs, ...enAttente] };
}

/** Adds parts to what is held, or takes them out of it: answers what was paid in for those that leave. */
export function deplacer(avoirs: Avoir[], { idFonds, nbParts, echeance, verse }: Avoir): number {
  let reste = unites(idFonds, nbParts);
  let sorti = 0;
  const memes = avoirs.filter((avoir) => avoir.idFonds === idFonds && avoir.echeance === echeance);
  if (reste > 0 && !memes.length) avoirs.push({ idFonds, nbParts, echeance, verse });
  else {
    for (const avoir of memes) {
      const tenues = unites(idFonds, avoir.nbParts);
      const change = Math.max(reste, -tenues);
      const avant = verseOf(avoir);
      // What leaves takes its share, unless an order has set that aside before.
      const part =
        change < 0 && verse === undefined
          ? (avant * change) / tenues
          : (verseOf({ idFonds, nbParts, verse }) * change) / Math.abs(unites(idFonds, nbParts));
      if (!change) continue;
      avoir.nbParts = (tenues + change) / uniteOf(idFonds);
      avoir.verse = avant + part;
      sorti -= Math.min(0, part);
      reste -= change;
      if (!reste) break;
    }
    for (const vide of memes.filter((avoir) => !avoir.nbParts)) avoirs.splice(avoirs.indexOf(vide), 1);
  }
  return sorti;
}

/** An order tells available parts as of a day that has passed. */
const echu = () => minuit(jour(-1));

/** The saver has retired: what plans for that hold is available, also where it is being sold. */
export function libererRetraite(saver: Saver) {
  saver.individu.flagRetraiteJustifiee = true;
  const liberer = <T extends Avoir>(avoir: T): T =>
    avoir.echeance === RETRAITE ? { ...avoir, echeance: undefined } : avoir;
  const plans = saver.plans.filter(({ codeRegroupement }) => codeRegroupement === 'ER');
  for (const plan of plans) {
    const avoirs: Avoir[] = [];
    for (const avoir of plan.avoirs) deplacer(avoirs, liberer(avoir));
    plan.avoirs = avoirs;
  }
  const isLibere = ({ idDispositif }: Pick<MouvementParts, 'idDispositif'>) =>
    plans.some((plan) => plan.idDispositif === idDispositif);
  for (const [id, execution] of ordresOuverts(saver)) {
    execution.mouvements = execution.mouvements.map((un) => (isLibere(un) ? liberer(un) : un));
    const { instructions = [], dateDeLaDemande = jour() } =
      saver.operations?.find(({ idOpeInd }) => idOpeInd === id) ?? {};
    for (const instruction of instructions.filter(isLibere)) {
      // A later day would be one that the saver had chosen.
      if (instruction.dateEcheance?.startsWith(RETRAITE)) instruction.dateEcheance = minuit(veille(dateDeLaDemande));
    }
  }
}

/** The compartments of a retirement contract that still takes orders. */
export function contratOuvert({ plans }: Saver, idContrat: string, affilie: string): Plan[] {
  const siens = plans.filter(
    (plan) => plan.idContratPER === idContrat && plan.numeroAffilieRetraite === affilie && !plan.dateRente,
  );
  if (!siens.length) throw new Refus(404, 'Contrat inconnu.');
  return siens;
}

/** A piloted plan invests as its grid says, or else as it does today: where its money buys some part. */
function investir(
  plan: Plan,
  idFonds: string,
  montant: number,
  fonds = fondsOuverts(plan),
): { idFonds: string; montant: number }[] {
  if (!isPilote(plan)) return [{ idFonds, montant }];
  const tenus = fonds.map((id) => valeurOf(plan.avoirs.filter((avoir) => avoir.idFonds === id)));
  const voulus = fonds.map((id) => getCibles(plan).find(({ idFonds }) => idFonds === id)?.pourcentage ?? 0);
  const poids = [voulus, tenus].find((parts) => parts.some(Boolean)) ?? fonds.map(() => 1);
  const parts = partager(montant, poids);
  const places = fonds.map((id, i) => ({ idFonds: id, montant: parts[i] })).filter((part) => part.montant > 0);
  const utiles = places.filter((part) => avoir(part.idFonds, part.montant).nbParts);
  if (!utiles.length || utiles.length === places.length) return places;
  return investir(
    plan,
    idFonds,
    montant,
    utiles.map((part) => part.idFonds),
  );
}

/** Runs a change on a draft of the saver. Nothing holds before `garder`; what throws leaves no trace. */
export function essayer<T>(saver: Saver, changement: (brouillon: Saver) => T): { reponse: T; garder: () => void } {
  const brouillon = structuredClone(saver);
  const reponse = changement(brouillon);
  return { reponse, garder: () => void Object.assign(saver, brouillon) };
}

/** How the order at hand has come. */
export const canalOf = ({ canal }: Saver) => canal ?? 'INTERNET';

/**
 * An order on a saver's plans: sell, buy, then record. It throws what refuses it. Recording changes the saver, so it runs
 * on a draft: within `soumettre`, or `essayer` for a simulation. The plans change later, on the order's own days: see
 * `vie.ts`. A retirement contract has operations of its own kind: there the order ends with `retenir`.
 */
export class Ordre {
  readonly mouvements: MouvementParts[] = [];
  /** Parts of each fund. */
  private readonly vendues = new Map<string, number>();
  private readonly saver: Saver;

  constructor(saver: Saver) {
    this.saver = saver;
  }

  /** Answers what was sold, one movement for each due date. */
  vendre({ idDispositif, idFonds, nbParts, echeances, avoirs, isDeplacement }: Vente): MouvementParts[] {
    const libres = this.getLibres(idDispositif).filter(
      (avoir) =>
        avoir.idFonds === idFonds &&
        (!avoirs || isDisponible(avoir) === (avoirs === 'DISPO')) &&
        (!isDeplacement || isDeplacable(avoir)),
    );
    const lignes = echeances?.length ? echeances : [{ dateEcheance: '', nbParts }];
    const total = lignes.reduce((parts, ligne) => parts + unites(idFonds, ligne.nbParts), 0);
    if (!(nbParts > 0))
      throw new Refus(
        422,
        `Aucune part de ${fondsOf(idFonds).libelle} à vendre.`,
        `No units of ${getNomAnglais(idFonds)} to sell.`,
      );
    if (total !== unites(idFonds, nbParts)) throw new Refus(422, 'Les échéances ne font pas le total des parts.');
    const vendus = lignes.flatMap((ligne) => this.prendre(idDispositif, idFonds, libres, ligne));
    this.mouvements.push(...vendus);
    return vendus;
  }

  private getLibres(idDispositif: string): Avoir[] {
    const libres = avoirsLibres(this.saver, idDispositif);
    const vendus = this.mouvements.filter((autre) => autre.idDispositif === idDispositif && autre.nbParts < 0);
    for (const vendu of vendus) deplacer(libres, vendu);
    return libres;
  }

  private prendre(
    idDispositif: string,
    idFonds: string,
    libres: Avoir[],
    ligne: { dateEcheance: string; nbParts: number },
  ): MouvementParts[] {
    const jourVoulu = ligne.dateEcheance.slice(0, 10);
    const datees = libres.filter(({ echeance }) => echeance === jourVoulu);
    // Available parts have no date of their own: they are told, and come back, as of a day that has passed.
    const dispo = jourVoulu <= jour() ? libres.filter(({ echeance }) => !echeance) : [];
    const choisies = !jourVoulu ? libres : datees.length ? datees : dispo;
    const voulues = unites(idFonds, ligne.nbParts);
    const total = choisies.reduce((parts, { nbParts }) => parts + unites(idFonds, nbParts), 0);
    if (voulues > total)
      throw new Refus(
        422,
        `Vous n'avez pas autant de parts de ${fondsOf(idFonds).libelle}.`,
        `You do not have that many units of ${getNomAnglais(idFonds)}.`,
      );
    let vues = 0;
    let vendues = 0;
    return choisies.flatMap((avoir): MouvementParts[] => {
      const tenues = unites(idFonds, avoir.nbParts);
      vues += tenues;
      const prises = Math.round((voulues * vues) / total) - vendues;
      if (!prises) return [];
      vendues += prises;
      const nbParts = prises / uniteOf(idFonds);
      const sortie = { idFonds, nbParts: -nbParts, echeance: avoir.echeance };
      const verse = deplacer([avoir], sortie);
      return [{ ...sortie, idDispositif, montant: this.valoriser(idDispositif, { idFonds, nbParts }), verse }];
    });
  }

  /** The sale of a fund has one price: the amounts of its pieces add up to that of the whole. */
  private valoriser(idDispositif: string, { idFonds, nbParts }: Avoir): number {
    const cle = `${idDispositif}/${idFonds}`;
    const avant = this.vendues.get(cle) ?? 0;
    const apres = round(avant + nbParts, 6);
    this.vendues.set(cle, apres);
    return somme([montantOf({ idFonds, nbParts: apres }), -montantOf({ idFonds, nbParts: avant })]);
  }

  /**
   * Money from a sale keeps its due date; new money is locked as the plan wants it. A retirement plan locks all savings. A piloted
   * plan takes its money on any of its funds, and shares it out; what it holds moves as its manager says.
   */
  acheter({ idDispositif, idFonds, montant, ...details }: Achat, vendu?: MouvementParts) {
    const plan = planOf(this.saver, idDispositif);
    if (!fondsOuverts(plan).includes(idFonds))
      throw new Refus(422, `Le fonds ${idFonds} est fermé.`, `The fund ${idFonds} is closed.`);
    if (!(montant > 0)) throw new Refus(422, 'Aucun montant à placer.');
    const isInterne = vendu?.idDispositif === idDispositif;
    const garde = vendu && (!isPourRetraite(plan) || isPourRetraite(planOf(this.saver, vendu.idDispositif)));
    const echeance = garde ? vendu.echeance : blocageOf(this.saver, plan);
    const neuf = !vendu && { isNeuf: true, liberation: liberationOf(this.saver, plan) };
    for (const part of isInterne ? [{ idFonds, montant }] : investir(plan, idFonds, montant)) {
      const { nbParts } = avoir(part.idFonds, part.montant);
      this.placer({ ...part, ...details, idDispositif, nbParts, echeance, ...neuf });
    }
  }

  /** A due date, or one of the saver and the employer, may bring less than a part costs: then it buys together with another one. */
  private placer(achat: MouvementParts) {
    const cleDe = ({ idDispositif, idFonds, ligne }: MouvementParts) => [idDispositif, idFonds, ligne].join('/');
    const autres = this.mouvements.filter(
      (un) => un.nbParts >= 0 && cleDe(un) === cleDe(achat) && !(un.nbParts && achat.nbParts),
    );
    const autre = autres.find(({ origineAvoirs }) => origineAvoirs === achat.origineAvoirs) ?? autres.at(0);
    if (!autre) return void this.mouvements.push(achat);
    const montant = somme([autre.montant, achat.montant]);
    const { nbParts } = avoir(achat.idFonds, montant);
    const { origineAvoirs } = autre.origineAvoirs === 'ABD' ? achat : autre;
    Object.assign(autre, autre.nbParts ? {} : achat, { montant, nbParts, origineAvoirs });
  }

  /**
   * Places what was sold, less a price, in some funds of a plan. Each of them gets its amount whole, and its part of every due
   * date.
   */
  replacer(idDispositif: string, vendus: MouvementParts[], poids: Record<string, number>, prix = 0) {
    const fonds = Object.entries(poids).filter(([, poid]) => poid > 0);
    const montants = partager(
      somme([...vendus.map(({ montant }) => montant), -prix]),
      fonds.map(([, poid]) => poid),
    );
    for (const [i, [idFonds]] of fonds.entries()) {
      const parts = partager(
        montants[i],
        vendus.map(({ montant }) => montant),
      );
      for (const [n, vendu] of vendus.entries()) {
        if (parts[n]) this.acheter({ idDispositif, idFonds, montant: parts[n] }, vendu);
      }
    }
  }

  /** Makes the order an operation, which the journal, the details and the home read. */
  enregistrer(
    details: Details,
    { seuil, regler }: { seuil?: SeuilOrdre; regler?: (operation: Operation) => void } = {},
  ): Operation {
    const idOpeInd = randomUUID().slice(0, 8).toUpperCase();
    const instructions = this.getInstructions(idOpeInd, details.type);
    if (seuil) modifier(instructions[0], attente(seuil, instructions[0].idFonds));
    const ventes = this.mouvements.filter(({ nbParts }) => nbParts < 0);
    const montantBrut = somme((ventes.length ? ventes : this.mouvements).map(({ montant }) => montant));
    const frais = somme((details.frais ?? []).map(({ montantTTC }) => montantTTC));
    const [premier] = this.mouvements;
    const operation: Operation = {
      idOpeInd,
      idEnt: premier ? planOf(this.saver, premier.idDispositif).idEntreprise : this.saver.individu.idEntreprise,
      idInd: this.saver.individu.id,
      statut: 'FIN_SAISIE',
      canalValidation: canalOf(this.saver),
      operationAnnulable: true,
      dateDeLaDemande: jour(),
      montantBrut,
      montantNet: somme([montantBrut, -frais]),
      instructions,
      ...details,
    };
    this.saver.operations = [operation, ...(this.saver.operations ?? [])];
    this.retenir(idOpeInd);
    regler?.(operation);
    if (!isAttendu(operation)) planifier(this.saver, operation);
    else if (seuil && isAtteint(instructions[0]) && !isAProuver(operation)) partir(this.saver, operation);
    noter(this.saver, operation, 'DEMANDE');
    return operation;
  }

  /** Answers an employer's option form, which keeps all that it said. It can be answered anew until its deadline. */
  repondre(bulletin: Operation, reponse: Partial<Operation> = {}): Operation {
    modifier(bulletin, {
      statut: 'FIN_SAISIE',
      // Without an answer nobody has asked for it.
      canalValidation: bulletin.canalValidation === 'DEFAUT' ? 'DEFAUT' : canalOf(this.saver),
      operationAnnulable: true,
      dateDeLaDemande: jour(),
      ...reponse,
      instructions: reponse.instructions ?? this.getInstructions(bulletin.idOpeInd, bulletin.type),
    });
    this.retenir(bulletin.idOpeInd);
    if (!isImmobile(this.saver, bulletin)) planifier(this.saver, bulletin);
    noter(this.saver, bulletin, 'DEMANDE');
    return bulletin;
  }

  /** Holds back what the order sells, until its days come. */
  retenir(id: string, details: Omit<Execution, 'mouvements'> = {}): Execution {
    const vain = this.mouvements.find(({ nbParts }) => !nbParts);
    if (vain)
      throw new Refus(
        422,
        `C'est moins que le prix d'une part de ${fondsOf(vain.idFonds).libelle}.`,
        `This is less than the price of one unit of ${getNomAnglais(vain.idFonds)}.`,
      );
    const execution = { ...details, mouvements: this.mouvements };
    this.saver.ordres = { ...this.saver.ordres, [id]: execution };
    return execution;
  }

  /** Each due date sold is an instruction, and each fund bought. */
  private getInstructions(idOpeInd: string, type: Operation['type']): Instruction[] {
    const bouge =
      this.mouvements.some(({ nbParts }) => nbParts < 0) && this.mouvements.some(({ nbParts }) => nbParts > 0);
    const lignes = new Map<string, MouvementParts[]>();
    for (const mouvement of this.mouvements) {
      const { idDispositif, idFonds, nbParts, echeance, origineAvoirs } = mouvement;
      const key = [nbParts < 0, idDispositif, idFonds, origineAvoirs, nbParts < 0 && echeance].join('/');
      lignes.set(key, [...(lignes.get(key) ?? []), mouvement]);
    }
    return [...lignes.values()].map((mouvements, i) => {
      const [premier] = mouvements;
      const idInstruction = String(i + 1);
      for (const mouvement of mouvements) mouvement.ligne ??= idInstruction;
      return {
        ...instructionOf(planOf(this.saver, premier.idDispositif), { ...premier, ...totalOf(mouvements) }, type),
        ...(bouge && { indicateurArbitrage: premier.nbParts < 0 ? ('Source' as const) : ('Cible' as const) }),
        idInstruction,
        idOpeInd,
      };
    });
  }
}

/** The parts and euros of one fund, and what was paid in for those that are sold. */
export const totalOf = (mouvements: readonly MouvementParts[]) => ({
  nbParts: somme(
    mouvements.map(({ nbParts }) => nbParts),
    fondsOf(mouvements[0].idFonds).precisionParts || 4,
  ),
  montant: somme(mouvements.map(({ montant }) => montant)),
  verse: somme(mouvements.map(({ verse = 0 }) => verse)),
});

export function instructionOf(
  plan: Plan,
  { idFonds, nbParts, montant, echeance, origineAvoirs }: MouvementParts,
  type: Operation['type'],
): Omit<Instruction, 'idInstruction' | 'idOpeInd'> {
  const { libelle, SRRI, vl, periodiciteVl } = fondsOf(idFonds);
  return {
    type: isEntreFonds({ type }) ? 'ARB' : nbParts < 0 ? 'RACH_TIT' : 'SOUS',
    statut: 'FIN_SAISIE',
    idDispositif: plan.idDispositif,
    nomDispositif: plan.libelleDispositif,
    typeDispositif: plan.typeDispositif,
    libelleDispositifMetier: plan.libelleDispositifMetier ?? plan.libelleDispositif,
    modeDeGestion: isPilote(plan) ? 'Piloté' : 'Libre',
    naturePoche: plan.naturePoche,
    idFonds,
    codeFonds: `F${idFonds}`,
    nomFonds: libelle,
    fondsRisque: SRRI,
    origineAvoirs,
    montantNet: montant,
    nombreDeParts: Math.abs(nbParts),
    dateEcheance: nbParts < 0 ? (echeance ? minuit(echeance) : echu()) : undefined,
    derniereVl: vl,
    periodVLFonds: periodiciteVl,
  };
}

function attente(
  { seuil, sensPlancher, idInstrumentDeclenchement, type, fin = jourDansMois(MOIS_ATTENTE) }: SeuilOrdre,
  idFonds = '',
): Partial<Instruction> {
  const isPropre = type === 'VPP';
  return {
    sensDeclenchement: sensPlancher ? 'PLANCHER' : 'PLAFOND',
    coursLimite: seuil,
    datePeremption: minuit(fin),
    idSousJacent: isPropre ? idFonds : idInstrumentDeclenchement,
    libelleSousJacent: isPropre ? fondsOf(idFonds).libelle : idInstrumentDeclenchement,
  };
}

/** Advice that was stopped meanwhile stays so. */
export const changerProjet = (saver: Saver, { idDispositif, ...projet }: ProjetDivep) => {
  saver.projetsDivep = saver.projetsDivep?.map((autre) =>
    autre.idDispositif === idDispositif && autre.statutProjet ? { idDispositif, ...projet } : autre,
  );
};

/** Money that was ordered under another risk has come, or stays: the plan follows its own once nothing moves. */
export function noterPilotage(plan: Plan, avant?: ProfilPilotage) {
  if (avant && !isDeepStrictEqual(avant, plan.profilePilotageDto)) plan.pilotageSuivi = avant;
}

/** An order that ends without a price holds nothing back: that follows a risk which was chosen meanwhile. */
export function liberer({ ordres = {}, plans }: Saver, { idOpeInd }: Operation) {
  const { mouvements = [], pilotagesAvant = {} } = ordres[idOpeInd] ?? {};
  const quittes = mouvements.filter(({ nbParts }) => nbParts < 0).map(({ idDispositif }) => idDispositif);
  for (const plan of plans.filter(({ idDispositif }) => quittes.includes(idDispositif))) {
    noterPilotage(plan, pilotagesAvant[plan.idDispositif]);
  }
  delete ordres[idOpeInd];
}

/** Another risk or date, or the last one again: what is on its way follows it once it is there. */
export function changerPilotage(saver: Saver, plan: Plan, apres?: ProfilPilotage) {
  const { idDispositif, profilePilotageDto: avant } = plan;
  plan.profilePilotageDto = apres;
  for (const [, execution] of ordresOuverts(saver)) {
    if (execution.mouvements.some((mouvement) => mouvement.idDispositif === idDispositif))
      execution.pilotagesAvant = { [idDispositif]: avant, ...execution.pilotagesAvant };
  }
}

/** Cancels an order that has no price yet. */
export function annuler(saver: Saver, operation: Operation) {
  const { idOpeInd, statut, operationAnnulable, reglements } = operation;
  if (!operationAnnulable || !['FIN_SAISIE', 'VALIDE'].includes(statut)) {
    throw new Refus(409, 'Il est trop tard pour annuler.', 'It is too late to cancel.');
  }
  const { projet, pilotage } = saver.ordres?.[idOpeInd] ?? {};
  liberer(saver, operation);
  rendreAbondement(saver, operation);
  rendreDettes(saver, reglements);
  if (projet) changerProjet(saver, projet);
  modifier(operation, { statut: 'ANNULE', operationAnnulable: false });
  // Only now: an open order would be money on its way.
  if (pilotage) changerPilotage(saver, planOf(saver, pilotage.idDispositif), pilotage.avant);
  for (const instruction of operation.instructions ?? []) instruction.statut = 'ANNULE';
  if (statut === 'VALIDE') rembourser(operation);
  quitterDemande(saver, operation);
  noter(saver, operation, 'ANNULATION');
}
