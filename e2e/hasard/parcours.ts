import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { FluxState, getFinAnnulation } from '@app/core/flux';
import { type DashboardComponent } from '@app/dashboard/dashboard.component';
import { Store } from '@ngxs/store';
import { CoordonneesService } from '@app/core/individu/coordonnees.service';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { getEffet, OperationService, signer } from '@app/core/operation';
import { firstValueFrom, type Observable } from 'rxjs';
import { getCibles } from '../../demo-backend/argent/pilotage.ts';
import { isPilote } from '../../demo-backend/argent/portefeuille.ts';
import { jour } from '../../demo-backend/commun/jours.ts';
import type { Saver } from '../../demo-backend/commun/saver.ts';
import { getOperationCode } from '../operation-code.ts';
import { Application } from './application.ts';
import type { Tirage } from '../../demo-backend/savers/tirage.ts';
import type { createServer } from '../../demo-backend/server.ts';
import { compterAttente, compterRetraits, sansCourriers } from './avenir.ts';
import { getMouvements } from './bilan.ts';
import { type Demande, Ferme, lireAccueil, type Offre, repondreA, RIEN, type Signature } from './pages.ts';
import { type DemandeEnvoyee, getLibre, getPartsEntieres, type OrdreSigne, type Parcours } from './regles.ts';

/** A saver who reads what holds a page back tries again so often. */
const ESSAIS = 12;
/** What only another page settles, or time, or a call that answers again. */
const isAilleurs = (raison: string) =>
  raison === RIEN ||
  /raison\.(compte|mandat|ferme|rib_notaire|deja_demande)$|(compte_requis|compte_ou_cheque\.manque|raison_questionnaire|inconnus\.raison)$/.test(
    raison,
  );

/** Each fund is rounded. */
const CENTS = 0.1;

const LETTRES: Record<string, string> = { INT: 'prime', RSP: 'prime', VVENT: 'transfert-cet', ECHLEG: 'amed' };

/** How most pages hold back, and lead on. */
interface Page {
  raison?: () => string;
  next?: () => unknown;
  suivant?: () => unknown;
}

/** By its button, where that is drawn. */
function continuer(page: Page) {
  const bouton = document.querySelector<HTMLElement>('app-etape .boutons > button');
  return bouton ? bouton.click() : (page.next?.() ?? page.suivant?.());
}

/** Where orders begin that the home does not offer by itself. */
export function getDeparts({ operations = [], plans, projetsDivep }: Saver, r: Tirage): string[] {
  const lettres = operations
    .filter(({ statut, casDeGestion = '' }) => statut === 'EN_COURS' && casDeGestion in LETTRES)
    .map(({ idOpeInd, casDeGestion = '' }) => `/${LETTRES[casDeGestion]}/${idOpeInd}?letterIsRead=true`);
  const pilotes = plans
    .filter((plan) => isPilote(plan) && plan.codeRegroupement !== 'RC')
    .map((plan) => `/dispositif/${plan.codeDispositifMetier}/pilotee/${plan.idDispositif}`);
  return [
    ...lettres,
    ...(projetsDivep?.length ? ['/divep'] : []),
    ...(plans.some(({ codeRegroupement }) => codeRegroupement === 'RC') ? ['/demande-rente'] : []),
    ...r.quelques(pilotes, 1),
    ...(r.parfois(30) ? ['/demande-transfert-entrant'] : []),
  ];
}

/** From the home to what it offers, page after page, to an order that is signed and sent. */
export async function parcourir(
  serveur: Awaited<ReturnType<typeof createServer>>,
  login: string,
  r: Tirage,
  /** Where the saver goes, if that is open. */
  voulus: readonly string[] = [],
): Promise<Parcours> {
  const saver = () => serveur.demo.savers.get(login)!;
  const application = await Application.ouvrir(serveur, login);
  const pris: string[] = [];
  const offrir = (offre: Offre) => {
    const libre = getLibre(saver(), offre);
    if (offre.montant > libre + getPartsEntieres(getMouvements(saver())) + CENTS)
      pris.push(`${application.adresse}: ${offre.montant} of ${libre}`);
  };
  await application.aller('/dashboard');
  const accueil = lireAccueil((await application.page()) as DashboardComponent, offrir);
  const ordres = [...accueil.ordres, ...getDeparts(saver(), r)];
  const ouverts = ordres.filter((ordre) => voulus.includes(ordre));
  const depart = ouverts.length
    ? r.un(ouverts)
    : r.un(ordres.length && !r.parfois(15) ? ordres : ['/dashboard/echeances', ...accueil.plans]);
  await application.aller(depart);
  // The account keeper has closed that page.
  if (application.adresse === '/dashboard') return { chemin: [depart], isOffert: false, pris };
  const parcours = await suivre(application, r, saver, offrir);
  const reponses = TestBed.inject(Store).selectSnapshot(FluxState.tous);
  const isOffert = [...accueil.ordres, ...accueil.plans].includes(depart);
  return { ...parcours, isOffert, pris, reponses };
}

async function suivre(
  application: Application,
  r: Tirage,
  saver: () => Saver,
  offrir: (offre: Offre) => void,
): Promise<Omit<Parcours, 'isOffert' | 'pris'>> {
  const chemin: string[] = [];
  try {
    for (;;) {
      const { adresse } = application;
      if (chemin.length > 20) return { chemin, impasse: 'in a circle' };
      chemin.push(adresse);
      const suite = await avancer(application, r, offrir);
      if (typeof suite === 'object') {
        return 'packs' in suite
          ? { chemin, demande: await envoyerDemande(suite, saver, r) }
          : { chemin, ordre: await envoyerSigne(application, suite, saver) };
      }
      if (suite) return { chemin, impasse: isAilleurs(suite) ? undefined : `${adresse}: ${suite}` };
    }
  } catch (ferme) {
    if (!(ferme instanceof Ferme)) return { chemin, echec: ferme };
    const ou = `${chemin.at(-1)}: ${ferme.message}`;
    return chemin.length === 1 ? { chemin, ferme: ou } : { chemin, impasse: ou };
  }
}

/** To the next page. Answers what the last page signs, or why this one can't be left. */
export async function avancer(
  application: Application,
  r: Tirage,
  offrir: (offre: Offre) => void,
  /** Each time that a page is answered, and still open. */
  repondu: () => void = () => undefined,
): Promise<Signature | Demande | string> {
  const { adresse } = application;
  const page: Page = await application.page();
  if (application.adresse !== adresse) return '';
  const repondre = repondreA(page);
  if (!repondre) throw new Error(`Nobody knows how to answer ${page.constructor.name} at ${adresse}`);
  let raison = '';
  for (let essai = 0; essai < ESSAIS; essai++) {
    const reponse = await application.suivre(() => repondre(page, r, application.inject, offrir));
    if (typeof reponse === 'object') return reponse;
    await application.calme();
    if (application.adresse !== adresse) return '';
    repondu();
    raison = reponse || page.raison?.() || '';
    if (isAilleurs(raison)) return raison;
    if (raison) continue;
    await application.suivre(() => continuer(page));
    await application.calme();
    if (application.adresse !== adresse) return '';
  }
  return raison || 'it does not lead on';
}

/** Why the back end does not take it; nothing where it does. */
const getRefus = (envoi$: Observable<unknown>) =>
  firstValueFrom(envoi$, { defaultValue: undefined }).then(
    () => '',
    (echec: unknown) =>
      echec instanceof HttpErrorResponse ? `${echec.status} ${JSON.stringify(echec.error)}` : `${echec}`,
  );

const LOT = 'lot';

/** With all its papers, or without any: these can follow. */
async function envoyerDemande(
  { packs, envoyer, pilotes, rente }: Demande,
  saver: () => Saver,
  r: Tirage,
): Promise<DemandeEnvoyee> {
  const papiers = packs.filter(({ flagNoNeedWeb }) => !flagNoNeedWeb);
  const isComplete = papiers.length > 0 && r.parfois(60);
  if (isComplete) {
    const lot = papiers.map(({ id }) => ({ name: 'tout.pdf', size: 1, packId: id }));
    saver().lots = { ...saver().lots, [LOT]: lot };
  }
  const refus = await getRefus(envoyer(isComplete ? LOT : undefined));
  const suivis = saver()
    .plans.filter(({ idDispositif }) => pilotes?.includes(idDispositif))
    .map((plan) => ({ ...structuredClone(plan), cibles: getCibles(plan) }));
  return { quand: jour(), refus, pilotes: suivis, rente };
}

async function envoyerSigne(
  application: Application,
  { prevision, envoyer, ...choisi }: Signature,
  saver: () => Saver,
): Promise<OrdreSigne | undefined> {
  const signe = await firstValueFrom(prevision.prevoir());
  if (signe.raison) {
    if (isAilleurs(signe.raison)) return undefined;
    throw new Error(`The last page refuses what it was led to: ${signe.raison}`);
  }
  const finAnnulation = getFinAnnulation(signe.effet);
  const [avant, quand] = [structuredClone(saver()), jour()];
  const confirmation$ = TestBed.inject(CoordonneesService).postConfirmOperation([
    getOperationCode(application.adresse),
  ]);
  const preuve = application.prouver(await firstValueFrom(confirmation$));
  const refus = await getRefus(envoyer(signe as never, preuve));
  const apres = structuredClone(saver());
  const connues = new Set((avant.operations ?? []).map(({ idOpeInd, statut }) => idOpeInd + statut));
  const neuves = (apres.operations ?? []).filter(({ idOpeInd, statut }) => !connues.has(idOpeInd + statut));
  const service = TestBed.inject(OperationService);
  const operations = await Promise.all(neuves.map(({ idOpeInd }) => firstValueFrom(service.getOperation(idOpeInd))));
  await firstValueFrom(TestBed.inject(Store).dispatch(new NewDispositifRequest(true)));
  const plans = TestBed.inject(Store).selectSnapshot(DispositifsState.allDispositifs);
  const details = operations.map((operation) => getEffet(operation, plans));
  const confirmations = operations.map((operation) => signer(getEffet(operation), signe.effet));
  const retraits = apres.rachatsProgrammes?.length
    ? ([compterRetraits(sansCourriers(avant)), compterRetraits(sansCourriers(apres))] as const)
    : undefined;
  const { libere } = choisi;
  const attente = libere?.enMouvement.length ? compterAttente(avant, libere.evenement) : undefined;
  const lus = { signe, finAnnulation, operations, details, confirmations };
  return { ...choisi, ...lus, quand, refus, avant, apres, retraits, attente };
}
