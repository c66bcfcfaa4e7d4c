import { randomUUID } from 'node:crypto';
import type { ProjetDivep } from '../src/app/core/dispositifs/dispositifs.model.ts';
import type { Evenement, Instruction, Operation, StatutOperation } from '../src/app/core/operation/operation.model.ts';
import { consommer } from './abondement.ts';
import { fondsOf, prochaineVl } from './fonds.ts';
import { jour, jourDansMois, minuit } from './jours.ts';
import {
  type Avoir,
  dansAnnees,
  fondsOuverts,
  isDisponible,
  isPilote,
  montantOf,
  type Plan,
  round,
  somme,
} from './portefeuille.ts';
import { Refus, trouve } from './refus.ts';
import type { MouvementParts, Saver } from './savers/saver.ts';

const RETRAITE = '2100-01-01';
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
}

export interface Achat {
  idDispositif: string;
  idFonds: string;
  montant: number;
  origineAvoirs?: string;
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

/** The given members of an operation; all others are worked out from what the order sells and buys. */
type Details = Pick<Operation, 'type' | 'codeLibelleComm'> & Partial<Operation>;

/** Parts in their smallest unit, so that sums are exact. */
const uniteOf = (idFonds: string) => 10 ** (fondsOf(idFonds).precisionParts || 4);
const unites = (idFonds: string, parts: number) => Math.round(parts * uniteOf(idFonds));

const planOf = (saver: Saver, id: string): Plan =>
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

/** The parts of a plan that pending orders will sell. */
export const retenues = (saver: Saver, id: string) =>
  Object.entries(saver.ordres ?? {})
    .filter(([, { attend }]) => attend)
    .flatMap(([idOperation, { mouvements }]) => mouvements.map((mouvement) => ({ ...mouvement, idOperation })))
    .filter(({ idDispositif, nbParts }) => idDispositif === id && nbParts < 0);

/** Adds parts to what is held, or takes them out of it: false when they are not there. */
function deplacer(avoirs: Avoir[], { idFonds, nbParts, echeance }: Avoir): boolean {
  let reste = unites(idFonds, nbParts);
  const memes = avoirs.filter((avoir) => avoir.idFonds === idFonds && avoir.echeance === echeance);
  if (reste > 0 && !memes.length) avoirs.push({ idFonds, nbParts, echeance });
  else {
    for (const avoir of memes) {
      const tenues = unites(idFonds, avoir.nbParts);
      const change = Math.max(reste, -tenues);
      avoir.nbParts = (tenues + change) / uniteOf(idFonds);
      reste -= change;
      if (!reste) break;
    }
    for (const vide of memes.filter((avoir) => !avoir.nbParts)) avoirs.splice(avoirs.indexOf(vide), 1);
    return !reste;
  }
  return true;
}

const appliquer = (saver: Saver, mouvements: MouvementParts[], sens: 1 | -1) =>
  mouvements.every(({ idDispositif, idFonds, nbParts, echeance }) =>
    deplacer(planOf(saver, idDispositif).avoirs, { idFonds, nbParts: sens * nbParts, echeance }),
  );

/** Until when new money is locked. */
const blocageOf = ({ codeRegroupement, dureeBlocage = 5 }: Plan) =>
  codeRegroupement === 'ES' ? dansAnnees(dureeBlocage) : RETRAITE;

/** A piloted plan invests as it does today, or in equal parts while it is empty. */
function partager(plan: Plan, idFonds: string, montant: number): { idFonds: string; montant: number }[] {
  if (!isPilote(plan)) return [{ idFonds, montant }];
  const fonds = fondsOuverts(plan);
  const tenus = fonds.map((id) => somme(plan.avoirs.filter((avoir) => avoir.idFonds === id).map(montantOf)));
  const total = somme(tenus);
  let reste = montant;
  return fonds
    .map((id, i) => {
      const part = total ? tenus[i] / total : 1 / fonds.length;
      const pris = i === fonds.length - 1 ? reste : round(montant * part);
      reste = round(reste - pris);
      return { idFonds: id, montant: pris };
    })
    .filter((ligne) => ligne.montant > 0);
}

/** Runs a change on a draft of the saver. Nothing holds before `garder`; what throws leaves no trace. */
export function essayer<T>(saver: Saver, changement: (brouillon: Saver) => T): { reponse: T; garder: () => void } {
  const brouillon = structuredClone(saver);
  const reponse = changement(brouillon);
  return { reponse, garder: () => void Object.assign(saver, brouillon) };
}

/**
 * An order on a saver's plans: sell, buy, then record. It throws what refuses it, and changes the saver on the way, so
 * it runs on a draft: within `soumettre`, or `essayer` for a simulation. A retirement contract has operations of its own
 * kind: there the order ends without `enregistrer`, and stands in `saver.operationsPer`.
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
  vendre({ idDispositif, idFonds, nbParts, echeances, avoirs }: Vente): MouvementParts[] {
    const libres = avoirsLibres(this.saver, idDispositif).filter(
      (avoir) => avoir.idFonds === idFonds && (!avoirs || isDisponible(avoir) === (avoirs === 'DISPO')),
    );
    const lignes = echeances?.length ? echeances : [{ dateEcheance: '', nbParts }];
    const total = lignes.reduce((parts, ligne) => parts + unites(idFonds, ligne.nbParts), 0);
    if (!(nbParts > 0)) throw new Refus(422, `Aucune part de ${fondsOf(idFonds).libelle} à vendre.`);
    if (total !== unites(idFonds, nbParts)) throw new Refus(422, 'Les échéances ne font pas le total des parts.');
    const vendus = lignes.flatMap((ligne) => this.prendre(idDispositif, idFonds, libres, ligne));
    this.ajouter(vendus);
    return vendus;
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
    if (voulues > total) throw new Refus(422, `Vous n'avez pas autant de parts de ${fondsOf(idFonds).libelle}.`);
    let vues = 0;
    let vendues = 0;
    return choisies.flatMap((avoir): MouvementParts[] => {
      const tenues = unites(idFonds, avoir.nbParts);
      vues += tenues;
      const prises = Math.round((voulues * vues) / total) - vendues;
      if (!prises) return [];
      vendues += prises;
      const nbParts = prises / uniteOf(idFonds);
      avoir.nbParts = (tenues - prises) / uniteOf(idFonds);
      const montant = this.valoriser(idDispositif, { idFonds, nbParts });
      return [{ idDispositif, idFonds, nbParts: -nbParts, montant, echeance: avoir.echeance }];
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
   * Money from a sale keeps its due date; new money is locked as the plan wants it. A retirement plan locks all. A piloted
   * plan takes its money on any of its funds, and shares it out.
   */
  acheter({ idDispositif, idFonds, montant, origineAvoirs }: Achat, vendu?: MouvementParts) {
    const plan = planOf(this.saver, idDispositif);
    if (!fondsOuverts(plan).includes(idFonds)) throw new Refus(422, `Le fonds ${idFonds} est fermé.`);
    if (!(montant > 0)) throw new Refus(422, 'Aucun montant à placer.');
    const garde = vendu && (plan.codeRegroupement === 'ES' || vendu.idDispositif === idDispositif);
    const echeance = garde ? vendu.echeance : blocageOf(plan);
    this.ajouter(
      partager(plan, idFonds, montant).map((part) => {
        const { vl, precisionParts } = fondsOf(part.idFonds);
        const nbParts = round(part.montant / vl, precisionParts || 4);
        return { ...part, idDispositif, nbParts, echeance, origineAvoirs };
      }),
    );
  }

  private ajouter(mouvements: MouvementParts[]) {
    appliquer(this.saver, mouvements, 1);
    this.mouvements.push(...mouvements);
  }

  /**
   * Makes the order an operation, which the journal, the details and the home read. With a `seuil`, or when it
   * `attend` (a cheque, a card), nothing moves before it is booked.
   */
  enregistrer(details: Details, { seuil, attend = !!seuil }: { seuil?: SeuilOrdre; attend?: boolean } = {}): Operation {
    const idOpeInd = randomUUID().slice(0, 8).toUpperCase();
    const instructions = this.getInstructions(idOpeInd, details.type);
    if (seuil) Object.assign(instructions[0], attente(seuil, instructions[0].idFonds));
    const ventes = this.mouvements.filter(({ nbParts }) => nbParts < 0);
    const montantBrut = somme((ventes.length ? ventes : this.mouvements).map(({ montant }) => montant));
    const frais = somme((details.frais ?? []).map(({ montantTTC }) => montantTTC));
    const jours = this.mouvements.map((mouvement) => this.getJours(mouvement));
    const dernier = (list: string[]) => (list.length ? minuit(list.sort().at(-1)!) : undefined);
    const [premier] = this.mouvements;
    const operation: Operation = {
      idOpeInd,
      idEnt: premier ? planOf(this.saver, premier.idDispositif).idEntreprise : this.saver.individu.idEntreprise,
      idInd: this.saver.individu.id,
      statut: 'FIN_SAISIE',
      canalValidation: 'INTERNET',
      operationAnnulable: true,
      dateDeLaDemande: jour(),
      datePrevComptaFCP: dernier(jours.map(({ execution }) => execution)),
      datePrevReglementFCP: details.type.startsWith('RACH')
        ? dernier(jours.map(({ denouement }) => denouement))
        : undefined,
      montantBrut,
      montantNet: somme([montantBrut, -frais]),
      instructions,
      ...details,
    };
    this.saver.operations = [operation, ...(this.saver.operations ?? [])];
    this.retenir(operation, attend);
    return operation;
  }

  /** Answers an employer's option form, which keeps all that it said. The money comes when it is booked. */
  repondre(bulletin: Operation, reponse: Partial<Operation> = {}): Operation {
    const instructions = this.getInstructions(bulletin.idOpeInd, bulletin.type);
    Object.assign(bulletin, {
      statut: 'FIN_SAISIE',
      operationAnnulable: true,
      dateDeLaDemande: jour(),
      instructions,
      ...reponse,
    });
    this.retenir(bulletin, true);
    return bulletin;
  }

  private retenir(operation: Operation, attend: boolean) {
    if (attend) appliquer(this.saver, this.mouvements, -1);
    this.saver.ordres = { ...this.saver.ordres, [operation.idOpeInd]: { attend, mouvements: this.mouvements } };
    noter(this.saver, operation, 'DEMANDE');
  }

  /** The days of the price and of the settlement. What is sold is settled before anything is bought with it. */
  private getJours({ idFonds, nbParts }: Pick<MouvementParts, 'idFonds' | 'nbParts'>) {
    if (nbParts < 0) return prochaineVl(idFonds);
    const ventes = this.mouvements.filter((autre) => autre.nbParts < 0).map((vente) => prochaineVl(vente.idFonds));
    return prochaineVl(
      idFonds,
      ventes
        .map(({ denouement }) => denouement)
        .sort()
        .at(-1),
    );
  }

  /** Each due date sold is an instruction, and each fund bought. */
  private getInstructions(idOpeInd: string, type: Operation['type']): Instruction[] {
    const bouge =
      this.mouvements.some(({ nbParts }) => nbParts < 0) && this.mouvements.some(({ nbParts }) => nbParts > 0);
    const lignes = new Map<string, MouvementParts>();
    for (const mouvement of this.mouvements) {
      const { idDispositif, idFonds, nbParts, montant, echeance, origineAvoirs } = mouvement;
      const key = [nbParts < 0, idDispositif, idFonds, origineAvoirs, nbParts < 0 && echeance].join('/');
      const ligne = lignes.get(key);
      lignes.set(key, {
        ...mouvement,
        nbParts: somme([ligne?.nbParts ?? 0, nbParts], 4),
        montant: somme([ligne?.montant ?? 0, montant]),
      });
    }
    return [...lignes.values()].map((ligne, i) => ({
      ...instructionOf(planOf(this.saver, ligne.idDispositif), ligne, type, this.getJours(ligne)),
      ...(bouge && { indicateurArbitrage: ligne.nbParts < 0 ? 'Source' : 'Cible' }),
      idInstruction: String(i + 1),
      idOpeInd,
    }));
  }
}

function instructionOf(
  plan: Plan,
  { idFonds, nbParts, montant, echeance, origineAvoirs }: MouvementParts,
  type: string,
  { execution, denouement }: ReturnType<typeof prochaineVl>,
) {
  const { libelle, SRRI, vl, periodiciteVl } = fondsOf(idFonds);
  return {
    type: type === 'ARB' ? 'ARB' : nbParts < 0 ? 'RACH_TIT' : 'SOUS',
    statut: 'FIN_SAISIE',
    idDispositif: plan.idDispositif,
    nomDispositif: plan.libelleDispositif,
    typeDispositif: plan.typeDispositif,
    libelleDispositifMetier: plan.libelleDispositifMetier ?? plan.libelleDispositif,
    modeDeGestion: isPilote(plan) ? ('Piloté' as const) : ('Libre' as const),
    naturePoche: plan.naturePoche,
    idFonds,
    codeFonds: `F${idFonds}`,
    nomFonds: libelle,
    fondsRisque: SRRI,
    origineAvoirs,
    montantNet: montant,
    nombreDeParts: Math.abs(nbParts),
    dateEcheance: nbParts < 0 ? minuit(echeance ?? jour(-1)) : undefined,
    dateVlExecution: minuit(execution),
    dateDenouement: minuit(denouement),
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
    // An order has no price day before its price is reached.
    dateVlExecution: undefined,
    dateDenouement: undefined,
  };
}

/** Answers to the employer's letters that can be given anew. */
const A_MODIFIER: Record<string, Evenement['codeAlerteActive']> = {
  INT: 'BO-A-MODIFIER',
  RSP: 'BO-A-MODIFIER',
  VVENT: 'CET-A-MODIFIER',
  ECHLEG: 'ECHLEG-A-MODIFIER',
};

/** The journal calls a letter by its name. */
export const getCodeEvenement = ({ type, casDeGestion = '' }: Operation, quoi: 'DEMANDE' | 'COMPTA' | 'ANNULATION') =>
  `EVT-OPE-${A_MODIFIER[casDeGestion] ? casDeGestion : type}-${quoi}`;

/** Tells the journal what became of an operation. */
export function noter(saver: Saver, operation: Operation, quoi: 'DEMANDE' | 'COMPTA' | 'ANNULATION') {
  const { idOpeInd, montantNet, casDeGestion = '' } = operation;
  // Only the last answer can be changed, until it is booked.
  for (const autre of saver.evenements ?? []) {
    if (autre.idEntiteDeclenchement === idOpeInd) autre.codeAlerteActive = undefined;
  }
  raconter(saver, getCodeEvenement(operation, quoi), montantNet, {
    entiteDeclenchement: 'OPERATION_IND',
    idEntiteDeclenchement: idOpeInd,
    codeAlerteActive: quoi === 'DEMANDE' ? A_MODIFIER[casDeGestion] : undefined,
  });
}

/** Adds a line to the journal, about an amount. */
export function raconter(saver: Saver, codeProduit: string, montant?: number, changes?: Partial<Evenement>) {
  const evenement: Evenement = {
    id: randomUUID(),
    categoriePortail: 'OPERATION',
    creDate: new Date().toISOString().replace('Z', '+0000'),
    codeProduit,
    flagFiltrageOiWebSal: true,
    data: JSON.stringify({ MT_NET: montant }),
    ...changes,
  };
  saver.evenements = [evenement, ...(saver.evenements ?? [])];
}

/** Takes back what an order did to the plans: what it sold is held again, what it bought is gone. */
export function defaire(saver: Saver, idOpeInd: string) {
  const ordre = saver.ordres?.[idOpeInd];
  if (ordre && !ordre.attend && !appliquer(saver, ordre.mouvements, -1)) {
    throw new Refus(409, "Cet argent a été déplacé depuis\u00a0: annulez d'abord le dernier ordre.");
  }
  delete saver.ordres?.[idOpeInd];
}

const changerProjet = (saver: Saver, { idDispositif, ...projet }: ProjetDivep) => {
  saver.projetsDivep = saver.projetsDivep?.map((autre) =>
    autre.idDispositif === idDispositif ? { idDispositif, ...projet } : autre,
  );
};

/** The request waits neither for documents nor for a cheque any more. */
const fermerDemande = (saver: Saver, { idDS }: Operation) => {
  saver.demandes = saver.demandes?.filter(({ id }) => id !== idDS);
};

/** Cancels an order that was not booked. */
export function annuler(saver: Saver, operation: Operation) {
  const { idOpeInd, statut, operationAnnulable, montantBrutAbondement } = operation;
  if (!operationAnnulable || !['FIN_SAISIE', 'VALIDE'].includes(statut)) {
    throw new Refus(409, 'Il est trop tard pour annuler.');
  }
  const projet = saver.ordres?.[idOpeInd]?.projet;
  defaire(saver, idOpeInd);
  // The employer's top-up can be earned again.
  consommer(saver, { mtAbondementBrut: -(montantBrutAbondement ?? 0) });
  if (projet) changerProjet(saver, projet);
  Object.assign(operation, { statut: 'ANNULE', operationAnnulable: false });
  for (const instruction of operation.instructions ?? []) instruction.statut = 'ANNULE';
  fermerDemande(saver, operation);
  noter(saver, operation, 'ANNULATION');
}

/** Moves an operation on as the back office would. What waited is carried out when it is booked. */
export function avancer(saver: Saver, operation: Operation, statut: StatutOperation) {
  if (statut === 'ANNULE') return annuler(saver, operation);
  operation.statut = statut;
  // Instructions of a maturity that the saver did not choose stay out.
  const instructions = operation.instructions?.filter((instruction) => instruction.statut !== 'ANNULE') ?? [];
  for (const instruction of instructions) instruction.statut = statut;
  if (statut !== 'CPTA' && statut !== 'OK') return;
  const ordre = saver.ordres?.[operation.idOpeInd];
  if (ordre?.attend) appliquer(saver, ordre.mouvements, 1);
  const projet = saver.projetsDivep?.find(({ idDispositif }) => idDispositif === ordre?.projet?.idDispositif);
  if (projet) changerProjet(saver, { dtPremiereCompta: minuit(jour()), ...projet, statutProjet: 'EN_COURS' });
  delete saver.ordres?.[operation.idOpeInd];
  fermerDemande(saver, operation);
  operation.operationAnnulable = false;
  operation.dateComptabilisation = minuit(jour());
  for (const instruction of instructions) {
    Object.assign(instruction, { vlReel: instruction.derniereVl, dateVlReel: minuit(jour()) });
    instruction.dateVlExecution ??= minuit(jour());
  }
  for (const [i, reglement] of (operation.reglements ?? []).entries()) {
    Object.assign(reglement, { id: `${operation.idOpeInd}-${i + 1}`, dateEmission: minuit(jour()) });
  }
  noter(saver, operation, 'COMPTA');
}
