import type { FastifyInstance } from 'fastify';
import type {
  DispositifCible,
  DispositifEligible,
  InstructionFonds,
  OrdreArbitrage,
  SyntheseArbitrage,
} from '../../src/app/arbitrage/arbitrage.model.ts';
import type { AvoirsEligibles } from '../../src/app/core/fonds/avoirs-eligibles.service.ts';
import { soumettre } from '../acces/securisation.ts';
import { fondsOf } from '../argent/fonds.ts';
import {
  fondsOuverts,
  getFinContrainte,
  isDeplacable,
  isPilote,
  montantsOf,
  pochesAOuvrir,
  prendPrime,
  somme,
} from '../argent/portefeuille.ts';
import type { Demo } from '../commun/demo.ts';
import { jour, minuit } from '../commun/jours.ts';
import { Refus, trouve } from '../commun/refus.ts';
import { type Avoir, type Plan, type Saver, saverOf } from '../commun/saver.ts';
import { avoirsLibres, Ordre, retenues } from '../ordres/ordres.ts';
import { exigerOuvert } from '../reglages/employeurs.ts';

/** Available money is told as that of a day that has passed. */
const jourOf = ({ echeance }: Avoir) => echeance ?? jour(-1);

/**
 * Money stays in its plan, or goes on towards retirement or to the saver's present employer: there into the employer's pocket,
 * as the others tax it like payments, or pay it as an annuity.
 */
const accepts = (from: Plan, to: Plan, { individu }: Saver) =>
  from.idDispositif === to.idDispositif ||
  (from.codeRegroupement === 'ES' &&
    to.codeRegroupement !== 'RC' &&
    prendPrime(to) &&
    to.idEntreprise === individu.idEntreprise);

function toCible(plan: Plan, idSource?: string): DispositifCible {
  return {
    idDispositif: plan.idDispositif,
    codeDispositifMetier: plan.codeDispositifMetier ?? plan.codeDispositif,
    typeDeDispositif: plan.typeDispositif,
    libelleDispositifMetier: plan.libelleDispositifMetier ?? plan.libelleDispositif,
    libelleEntreprise: plan.nomEntreprise,
    naturePoche: plan.naturePoche,
    pilote: isPilote(plan),
    fonds: fondsOuverts(plan)
      .filter((id) => id !== idSource)
      .map((id) => {
        const { libelle, SRRI, periodiciteVl } = fondsOf(id);
        return { id, libelle, SRRI, periodiciteVl };
      }),
  };
}

/** Switches between funds. */
export function arbitragesCalls(app: FastifyInstance, demo: Demo) {
  app.get('/api/individu/arbitrages/dispositifsEligibles', (request) => {
    const saver = saverOf(request);
    const arrivees = [...saver.plans, ...pochesAOuvrir(saver.plans)];
    const dispositifs = saver.plans
      .filter(({ avoirs, codeRegroupement }) => avoirs.length && codeRegroupement !== 'RC')
      .map((plan): DispositifEligible => {
        const { pilote, idDispositif, codeDispositifMetier, typeDeDispositif, libelleEntreprise, naturePoche } =
          toCible(plan);
        const cibles = (idSource?: string) =>
          arrivees
            .filter((to) => accepts(plan, to, saver) && !(pilote && to === plan))
            .map((to) => toCible(to, to === plan ? idSource : undefined));
        return {
          idDispositif,
          codeDispositifMetier,
          typeDeDispositif,
          libelleEntreprise,
          naturePoche,
          pilote,
          idEntreprise: plan.idEntreprise,
          flagArbitrage: cibles().length > 0,
          fonds: [...new Set(plan.avoirs.map(({ idFonds }) => idFonds))].map((id) => ({
            id,
            dispositifsCible: { dispositifs: cibles(id) },
          })),
        };
      });
    return { dispositifs };
  });

  app.get<{ Params: { id: string } }>('/api/individu/arbitrages/avoirsEligibles/:id', (request): AvoirsEligibles => {
    const saver = saverOf(request);
    const plan = trouve(
      saver.plans.find(({ idDispositif }) => idDispositif === request.params.id),
      'Plan inconnu',
    );
    const ids = [...new Set(plan.avoirs.map(({ idFonds }) => idFonds))];
    return {
      idDispositif: plan.idDispositif,
      fonds: ids.map((idFonds) => {
        const { libelle, precisionParts } = fondsOf(idFonds);
        const avoirs = plan.avoirs.filter((avoir) => avoir.idFonds === idFonds && avoir.nbParts);
        const libres = avoirsLibres(saver, plan.idDispositif).filter(
          (avoir) => avoir.idFonds === idFonds && isDeplacable(avoir),
        );
        const montants = montantsOf(libres);
        const decimals = precisionParts || 4;
        const parts = (list: Avoir[]) =>
          somme(
            list.map(({ nbParts }) => nbParts),
            decimals,
          );
        return {
          idFonds,
          libelleFonds: libelle,
          precisionParts,
          nbPartsTotal: parts(avoirs),
          nbPartsArbitrable: parts(libres),
          mntArbitrable: somme(montants),
          blocages: avoirs
            .filter((avoir) => !isDeplacable(avoir))
            .map((avoir) => {
              const { nbParts, echeance } = avoir;
              const fin = getFinContrainte(avoir);
              return {
                nbParts,
                ...(echeance && { dateEcheance: minuit(echeance) }),
                ...(fin && { dtFinContrainte: minuit(fin) }),
              };
            }),
          operationsEnCours: retenues(saver, plan.idDispositif)
            .filter((retenue) => retenue.idFonds === idFonds)
            .map(({ idOperation, nbParts, montant }) => ({ idOperation, nbParts: -nbParts, montant })),
          echeances: libres.map((avoir, i) => ({
            dateEcheance: minuit(jourOf(avoir)),
            nbPartsArbitrable: avoir.nbParts,
            mntArbitrable: montants[i],
          })),
          instrumentsDeclenchement: [{ id: `VPP-${idFonds}`, type: 'VPP', sensPlancher: true }],
        };
      }),
    };
  });

  app.post<{ Body: OrdreArbitrage }>('/api/individu/arbitragesEtendus', (request) =>
    soumettre(demo, request, 'ARBITRAGE', (saver): SyntheseArbitrage => {
      const { dispositifs, seuil } = request.body;
      const ouvertes = pochesAOuvrir(saver.plans);
      saver.plans.push(
        ...ouvertes.filter((poche) => dispositifs?.some(({ idCible }) => idCible === poche.idDispositif)),
      );
      const ordre = new Ordre(saver);
      if (!dispositifs?.length) throw new Refus(422, 'Rien à déplacer.');
      // All is sold before anything is bought: what an order buys is never sold by it.
      const ventes = dispositifs.flatMap(({ idSource, idCible, fonds }) => {
        if (!fonds.length) throw new Refus(422, `Rien vers ${idCible}.`);
        return fonds.map((ligne) => {
          verifierCible(saver, idSource, idCible, ligne);
          const vente = { idDispositif: idSource, idFonds: ligne.idSource, isDeplacement: true, ...ligne };
          return ordre.vendre(vente).map((vendu) => ({ vendu, idDispositif: idCible, idFonds: ligne.idCible }));
        });
      });
      // A due date can give less than a cent.
      const achats = ventes.flat().filter(({ vendu }) => vendu.montant);
      if (!achats.length) throw new Refus(422, 'Aucun montant à placer.');
      for (const { vendu, ...cible } of achats) ordre.acheter({ ...cible, montant: vendu.montant }, vendu);
      const { statut, idOpeInd, idEnt } = ordre.enregistrer({ type: 'ARB', codeLibelleComm: 'ARB' }, { seuil });
      return { statut, referenceOperation: idOpeInd, idEnt };
    }),
  );
}

function verifierCible(saver: Saver, idSource: string, idCible: string, ligne: InstructionFonds) {
  const [source, cible] = [idSource, idCible].map((id) => saver.plans.find(({ idDispositif }) => idDispositif === id));
  if (!source || !cible || !accepts(source, cible, saver))
    throw new Refus(422, `${idSource} ne va pas vers ${idCible}.`);
  exigerOuvert(saver, source.idEntreprise, ({ habilitationEntreprise }) => habilitationEntreprise.flagInternetARB);
  const ouverts = toCible(cible, source === cible ? ligne.idSource : undefined).fonds;
  if (!ouverts.some(({ id }) => id === ligne.idCible)) throw new Refus(422, `Fonds ${ligne.idCible} fermé.`);
}
