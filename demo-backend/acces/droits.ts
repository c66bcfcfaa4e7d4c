import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { Droit } from '../../src/app/core/security/auth.model.ts';
import type { Demo } from '../commun/demo.ts';
import { Refus } from '../commun/refus.ts';
import { saverOf } from '../commun/saver.ts';
import { demandesOf } from '../courrier/demandes.ts';
import { isBulletin } from '../lettres/bulletins.ts';

/** `tous`: every advisor. `personne`: the saver alone. */
type Regle = Droit | 'tous' | 'personne' | ((request: FastifyRequest) => Droit);

const idOf = ({ params }: FastifyRequest) => (params as { id: string }).id;

const selonConsentement = ({ body }: FastifyRequest): Droit => {
  const { nomProduit = '' } = (body ?? {}) as { nomProduit?: string };
  if (nomProduit.startsWith('CONSENTEMENT-BRI-')) return 'indSimulRetraite.creer';
  return nomProduit === 'CONSENTEMENT-PROFIL-RISQUE' ? 'indProfilEpargnant.creer' : 'individuOperation.valider';
};

const selonDemande = (request: FastifyRequest): Droit => {
  const activites = demandesOf(saverOf(request)).find(({ id }) => id === idOf(request))?.activites ?? [];
  if (activites.some(({ ibanVirement, ibanPrelevement }) => ibanVirement ?? ibanPrelevement)) return 'iban.controler';
  return activites.some(({ dateRetraite }) => dateRetraite) ? 'dateRetraite.modifier' : 'individuOperation.valider';
};

const selonOperation = (request: FastifyRequest): Droit => {
  const operation = saverOf(request).operations?.find(({ idOpeInd }) => idOpeInd === idOf(request));
  return operation && isBulletin(operation) ? 'bulletinOptions.modifier' : 'individuOperation.valider';
};

/**
 * What an advisor needs for each call that changes something, as its route is written. A call that hands out a token
 * to act with stands here too, also where it is a `GET`.
 */
export const DROITS: Record<string, Regle> = {
  // Session and sister sites
  'POST /api/session/abort': 'tous',
  'POST /api/session/logout': 'tous',
  'POST /api/sso/token': 'tous',
  'POST /api/sso/compteLie/:username/token': 'tous',
  'POST /api/bio/token': 'personne',
  'PUT /api/changerMotDePasse': 'individuMdp.modifier',
  'PUT /api/individu/devices/:id': 'terminaux.modifier',
  'DELETE /api/individu/devices/:id': 'terminaux.modifier',

  // Proof and documents: they count once an order names them.
  'POST /api/individu/confirmOperation': 'tous',
  'POST /api/individu/lotUpload': 'tous',
  'POST /api/individu/telecharger/:lot': 'tous',
  'POST /api/operation/bulletinOptions/:id/document': 'tous',

  // What only works something out
  'POST /api/individu/versements/versementVolontaireExceptionnel/simulationTarification': 'tous',
  'POST /api/individu/per/arbitrage/:id/:affilie/compartiment/:compartiment/:investissement/:profil/supportsEligibles':
    'tous',
  'POST /api/individu/admissionDivEp/:id': 'tous',
  'POST /api/individu/ecretement/simulation': 'tous',
  'POST /api/individu/rachats/simule': 'tous',
  'POST /api/individu/repartitionCible': 'tous',
  'POST /api/iban/verification': 'tous',
  'POST /api/abondement/optimisationVersement/:idEnt': 'tous',
  'POST /api/abondement/simulationAbondement': 'tous',
  'POST /api/questionaireMIF/affichageQuestionComplementaire': 'tous',
  'POST /api/questionaireMIF/coherence': 'tous',
  'POST /api/questionaireMIF/calculNiveauRisque': 'tous',

  // Orders
  'POST /api/individu/versements/versementVolontaireExceptionnel': 'individuOperation.valider',
  'POST /api/individu/versements/versementVolontaireProgramme': 'individuOperation.valider',
  'DELETE /api/individu/versements/deleteVVP/:id': 'individuOperation.valider',
  'POST /api/individu/per/versement/:contrat/:affilie': 'individuOperation.valider',
  'POST /api/individu/per/:contrat/:affilie/uploadRib/:reference': 'individuOperation.valider',
  'GET /api/cb/:id': 'individuOperation.valider',
  'GET /api/paybox/payment/call/:id/:langue': 'individuOperation.valider',
  'GET /api/payboxPel/payment/call/:id/:langue': 'individuOperation.valider',
  'GET /api/tessaro/payment/call/:id/:langue': 'individuOperation.valider',
  'POST /api/individu/rachats': 'individuOperation.valider',
  'POST /api/individu/rachatsProgrammes/programmes': 'individuOperation.valider',
  'DELETE /api/individu/rachatsProgrammes/:id/programmes': 'individuOperation.valider',
  'POST /api/individu/per/:contrat/:affilie/rachat': 'personne',
  'POST /api/individu/arbitragesEtendus': 'individuOperation.valider',
  'POST /api/individu/per/arbitrage/:id/:affilie': 'individuOperation.valider',
  'PUT /api/individu/optionsPilotage/dispositif/:id': 'individuOperation.valider',
  'POST /api/individu/transfert/:id': 'individuOperation.valider',
  'POST /api/individu/per/:id/:affilie/transfert': 'individuOperation.valider',
  'POST /api/individu/per/:id/:affilie/rente': 'individuOperation.valider',
  'POST /api/individu/divep': 'individuOperation.valider',
  'DELETE /api/individu/dispositif/:id/desabonnementDivEp': 'individuDesabonnementDivep.valider',
  'DELETE /api/operation/:id': selonOperation,

  // The employer's letters
  'PUT /api/operation/:id/debutSaisie': 'personne',
  'POST /api/operation/bulletinOptions/:id': 'individuOperation.valider',
  'POST /api/operation/echeanceLegale/:id': 'individuOperation.valider',
  'PUT /api/operation/:id/remiseEnCours': 'bulletinOptions.modifier',

  // The saver's record
  'PUT /api/individu/adresse': 'individuOperation.valider',
  'PUT /api/individu/etatCivil': 'individuOperation.valider',
  'PUT /api/individu/donneesFiscales': 'individuOperation.valider',
  'PUT /api/individu/paysFiscal': 'individuOperation.valider',
  'PUT /api/individu/majEmail': 'individuEmail.modifier',
  'PUT /api/individu/majTelPortable': 'individuEmail.modifier',
  'PUT /api/individu/majTelephone': 'individuEmail.modifier',
  'PUT /api/individu/validateOperation': 'individuEmail.modifier',
  'DELETE /api/pco/cancel/:id': 'individuEmail.modifier',
  'PUT /api/individu/npai': 'individuEmail.modifier',
  'PUT /api/individu/iban': 'iban.controler',
  'POST /api/iban/:id/mandat': 'individuOperation.valider',
  'DELETE /api/iban/mandat/:id': 'mandat.annuler',
  'PUT /api/pco/:id/revoqueMandat': 'mandat.annuler',
  'POST /api/demande/dateRetraite': 'dateRetraite.modifier',
  'PUT /api/demande/:id/attacherLotUpload': 'individuOperation.valider',
  'DELETE /api/demande/:id/deletePj': 'individuOperation.valider',
  'DELETE /api/demande/:id': selonDemande,

  // Consents and choices
  'PUT /api/individuConsentements/update': selonConsentement,
  'PUT /api/individuListeConsentements/update': 'individuOperation.valider',
  'PUT /api/individu/preferences': 'individuOperation.valider',
  'PUT /api/individu/profilage': 'individuOperation.valider',
  'PUT /api/individu/profilRisque': 'individuProfilRisque.valider',
  'PUT /api/individu/cgu': 'personne',

  // Partners, the second account, the simulator
  'PUT /api/individu/consentementAdi': 'individuOperation.valider',
  'POST /api/valdoren/signOn': 'individuOperation.valider',
  'GET /api/individu/wesave/token': 'individuOperation.valider',
  'POST /api/sso/rolfin/token': 'individuOperation.valider',
  'POST /api/sso/nerk/:idEntr/token': 'individuOperation.valider',
  'POST /api/individu/compteLie': 'individuOperation.valider',
  'DELETE /api/individu/compteLie': 'individuOperation.valider',
  'PUT /api/individu/abonnement': 'indSimulRetraite.creer',
  'POST /api/individu/abonnement/:nom/facturation': 'indSimulRetraite.creer',
  'GET /api/cbbri/payment/call/:commission/:transaction/:montant/FRA': 'indSimulRetraite.creer',
  'POST /api/simulateur/evtSimulateurRetraite': 'indSimulRetraite.creer',
  'POST /api/simulateur/upgrade': 'indSimulRetraite.creer',
  'POST /api/sapiendo': 'indSimulRetraite.creer',

  // Notices and news
  'POST /api/fonds/:id/alertes': 'individuOperation.valider',
  'PUT /api/fonds/:id/alertes/:alerte': 'individuOperation.valider',
  'DELETE /api/fonds/:id/alertes/:alerte': 'individuOperation.valider',
  'PUT /api/alertes/acquittables/:id': 'individuOperation.valider',
  'POST /api/individu/evenements/acquittement': 'individuOperation.valider',
  'PUT /api/alertes/eteindre': 'personne',
  'PUT /api/individu/majDateDerNewsLue': 'personne',

  // Customer service
  'POST /api/egain/smb/message': 'ficheEgan.creerModifier',
  'DELETE /api/egain/smb/message/:id': 'ficheEgan.creerModifier',
  'POST /api/individu/evenements/EVT-EGAIN-AR-SMB': 'ficheEgan.creerModifier',
  'PUT /api/modifierRdv/:id': 'ficheEgan.creerModifier',
  'DELETE /api/deleteRdv/:id': 'ficheEgan.creerModifier',
  'POST /api/enquete/reponse': 'enquete.repondre',
  'PUT /api/enquete/reponse/:id': 'enquete.repondre',
};

/** Holds every advisor to these rights. A changing call without a row keeps the server from starting. */
export function checkRights(app: FastifyInstance, demo: Demo) {
  app.addHook('onRoute', ({ method, url }) => {
    for (const verb of [method].flat()) {
      if (url.startsWith('/api/') && !['GET', 'HEAD'].includes(verb) && !DROITS[`${verb} ${url}`]) {
        throw new Error(`Which right does an advisor need? Say it in droits.ts: ${verb} ${url}`);
      }
    }
  });
  app.addHook('preHandler', async (request) => {
    const conseiller = demo.savers.get(request.session?.cloneur ?? '')?.conseiller;
    const regle = DROITS[`${request.method} ${request.routeOptions.url}`];
    if (!conseiller || !regle || regle === 'tous') return;
    const droit = typeof regle === 'function' ? regle(request) : regle;
    if (droit === 'personne' || !conseiller.includes(droit)) throw new Refus(422, 'Droit manquant.');
  });
}
