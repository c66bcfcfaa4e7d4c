import { getPoche } from '../../src/app/core/dispositifs/poches.ts';
import { COMPTES_BLOQUES, fondsOf } from '../argent/fonds.ts';
import { choisirRisque } from '../argent/pilotage.ts';
import { fondsOuverts, fondsParDefaut, isDeplacable, ouvrirPoche, somme } from '../argent/portefeuille.ts';
import { jour, joursOuvresApres } from '../commun/jours.ts';
import { bilingue } from '../commun/langue.ts';
import { Refus } from '../commun/refus.ts';
import type { DemandeTenue, Plan, Saver } from '../commun/saver.ts';
import { annoncer, ecrire } from '../courrier/nouvelles.ts';
import { avoirsLibres, essayer, Ordre } from './ordres.ts';

/** The legal basis for savings that are here already, with a former employer. */
export const ICI = 'GED_TRSF_VEK_INTRA_TC';

const isAuPrincipal = ({ individu }: Saver, { idEntreprise }: Plan) => idEntreprise === individu.idEntreprise;

/** The plans that a transfer empties: none where the savings are held elsewhere. */
export const plansQuittes = (saver: Saver, { type }: DemandeTenue) =>
  saver.plans.filter(
    (plan) =>
      type === ICI &&
      plan.codeRegroupement !== 'RC' &&
      !isAuPrincipal(saver, plan) &&
      saver.emplois.some(({ idEntreprise, statut }) => idEntreprise === plan.idEntreprise && statut !== 'PRESENT'),
  );

/** The contract that would take the savings is an annuity by now, or will be one. */
const isEnRente = ({ plans, demandes = [] }: Saver, { versContrat }: DemandeTenue) =>
  !!versContrat &&
  (plans.some(({ idContratPER, dateRente }) => idContratPER === versContrat && dateRente) ||
    demandes.some(({ idContrat, rente }) => idContrat === versContrat && rente));

/** A transfer is accepted: what is held here moves, all else has to be sent. */
export function transferer(saver: Saver, demande: DemandeTenue) {
  if (isEnRente(saver, demande)) return refuser(saver);
  if (demande.type !== ICI) return attendreEnvoi(saver);
  const quittes = plansQuittes(saver, demande);
  const employeurs = [...new Set(quittes.map(({ idEntreprise }) => idEntreprise))];
  const partis = employeurs.filter((id) =>
    deplacerPlans(
      saver,
      quittes.filter(({ idEntreprise }) => idEntreprise === id),
    ),
  );
  if (!partis.length) refuser(saver);
}

const refuser = (saver: Saver) =>
  ecrire(
    saver,
    'EVT-IND-TRANSFERT-REFUSE',
    ['Votre transfert ne peut pas se faire', "Rien n'a été déplacé."],
    ['Your transfer can’t be made', 'Nothing has been moved.'],
  );

function attendreEnvoi(saver: Saver) {
  const [titre, title] = ['Votre transfert est accepté', 'Your transfer is accepted'];
  const [suite, next] = [
    "L'organisme qui tient votre épargne doit maintenant nous l'envoyer.",
    'The provider that holds your savings now has to send them to us.',
  ];
  ecrire(saver, 'EVT-IND-TRANSFERT-ACCEPTE', [titre, suite], [title, next]);
  annoncer(saver, joursOuvresApres(jour(), 5), bilingue(titre, title), bilingue(`<p>${suite}</p>`, `<p>${next}</p>`));
}

/** Moves the savings of one employer, in one operation: false where none of them can go anywhere. */
function deplacerPlans(saver: Saver, plans: Plan[]): boolean {
  try {
    const { garder } = essayer(saver, (brouillon) => {
      const ordre = new Ordre(brouillon);
      for (const plan of plans) vider(brouillon, ordre, plan);
      if (!ordre.mouvements.length) throw new Refus(422, 'Rien à transférer.');
      ordre.enregistrer({ type: 'TRSF', codeLibelleComm: 'TRSF', operationAnnulable: false });
    });
    garder();
    return true;
  } catch (error) {
    if (error instanceof Refus) return false;
    throw error;
  }
}

/**
 * Each fund stays what it is where the new plan has it. What other orders hold is left to them; what is lent to a company, and
 * its own shares until their day, can't leave.
 */
function vider(saver: Saver, ordre: Ordre, plan: Plan) {
  const cible = cibleDe(saver, plan);
  if (!cible) return;
  const ouverts = fondsOuverts(cible);
  const libres = avoirsLibres(saver, plan.idDispositif).filter(
    (avoir) =>
      isDeplacable(avoir) && !COMPTES_BLOQUES.has(avoir.idFonds) && !plan.fondsSansRetrait?.includes(avoir.idFonds),
  );
  if (libres.length) choisirRisque(cible, plan.profilePilotageDto);
  for (const idFonds of new Set(libres.map((avoir) => avoir.idFonds))) {
    const tenus = libres.filter((avoir) => avoir.idFonds === idFonds).map(({ nbParts }) => nbParts);
    const nbParts = somme(tenus, fondsOf(idFonds).precisionParts || 4);
    const vendus = ordre.vendre({ idDispositif: plan.idDispositif, idFonds, nbParts, isDeplacement: true });
    ordre.replacer(cible.idDispositif, vendus, { [ouverts.includes(idFonds) ? idFonds : fondsParDefaut(cible)]: 1 });
  }
}

/** The main employer's plan of the same family. Money for retirement keeps its pocket, by which it is taxed: it may be new. */
function cibleDe(saver: Saver, quitte: Plan): Plan | undefined {
  const { codeRegroupement, typeDispositif } = quitte;
  const siens = saver.plans
    .filter(
      (plan) => isAuPrincipal(saver, plan) && plan.codeRegroupement === codeRegroupement && fondsOuverts(plan).length,
    )
    .sort((a, b) => Number(b.typeDispositif === typeDispositif) - Number(a.typeDispositif === typeDispositif));
  const meme = siens.find((plan) => getPoche(plan) === getPoche(quitte));
  if (meme || !siens.length) return meme;
  const poche = ouvrirPoche(siens[0], getPoche(quitte));
  saver.plans.push(poche);
  return poche;
}
