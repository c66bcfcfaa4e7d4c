import type { FastifyInstance } from 'fastify';
import type { Valeur } from '../../src/app/core/parametre/parametre.service.ts';
import type { Saver } from '../savers/saver.ts';
import { saverOf } from '../session.ts';

/** The account keeper's parameters. What is not listed is not set. */
export const PARAMETRES: Record<string, string> = {
  'ACTIVATION-VV-NONDEFISC-PER': 'Y',
  ACTIVATION_OFAC: 'Y',
  ACTIVATION_MISE_EN_DISPO_PERCO: 'Y',
  'ACTIVATION-DOC-CONTRAT-PER': 'Y',
  'ACTIVATION-VERSEMENT-PER': 'Y',
  'ACTIVATION-RENTE-PER': 'Y',
  'ACTIVATION-TRANSFERT-PER': 'Y',
  'ACTIVATION-ARBITRAGE-PER': 'Y',
  PRESTA_CB: 'PAYBOX',
  PLAFOND_VVIND_WEBSAL_ERREUR_SAISIE: '50000',
  PLAFOND_VVIND_WEBSAL_BLANCHIMENT: '8000',
  PLAFOND_VVIND_WEBSAL_AUTORISE_SAISIE: '100000',
  SEUIL_RETENTION_RACHAT_COMMUNICATION: '30000',
  DIVEP_MASQUAGE_PERF_PASSEES: 'N',
  ACTIVATION_SMB_PER: 'Y',
  'MONTANT-MIN-RACHAT-PROG': '150',
  'DUREE-MIN-RACHAT-PROG': '12',
  'DUREE-MAX-RACHAT-PROG': '10',
  VV_CB_WEX_TESSARO_V_3_0: 'N',
  'ACTIVATION-RECONNAISSANCE-TERMINAUX-ZARV': 'Y',
  'ACTIVATON-MAJ-NOM-PRENOM-2-PIECES-JUSTIF': 'Y',
  'ACTIVATION-ATTESTATION-SIMPLIFIEE': 'Y',
  'ACTIVATION-COMMUNICATION-PAR-CONSENTEMENT': 'Y',
  'ACTIVATION-PAIEMENT-NOTAIRE': 'Y',
  ACTIVATION_STATUT_PROFESSIONNEL: 'N',
  ACTIVATION_OPTIMISEUR_FISCAL: 'N',
};

/** `low`, `high` and `valeur` mean something else in each list. */
const LISTES: Record<string, Valeur[]> = {
  CRMS16_LIBOP_WEB: ['SOUS', 'RACH_AE', 'RACH_HE', 'ARB', 'OST', 'ECHLEG', 'TRSF'].map((nom) => ({ nom })),
  CRMS19_PERIODICITE_RENTE: ['Mensuelle', 'Trimestrielle', 'Semestrielle', 'Annuelle'].map((valeur, i) => ({
    nom: valeur[0],
    valeur,
    orderBy: i + 1,
  })),
  CRMS15_PROJET_DIVEP: [
    ['ES_RES_PRC', '2', '8'],
    ['ES_RET', '3', '40'],
    ['ES_MAR_PAC', '1', '5'],
    ['ES_RES_ARG', '1', '10'],
    ['ER_RES_PRC', '2', '8'],
    ['ER_RET', '3', '40'],
  ].map(([nom, low, high], i) => ({ nom, valeur: `divep#projet.${nom.toLowerCase()}`, low, high, orderBy: i + 1 })),
  CRMS5_PROFIL_RISQUE: [
    ['DIVEP-PRUDENT-1', 'Très prudent'],
    ['DIVEP-PRUDENT-2', 'Prudent'],
    ['DIVEP-EQUILIBRE', 'Équilibré'],
    ['DIVEP-DYNAMIQUE-1', 'Dynamique'],
    ['DIVEP-DYNAMIQUE-2', 'Très dynamique'],
  ].map(([nom, low], i) => ({ nom, low, high: 'DIVEP', orderBy: i + 1 })),
};

export const parametresOf = ({ parametres }: Saver) => ({ ...PARAMETRES, ...parametres });

export function organisationCalls(app: FastifyInstance) {
  app.get<{ Querystring: { nom: string } }>('/api/organisation/:idTc/parametres', (request) => {
    const parametres = parametresOf(saverOf(request));
    return {
      parametres: request.query.nom
        .split(',')
        .filter((nom) => nom in parametres)
        .map((nom) => ({ nom, valeur: parametres[nom] })),
    };
  });
  app.get<{ Params: { type: string } }>('/api/parametre/listeValeurs/:type', ({ params }) =>
    params.type in LISTES ? { data: { listeValeursDto: LISTES[params.type] } } : {},
  );
}
