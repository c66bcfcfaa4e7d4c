import { randomUUID } from 'node:crypto';
import type { Frais, Operation } from '../src/app/core/operation/operation.model.ts';
import { estParti } from './abondement.ts';
import { COMPTES_BLOQUES, EN_EUROS, fondsOf, getDernierPrix } from './fonds.ts';
import { getAnnee, jour, jourDansMois, minuit } from './jours.ts';
import { raconter } from './journal.ts';
import { avoirsLibres, deplacer, instructionOf, planOf, totalOf } from './ordres.ts';
import { type Avoir, montantOf, partager, type Plan, planAu, round, somme, valeurOf } from './portefeuille.ts';
import type { MouvementParts, Saver } from './savers/saver.ts';

/** The yearly fee of an employer's accounts, as a fraction of what they hold. */
const TAUX_TENUE = 0.001;
export const tenueDe = ({ plans }: Saver, idEnt: string) =>
  round(somme(plans.filter((plan) => plan.idEntreprise === idEnt).map(({ avoirs }) => valeurOf(avoirs))) * TAUX_TENUE);

/** Each year, funds whose price stays pay their interest, and who has left an employer pays for the accounts there. */
export function arreterComptes(saver: Saver) {
  for (const plan of saver.plans) {
    for (const idFonds of [EN_EUROS, ...COMPTES_BLOQUES.keys()]) verserInterets(saver, plan, idFonds);
  }
  for (const { idEntreprise } of saver.emplois) if (estParti(saver, idEntreprise)) preleverTenue(saver, idEntreprise);
}

/** For as long as it was there: what is held in each month counts for that one. */
function verserInterets(saver: Saver, plan: Plan, idFonds: string) {
  const { idDispositif } = plan;
  const isSien = (avoir: Avoir) => avoir.idFonds === idFonds;
  const mois = Array.from({ length: 12 }, (_, i) => planAu(plan, jourDansMois(-i, `${getAnnee() - 1}-12-31`)));
  const tenues = somme(mois.flatMap(({ avoirs }) => avoirs.filter(isSien).map(({ nbParts }) => nbParts)));
  const [taux] = fondsOf(idFonds).performances;
  const avoirs = plan.avoirs.filter(isSien);
  const interets = partager(
    round((tenues * taux) / 1200),
    avoirs.map(({ nbParts }) => nbParts),
  );
  const mouvements = avoirs.map((avoir, i) => ({ ...avoir, idDispositif, nbParts: interets[i], montant: interets[i] }));
  const verses = mouvements.filter(({ nbParts }) => nbParts);
  if (verses.length) inscrire(saver, verses, { type: 'OST', codeLibelleComm: 'OSTINTERETS' });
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
  const nbParts = Math.min(tenu.nbParts, round(tenueDe(saver, idEnt) / vl, precisionParts || 4));
  const montant = montantOf({ ...tenu, nbParts });
  if (!montant) return;
  const frais: Frais[] = [{ nomProduit: 'TENUE', type: 'FRAIS', montantTTC: montant }];
  inscrire(saver, [{ ...tenu, nbParts: -nbParts, montant }], { type: 'autre', codeLibelleComm: 'TENUE', frais });
}

/** Nobody has asked for it: it is booked at once, at the last known price. */
function inscrire(
  saver: Saver,
  mouvements: MouvementParts[],
  details: Pick<Operation, 'type' | 'codeLibelleComm' | 'frais'>,
) {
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
        dateVlExecution: prix,
        dateVlReel: prix,
        vlReel: fondsOf(premier.idFonds).vl,
      },
    ],
    ...details,
  };
  saver.operations = [operation, ...(saver.operations ?? [])];
  raconter(saver, `EVT-OPE-${details.codeLibelleComm}`, total.montant, {
    entiteDeclenchement: 'OPERATION_IND',
    idEntiteDeclenchement: idOpeInd,
  });
}
