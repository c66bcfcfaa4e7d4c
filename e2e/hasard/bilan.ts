import { getSomme } from '@app/core/utils/money';
import { gagne, getAbondable, getAbondes, versePour } from '../../demo-backend/argent/abondement.ts';
import { fondsOf } from '../../demo-backend/argent/fonds.ts';
import { valeurOf } from '../../demo-backend/argent/portefeuille.ts';
import { jour } from '../../demo-backend/commun/jours.ts';
import type { MouvementParts, Saver } from '../../demo-backend/commun/saver.ts';
import { type Operation } from '@app/core/operation';

/** What orders under way do to the plans: all, or those that have come since. */
export const getMouvements = ({ ordres = {} }: Saver, depuis?: Saver) =>
  Object.entries(ordres)
    .filter(([id]) => !depuis?.ordres?.[id])
    .flatMap(([, { mouvements }]) => mouvements);

const getMontant = (siens: readonly { montant?: number }[]) => getSomme(siens.map(({ montant }) => montant));
const getSens = (mouvements: readonly MouvementParts[], sens: number) =>
  getMontant(mouvements.filter(({ nbParts }) => nbParts * sens > 0));

/** What has left the plans for good, less what has come into them. */
function getSorti({ ordres = {} }: Saver, operation: Operation): number {
  const { idOpeInd, type, statut, instructions = [], reglements = [], frais = [], montantBrut = 0 } = operation;
  if (!['FIN_SAISIE', 'VALIDE', 'CPTA'].includes(statut)) return 0;
  const faites = getSomme(
    instructions.filter((ligne) => ligne.statut !== 'ANNULE' && ligne.dateVlReel).map(({ montantNet }) => montantNet),
  );
  const couts = getSomme(frais.map(({ montantTTC }) => montantTTC));
  const paye = getSomme([getMontant(reglements), couts]);
  const { mouvements = [] } = ordres[idOpeInd] ?? {};
  const isVendu = statut === 'CPTA' || (mouvements.length > 0 && !getSens(mouvements, -1));
  // Until the last price is known, payments and levies are estimates.
  if (type.startsWith('RACH')) return statut === 'CPTA' ? paye : faites;
  if (type.startsWith('SOUS')) return -faites;
  if (type === 'ECHLEG') return isVendu ? paye : 0;
  if (type === 'OST') return getSomme([paye, -montantBrut]);
  // The price of advice leaves with the first sales, as far as they bring it.
  return Math.min(faites, couts);
}

/** Between a sale and a purchase. */
function getEnRoute({ operations = [], operationsPer = [], ordres = {} }: Saver): number {
  const deplacements = [
    ...operations.filter(({ type }) => !/^(SOUS|RACH)/.test(type)).map(({ idOpeInd }) => idOpeInd),
    ...operationsPer.flatMap(({ arbitrage }) => arbitrage?.referenceOperation ?? []),
  ];
  return getSomme(
    deplacements.map((id) => {
      const { mouvements = [] } = ordres[id] ?? {};
      return Math.max(0, getSomme([getSens(mouvements, 1), -getSens(mouvements, -1)]));
    }),
  );
}

/** Paid into contracts, as far as it is placed. */
const getPlacePer = ({ operationsPer = [], ordres = {} }: Saver) =>
  getSomme(
    operationsPer.flatMap(({ versement }) => {
      if (!versement || versement.codeStatutDemande === 'ANNULE') return [];
      const { mouvements = [] } = ordres[versement.referenceOperation] ?? {};
      return [versement.montantVersementNet, -getMontant(mouvements)];
    }),
  );

/** The letter of a contract that is paid out. */
export const SORTIE = /^EVT-PER-(RENTE|RACHAT-ACCEPTE)/;

/** What contracts have paid, as their letters tell it: at once, or as an annuity. */
const getSortiPer = ({ evenements = [] }: Saver) =>
  getSomme(
    evenements
      .filter(({ codeProduit }) => SORTIE.test(codeProduit))
      .map(({ data = '{}' }) => (JSON.parse(data) as { MT_BRUT?: number }).MT_BRUT),
  );

/** What is in plans, on its way, paid out, taken as fees, levies and debts, less what was paid in: only prices change it. */
const getBilan = (saver: Saver) =>
  getSomme([
    ...saver.plans.map(({ avoirs }) => valeurOf(avoirs)),
    getEnRoute(saver),
    ...(saver.operations ?? []).map((operation) => getSorti(saver, operation)),
    -getPlacePer(saver),
    getSortiPer(saver),
  ]);

/** What a day has taken, or given, that no order did. Both are told at the prices of that day. */
export function getPerte(avant: Saver, apres: Saver): string[] {
  const [hier, aujourdhui] = [avant, apres].map(getBilan);
  // The year's interest is placed on the day on which it comes.
  const interets = (apres.operations ?? [])
    .filter(({ codeLibelleComm }) => codeLibelleComm === 'OSTINTERETS')
    .filter(({ idOpeInd }) => !avant.operations?.some((connue) => connue.idOpeInd === idOpeInd))
    .flatMap(({ instructions = [] }) => instructions);
  // A purchase is rounded to the smallest part.
  const arrondis = getSomme(
    [...getMouvements(avant), ...interets].map(({ idFonds = '' }) => {
      const { vl, precisionParts } = fondsOf(idFonds);
      return vl / 10 ** (precisionParts || 4) + 0.01;
    }),
  );
  return Math.abs(hier - aujourdhui) > arrondis + 0.1 ? [`${jour()}: ${hier} became ${aujourdhui}`] : [];
}

/** What the employer adds in this year and the next, and what its rule gives for the payments of each. */
export function getAjouts(avant: Saver, apres: Saver) {
  const debut = Number(avant.vecuLe?.slice(0, 4));
  return [debut, debut + 1].map((annee) => {
    const abondes = getAbondes(apres, annee);
    const percu = annee === debut ? (avant.abondement?.percu ?? 0) : 0;
    const verse = getSomme([versePour(percu), ...abondes.map((operation) => getAbondable(apres, operation))]);
    const donne = getSomme([percu, ...abondes.map(({ montantBrutAbondement }) => montantBrutAbondement)]);
    return { annee, donne, selonRegle: gagne(verse) };
  });
}
