import { randomUUID } from 'node:crypto';
import type { FastifyInstance } from 'fastify';
import type {
  AvoirsEligibles,
  DispositifCible,
  DispositifEligible,
  OrdreArbitrage,
  SyntheseArbitrage,
} from '../../src/app/core/arbitrage/arbitrage.model.ts';
import type { Demo } from '../demo.ts';
import { FONDS, fondsOf } from '../fonds.ts';
import { type Avoir, montantOf, type Plan, round, somme } from '../portefeuille.ts';
import type { Saver } from '../savers/index.ts';
import { refuseUnproved } from '../securisation.ts';
import { saverOf } from '../session.ts';

const RETRAITE = '2100-01-01';
/** A company's own shares are sold by another way. */
const ACTIONNARIAT = '106';
/** What a piloted plan invests in. */
const HORIZON = ['107', '108'];

const isPilote = ({ modeGestionDispositif }: Plan) => modeGestionDispositif === 'PILOTE';
const jourOf = ({ echeance }: Avoir) => echeance ?? new Date().toISOString().slice(0, 10);

const minuit = (jour: string) => `${jour}T00:00:00.000+0100`;

/** Money stays in its plan, or goes on towards retirement or to the saver's present employer. */
const accepts = (from: Plan, to: Plan, { individu }: Saver) =>
  from.idDispositif === to.idDispositif ||
  (from.codeRegroupement === 'ES' && to.codeRegroupement !== 'RC' && to.idEntreprise === individu.idEntreprise);

function toCible(plan: Plan, idSource?: string): DispositifCible {
  const fonds = isPilote(plan)
    ? HORIZON
    : [...FONDS.keys()].filter((id) => ![ACTIONNARIAT, '109', ...HORIZON].includes(id));
  return {
    idDispositif: plan.idDispositif,
    codeDispositifMetier: plan.codeDispositifMetier ?? plan.codeDispositif,
    typeDeDispositif: plan.typeDispositif,
    libelleDispositifMetier: plan.libelleDispositifMetier ?? plan.libelleDispositif,
    libelleEntreprise: plan.nomEntreprise,
    naturePoche: plan.naturePoche,
    pilote: isPilote(plan),
    fonds: fonds
      .filter((id) => id !== idSource)
      .map((id) => ({ id, libelle: fondsOf(id).libelle, SRRI: fondsOf(id).SRRI })),
  };
}

/** Switches between funds. An order that does not add up is refused, and the log says why. */
export function arbitragesRoutes(app: FastifyInstance, demo: Demo) {
  app.get('/api/individu/arbitrages/dispositifsEligibles', (request) => {
    const saver = saverOf(request);
    const dispositifs = saver.plans
      .filter(({ avoirs, codeRegroupement }) => avoirs.length && codeRegroupement !== 'RC')
      .map((plan): DispositifEligible => {
        const { pilote, idDispositif, codeDispositifMetier, typeDeDispositif, libelleEntreprise, naturePoche } =
          toCible(plan);
        const cibles = (idSource?: string) =>
          saver.plans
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

  app.get<{ Params: { id: string } }>(
    '/api/individu/arbitrages/avoirsEligibles/:id',
    (request, reply): AvoirsEligibles | typeof reply => {
      const plan = saverOf(request).plans.find(({ idDispositif }) => idDispositif === request.params.id);
      if (!plan) return reply.code(404).send({ message: 'Plan inconnu' });
      const ids = [...new Set(plan.avoirs.map(({ idFonds }) => idFonds))];
      return {
        idDispositif: plan.idDispositif,
        fonds: ids.map((idFonds) => {
          const { libelle, precisionParts } = fondsOf(idFonds);
          const avoirs = plan.avoirs.filter((avoir) => avoir.idFonds === idFonds && avoir.nbParts);
          const libres = idFonds === ACTIONNARIAT ? [] : avoirs;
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
            mntArbitrable: somme(libres.map(montantOf)),
            blocages:
              idFonds === ACTIONNARIAT
                ? avoirs.map(({ nbParts, echeance }) => ({ nbParts, dtFinContrainte: echeance && minuit(echeance) }))
                : [],
            operationsEnCours: [],
            echeances: libres.map((avoir) => ({
              dateEcheance: minuit(jourOf(avoir)),
              nbPartsArbitrable: avoir.nbParts,
              mntArbitrable: montantOf(avoir),
            })),
            instrumentsDeclenchement: [{ id: `VPP-${idFonds}`, type: 'VPP', sensPlancher: true }],
          };
        }),
      };
    },
  );

  app.post<{ Body: OrdreArbitrage }>('/api/individu/arbitragesEtendus', (request, reply) => {
    const saver = saverOf(request);
    const faute = getFaute(saver, request.body);
    if (faute) {
      console.log(`[Arbitrage refusé] ${faute}`);
      return reply.code(422).send({ message: faute });
    }
    const refusal = refuseUnproved(demo, request, reply);
    if (refusal) return refusal;
    const montant = executer(saver, request.body);
    const reference = randomUUID().slice(0, 8).toUpperCase();
    const { idEntreprise } = saver.plans.find(
      ({ idDispositif }) => idDispositif === request.body.dispositifs[0].idSource,
    )!;
    saver.operations = [
      {
        idOpeInd: reference,
        idEnt: idEntreprise,
        type: 'ARB',
        codeLibelleComm: 'ARB',
        statut: 'FIN_SAISIE',
        dateDeLaDemande: new Date().toISOString().slice(0, 10),
        montantNet: montant,
        instructions: [],
      },
      ...(saver.operations ?? []),
    ];
    return { statut: 'FIN_SAISIE', referenceOperation: reference, idEnt: idEntreprise } satisfies SyntheseArbitrage;
  });
}

/** Parts in their smallest unit, so that sums are exact. */
const unites = (idFonds: string, parts: number) => Math.round(parts * 10 ** (fondsOf(idFonds).precisionParts || 4));

function getFaute(saver: Saver, { dispositifs }: OrdreArbitrage): string | undefined {
  if (!dispositifs?.length) return 'rien à déplacer';
  const prises = new Map<string, number>();
  for (const { idSource, idCible, fonds } of dispositifs) {
    const [source, cible] = [idSource, idCible].map((id) =>
      saver.plans.find(({ idDispositif }) => idDispositif === id),
    );
    if (!source || !cible || !accepts(source, cible, saver)) return `${idSource} ne va pas vers ${idCible}`;
    if (!fonds.length) return `rien vers ${idCible}`;
    for (const { idSource: from, idCible: to, nbParts, echeances } of fonds) {
      const lignes = echeances.length ? echeances : [{ dateEcheance: '', nbParts }];
      if (!toCible(cible, source === cible ? from : undefined).fonds.some(({ id }) => id === to))
        return `fonds ${to} fermé`;
      if (!(nbParts > 0)) return `aucune part de ${from} vers ${to}`;
      const total = lignes.reduce((parts, ligne) => parts + unites(from, ligne.nbParts), 0);
      if (total !== unites(from, nbParts))
        return `les échéances de ${from} vers ${to} font ${total}, la ligne ${unites(from, nbParts)}`;
      for (const { dateEcheance, nbParts: parts } of lignes) {
        const key = [idSource, from, dateEcheance.slice(0, 10)].join();
        prises.set(key, (prises.get(key) ?? 0) + unites(from, parts));
        const held = source.avoirs.filter(
          (avoir) =>
            avoir.idFonds === from &&
            from !== ACTIONNARIAT &&
            (!dateEcheance || jourOf(avoir) === dateEcheance.slice(0, 10)),
        );
        const available = held.reduce((sum, avoir) => sum + unites(from, avoir.nbParts), 0);
        if (prises.get(key)! > available) return `${prises.get(key)} parts de ${from} demandées, ${available} détenues`;
      }
    }
  }
  return undefined;
}

/** Sells the parts and buys others for as much, each for the due date that it had. */
function executer({ plans }: Saver, { dispositifs }: OrdreArbitrage): number {
  const planOf = (id: string) => plans.find(({ idDispositif }) => idDispositif === id)!;
  let total = 0;
  for (const { idSource, idCible, fonds } of dispositifs) {
    for (const { idSource: from, idCible: to, nbParts, echeances } of fonds) {
      let reste = unites(from, nbParts);
      for (const avoir of planOf(idSource).avoirs.filter(({ idFonds }) => idFonds === from)) {
        const jour = echeances.find(({ dateEcheance }) => dateEcheance.slice(0, 10) === jourOf(avoir));
        const wanted = echeances.length ? unites(from, jour?.nbParts ?? 0) : reste;
        const taken = Math.min(wanted, reste, unites(from, avoir.nbParts));
        if (!taken) continue;
        reste -= taken;
        const unite = 10 ** (fondsOf(from).precisionParts || 4);
        const montant = montantOf({ idFonds: from, nbParts: taken / unite });
        avoir.nbParts = (unites(from, avoir.nbParts) - taken) / unite;
        total = round(total + montant);
        const echeance = planOf(idCible).codeRegroupement === 'ES' ? avoir.echeance : RETRAITE;
        acheter(planOf(idCible), to, montant, echeance);
      }
    }
  }
  for (const plan of plans) plan.avoirs = plan.avoirs.filter(({ nbParts }) => nbParts > 0);
  return total;
}

function acheter(plan: Plan, idFonds: string, montant: number, echeance?: string) {
  const { vl, precisionParts } = fondsOf(idFonds);
  const nbParts = round(montant / vl, precisionParts || 4);
  const held = plan.avoirs.find((avoir) => avoir.idFonds === idFonds && avoir.echeance === echeance);
  if (held) held.nbParts = round(held.nbParts + nbParts, precisionParts || 4);
  else plan.avoirs.push({ idFonds, nbParts, echeance });
}
