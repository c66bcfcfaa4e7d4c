import { randomUUID } from 'node:crypto';
import type {
  LigneArbitragePer,
  OrdreArbitragePer,
  SupportContrat,
  SyntheseArbitragePer,
} from '../../src/app/core/arbitrage-per/arbitrage-per.model.ts';
import type { GrillePilotage } from '../../src/app/core/fonds/graphe-pilote.model.ts';
import type { SupportPer } from '../../src/app/core/operation/operation.model.ts';
import { fondsOf } from '../argent/fonds.ts';
import { getTauxActuels, grille } from '../argent/pilotage.ts';
import { fondsOuverts, gestionOf, PROFILS, round, somme, valeurOf } from '../argent/portefeuille.ts';
import { getOrigine, jour, minuit } from '../commun/jours.ts';
import { bilingue } from '../commun/langue.ts';
import { Refus, trouve } from '../commun/refus.ts';
import type { MouvementParts, OperationContrat, Plan, Saver } from '../commun/saver.ts';
import { raconter } from '../courrier/journal.ts';
import { dater } from './jours-ordre.ts';
import { avoirsLibres, canalOf, contratOuvert, Ordre, totalOf } from './ordres.ts';
import { declencheur, repartirAttendus } from './versements-per.ts';

/** How a compartment can be managed: freely, by a horizon, or by a fixed split. */
export const GESTIONS = {
  LS: bilingue('Gestion libre', 'Funds that you choose'),
  DR: bilingue('Gestion pilotée', 'Managed for you'),
  GE: bilingue('Répartition fixe', 'Fixed split'),
};
/** The journal tells the risk as well. */
const PILOTEES: Record<string, string> = {
  P: bilingue('Gestion pilotée\u00a0: Prudent', 'Managed for you: Cautious'),
  E: bilingue('Gestion pilotée\u00a0: Équilibré', 'Managed for you: Balanced'),
  D: bilingue('Gestion pilotée\u00a0: Dynamique', 'Managed for you: Dynamic'),
};
export const ARBITRAGES = {
  ARB: bilingue('Une partie', 'Part of it'),
  GES: bilingue('Tout, et mes versements à venir', 'All of it, and my future payments'),
  PAR: bilingue('Mes versements à venir', 'My future payments'),
};
/** The funds of a grid, from the safest on. */
const SUPPORTS_GRILLE = ['109', '101', '105'];

/** A fixed split stays as it is today; free management has no grid. */
export function getGrille(investissement: string, profil: string): GrillePilotage | undefined {
  // It stays where it is while the years of the demo pass.
  const horizon = minuit(`${Number(getOrigine().slice(0, 4)) + 3}-09-01`);
  const found = investissement === 'LS' ? null : grille(PROFILS[profil], horizon);
  if (!found) return undefined;
  const series = found.series.map(({ taux }, i) => {
    const { nomSupport: name, risque: ssri = 1 } = supportOf(SUPPORTS_GRILLE[i]);
    return { name, ssri, taux };
  });
  if (investissement === 'DR') return { ...found, series };
  return { ...found, dates: [], series: series.map((serie) => ({ ...serie, taux: [serie.taux[0]] })) };
}

/** Shares by fund that a grid asks for today. */
export function getPartsGrille(investissement: string, profil: string): Record<string, number> {
  const found = getGrille(investissement, profil);
  if (!found) throw new Refus(422, "Ce niveau de risque n'existe pas.");
  const parts = getTauxActuels(found).map((taux, i) => [SUPPORTS_GRILLE[i], taux] as const);
  return Object.fromEntries(parts.filter(([, part]) => part > 0));
}

export const compartimentsOf = ({ plans }: Saver, id: string, affilie: string): Plan[] => {
  const held = plans.filter((plan) => plan.idContratPER === id && plan.numeroAffilieRetraite === affilie);
  if (!held.length) throw new Refus(404, 'Contrat inconnu.');
  return held;
};

export const compartimentOf = (saver: Saver, contrat: { id: string; affilie: string }, code: string) =>
  trouve(
    compartimentsOf(saver, contrat.id, contrat.affilie).find((plan) => plan.codePocheEpargneRetraite === code),
    'Compartiment inconnu',
  );

/** The reference of the switch that is running in a compartment. */
export const getArbitrageEnCours = ({ operationsPer = [] }: Saver, plan: Plan) =>
  operationsPer.find(
    ({ idContrat, numAffilie, arbitrage }) =>
      idContrat === plan.idContratPER &&
      numAffilie === plan.numeroAffilieRetraite &&
      arbitrage?.gestionFinanciere?.libelleCompartiment === plan.libelleDispositif &&
      ['FIN_SAISIE', 'VALIDE'].includes(arbitrage.codeStatutDemande),
  )?.arbitrage?.referenceOperation;

/** A contract knows its funds by codes of its own. */
const codeOf = (idFonds: string) => `S${idFonds}`;
const fondsDe = (codeSupport: string) => codeSupport.slice(1);

/** Money in euros is the safest that an insurer offers. */
const supportOf = (idFonds: string): SupportContrat => ({
  codeSupport: codeOf(idFonds),
  nomSupport: fondsOf(idFonds).libelle,
  risque: fondsOf(idFonds).SRRI,
});

export function getStocks({ avoirs }: Plan): SupportContrat[] {
  const total = valeurOf(avoirs);
  return [...new Set(avoirs.map(({ idFonds }) => idFonds))].map((idFonds) => {
    const tenu = valeurOf(avoirs.filter((avoir) => avoir.idFonds === idFonds));
    return { ...supportOf(idFonds), pourcentageSupport: round((tenu * 100) / total) };
  });
}

/** Money does not go back to where it comes from. */
export const getSupportsEligibles = (plan: Plan, sources: string[]): SupportContrat[] =>
  fondsOuverts(plan)
    .filter((id) => !sources.includes(codeOf(id)))
    .map(supportOf);

const partsOf = (lignes: LigneArbitragePer[]) =>
  Object.fromEntries(lignes.map(({ codeSupport, pourcentageSupport }) => [fondsDe(codeSupport), pourcentageSupport]));

/** Reads an order: which shares of the holdings are sold, and how that is placed. */
function lire(plan: Plan, ordre: OrdreArbitragePer) {
  const { codeInvestissement, codeProfilInvestissement = '', codeTypeArbitrage } = ordre;
  const vendus = ordre.listeSupportDesinvestissement.supports;
  const achetes = ordre.listeSupportInvestissement.supports;
  if (codeInvestissement !== 'LS') {
    if (vendus.length || achetes.length)
      throw new Refus(
        422,
        'En gestion pilotée, vous ne choisissez pas les fonds.',
        'These funds are managed for you: you do not choose them.',
      );
    return { ventes: undefined, parts: getPartsGrille(codeInvestissement, codeProfilInvestissement) };
  }
  if (!codeTypeArbitrage || !(codeTypeArbitrage in ARBITRAGES)) throw new Refus(422, 'Le type de changement manque.');
  if (vendus.length !== (codeTypeArbitrage === 'ARB' ? 1 : 0))
    throw new Refus(422, "Vous ne pouvez vendre qu'un fonds à la fois.", 'You can only sell one fund at a time.');
  if (vendus.some(({ pourcentageSupport: part }) => !(part > 0 && part <= 100)))
    throw new Refus(422, "Ce pourcentage n'est pas possible.");
  const offerts = getSupportsEligibles(
    plan,
    vendus.map(({ codeSupport }) => codeSupport),
  );
  if (!achetes.every((ligne) => offerts.some(({ codeSupport }) => codeSupport === ligne.codeSupport)))
    throw new Refus(422, 'Ce fonds est fermé.', 'This fund is closed.');
  if (somme(achetes.map(({ pourcentageSupport }) => pourcentageSupport)) !== 100)
    throw new Refus(422, 'Les fonds ne font pas 100 %.');
  return { ventes: codeTypeArbitrage === 'ARB' ? partsOf(vendus) : undefined, parts: partsOf(achetes) };
}

/** What has changed, as the journal calls it. */
function nommer({ codeInvestissement, codeProfilInvestissement = '', codeTypeArbitrage = 'GES' }: OrdreArbitragePer) {
  if (codeTypeArbitrage !== 'GES') return `Changement de fonds\u00a0: ${ARBITRAGES[codeTypeArbitrage].toLowerCase()}`;
  return codeInvestissement === 'DR' ? PILOTEES[codeProfilInvestissement] : GESTIONS[codeInvestissement];
}

/** A switch inside a compartment, or a change of how it is managed. */
export function arbitrerPer(
  saver: Saver,
  contrat: { id: string; affilie: string },
  demande: OrdreArbitragePer,
): SyntheseArbitragePer {
  contratOuvert(saver, contrat.id, contrat.affilie);
  const plan = compartimentOf(saver, contrat, demande.codeCompartiment);
  if (getArbitrageEnCours(saver, plan))
    throw new Refus(422, 'Un changement est déjà en cours.', 'A switch is already in progress.');
  const { codeInvestissement, codeProfilInvestissement, codeTypeArbitrage = 'GES' } = demande;
  const { ventes, parts } = lire(plan, demande);
  const ordre = new Ordre(saver);
  const vendus = codeTypeArbitrage === 'PAR' ? [] : vendre(saver, ordre, plan, ventes);
  ordre.replacer(plan.idDispositif, vendus, parts);
  const referenceOperation = randomUUID().slice(0, 8).toUpperCase();
  const gestion = {
    codeInvestissement,
    codeProfilInvestissement: codeProfilInvestissement ?? gestionOf(plan).codeProfilInvestissement,
    versements: codeTypeArbitrage === 'ARB' ? plan.gestion?.versements : parts,
  };
  dater(ordre.retenir(referenceOperation, { gestion }));
  const operation: OperationContrat = {
    idContrat: contrat.id,
    numAffilie: contrat.affilie,
    idDispositif: plan.idDispositif,
    demandeLe: jour(),
    infoContrat: {
      raisonSociale: plan.nomEntreprise,
      libelleProduit: plan.libelleDispositifMetier ?? plan.libelleDispositif,
      numeroContrat: plan.numeroContratPER ?? '',
    },
    arbitrage: {
      gestionFinanciere: {
        codeTypeArbitrage,
        libelleTypeArbitrage: nommer(demande),
        libelleCompartiment: plan.libelleDispositif,
      },
      typeReferenceOperation: 'AR',
      referenceOperation,
      codeCanalOperation: canalOf(saver),
      codeStatutDemande: 'FIN_SAISIE',
      listeSupportDesinvestissement: { supports: toSupports(vendus) },
      listeSupportInvestissement: {
        supports: vendus.length
          ? toSupports(
              ordre.mouvements.filter(({ nbParts }) => nbParts > 0),
              // What the saver has chosen holds for later payments too.
              codeInvestissement === 'LS' && codeTypeArbitrage === 'GES' ? parts : undefined,
            )
          : Object.entries(parts).map(([id, part]) => ({ nomSupport: fondsOf(id).libelle, pourcentageSupport: part })),
      },
    },
  };
  saver.operationsPer = [operation, ...(saver.operationsPer ?? [])];
  if (codeTypeArbitrage !== 'ARB') repartirAttendus(saver, plan);
  raconter(saver, `EVT-PER-${codeTypeArbitrage}-DEMANDE`, undefined, declencheur(operation));
  return { statut: 'FIN_SAISIE', referenceOperation, idContrat: contrat.id };
}

/** Shares of some supports, or all that is held. */
function vendre(saver: Saver, ordre: Ordre, { idDispositif }: Plan, ventes?: Record<string, number>): MouvementParts[] {
  const avoirs = avoirsLibres(saver, idDispositif);
  return [...new Set(avoirs.map(({ idFonds }) => idFonds))].flatMap((idFonds) => {
    const part = ventes ? (ventes[idFonds] ?? 0) : 100;
    if (!part) return [];
    const decimals = fondsOf(idFonds).precisionParts || 4;
    const tenues = somme(
      avoirs.filter((avoir) => avoir.idFonds === idFonds).map(({ nbParts }) => nbParts),
      decimals,
    );
    // Of next to nothing the smallest part is sold.
    const nbParts = part === 100 ? tenues : Math.max(10 ** -decimals, round((tenues * part) / 100, decimals));
    return ordre.vendre({ idDispositif, idFonds, nbParts });
  });
}

/** Each fund is one line, whatever the due dates. */
export const toSupports = (mouvements: MouvementParts[], parts: Record<string, number> = {}): SupportPer[] =>
  [...new Set(mouvements.map(({ idFonds }) => idFonds))].map((id) => {
    const { montant, nbParts } = totalOf(mouvements.filter(({ idFonds }) => idFonds === id));
    return {
      nomSupport: fondsOf(id).libelle,
      montantSupport: montant,
      nbPartsSupport: Math.abs(nbParts),
      pourcentageSupport: parts[id],
    };
  });
