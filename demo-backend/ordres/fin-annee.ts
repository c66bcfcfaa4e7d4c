/*
 * Credits yearly interest on funds whose price stays, and takes the account fee of former
 * employers. For each fund, daily balances give the interest, which then goes to what remains in
 * the fund, to where the money went, or to the bank account when nothing is left. Interest and fee
 * both end in one routine that moves the parts, records a booked operation and tells the saver.
 * The plan's interetsAu remembers the last day covered, so that a payout in December and the
 * closing in January don't pay the same days twice.
 */
import { randomUUID } from 'node:crypto';
import type { Frais, Operation } from '../../src/app/core/operation/operation.model.ts';
import { estParti } from '../argent/abondement.ts';
import { COMPTES_BLOQUES, EN_EUROS, fondsOf, getDernierPrix } from '../argent/fonds.ts';
import { tenueDe } from '../argent/frais.ts';
import { leveesSur } from '../argent/levees.ts';
import { ACTIONNARIAT, avoir, montantOf, partager, planAu, round, somme, valeurOf } from '../argent/portefeuille.ts';
import { getAnnee, getOrigine, jour, joursOuvresApres, minuit, veille } from '../commun/jours.ts';
import type { Avoir, MouvementParts, Plan, Saver } from '../commun/saver.ts';
import { raconter } from '../courrier/journal.ts';
import { avoirsLibres, deplacer, instructionOf, planOf, retenues, totalOf } from './ordres.ts';
import { versCompte } from './rachats.ts';

/** Each year, funds whose price stays pay their interest, and who has left an employer pays for the accounts there. */
export function arreterComptes(saver: Saver) {
  // Interest comes before the fee, so the fee is taken from holdings that already include it.
  for (const plan of saver.plans) verserInterets(saver, plan, `${getAnnee() - 1}-12-31`);
  for (const { idEntreprise } of saver.emplois) if (estParti(saver, idEntreprise)) preleverTenue(saver, idEntreprise);
}

/** What the funds of a plan have earned until a day of a year: at its end, or before all is taken out. */
export function verserInterets(saver: Saver, plan: Plan, jusque = veille(jour())) {
  for (const idFonds of [EN_EUROS, ...COMPTES_BLOQUES.keys()]) verserInteretsDe(saver, plan, idFonds, jusque);
  // Set only after the last fund: each of them reads the former date to know where its unpaid days
  // begin.
  plan.interetsAu = jusque;
}

/**
 * For each day on which it was there: what it earned before the demo began is in its parts. What has left the fund gets its
 * interest where it is by now.
 */
function verserInteretsDe(saver: Saver, plan: Plan, idFonds: string, jusque: string) {
  // A plan that has never been credited starts with the first day of the demo.
  const { idDispositif, passe, interetsAu = veille(getOrigine()) } = plan;
  const garder = (avoirs: readonly Avoir[]) => avoirs.filter((tenu) => tenu.idFonds === idFonds);
  const tenus = garder(getRestants(saver, plan));
  // The plan narrowed to one fund, in its present and past holdings alike, so that planAu gives
  // this fund's balance for a day.
  const compte = {
    ...plan,
    avoirs: garder(plan.avoirs),
    passe: passe?.map((un) => ({ ...un, avoirs: garder(un.avoirs) })),
  };
  const annee = jusque.slice(0, 4);
  const soldes: number[] = [];
  // Goes back from 31 December to 1 January: the text "2027-01-01" is still above "2027", the day
  // before is not. Days already paid or after jusque count as 0 but stay in the list, so its
  // length is the full year, 365 or 366.
  for (let date = `${annee}-12-31`; date >= annee; date = veille(date)) {
    soldes.push(interetsAu < date && date <= jusque ? valeurOf(planAu(compte, date).avoirs) : 0);
  }
  // The average balance over the year times the percentage: 5000 held for 73 of 365 days at 2
  // percent gives 20.
  const interets = round((somme(soldes) * fondsOf(idFonds).performances[0]) / 100 / soldes.length);
  if (!interets) return;
  // What is being sold gets nothing if other parts of the fund remain. When none remain, getSuite
  // names at most one holding elsewhere.
  const preneurs = tenus.length ? tenus.map((tenu) => ({ ...tenu, idDispositif })) : getSuite(saver, idDispositif);
  const montants = partager(interets, preneurs.map(montantOf));
  const mouvements = preneurs.map((preneur, i): MouvementParts => {
    const { nbParts } = avoir(preneur.idFonds, montants[i]);
    // With verse at 0 the interest counts as gain, not as money paid in, and levies will apply to
    // it at a withdrawal.
    return { ...preneur, nbParts, montant: montants[i], verse: 0 };
  });
  const details = { type: 'OST', codeLibelleComm: 'OSTINTERETS' } as const;
  // An amount too small to make a part in its fund is left out. If no place remains, the interest
  // is paid out below.
  const places = mouvements.filter(({ nbParts }) => nbParts);
  if (places.length) return inscrire(saver, places, details);
  // All was withdrawn.
  const frais = leveesSur({ montant: interets, verse: 0 });
  const montant = somme([interets, ...frais.map(({ montantTTC }) => -montantTTC)]);
  const { prenom, nom } = saver.individu;
  // With no parts nothing is priced, and the event's name ends in -PAYE. The net amount given here
  // replaces the gross one that inscrire sets by default.
  inscrire(saver, [{ idDispositif, idFonds, nbParts: 0, montant: interets }], {
    ...details,
    frais,
    montantNet: montant,
    datePrevReglementFCP: minuit(joursOuvresApres(jour(), 1)),
    reglements: [
      { type: 'VIROUT', particularite: 'INDIV', nomBeneficiaire: `${prenom} ${nom}`, montant, ...versCompte(saver) },
    ],
  });
}

/** What a plan holds, without what is being sold. */
function getRestants(saver: Saver, { idDispositif, avoirs }: Plan): Avoir[] {
  // A copy, because deplacer changes the list it is given. Only orders whose day of execution is
  // set are taken off.
  const restants = structuredClone(avoirs);
  for (const retenue of retenues(saver, idDispositif)) if (retenue.execution) deplacer(restants, retenue);
  return restants;
}

/** The largest of what a plan holds or is still to get, or else of the plans into which its money went. */
function getSuite(saver: Saver, idPlan: string): (Avoir & { idDispositif: string })[] {
  const { plans, ordres = {}, operations = [] } = saver;
  const tenus = plans.flatMap((plan) =>
    getRestants(saver, plan).map((tenu) => ({ ...tenu, idDispositif: plan.idDispositif })),
  );
  const attendus = Object.values(ordres).flatMap(({ mouvements }) => mouvements.filter(({ nbParts }) => nbParts > 0));
  // The largest first, so that each find below returns the largest match. Company shares and
  // blocked accounts never receive the interest.
  const ranges = [...tenus, ...attendus]
    .filter(({ idFonds }) => idFonds !== ACTIONNARIAT && !COMPTES_BLOQUES.has(idFonds))
    .sort((a, b) => montantOf(b) - montantOf(a));
  const isVendu = ({ instructions = [] }: Operation) =>
    instructions.some((une) => une.indicateurArbitrage === 'Source' && une.idDispositif === idPlan);
  // Plans named in any operation, unless cancelled, that took money out of this plan by a switch.
  const suivants = operations
    .filter((une) => une.statut !== 'ANNULE' && isVendu(une))
    .flatMap(({ instructions = [] }) => instructions.map(({ idDispositif }) => idDispositif));
  const suite =
    ranges.find(({ idDispositif }) => idDispositif === idPlan) ??
    ranges.find(({ idDispositif }) => suivants.includes(idDispositif));
  return suite ? [suite] : [];
}

/** The largest holding that no order has taken gives it. */
function preleverTenue(saver: Saver, idEnt: string) {
  const [tenu] = saver.plans
    .filter(({ idEntreprise, codeRegroupement }) => idEntreprise === idEnt && codeRegroupement !== 'RC')
    .flatMap(({ idDispositif }) => avoirsLibres(saver, idDispositif).map((avoir) => ({ ...avoir, idDispositif })))
    .filter(({ idFonds }) => !COMPTES_BLOQUES.has(idFonds))
    .sort((a, b) => montantOf(b) - montantOf(a));
  if (!tenu) return;
  const { vl, precisionParts } = fondsOf(tenu.idFonds);
  // The fee is taken in whole steps of a part and never exceeds the holding: 5 at a price of 30,
  // with two decimals, is 0.17 parts, so 5.10 is charged. The amount is therefore computed again
  // from the parts.
  const nbParts = Math.min(tenu.nbParts, round(tenueDe(saver, idEnt) / vl, precisionParts || 4));
  const montant = montantOf({ ...tenu, nbParts });
  if (!montant) return;
  const frais: Frais[] = [{ nomProduit: 'TENUE', type: 'FRAIS', montantTTC: montant }];
  // The minus sign makes it a sale. The holding's own verse is cleared so that it doesn't pass for
  // that of the few parts sold.
  inscrire(saver, [{ ...tenu, nbParts: -nbParts, montant, verse: undefined }], {
    type: 'autre',
    codeLibelleComm: 'TENUE',
    frais,
  });
}

/** Nobody has asked for it: it is booked at once, at the last known price. */
function inscrire(
  saver: Saver,
  mouvements: MouvementParts[],
  details: Partial<Operation> & Pick<Operation, 'type' | 'codeLibelleComm'>,
) {
  // All movements must share one plan and one fund, since the plan, the price and the single
  // instruction are taken from the first.
  const [premier] = mouvements;
  const plan = planOf(saver, premier.idDispositif);
  for (const mouvement of mouvements) deplacer(plan.avoirs, mouvement);
  const idOpeInd = randomUUID().slice(0, 8).toUpperCase();
  const total = totalOf(mouvements);
  const prix = minuit(getDernierPrix(premier.idFonds));
  const operation: Operation = {
    idOpeInd,
    idEnt: plan.idEntreprise,
    idInd: saver.individu.id,
    statut: 'CPTA',
    dateComptabilisation: minuit(jour()),
    montantBrut: total.montant,
    montantNet: total.montant,
    instructions: [
      {
        ...instructionOf(plan, { ...premier, ...total }, details.type),
        ...(total.nbParts < 0 && { indicateurArbitrage: 'Source' }),
        idInstruction: '1',
        idOpeInd,
        statut: 'CPTA',
        ...(total.nbParts && { dateVlExecution: prix, dateVlReel: prix, vlReel: fondsOf(premier.idFonds).vl }),
      },
    ],
    ...details,
  };
  // The newest goes first, an order on which readers of the list can rely.
  saver.operations = [operation, ...(saver.operations ?? [])];
  raconter(saver, `EVT-OPE-${details.codeLibelleComm}${total.nbParts ? '' : '-PAYE'}`, operation.montantNet, {
    entiteDeclenchement: 'OPERATION_IND',
    idEntiteDeclenchement: idOpeInd,
  });
}
