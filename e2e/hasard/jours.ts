import { TestBed } from '@angular/core/testing';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';
import { DemandesService, isPourOperation } from '@app/core/demandes';
import { DispositifsState } from '@app/core/dispositifs';
import { type Texte } from '@app/core/flux';
import {
  attendReponse,
  type EtapeOperation,
  isAnnulable,
  type Operation,
  OperationService,
  type Suivi,
} from '@app/core/operation';
import { getPageBulletin } from '@app/core/operation/lettres';
import { OffreLettreService } from '@app/core/operation/offre-lettre.service';
import { getSansChoix, type SansChoix } from '@app/core/operation/sans-choix';
import { type DashboardComponent } from '@app/dashboard/dashboard.component';
import { JustificatifsProvider } from '@app/demandes/justificatifs/justificatifs.provider';
import { type RachatProgramme } from '@app/core/rachat';
import { getRepartition, getSomme } from '@app/core/utils/money';
import { DivepProvider } from '@app/divep/divep.provider';
import { type DetailDispositifComponent } from '@app/dispositif/detail/detail-dispositif.component';
import { getIdOperation, isEvenementVisible } from '@app/operations/journal/evenements';
import { LigneEvenementComponent } from '@app/operations/journal/ligne-evenement.component';
import { type OperationsEnCoursComponent } from '@app/operations/en-cours/operations-en-cours.component';
import { ProgrammesService } from '@app/profil/operations/programmes.service';
import { type RachatAccueilComponent } from '@app/rachat/accueil/rachat-accueil.component';
import { AnnulationService } from '@app/shared/operation/annulation.service';
import { BoModifierComponent } from '@app/shared/operation/bo-modifier.component';
import { DetailOperationComponent } from '@app/shared/operation/detail/detail-operation.component';
import { Store } from '@ngxs/store';
import { CENTS_PERDUS, PETIT_RESTE } from '@vek/common';
import { firstValueFrom } from 'rxjs';
import { vi } from 'vitest';
import { estAbondable, estParti } from '../../demo-backend/argent/abondement.ts';
import { prochaineVl } from '../../demo-backend/argent/fonds.ts';
import { getAttente } from '../../demo-backend/argent/moyens-paiement.ts';
import { fondsOuverts, isDisponible, valeurOf } from '../../demo-backend/argent/portefeuille.ts';
import { jour, joursOuvresApres } from '../../demo-backend/commun/jours.ts';
import type { Saver } from '../../demo-backend/commun/saver.ts';
import { lireBulletin } from '../../demo-backend/lettres/reponses-bulletins.ts';
import { partir } from '../../demo-backend/ordres/jours-ordre.ts';
import { avoirsLibres, enRoute } from '../../demo-backend/ordres/ordres.ts';
import { isTire } from '../../demo-backend/ordres/programmes.ts';
import { positionsOf } from '../../demo-backend/ordres/rachats.ts';
import type { Tirage } from '../../demo-backend/savers/tirage.ts';
import type { createServer } from '../../demo-backend/server.ts';
import { Application } from './application.ts';
import { compterRetraits } from './avenir.ts';
import { getPerte } from './bilan.ts';

const JOUR = 86_400_000;
const PAPIERS = 'papiers';
/** All orders are carried out by then. */
export const JOURS = 60;

/** What a saver reads on the home on one day. */
export interface Lu {
  jour: string;
  suivis: readonly Suivi[];
  /** The operations that can be taken back, or of which nothing is left to take back. */
  annulables: readonly string[];
  /** The amounts of some pages, and what the plans hold there or are still to get. */
  totaux: readonly Total[];
  /** Where money on its way is forgotten. */
  oublis: readonly string[];
  /** What the employer can still add this year, as it is told, though no payment of today earns it. */
  ajoutPerdu: number;
}

interface Total {
  lieu: string;
  dit: number;
  vrai: number;
}

/** An order that was taken back. */
export interface Annulation {
  idOpeInd: string;
  /** What the details say, the page of its papers, or the dialog that opens a letter anew. */
  lieu: 'details' | 'papiers' | 'lettre';
  statut?: Operation['statut'];
  quand?: string;
  /** What is said to go on, or to be over. */
  suites?: readonly string[];
  /** What the saver had paid by card or cheque by then. */
  venu?: number;
  /** Regular withdrawals that had ended meanwhile, or were to, though their money is there again. */
  finis?: readonly string[];
}

export interface Vecu {
  lus: readonly Lu[];
  /** The day on which each order was booked, by its reference. */
  faits: Readonly<Record<string, string>>;
  annulation?: Annulation;
  /** What was there when all that comes regularly was stopped. */
  arret?: readonly string[];
  /** The day on which all papers that were asked for are sent. */
  papiersLe?: string;
  /** Requests that still miss a paper then. */
  incompletes: readonly string[];
  /** What pages other than the home still promise of what it does not tell any more. */
  restes: readonly string[];
  /** What each letter said last of who does not answer. */
  sansChoix: Readonly<Record<string, readonly SansChoix[]>>;
  /** The days on which money has vanished, or come from nowhere. */
  pertes: readonly string[];
  /** Requests that were over without a word. */
  sansReponse: readonly string[];
  /** Regular withdrawals that were told in another way than they came. */
  retraitsFaux: readonly string[];
}

/** The next regular withdrawals, as the profile tells them on one day. */
interface RetraitsDits {
  lu: string;
  prochains: readonly { jour: string; montant: number }[];
  /** Payments that have not come yet may leave more to them. */
  isSelonVersement: boolean;
  /** Letters may take some of what they draw on. */
  isSelonCourrier: boolean;
}

/** A contract waits to be paid out: at once, or as an annuity. That takes two weeks. */
export const isContratDemande = ({ demandes = [] }: Saver) => demandes.some(({ idContrat }) => idContrat);

type Serveur = Awaited<ReturnType<typeof createServer>>;

/** Some weeks, day by day, for as long as the home tells of something. The saver may take an order back meanwhile. */
export async function vivre(
  serveur: Serveur,
  login: string,
  r: Tirage,
  ordonner: () => Promise<unknown>,
): Promise<Vecu> {
  const saver = () => serveur.demo.savers.get(login)!;
  const debut = Date.now();
  const jourAnnulation = r.parfois(30) ? r.un([0, 1, 2, 4]) : undefined;
  const jourArret = r.parfois(20) ? r.un([0, 1, 5]) : undefined;
  // What is stopped later would stop nothing that was ordered after it.
  const jourOrdre =
    jourArret === undefined && r.parfois(50)
      ? r.un(isContratDemande(saver()) ? [8, 10, 12, 13] : [2, 3, 5, 6, 7])
      : undefined;
  const jourPapiers = r.parfois(60) ? r.un([1, 3]) : undefined;
  // By the day, so that no other draw changes. Of the cards of the others nobody hears.
  const isPayeur = Number(jour().slice(-2)) % 2 > 0;
  const lus: Lu[] = [];
  const faits: Record<string, string> = {};
  const sansChoix: Record<string, readonly SansChoix[]> = {};
  let annulation: Annulation | undefined;
  let arret: readonly string[] | undefined;
  let papiersLe: string | undefined;
  let incompletes: readonly string[] = [];
  let restes: readonly string[] = [];
  const [pertes, sansReponse, retraitsFaux]: string[][] = [[], [], []];
  let dits: RetraitsDits[] = [];
  const reguliers = new Map<string, RachatProgramme>();
  let isFini = false;
  for (let n = 0; n <= JOURS; n++) {
    vi.setSystemTime(debut + n * JOUR);
    const hier = structuredClone(saver());
    for (const regulier of hier.rachatsProgrammes ?? []) reguliers.set(regulier.id, regulier);
    serveur.demo.vivre();
    pertes.push(...getPerte(hier, saver()));
    sansReponse.push(...(await getSansReponse(serveur, login, hier, saver())));
    const venus = getRetraits(hier, saver());
    retraitsFaux.push(...dits.flatMap((lus) => comparerRetraits(lus, venus, hier, saver())));
    if (venus.length || isPiloteDeNouveau(hier, saver())) dits = [];
    for (const id of getFaits(saver())) faits[id] ??= jour();
    if (isFini) {
      // Once nothing is under way, the day before says enough.
      if (!saver().rachatsProgrammes?.some((un) => un.dateProchaineExecution.slice(0, 10) === jour(1))) continue;
      await (await Application.ouvrir(serveur, login)).aller('/profil/operations');
      dits.push(...(await lireRetraits()));
      continue;
    }
    if (n === jourOrdre) await ordonner();
    if (isPayeur) payerCartes(saver());
    // What they change is read on the same day.
    if (n === jourPapiers) {
      papiersLe = jour();
      incompletes = await envoyerPapiers(await Application.ouvrir(serveur, login), saver());
    }
    const { application, enCours, totaux, oublis, ajout } = await lire(serveur, login, saver());
    const annulables = enCours.flatMap((suivi) => {
      const operation = suivi.detail && 'operation' in suivi.detail ? suivi.detail.operation : undefined;
      return operation && isAnnulable(operation, suivi) ? operation : [];
    });
    lus.push({
      jour: jour(),
      suivis: enCours,
      annulables: [...annulables, ...getLettresVides(saver())].map(({ idOpeInd }) => idOpeInd),
      totaux,
      oublis,
      ajoutPerdu: isAjoutGagnable(saver()) ? 0 : ajout,
    });
    Object.assign(sansChoix, await lireSansChoix(saver()));
    if (n === jourAnnulation && annulables.length) {
      const avant = structuredClone(saver());
      annulation = await annuler(application, r.un(annulables), saver, r);
      annulation.quand = jour();
      annulation.finis = getFinis([...reguliers.values()], avant, saver());
      annulation.venu = getVenu(avant, annulation);
    }
    if (n === jourArret) {
      await arreter();
      arret = getCommandes(saver());
      reguliers.clear();
    }
    // What the saver has changed is told anew.
    if ([jourOrdre, jourPapiers, jourAnnulation, jourArret].includes(n)) dits = [];
    else if (saver().rachatsProgrammes?.length) dits.push(...(await lireRetraits()));
    if (!n && saver().rachatsProgrammes?.length) retraitsFaux.push(...(await comparerFins(saver())));
    isFini = !enCours.length;
    if (isFini || n === JOURS) restes = await lireRestes(application, enCours, saver());
  }
  const actes = { annulation, arret, papiersLe };
  return { lus, faits, ...actes, incompletes, restes, sansChoix, pertes, sansReponse, retraitsFaux };
}

const getVenu = ({ operations = [] }: Saver, { idOpeInd }: Annulation) =>
  getSomme(
    operations
      .filter((une) => une.idOpeInd === idOpeInd && une.statut === 'VALIDE')
      .flatMap(({ reglements = [] }) => reglements)
      .map(({ type, montant }) => (getAttente(type) ? montant : 0)),
  );

/** The bank says that the cards of today have paid. */
function payerCartes(saver: Saver) {
  for (const operation of saver.operations ?? []) {
    const isACarte = operation.reglements?.some(({ type }) => getAttente(type)?.isEnLigne);
    if (operation.statut === 'FIN_SAISIE' && isACarte) partir(saver, operation);
  }
}

/** The requests that are over, where the journal says nothing that the saver can read. */
async function getSansReponse(serveur: Serveur, login: string, avant: Saver, apres: Saver): Promise<string[]> {
  const finies = (avant.demandes ?? []).filter(
    (demande) =>
      demande.activites.length &&
      demande.type !== 'RETENTION_DISPO' &&
      !isPourOperation(demande) &&
      !apres.demandes?.some(({ id }) => id === demande.id),
  );
  if (!finies.length) return [];
  const application = await Application.ouvrir(serveur, login);
  const lignes = (apres.evenements ?? [])
    // Savings that are here already move by an operation.
    .filter((un) => isEvenementVisible(un) && (!getIdOperation(un) || un.codeProduit.includes('TRSF')))
    .filter(({ id }) => !avant.evenements?.some((connu) => connu.id === id))
    .map((un) => Object.assign(application.creer(LigneEvenementComponent), { evenement: () => un }));
  const isRepondu = lignes.filter((ligne) => ligne['texte']()).length >= finies.length;
  return isRepondu ? [] : finies.map(({ type, activites }) => `${jour()}: ${type ?? activites[0].codeSousMotif}`);
}

/** The letters about savings that fall due of which other orders take all. */
const getLettresVides = (saver: Saver) =>
  (saver.operations ?? []).filter((une) => une.type === 'ECHLEG' && lireBulletin(saver, une).statut === 'ANNULE');

/** Euros that prices alone leave. */
const CENTIMES = 1;

/** What regular withdrawals have asked for on a day. */
const getRetraits = (avant: Saver, { operations = [] }: Saver) =>
  operations
    .filter(({ codeLibelleComm }) => codeLibelleComm === 'RACH_PROG')
    .filter(({ idOpeInd }) => !avant.operations?.some((une) => une.idOpeInd === idOpeInd))
    .map(({ montantBrut = 0 }) => montantBrut);

/** A managed plan follows a second choice once the first is done: who chose was told that its funds would follow. */
const isPiloteDeNouveau = (avant: Saver, { ordres = {} }: Saver) =>
  Object.entries(ordres).some(([id, { pilotage }]) => pilotage && !avant.ordres?.[id]);

/** What the profile tells of the next ones; nothing where it says that nobody knows. */
async function lireRetraits(): Promise<RetraitsDits[]> {
  const programmes = await firstValueFrom(TestBed.inject(ProgrammesService).getAll('retrait'));
  if (programmes.some(({ retrait }) => retrait?.isIncertain || retrait?.demandee)) return [];
  const prochains = programmes.flatMap(({ dateProchainInvestissement: prochain, montantNet, retrait }) =>
    prochain && retrait?.montantRestant
      ? { jour: prochain.slice(0, 10), montant: retrait.prochainMontant ?? montantNet }
      : [],
  );
  return [
    {
      lu: jour(),
      prochains,
      isSelonVersement: programmes.some(({ retrait }) => retrait?.isSelonVersement || retrait?.isVerse),
      isSelonCourrier: programmes.some(({ retrait }) => retrait?.plusTot === 'plus_tot_selon_versement'),
    },
  ];
}

/** Regular withdrawals whose last month is told, and is another one. */
async function comparerFins(saver: Saver): Promise<string[]> {
  const programmes = await firstValueFrom(TestBed.inject(ProgrammesService).getAll('retrait'));
  const { fins, isSansFin } = compterRetraits(saver);
  return programmes.flatMap(({ idOperation: id, retrait }) => {
    const { finEstimee, isIncertain, isSelonVersement, demandee } = retrait ?? {};
    const dit = finEstimee?.slice(0, 7);
    const isInconnu = isIncertain || isSelonVersement || demandee || (isSansFin && !fins[id]);
    if (!dit || isInconnu || dit === fins[id]) return [];
    return `${id} ends in ${fins[id]}, told is ${dit}`;
  });
}

/** What the end of a year has brought to their plans since, or taken: nobody knows it before. */
const getFinAnnee = ({ operations = [], plans }: Saver, programmes: Saver['rachatsProgrammes'] = [], depuis: string) =>
  getSomme(
    operations
      .filter(({ codeLibelleComm = '' }) => ['OSTINTERETS', 'TENUE'].includes(codeLibelleComm))
      .filter(({ dateComptabilisation = '' }) => dateComptabilisation.slice(0, 10) > depuis)
      .filter(({ instructions = [] }) =>
        plans
          .filter((plan) => instructions.some(({ idDispositif }) => idDispositif === plan.idDispositif))
          .some((plan) => programmes.some(({ natureFiscale }) => isTire(natureFiscale, plan))),
      )
      .map(({ montantBrut }) => montantBrut),
  );

/** Prices move until the day that was told. */
export const ECART_PRIX = 0.05;

/** The last one takes a small rest along: a price of the last night decides whether it is small enough. */
const getPetitsRestes = (avant: Saver, { rachatsProgrammes = [] }: Saver) =>
  PETIT_RESTE *
  (avant.rachatsProgrammes ?? []).filter(({ id, nombreOccurrencesDemande, dateProchaineExecution }) => {
    const { montantRestant = 0 } = rachatsProgrammes.find((un) => un.id === id) ?? {};
    const isRetire = dateProchaineExecution.slice(0, 10) === jour();
    return isRetire && !nombreOccurrencesDemande && montantRestant <= PETIT_RESTE + CENTIMES;
  }).length;

/** What a regular withdrawal finds. */
const getRetirable = (saver: Saver, { idEnt, natureFiscale }: RachatProgramme) =>
  getSomme(
    positionsOf(saver, { idEnt })
      .dispositifs.filter((plan) => isTire(natureFiscale, plan))
      .flatMap(({ fonds }) => fonds.map(({ mtBrutDispo }) => mtBrutDispo)),
  );

/** Regular withdrawals that have ended, or found nothing any more, and whose money a cancellation has brought back. */
const getFinis = (reguliers: readonly RachatProgramme[], avant: Saver, apres: Saver) =>
  reguliers
    .filter((un) => !apres.rachatsProgrammes?.some(({ id }) => un.id === id) || getRetirable(avant, un) <= PETIT_RESTE)
    .filter((un) => un.montantRestant > un.montant || !un.nombreOccurrencesDemande)
    .filter((un) => getRetirable(apres, un) > getRetirable(avant, un) + PETIT_RESTE)
    .map(({ id }) => id);

/** Two that share the last of their money may share it otherwise. */
function comparerRetraits(
  { lu, prochains, isSelonVersement, isSelonCourrier }: RetraitsDits,
  venus: readonly number[],
  avant: Saver,
  apres: Saver,
): string[] {
  const dits = prochains.filter((un) => un.jour === jour()).map(({ montant }) => montant);
  const [dit, venu] = [dits, venus].map((montants) => getSomme(montants));
  const marge =
    dit * ECART_PRIX + CENTIMES + getPetitsRestes(avant, apres) + getFinAnnee(apres, avant.rachatsProgrammes, lu);
  const isPareil = (isSelonVersement && venu > dit) || (isSelonCourrier && venu < dit) || Math.abs(dit - venu) <= marge;
  return isPareil ? [] : [`${jour()}: ${venu}, told on ${lu}: ${dits.join(' + ') || 'nothing'}`];
}

const getFaits = ({ operations = [], operationsPer = [] }: Saver) => [
  ...operations.filter(({ statut }) => statut === 'CPTA').map(({ idOpeInd }) => idOpeInd),
  ...operationsPer
    .map(({ versement, arbitrage }) => versement ?? arbitrage)
    .flatMap((detail) => (detail?.codeStatutDemande === 'CPTA' ? detail.referenceOperation : [])),
];

/** Some plan takes a payment that earns something, and is placed this year. */
function isAjoutGagnable(saver: Saver): boolean {
  const { plans, emplois, entreprises = {}, individu } = saver;
  const emploi = emplois.find(({ idEntreprise }) => idEntreprise === individu.idEntreprise);
  const isAPresent = (date = '') => date.slice(0, 10) <= jour();
  return (
    !estParti(saver, individu.idEntreprise) &&
    isAPresent(emploi?.dtAccessVV) &&
    plans.some(
      (plan) =>
        plan.flagDispositifVVautoriseC &&
        plan.flagDispositifActif &&
        plan.flagVVE &&
        isAPresent(plan.dtAccessEntVV) &&
        entreprises[plan.idEntreprise]?.flagVVEInternet !== 'N' &&
        fondsOuverts(plan).some(
          (id) =>
            estAbondable(plan, id) && joursOuvresApres(prochaineVl(id).execution, 1).startsWith(jour().slice(0, 4)),
        ),
    )
  );
}

/** What some sales have brought, and nothing was bought with yet; of some plans. Contracts don't tell it. */
const getEntreDeux = ({ operations = [], ordres = {} }: Saver, isSien: (idDispositif: string) => boolean) =>
  getSomme(
    operations
      .filter(({ type }) => ['ARB', 'TRSF', 'ECHLEG'].includes(type))
      .flatMap(({ idOpeInd, type }) => {
        const { mouvements = [] } = ordres[idOpeInd] ?? {};
        const [attendus, achats] = [-1, 1].map((sens) => mouvements.filter(({ nbParts }) => nbParts * sens > 0));
        // What falls due is sold at once, and its whole parts may be worth less than what was chosen.
        if (type === 'ECHLEG' && attendus.length) return [];
        const sommeOf = (siens: typeof mouvements) => getSomme(siens.map(({ montant }) => montant));
        const vendu = Math.max(0, getSomme([sommeOf(achats), -sommeOf(attendus)]));
        const montants = getRepartition(
          vendu,
          achats.map(({ montant }) => montant),
        );
        return achats.map(({ idDispositif }, i) => (isSien(idDispositif) ? montants[i] : 0));
      }),
  );

/** Some plans at the prices of today, with what is on its way there. */
const getVrai = (saver: Saver, siens: readonly string[]) =>
  getSomme([
    ...saver.plans.filter(({ idDispositif }) => siens.includes(idDispositif)).map(({ avoirs }) => valeurOf(avoirs)),
    getEntreDeux(saver, (id) => siens.includes(id)),
  ]);

async function lire(serveur: Serveur, login: string, saver: Saver) {
  const application = await Application.ouvrir(serveur, login);
  await application.aller('/dashboard');
  const accueil = (await application.page()) as DashboardComponent;
  const enCours = accueil['enCours']();
  if (!enCours || enCours.isIncomplet) throw new Error('The home does not know what is under way');
  const ajout = accueil['operations']().includes('versement') ? (accueil['montants']()?.abdRestant ?? 0) : 0;
  const tous = saver.plans.map(({ idDispositif }) => idDispositif);
  const libre = accueil['disponibilites']().find(({ quand }) => quand === 'maintenant')?.total ?? 0;
  const libres = tous.flatMap((id) => avoirsLibres(saver, id)).filter(isDisponible);
  const totaux = [
    { lieu: 'home', dit: accueil['totalEpargne'](), vrai: getVrai(saver, tous) },
    { lieu: 'home, not asked for yet', dit: libre - accueil['demande'](), vrai: valeurOf(libres) },
  ];
  const vers = new Set(accueil['enRoute']().map(({ idDispositif }) => idDispositif));
  for (const carte of accueil['cartes']() ?? []) {
    const siens = carte.listeDispositifsDto.map(({ idDispositif }) => idDispositif);
    if (!siens.some((id) => vers.has(id))) continue;
    await application.aller(`/dispositif/${carte.codeDispositifMetier}`);
    const plan = (await application.page()) as DetailDispositifComponent;
    totaux.push({ lieu: carte.libelleCarte, dit: plan['montant']() ?? 0, vrai: getVrai(saver, siens) });
  }
  const oublis = vers.size ? await lireOublis(application, saver, vers) : [];
  return { application, enCours: enCours.suivis, totaux, oublis, ajout };
}

/** Pages that take a saver whose money is on its way for one without it. */
async function lireOublis(application: Application, saver: Saver, vers: ReadonlySet<string>): Promise<string[]> {
  const oublis: string[] = [];
  await application.aller('/rachat');
  const { situation } = ((await application.page()) as RachatAccueilComponent)['provider'];
  if (situation.empechement() === 'rien' && !situation.isEnRoute()) oublis.push('/rachat: no savings');
  if (saver.projetsDivep?.some(({ idDispositif }) => vers.has(idDispositif))) {
    await application.aller('/divep');
    await application.page();
    const conseil = application.inject(DivepProvider);
    const ouvertes = conseil.cartes().filter((carte) => vers.has(carte.idDispositif) && !conseil.getRaison(carte));
    if (!conseil.motif()) oublis.push(...ouvertes.map(({ idDispositif }) => `/divep: open for ${idDispositif}`));
  }
  const { operations = [], rachatsProgrammes = [] } = saver;
  // Other withdrawals may take what comes back.
  if (
    rachatsProgrammes.length > 1 ||
    operations.some(({ type, statut }) => type.startsWith('RACH') && /FIN_SAISIE|VALIDE/.test(statut))
  )
    return oublis;
  const programmes = await firstValueFrom(TestBed.inject(ProgrammesService).getAll('retrait'));
  for (const { id, idEnt, natureFiscale } of rachatsProgrammes) {
    const retours = saver.plans
      .filter((plan) => plan.idEntreprise === idEnt && isTire(natureFiscale, plan))
      .flatMap((plan) => enRoute(saver, plan.idDispositif))
      .filter((achat) => !achat.isNeuf && isDisponible(achat));
    const restant = programmes.find(({ idOperation }) => idOperation === id)?.retrait?.montantRestant;
    if (getSomme(retours.map(({ montant }) => montant)) > CENTS_PERDUS && !restant)
      oublis.push(`profile: nothing is left for ${id}`);
  }
  return oublis;
}

async function lireSansChoix({ individu, operations = [] }: Saver) {
  const plans = TestBed.inject(Store).selectSnapshot(DispositifsState.allDispositifs) ?? [];
  const lettres = operations.filter((operation) => attendReponse(operation) && getPageBulletin(operation));
  const dits = lettres.map(async ({ idOpeInd }) => {
    const operation = await firstValueFrom(TestBed.inject(OperationService).getOperation(idOpeInd));
    const offre = await firstValueFrom(TestBed.inject(OffreLettreService).getOffre(operation));
    return [idOpeInd, getSansChoix(operation, offre, plans, individu)] as const;
  });
  return Object.fromEntries(await Promise.all(dits));
}

/** All that the pages of requests ask for. Answers those that still miss some. */
async function envoyerPapiers(application: Application, saver: Saver): Promise<string[]> {
  const demandes = (saver.demandes ?? []).filter(
    ({ completeLe, activites }) => !completeLe && activites.some(({ piecesJustif }) => piecesJustif?.length),
  );
  for (const { id: idDs } of demandes) {
    const page = application.creer(JustificatifsProvider);
    await firstValueFrom(page.load(idDs), { defaultValue: undefined });
    const packs = page.activites().flatMap(page.getPacks);
    saver.lots = { ...saver.lots, [PAPIERS]: packs.map(({ id }) => ({ name: 'tout.pdf', size: 1, packId: id })) };
    await firstValueFrom(TestBed.inject(DemandesService).attachLotUpload({ idDs, idLotUpload: PAPIERS }));
  }
  return demandes.filter(({ completeLe }) => !completeLe).map(({ id }) => id);
}

/** Payments and withdrawals, of which some come back regularly. */
export const getCommandes = ({ operations = [] }: Saver) =>
  operations.filter(({ type }) => /^(SOUS|RACH)/.test(type)).map(({ idOpeInd }) => idOpeInd);

/** In the profile, all that comes back regularly. */
async function arreter() {
  const service = TestBed.inject(ProgrammesService);
  for (const type of ['versement', 'retrait'] as const) {
    for (const programme of await firstValueFrom(service.getAll(type))) await firstValueFrom(service.delete(programme));
  }
}

/** The lists of what is under way, details, papers, plans and regular orders. */
async function lireRestes(
  application: Application,
  enCours: readonly Suivi[],
  { operations = [], demandes = [] }: Saver,
) {
  const restes: string[] = [];
  const isFinie = (id: string) => !enCours.some((suivi) => suivi.id === id);
  const noter = (lieu: string, { id, etat, suite, action }: Suivi, etapes: readonly EtapeOperation[]) => {
    // What a letter has paid out is told as done.
    const suivante = suite?.key === 'suivi#suite.paye' ? undefined : suite;
    const attendue = etapes.find(({ atteinte }) => !atteinte)?.titre ?? suivante;
    // A letter that nobody has answered, or whose money had left, says what has happened.
    const isPassee = etat === 'passee' || suite?.key === 'suivi#suite.parti';
    if (isFinie(id) && !isPassee && (attendue ?? action))
      restes.push(`${lieu} of ${id}: ${attendue?.key ?? action?.texte}`);
  };
  for (const liste of ['remboursement', 'modification-de-placement']) {
    await application.aller(`/operation-en-cours/${liste}`);
    const cartes = ((await application.page()) as OperationsEnCoursComponent)['cartes']();
    if (!cartes) throw new Error(`${liste} does not answer`);
    for (const { suivi, etapes } of cartes) noter(liste, suivi, etapes);
  }
  const details = operations
    .filter(({ idOpeInd }) => isFinie(idOpeInd))
    .map(({ idOpeInd }) => Object.assign(application.creer(DetailOperationComponent), { operation: () => idOpeInd }));
  await application.calme();
  for (const detail of details) {
    const vue = detail['vue']();
    if (!vue?.isConnu) throw new Error(`The details of ${detail.operation()} do not answer`);
    noter('details', vue.suivi, vue.etapes);
    if (vue.isAnnulable) restes.push(`${vue.suivi.id} can be taken back`);
  }
  for (const { id, activites } of demandes) {
    const idOi = activites.find(({ rachat }) => rachat?.idOi)?.rachat?.idOi;
    if (idOi && isFinie(idOi)) restes.push(`papers of ${idOi}: ${id}`);
  }
  for (const type of ['versement', 'retrait'] as const) {
    for (const { idOperation, dateProchainInvestissement: prochain } of await firstValueFrom(
      TestBed.inject(ProgrammesService).getAll(type),
    ))
      if (prochain && prochain.slice(0, 10) < jour()) restes.push(`regular ${type} ${idOperation}: ${prochain}`);
  }
  // Letters that wait, and requests, take nothing.
  if (enCours.some(({ detail }) => detail)) return restes;
  const plans = (TestBed.inject(Store).selectSnapshot(DispositifsState.allDispositifs) ?? []).map(
    ({ codeDispositifMetier }) => codeDispositifMetier,
  );
  for (const code of new Set(plans)) {
    await application.aller(`/dispositif/${code}`);
    const plan = (await application.page()) as DetailDispositifComponent;
    if (!plan['provider'].carte()) continue;
    if (plan['demande']() || plan['montantEnRoute']())
      restes.push(`plan ${code}: ${plan['demande']()} ${plan['montantEnRoute']()}`);
  }
  return restes;
}

/** What is told, as the name of its text. */
const getNom = ({ key }: Texte) => key.split('.').at(-1)!;

/**
 * From its details, to which all lists and confirmations lead, from the page of its papers, or by opening its letter anew.
 */
async function annuler(
  application: Application,
  operation: Operation,
  saver: () => Saver,
  r: Tirage,
): Promise<Annulation> {
  const { idOpeInd, idDS } = operation;
  const statutOf = () => saver().operations?.find((une) => une.idOpeInd === idOpeInd)?.statut;
  const demande = saver().demandes?.find(({ id, activites }) => id === idDS && activites.length);
  if (demande && r.parfois(60)) {
    const papiers = application.creer(JustificatifsProvider);
    await firstValueFrom(papiers.load(demande.id), { defaultValue: undefined });
    if (papiers.isAnnulable()) {
      const suites = papiers.suites()?.map(getNom);
      await papiers.annuler();
      return { idOpeInd, lieu: 'papiers', statut: statutOf(), suites };
    }
  }
  if (getPageBulletin(operation) && r.parfois(50)) {
    const lettre = application.creer(BoModifierComponent, [
      { provide: MAT_DIALOG_DATA, useValue: { currentDetail: operation } },
    ]);
    await application.calme();
    const suites = lettre['suites']().map(getNom);
    await lettre['confirm']();
    await application.calme();
    return { idOpeInd, lieu: 'lettre', statut: statutOf(), suites };
  }
  const details = Object.assign(application.creer(DetailOperationComponent), { operation: () => idOpeInd });
  await application.calme();
  const suites = details['vue']()?.suites.map(getNom);
  await TestBed.inject(AnnulationService).annuler(operation, '');
  await application.calme();
  return { idOpeInd, lieu: 'details', statut: statutOf(), suites };
}
