import { isDeepStrictEqual } from 'node:util';
import { type Operation } from '@app/core/operation';
import { getSomme } from '@app/core/utils/money';
import { PETIT_RESTE } from '@vek/common';
import { getCibles } from '../../demo-backend/pilotage.ts';
import { valeurOf } from '../../demo-backend/portefeuille.ts';
import { ecart, getOperations, type OrdreSigne, type Regle, type Suite } from './regles.ts';

/** Texts that say that regular withdrawals stop, or end sooner. */
const FIN_RETRAITS = /reguliers\.(arret|dernier|plus_tot)/;

/** Other orders, and prices, have changed a little of what a managed plan holds. */
const EN_GROS = 50;

/** Rules that what is on its way will keep. */
export const ORDRES_ATTENDUS: Record<string, Regle<OrdreSigne>> = {
  'an order after which fewer regular withdrawals come says so, and no other': ({
    signe,
    operations,
    retraits,
    isPartage,
  }) => {
    // What comes in takes nothing, wherever it goes.
    if (!retraits || operations.some(({ type }) => type === 'SOUS')) return false;
    const [sans, avec] = retraits;
    const perdus = Object.entries(sans.fois).map(([id, fois]) => fois - (avec.fois[id] ?? 0));
    // A last small payment may come or not.
    const marge = PETIT_RESTE + sans.total / 100;
    const isPeu = sans.total - avec.total <= marge || (sans.dernier <= marge && Math.max(...perdus) === 1);
    const isDit = !!signe.effet.reguliers?.some(({ key }) => FIN_RETRAITS.test(key));
    const isMoins = perdus.some((fois) => fois > 0);
    return (isMoins ? !isDit && !isPartage && !isPeu : isDit) && { sans, avec, dits: signe.effet.reguliers };
  },
};

export const SUITES_ATTENDUES: Record<string, Regle<Suite>> = {
  'what the profile says of the next regular withdrawal is what leaves on that day': ({ retraitsFaux }) => retraitsFaux,
  'a fee that was signed is taken, and no other but the yearly one': ({ avant, ordres, apres }) => {
    const connues = [...(avant.operations ?? []), ...ordres.flatMap(({ operations }) => operations)];
    const sommeOf = (operations: readonly Operation[]) =>
      getSomme(
        operations.flatMap(({ frais = [] }) =>
          frais.filter(({ type }) => type === 'FRAIS').map(({ montantTTC }) => montantTTC),
        ),
      );
    return [
      ...ordres.flatMap((ordre) => {
        const operations = getOperations(ordre, apres);
        const { frais } = ordre.signe.effet;
        const isEntier = operations.length > 0 && operations.length === ordre.operations.length;
        return (isEntier && !ordre.isRegulier && ecart(frais ?? 0, sommeOf(operations))) || [];
      }),
      ...(apres.operations ?? [])
        .filter(({ idOpeInd, codeLibelleComm }) => {
          const isConnue = connues.some((une) => une.idOpeInd === idOpeInd);
          // Each payment that comes back regularly has its own.
          return !isConnue && !/^(TENUE|VV)/.test(codeLibelleComm ?? '');
        })
        .filter((operation) => sommeOf([operation])),
    ];
  },
  'each request ends with an answer that the journal tells': ({ sansReponse }) => sansReponse,
  'each order ends with an answer that the journal tells': ({ lus, apres }) => {
    const { operations = [], operationsPer = [], evenements = [] } = apres;
    const dits = lus.at(-1)?.suivis.map(({ id }) => id) ?? [];
    const isDit = (id: string) =>
      dits.includes(id) ||
      evenements.some(
        ({ idEntiteDeclenchement, codeProduit }) =>
          idEntiteDeclenchement === id && /-(COMPTA|ANNULATION|PEREMPTION|ARRET)/.test(codeProduit),
      );
    const isDemande = (id: string) =>
      evenements.some(
        ({ idEntiteDeclenchement, codeProduit }) => idEntiteDeclenchement === id && codeProduit.endsWith('-DEMANDE'),
      );
    // Regular ones go on being asked for when the home is read no more.
    const dernier = lus.at(-1)?.jour ?? '';
    return [
      ...operations
        .filter(({ idOpeInd, statut, dateDeLaDemande = '' }) => {
          // A letter that leaves the money where it is has nothing to carry out.
          return statut !== 'OK' && dateDeLaDemande <= dernier && isDemande(idOpeInd);
        })
        .map(({ idOpeInd, type, statut }) => ({ id: idOpeInd, type, statut })),
      ...operationsPer
        .filter(({ demandeLe = '' }) => lus[0].jour <= demandeLe && demandeLe <= dernier)
        .map(({ idContrat, versement, arbitrage }) => {
          const detail = versement ?? arbitrage;
          const type = versement?.codeTypeVersement ?? arbitrage?.gestionFinanciere?.codeTypeArbitrage;
          return { id: `${idContrat}/${detail?.referenceOperation}`, type, statut: detail?.codeStatutDemande };
        }),
    ].filter(({ id }) => !isDit(id));
  },
  'a managed plan follows its new risk or date': ({ demandes, avant, apres }) =>
    demandes
      .flatMap(({ pilotes = [] }) => pilotes)
      .flatMap((id) => apres.plans.filter(({ idDispositif }) => idDispositif === id))
      .filter((plan) => {
        const premier = avant.plans.find(({ idDispositif }) => idDispositif === plan.idDispositif);
        // Who takes the switch back has the old risk again.
        if (isDeepStrictEqual(premier?.profilePilotageDto, plan.profilePilotageDto)) return false;
        const total = valeurOf(plan.avoirs);
        const ecarts = getCibles(plan).map(({ idFonds, pourcentage }) => {
          const tenu = valeurOf(plan.avoirs.filter((avoir) => avoir.idFonds === idFonds));
          return Math.abs(tenu - (total * pourcentage) / 100);
        });
        return Math.max(...ecarts) > EN_GROS + total / 10;
      })
      .map(({ idDispositif, avoirs }) => ({ idDispositif, avoirs })),
};
