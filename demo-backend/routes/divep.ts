import type { FastifyInstance } from 'fastify';
import type {
  DemandeRepartition,
  FondsDetaille,
  OrdreDivep,
  RepartitionCible,
} from '../../src/app/core/divep/divep.model.ts';
import type { ProjetDivep } from '../../src/app/core/dispositifs/dispositifs.model.ts';
import { soumettre } from '../acces/securisation.ts';
import { estParti } from '../argent/abondement.ts';
import { fondsOf } from '../argent/fonds.ts';
import { tenueDe } from '../argent/frais.ts';
import { monthsSince } from '../argent/portefeuille.ts';
import type { Demo } from '../commun/demo.ts';
import { jour, minuit } from '../commun/jours.ts';
import { Refus, trouve } from '../commun/refus.ts';
import { type Saver, saverOf } from '../commun/saver.ts';
import { composition, conseil, isEnMouvement, performances, PROFILS, projeter, projetOf } from '../ordres/divep.ts';
import { reequilibrer } from '../ordres/reequilibrer.ts';
import { exigerOuvert } from '../reglages/employeurs.ts';

const FRAIS_FONDS = 0.005;
const PRODUIT = 'OI-RACH-ECRET-DIVEP';

interface Plan {
  Params: { id: string };
}

const projet = (saver: Saver, id: string) => trouve(projetOf(saver, id), 'Ce plan n’est pas conseillé');

/** Robo-advice: one project for each plan on which it is offered. */
export function divepCalls(app: FastifyInstance, demo: Demo) {
  app.get('/api/individu/projetsDivep', (request) => saverOf(request).projetsDivep ?? []);

  app.post<Plan>('/api/individu/admissionDivEp/:id', (request) => {
    projet(saverOf(request), request.params.id);
    return {};
  });
  app.get<Plan>('/api/individu/tarifDivep/:id/:produit', (request) => {
    const saver = saverOf(request);
    projet(saver, request.params.id);
    return { code: '200', message: saver.tarifDivep ?? 'GRATUIT' };
  });

  app.post<{ Body: DemandeRepartition }>('/api/individu/repartitionCible', (request): RepartitionCible => {
    const { profil, horizon, idDispositif } = request.body;
    projet(saverOf(request), idDispositif);
    if (!PROFILS.includes(profil) || !(horizon >= 1))
      throw new Refus(422, 'Ce risque ou cette durée ne sont pas possibles.');
    return { repartitionCible: conseil(profil, horizon), fraisGestionProrate: FRAIS_FONDS };
  });
  app.get<{ Querystring: { listeId: string } }>('/api/fonds/repartitionDivEp', ({ query }): FondsDetaille[] =>
    query.listeId.split(',').map((idFonds) => {
      const { libelle, SRRI } = fondsOf(idFonds);
      return { idFonds, libelleFonds: libelle, SRRI, repartitionFondsDivEp: composition(idFonds) };
    }),
  );
  app.get<{ Params: Record<'rendement' | 'volatilite' | 'fin', string> }>(
    '/api/individu/rendementDivep/:rendement/:volatilite/:fin',
    ({ params }) => {
      const [, montant, mois] = /^([\d.]+)&nbMois=(\d+)$/.exec(params.fin) ?? [];
      if (!mois || Number(mois) > 600) throw new Refus(422, 'Durée refusée.');
      return projeter(Number(params.rendement), Number(params.volatilite), Number(montant), Number(mois));
    },
  );
  app.get<Plan>('/api/individu/performanceDivep/:id', (request) => ({
    performanceDivepDispositifDtos: performances(projet(saverOf(request), request.params.id)),
  }));
  app.post<{ Body: { idEnt: string } }>('/api/individu/ecretement/simulation', (request) => {
    const saver = saverOf(request);
    const { idEnt } = request.body;
    // The employer pays for the accounts of who works there.
    return { mtFactureTTC: estParti(saver, idEnt) ? tenueDe(saver, idEnt) : 0 };
  });

  app.post<{ Body: OrdreDivep }>('/api/individu/divep', (request) =>
    soumettre(demo, request, 'DIVEP', (saver) => {
      const { body } = request;
      const cibles = verifier(saver, body);
      const { idDispositif, codeProjet, profil, dateEcheance, context } = body;
      const avant = projet(saver, idDispositif);
      const prix = Number(saver.tarifDivep) || 0;
      const ordre = reequilibrer(saver, idDispositif, cibles, prix);
      const isPaye = prix > 0 && ordre.mouvements.length > 0;
      const { idOpeInd } = ordre.enregistrer({
        type: 'ARB',
        codeLibelleComm: 'ARB',
        casDeGestion: 'DIVEP',
        frais: isPaye ? [{ nomProduit: PRODUIT, type: 'FRAIS', montantTTC: prix }] : [],
      });
      saver.ordres![idOpeInd].projet = avant;
      const echeance = enJour(dateEcheance);
      const apres: ProjetDivep = {
        ...avant,
        statutProjet: context === 'INIT' ? 'INIT' : avant.statutProjet,
        codeProjet,
        profilProjet: profil,
        dtEcheanceProjet: minuit(echeance),
        dureeProjet: -monthsSince(echeance),
        isMtTotalGeree: true,
      };
      saver.projetsDivep = saver.projetsDivep!.map((autre) => (autre === avant ? apres : autre));
      return { message: idOpeInd };
    }),
  );
  app.delete<Plan>('/api/individu/dispositif/:id/desabonnementDivEp', (request) => {
    const saver = saverOf(request);
    const { idDispositif, statutDivep } = projet(saver, request.params.id);
    saver.projetsDivep = saver.projetsDivep!.map((autre) =>
      autre.idDispositif === idDispositif ? { idDispositif, statutDivep } : autre,
    );
    return {};
  });
}

/** "01/03/2033" as a day. */
const enJour = (date: string) => date.split('/').reverse().join('-');

/** Answers where the money goes, or refuses the order. */
function verifier(
  saver: Saver,
  { idDispositif, codeProjet, profil, dateEcheance, idLigneGrille, context }: OrdreDivep,
) {
  const { individuProfilDto, oppositionIndividu, statutPcoMif } = saver.individu;
  const { statutProjet } = projet(saver, idDispositif);
  const famille = saver.plans.find((plan) => plan.idDispositif === idDispositif)?.codeRegroupement;
  const echeance = enJour(dateEcheance);
  if (context === 'INIT')
    exigerOuvert(saver, saver.individu.idEntreprise, (employeur) => employeur.habilitationEntreprise.flagInternetDivep);
  if (oppositionIndividu) throw new Refus(422, 'Votre compte est bloqué.', 'Your account is blocked.');
  if (isEnMouvement(saver, idDispositif))
    throw new Refus(422, 'Une opération est en cours sur ce plan.', 'A transaction is in progress in this plan.');
  if ((context === 'MODIF') !== !!statutProjet)
    throw new Refus(422, 'Ce projet a changé entre-temps.', 'This goal has changed in the meantime.');
  if (!codeProjet.startsWith(`${famille}_`)) throw new Refus(422, 'Ce projet ne va pas avec ce plan.');
  const permis = statutPcoMif === 'INTEG' ? PROFILS.indexOf(individuProfilDto.codeQuestionnaire ?? '') : -1;
  if (!PROFILS.slice(0, permis + 1).includes(profil))
    throw new Refus(422, 'Ce placement est trop risqué pour vous.', 'This investment is too risky for you.');
  if (!(echeance > jour())) throw new Refus(422, 'Cette date est passée.', 'This date has passed.');
  const cibles = conseil(profil, Math.ceil(-monthsSince(echeance) / 12));
  if (cibles[0].idLigne !== idLigneGrille)
    throw new Refus(422, 'Cette proposition a changé entre-temps.', 'This proposal has changed in the meantime.');
  return cibles;
}
