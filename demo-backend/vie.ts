import { isJourOuvre } from '../libs/common/jours-ouvres.ts';
import type { Frais, Instruction, Operation } from '../src/app/core/operation/operation.model.ts';
import { masquerIban } from '../src/app/core/utils/iban.ts';
import { commencerAnnee, compterPrime } from './argent/abondement.ts';
import { blocageOf, noterBlocages } from './argent/blocage.ts';
import { payerDettes, rendreDettes } from './argent/dettes.ts';
import { fondsOf, isPrixConnu, prixDu } from './argent/fonds.ts';
import { leveesSur } from './argent/levees.ts';
import { getAttente } from './argent/moyens-paiement.ts';
import { montantsOf, partager, round, somme, valeurOf } from './argent/portefeuille.ts';
import { getAnnee, jour, jourDansMois, joursOuvresApres, minuit, ouvrable, veille } from './commun/jours.ts';
import { modifier } from './commun/modifier.ts';
import type { DemandeTenue, Execution, MouvementParts, OperationContrat, Saver } from './commun/saver.ts';
import { TRANSFERT } from './courrier/demandes.ts';
import { noter, raconter } from './courrier/journal.ts';
import { repondreMessages } from './courrier/messagerie.ts';
import { oublierNouvelles, prevenir } from './courrier/nouvelles.ts';
import { envoyerReleves } from './courrier/releves.ts';
import { finirRendezVous } from './courrier/rendez-vous.ts';
import { isEchu, isPrime } from './lettres/bulletins.ts';
import { lireBulletin, oublierPartis } from './lettres/reponses-bulletins.ts';
import { appliquerDefaut } from './lettres/sans-reponse.ts';
import { toSupports } from './ordres/arbitrages-per.ts';
import { arreterComptes } from './ordres/fin-annee.ts';
import {
  accepter,
  dater,
  executionOf,
  fermerDemande,
  isAProuver,
  isAtteint,
  isEnAttente,
  isRembourse,
  isSansNotaire,
  partir,
  planifier,
  quitterDemande,
} from './ordres/jours-ordre.ts';
import {
  annuler,
  changerProjet,
  deplacer,
  isAlimente,
  isEnMouvement,
  isEntreFonds,
  liberer,
  libererRetraite,
  noterPilotage,
  planOf,
  totalOf,
} from './ordres/ordres.ts';
import { lancerProgrammes } from './ordres/programmes.ts';
import { compteConfirmeOf, isOppose, isRetenu, versCompte } from './ordres/rachats.ts';
import { finirPilotages } from './ordres/reequilibrer.ts';
import { debloquerContrat, pochesOf, verserRente } from './ordres/sorties-per.ts';
import { plansQuittes, transferer } from './ordres/transferts.ts';
import { annulerPer, declencheur, getCodePer } from './ordres/versements-per.ts';

/** Open days that others take: until papers are read, a large withdrawal is checked. */
const DELAIS = { papiers: 3, verification: 3, identite: 3, contrat: 10 };

const isPasse = (depuis: string | undefined, jours: number) => !!depuis && joursOuvresApres(depuis, jours) <= jour();
const isVenu = (date?: string) => !!date && date.slice(0, 10) <= jour();

/**
 * Moves on all that a saver has asked for, as far as the days in each record say. It does no more when it runs twice, and
 * catches up when it has not run for some days. Nothing happens on a closed day.
 */
export function vivre(saver: Saver) {
  const { vecuLe = veille(jour()) } = saver;
  saver.vecuLe = jour();
  const isPremier = (date: string) => vecuLe < date && date <= jour();
  const debut = `${getAnnee()}-01-01`;
  if (isPremier(debut)) commencerAnnee(saver);
  if (isPremier(ouvrable(debut))) arreterComptes(saver);
  if (isPremier(jour())) saver.individu.nbPcoMifDateDuJour = 0;
  oublierNouvelles(saver);
  finirRendezVous(saver);
  envoyerReleves(saver, vecuLe);
  renouveler(saver);
  if (!isJourOuvre(new Date(jour()))) return;
  prevenir(saver);
  // What a check has held leaves on the day on which it ends, and what a contract takes no more is not asked for.
  for (const demande of saver.demandes ?? []) repondre(saver, demande);
  repondreMessages(saver);
  lancerProgrammes(saver);
  for (const operation of saver.operations ?? []) suivre(saver, operation);
  for (const operation of saver.operationsPer ?? []) suivreContrat(saver, operation);
  finirPilotages(saver);
}

/** What is debited goes on for another year. What was stopped, or paid by card, ends. */
function renouveler({ abonnements = [] }: Saver) {
  for (const abonnement of abonnements) {
    const { nomProduit, libelleStatut, dateFinPeriode: fin } = abonnement;
    if (!abonnement.statut || !fin || fin.slice(0, 10) >= jour()) continue;
    const isDebite = nomProduit === 'ABONNEMENT-BRI-ANALYSE' && libelleStatut === 'ABONNE';
    if (isDebite) abonnement.dateFinPeriode = minuit(jourDansMois(12, fin.slice(0, 10)));
    else modifier(abonnement, { statut: false, libelleStatut: 'DESABONNE' });
  }
}

/** What the journal tells of a change of the saver's record, whoever has asked for it. */
const MISES_A_JOUR: Record<string, string> = {
  adresseIndividu: 'ADRESSE',
  etatCivil: 'ETAT-CIVIL',
  fiscalIndividu: 'NAISSANCE',
  ibanVirement: 'COMPTE-VIR',
  ibanPrelevement: 'COMPTE-PREL',
};

/** Requests that no operation waits for. What leaves or joins a contract is told by letter. */
function repondre(saver: Saver, demande: DemandeTenue) {
  const { id, type = '', activites, completeLe, avant, idContrat } = demande;
  const isRetraite = activites.some(({ dateRetraite }) => dateRetraite);
  const isEtude = isRetraite || !!idContrat || TRANSFERT.test(type);
  const isEtudiee = isEtude && isPasse(completeLe, DELAIS.contrat);
  const isChangement = !!avant && isPasse(completeLe, DELAIS.identite);
  // All of a contract is paid out, and all that a former employer holds moves: what only changes funds belongs to it.
  const vides = idContrat ? pochesOf(saver, idContrat) : plansQuittes(saver, demande);
  // An annuity closes the contract: nothing that was to be placed there could come any more.
  if (isEtudiee && (isEnMouvement(saver, vides) || (demande.rente && isAlimente(saver, vides)))) return;
  if (isEtudiee && isRetraite) {
    libererRetraite(saver);
    raconter(saver, 'EVT-IND-MAJ-RETRAITE', undefined, { categoriePortail: 'MISE_A_JOUR' });
  }
  if (isEtudiee && idContrat) {
    if (activites.some(({ rachat }) => rachat)) debloquerContrat(saver, demande);
    else verserRente(saver, demande);
  }
  if (isEtudiee && TRANSFERT.test(type)) transferer(saver, demande);
  if (isChangement && activites.some(({ fiscalIndividu }) => fiscalIndividu)) saver.individu.flagOfacValide = true;
  const change = activites.flatMap((activite) => Object.keys(activite)).find((kind) => MISES_A_JOUR[kind]);
  if (isChangement && change) {
    const mise = MISES_A_JOUR[change];
    const compte = saver.individu.ibanDto?.find(({ flux, iban }) => iban && mise === `COMPTE-${flux}`);
    raconter(saver, `EVT-IND-MAJ-${mise}${compte ? '-IBAN' : ''}`, undefined, {
      categoriePortail: 'MISE_A_JOUR',
      ...(compte && { data: JSON.stringify({ IBAN: masquerIban(compte.iban) }) }),
    });
  }
  if (isEtudiee || isChangement) saver.demandes = saver.demandes?.filter((autre) => autre.id !== id);
}

/** Until it sells, an order is told at the last known price; what is sold already keeps its own. */
function estimer(saver: Saver, operation: Operation) {
  const { type, instructions = [], montantNetEstime } = operation;
  const vivantes = instructions.filter(({ statut }) => statut !== 'ANNULE');
  const ventes = vivantes.filter(
    ({ indicateurArbitrage, idFonds, dateVlReel }) =>
      (indicateurArbitrage === 'Source' || type.startsWith('RACH')) && idFonds && !dateVlReel,
  );
  for (const vente of ventes) vente.derniereVl = fondsOf(vente.idFonds!).vl;
  if (!montantNetEstime) return;
  const montants = partager(
    valeurOf(ventes.map(({ idFonds = '', nombreDeParts: nbParts = 0 }) => ({ idFonds, nbParts }))),
    ventes.map(({ nombreDeParts = 0, derniereVl = 0 }) => nombreDeParts * derniereVl),
  );
  for (const [i, vente] of ventes.entries()) vente.montantNet = montants[i];
  const brut = somme(vivantes.map(({ montantNet = 0 }) => montantNet));
  modifier(operation, { montantBrut: brut, montantNetEstime: repartir(saver, operation, brut) });
}

/** Levies follow the gain, which is what the sales bring above what was paid in. */
function taxer(saver: Saver, operation: Operation, brut: number): Frais[] {
  const { mouvements, vendus = [] } = executionOf(saver, operation);
  const autres = operation.frais?.filter(({ type }) => type !== 'TAXES') ?? [];
  return (operation.frais = [...leveesSur({ ...totalOf([...vendus, ...mouvements]), montant: brut }), ...autres]);
}

function suivre(saver: Saver, operation: Operation) {
  if (operation.statut === 'EN_COURS') oublierPartis(saver, operation);
  if (operation.statut === 'EN_COURS' && isEchu(operation)) appliquerDefaut(saver, operation);
  if (isEnAttente(operation)) attendre(saver, operation);
  else if (['FIN_SAISIE', 'VALIDE'].includes(operation.statut)) executer(saver, operation);
  if (['FIN_SAISIE', 'VALIDE'].includes(operation.statut)) estimer(saver, operation);
  // What a letter pays out does not wait for what it places.
  const isAPart = operation.statut === 'VALIDE' && !operation.type.startsWith('RACH');
  if (operation.statut === 'CPTA' || isAPart || isRembourse(operation)) payer(saver, operation);
}

/** What others do. Only the bank says that a card has paid: soon, or never. */
function attendre(saver: Saver, operation: Operation) {
  const { dateDeLaDemande, reglements = [], instructions = [] } = operation;
  const seuil = instructions.find(({ sensDeclenchement }) => sensDeclenchement);
  if (seuil && !isAtteint(seuil)) {
    if (seuil.datePeremption && seuil.datePeremption.slice(0, 10) < jour()) perimer(saver, operation);
    return;
  }
  const moyen = reglements.map(({ type }) => getAttente(type)).find(Boolean);
  const isEcoule = !!moyen && isPasse(dateDeLaDemande, moyen.jours);
  if (isEcoule && moyen.isEnLigne) return annuler(saver, operation);
  const demande = saver.demandes?.find(({ id }) => id === operation.idDS);
  const isPret =
    (!!seuil && !isAProuver(operation)) ||
    isEchu(operation) ||
    isEcoule ||
    (isAProuver(operation) && isPasse(demande?.completeLe, DELAIS.papiers));
  if (!isPret) return;
  const lue = lireBulletin(saver, operation);
  partir(saver, modifier(operation, lue));
  // Other orders have taken all that an answer had left in its fund.
  if (lue.statut === 'ANNULE') operation.statut = 'ANNULE';
}

/** The price did not come in time. The instructions keep their state: so it is told apart from what was cancelled. */
function perimer(saver: Saver, operation: Operation) {
  modifier(operation, { statut: 'ANNULE', operationAnnulable: false });
  liberer(saver, operation);
  rendreDettes(saver, operation.reglements);
  quitterDemande(saver, operation);
  noter(saver, operation, 'PEREMPTION');
}

/** Sells and buys at the prices that are known by now, and answers what that was. What is sold is what is placed. */
function negocier(saver: Saver, execution: Execution, prix = 0): MouvementParts[] {
  const dus = execution.mouvements.filter((mouvement) => mouvement.execution && isPrixConnu(mouvement.execution));
  const [ventes, achats] = [-1, 1].map((sens) => dus.filter(({ nbParts }) => nbParts * sens > 0));
  const estimees = ventes.map((vente) => ({ ...vente }));
  for (const { idDispositif, idFonds } of ventes) {
    const siennes = ventes.filter((autre) => autre.idDispositif === idDispositif && autre.idFonds === idFonds);
    const montants = montantsOf(
      siennes.map((vente) => ({ idFonds, nbParts: -vente.nbParts })),
      prixDu(idFonds, siennes[0].execution!),
    );
    for (const [i, vente] of siennes.entries()) vente.montant = montants[i];
  }
  if (ventes.length) {
    for (const vente of ventes) vente.verse = deplacer(planOf(saver, vente.idDispositif).avoirs, vente);
    execution.vendus = [...(execution.vendus ?? []), ...ventes];
    replacer(execution, estimees, ventes, prix);
  }
  for (const achat of achats) {
    const decimals = fondsOf(achat.idFonds).precisionParts || 4;
    // Its price may have risen above what buys some part.
    achat.nbParts = Math.max(10 ** -decimals, round(achat.montant / prixDu(achat.idFonds, achat.execution!), decimals));
    achat.verse = verseDans(achat, execution);
    if (!achat.isNeuf) continue;
    const { idDispositif, execution: prix = '', liberation } = achat;
    achat.echeance = blocageOf(saver, planOf(saver, idDispositif), prix, liberation);
    // What comes to the plan at a later price of that year is free on the same day.
    for (const autre of execution.mouvements) {
      const isMemeAnnee = autre.execution?.startsWith(prix.slice(0, 4));
      if (isMemeAnnee && autre.idDispositif === idDispositif) autre.liberation = achat.echeance;
    }
  }
  for (const achat of achats) deplacer(planOf(saver, achat.idDispositif).avoirs, achat);
  execution.mouvements = execution.mouvements.filter((mouvement) => !dus.includes(mouvement));
  return dus;
}

/** Money that only moves keeps what was paid in for it, and so does the part that is paid out. */
function verseDans({ montant, isNeuf }: MouvementParts, { vendus }: Execution): number | undefined {
  if (!vendus) return isNeuf ? montant : undefined;
  const vendu = totalOf(vendus);
  return (montant * vendu.verse) / vendu.montant;
}

/**
 * The sales have brought more or less than estimated. Money of each due date keeps it, and what was to be paid out its part; a
 * price stays.
 */
function replacer({ mouvements }: Execution, estimees: MouvementParts[], ventes: MouvementParts[], prix: number) {
  const sommeOf = (siens: MouvementParts[]) => somme(siens.map(({ montant }) => montant));
  const [avant, apres] = [estimees, ventes].map(sommeOf);
  const change = avant ? apres / avant : 1;
  const achats = mouvements.filter(({ nbParts }) => nbParts > 0);
  const place = sommeOf(achats);
  const paye = Math.max(0, somme([avant, -place, -prix]));
  const getPoids = ({ montant, echeance }: MouvementParts) => {
    const [estime, vendu] = [estimees, ventes].map((siennes) =>
      sommeOf(siennes.filter((vente) => vente.echeance === echeance)),
    );
    return montant * (estime ? vendu / estime : change);
  };
  const montants = partager(somme([place, apres, -avant, paye, -round(paye * change)]), achats.map(getPoids));
  for (const [i, achat] of achats.entries()) achat.montant = montants[i];
}

function executer(saver: Saver, operation: Operation) {
  const execution = executionOf(saver, operation);
  if (execution.mouvements.some((mouvement) => !mouvement.execution)) planifier(saver, operation);
  const { instructions = [] } = operation;
  if (instructions.some(({ dateVlExecution }) => isVenu(dateVlExecution))) {
    operation.operationAnnulable = false;
    if (operation.statut === 'FIN_SAISIE') accepter(operation);
  }
  const couts = operation.type === 'ARB' ? somme((operation.frais ?? []).map(({ montantTTC }) => montantTTC)) : 0;
  const faits = negocier(saver, execution, couts);
  if (faits.length) noterBlocages(saver, operation, execution.mouvements);
  const echus = faits.filter(({ ligne }) => !ligne);
  const place = somme([...faits, ...execution.mouvements].map(({ ligne, montant }) => (ligne ? montant : 0)));
  if (echus.length) echoir(operation, totalOf(echus), place);
  for (const instruction of instructions) {
    const [fait, aFaire] = [faits, execution.mouvements].map((mouvements) =>
      mouvements.filter(({ ligne }) => ligne === instruction.idInstruction),
    );
    if (fait.length) {
      const { nbParts, montant } = totalOf(fait);
      const { execution: prix = '', idFonds } = fait[0];
      modifier(instruction, { montantNet: montant, nombreDeParts: Math.abs(nbParts) });
      modifier(instruction, { vlReel: prixDu(idFonds, prix), dateVlReel: minuit(prix) });
    } else if (aFaire.length && faits.length) instruction.montantNet = totalOf(aFaire).montant;
  }
  if (isEntreFonds(operation)) {
    const vendues = instructions.filter(({ indicateurArbitrage }) => indicateurArbitrage === 'Source');
    operation.montantBrut = somme(vendues.map(({ montantNet = 0 }) => montantNet));
    operation.montantNet = somme([operation.montantBrut, -couts]);
  }
  if (!execution.mouvements.length && isVenu(operation.datePrevComptaFCP)) comptabiliser(saver, operation);
}

/** Money that has fallen due is worth what it was sold for; a part of that is paid out, less the levies on its gains. */
function echoir(operation: Operation, { montant: vendu, verse }: ReturnType<typeof totalOf>, place: number) {
  const { instructions = [], reglements = [], specifiqueEcheanceLegale: echue } = operation;
  const paye = somme([vendu, -place]);
  const choisies = instructions.filter(({ statut }) => statut !== 'ANNULE');
  const avant = somme(choisies.map(({ montantNet = 0 }) => montantNet));
  if (echue) {
    echue.montantSource = round((echue.montantSource * vendu) / avant);
    operation.montantBrut = echue.montantSource;
  }
  for (const ligne of choisies) if (ligne.type === 'RACH_TIT') ligne.montantNet = paye;
  operation.frais = leveesSur({ montant: paye, verse: (verse * paye) / vendu });
  for (const reglement of reglements)
    reglement.montant = somme([paye, ...operation.frais.map(({ montantTTC }) => -montantTTC)]);
  operation.montantBrutRegle = paye;
}

/** All has its price: the amounts are those of the record from now on. */
function comptabiliser(saver: Saver, operation: Operation) {
  const { idOpeInd, type, instructions = [], reglements = [] } = operation;
  const vivantes = instructions.filter(({ statut }) => statut !== 'ANNULE');
  const sommeOf = (lignes: Instruction[]) => somme(lignes.map(({ montantNet = 0 }) => montantNet));
  if (type.startsWith('RACH')) {
    const montantBrut = sommeOf(vivantes);
    modifier(operation, { montantBrut, montantNet: repartir(saver, operation, montantBrut) });
    operation.montantNetEstime = undefined;
  }
  if (type === 'ECHLEG') {
    operation.montantBrutReinvesti = sommeOf(vivantes.filter((ligne) => ligne.type === 'REINV'));
    operation.montantBrutArbitre = sommeOf(vivantes.filter((ligne) => ligne.type === 'ARB'));
    const { montantSource = 0, nbPartsSource = 0 } = operation.specifiqueEcheanceLegale ?? {};
    const partsDe = (montant = 0) => round((nbPartsSource * montant) / montantSource, 4) || undefined;
    operation.nombrePartsReinvesties = partsDe(operation.montantBrutReinvesti);
    operation.nombrePartsArbitres = partsDe(operation.montantBrutArbitre);
    operation.nombrePartsReglees = partsDe(operation.montantBrutRegle);
  }
  compterPrime(saver, operation, {
    place: somme([operation.montantNet ?? 0, ...reglements.map(({ montant = 0 }) => -montant)]),
  });
  const { projet: ancien, pilotagesAvant = {} } = saver.ordres?.[idOpeInd] ?? {};
  // What a withdrawal leaves has followed.
  const suivis = type.startsWith('RACH') ? [] : Object.entries(pilotagesAvant);
  for (const [id, avant] of suivis) noterPilotage(planOf(saver, id), avant);
  const projet = saver.projetsDivep?.find(({ idDispositif }) => idDispositif === ancien?.idDispositif);
  if (projet) {
    changerProjet(saver, { dtPremiereCompta: minuit(jour()), ...projet, statutProjet: 'EN_COURS' });
    // What it has moved follows the advice again.
    saver.alertes = saver.alertes?.filter(({ code }) => !code.startsWith('DIVEP-DERIVE'));
  }
  delete saver.ordres?.[idOpeInd];
  modifier(operation, { statut: 'CPTA', operationAnnulable: false, dateComptabilisation: minuit(jour()) });
  for (const instruction of vivantes) instruction.statut = 'CPTA';
  // A withdrawal is told once its money has left: of less than a cent there is none.
  if (!type.startsWith('RACH') || !operation.reglements?.length) noter(saver, operation, 'COMPTA');
}

/**
 * Pays out what a withdrawal brings, and answers its net amount. Its levies follow it, what is lent to the employer stays; then
 * come debts, as before.
 */
function repartir(saver: Saver, operation: Operation, brut: number): number {
  const { reglements = [] } = operation;
  const [prets, creances, autres] = [/^ENTPAY$/, /^CREANCE$/, /OUT$/].map((types) =>
    reglements.filter(({ type }) => types.test(type)),
  );
  rendreDettes(saver, creances);
  const avant = [...prets, ...(creances.length ? (saver.dettes ?? []) : [])];
  const frais = taxer(saver, operation, brut);
  const getNet = (retires: Frais[]) => somme([brut, ...retires.map(({ montantTTC }) => -montantTTC)]);
  const isEnvoye = somme([getNet(frais), ...avant.map(({ montant = 0 }) => -montant)]) > 0;
  // The price may have left nothing to send.
  operation.frais = isEnvoye ? frais : frais.filter(({ nomProduit }) => nomProduit !== 'CHEQUE');
  const net = getNet(operation.frais);
  // An employer that pays all of it pays what that comes to.
  if (prets.length && prets.length === reglements.length) prets[0].montant = net;
  const disponible = somme([net, ...prets.map(({ montant = 0 }) => -montant)]);
  const dettes = creances.length ? payerDettes(saver, disponible) : [];
  const montant = somme([disponible, ...dettes.map((dette) => -(dette.montant ?? 0))]);
  const { prenom, nom } = saver.individu;
  const nomBeneficiaire = `${prenom} ${nom}`;
  // The price has left more than the debts took.
  const [versement = { type: 'VIROUT', particularite: 'INDIV', nomBeneficiaire, ...versCompte(saver) }] = autres;
  operation.reglements = [...prets, ...dettes, ...(montant ? [{ ...versement, montant }] : [])];
  return net;
}

/** Money leaves on its day, unless the amount or the saver is still checked, or it has no account to go to. */
function payer(saver: Saver, operation: Operation) {
  const { reglements = [], datePrevReglementFCP, datePrevReglementCCB } = operation;
  // Nobody holds back what an employer pays of a bonus.
  const isLibre = isPrime(operation) && reglements.every(({ type }) => type === 'ENTPAY');
  if ((isRetenu(saver) && !isLibre) || isSansNotaire(operation)) return;
  // An opposition holds what the account has, and no bonus or payment that comes back.
  if (isOppose(saver) && !isPrime(operation) && !isRembourse(operation)) return;
  const demande = saver.demandes?.find(({ id }) => id === operation.idDS);
  if (demande && !isPasse(demande.completeLe, DELAIS.verification)) return;
  const dus = reglements.filter(({ type, dateEmission }) => !dateEmission && /OUT$|^ENTPAY$|^CREANCE$/.test(type));
  for (const reglement of dus) {
    const jours = [datePrevReglementFCP, datePrevReglementCCB];
    const prevu = (reglement.type === 'ENTPAY' ? jours.reverse() : jours).find(Boolean);
    if (!isVenu(prevu)) continue;
    if (reglement.type === 'VIROUT' && !reglement.bban && !operation.evenementMotifDto?.flagReglementTiers) {
      const compte = compteConfirmeOf(saver)?.iban;
      if (!compte) continue;
      modifier(reglement, { iso: compte.slice(0, 4), bban: compte.slice(4) });
    }
    const id = `${operation.idOpeInd}-${reglements.indexOf(reglement) + 1}`;
    modifier(reglement, { id, dateEmission: minuit(jour()) });
    compterPrime(saver, operation, { paye: reglement.montant });
  }
  fermerDemande(saver, operation);
  const isFini = dus.length > 0 && dus.every(({ dateEmission }) => dateEmission);
  if (isFini && operation.type.startsWith('RACH')) noter(saver, operation, 'COMPTA');
  if (isFini && isRembourse(operation)) noter(saver, operation, 'REMBOURSEMENT');
}

/** A contract tells no days of its orders. */
function suivreContrat(saver: Saver, operation: OperationContrat) {
  const { versement, arbitrage, idDispositif = '', demandeLe } = operation;
  const detail = versement ?? arbitrage;
  const execution = saver.ordres?.[detail?.referenceOperation ?? ''];
  if (!detail || !execution || !['FIN_SAISIE', 'VALIDE'].includes(detail.codeStatutDemande)) return;
  const moyen = getAttente(versement?.codeModePaiement);
  if (detail.codeStatutDemande === 'FIN_SAISIE' && moyen) {
    if (!isPasse(demandeLe, moyen.jours)) return;
    if (moyen.isEnLigne) return void annulerPer(saver, operation);
    detail.codeStatutDemande = 'VALIDE';
    dater(execution);
  }
  if (execution.mouvements.some((mouvement) => isVenu(mouvement.execution))) detail.codeStatutDemande = 'VALIDE';
  const faits = negocier(saver, execution);
  const vendus = faits.filter(({ nbParts }) => nbParts < 0);
  // What the sales have brought is what will be bought.
  const places = [...faits, ...execution.mouvements].filter(({ nbParts }) => nbParts > 0);
  if (arbitrage && vendus.length) arbitrage.listeSupportDesinvestissement = { supports: toSupports(vendus) };
  if (arbitrage && places.length) {
    const avant = arbitrage.listeSupportInvestissement?.supports ?? [];
    const supports = toSupports(places).map((support) => ({
      ...support,
      pourcentageSupport: avant.find(({ nomSupport }) => nomSupport === support.nomSupport)?.pourcentageSupport,
    }));
    arbitrage.listeSupportInvestissement = { supports };
  }
  if (execution.mouvements.length || !isPasse(demandeLe, 1)) return;
  detail.codeStatutDemande = 'CPTA';
  if (arbitrage) arbitrage.dateTraitementArbitrage = minuit(jour());
  activerMandat(saver, versement);
  raconter(saver, `${getCodePer(operation)}-COMPTA`, versement?.montantVersementNet, declencheur(operation));
  if (execution.gestion) planOf(saver, idDispositif).gestion = execution.gestion;
  delete saver.ordres?.[detail.referenceOperation];
}

/** The bank has paid from the account of the last mandate. */
function activerMandat({ mandatPer }: Saver, versement: OperationContrat['versement']) {
  const isPreleve = versement?.codeModePaiement === 'PRELEV' && versement.mandat?.iban === mandatPer?.iban;
  if (mandatPer?.codeStatutMandat !== 'ATT' || !isPreleve) return;
  modifier(mandatPer, { codeStatutMandat: 'ACT', libelleStatutMandat: 'Actif' });
}
