import { avoir, dansAnnees } from '../argent/portefeuille.ts';
import { jour } from '../commun/jours.ts';
import type { Plan, Saver } from '../commun/saver.ts';
import { camille } from './camille.ts';
import { contratRetraite, pee, perCol, pilote } from './plans.ts';

const RETRAITE = '2100-01-01';
const IBAN = 'FR7630006000011234567890189';
const { grillesPilotageDto } = pilote('', '', '');

/** A compartment that the saver manages himself. */
const compartiment = (code: string, naturePoche: string, libelleDispositif: string): Partial<Plan> => ({
  libelleDispositif,
  codePocheEpargneRetraite: code,
  naturePoche,
  idContratPER: '7005',
  numeroContratPER: 'CR-7005',
  numeroAffilieRetraite: 'A-905',
  gestion: { codeInvestissement: 'LS', codeProfilInvestissement: 'E' },
});

export const marc: Saver = {
  ...camille,
  shows:
    'rare settings: payments made once only, a plan without its profile, a fixed split, a contract managed freely, requests that the employer stamps',
  individu: {
    ...camille.individu,
    id: '1047',
    login: '35791246',
    civilite: 'Monsieur',
    prenom: 'Marc',
    nom: 'Vidal',
    idEntreprise: '503',
    codeEntreprise: 'BLANC',
    nomEntreprise: 'Verrerie Blanc',
    individuProfilDto: { ...camille.individu.individuProfilDto, email: 'marc.vidal@exemple.fr' },
    ibanDto: [{ id: '6301', flux: 'VIR', iban: IBAN, codeBic: 'AGRIFRPP', statut: 'Actif' }],
  },
  emplois: [
    { idEntreprise: '503', libelleEntreprise: 'Verrerie Blanc', statut: 'PRESENT', flagSalariePrincipal: 'Y' },
    { idEntreprise: '502', libelleEntreprise: 'Fonderie Morel', statut: 'SORTI', flagSalariePrincipal: 'N' },
  ],
  abondement: undefined,
  parametres: { ACTIVATION_OPTIMISEUR_FISCAL: 'Y' },
  // The account that he has just given is being checked.
  demandes: [
    {
      id: 'M-DS-1',
      referenceDS: 'DS-3001',
      statut: 'A_TRAITER',
      completeLe: jour(),
      activites: [{ ibanVirement: {} }],
      avant: { ibanDto: [] },
    },
  ],
  rachatAnticipe: { flagPossible: false, flagTamponRequis: true },
  plans: [
    pee('503', [avoir('101', 900), avoir('104', 600, dansAnnees(2))], { idDispositif: '4701' }),
    perCol('503', [], {
      idDispositif: '4702',
      naturePoche: 'VVDF',
      modeGestionDispositif: 'PILOTE',
      profilePilotageDto: { profilDeRisque: '' },
      grillesPilotageDto,
    }),
    contratRetraite('503', [avoir('109', 14_250.8, RETRAITE)], {
      ...compartiment('C3', 'CO', 'Versements obligatoires'),
      idDispositif: '4703',
    }),
    contratRetraite('503', [avoir('109', 3200, RETRAITE), avoir('105', 1800, RETRAITE)], {
      ...compartiment('C1', 'VVDF', 'Versements volontaires'),
      idDispositif: '4704',
    }),
    perCol('502', [avoir('107', 4200, RETRAITE), avoir('108', 1800, RETRAITE)], {
      idDispositif: '4705',
      naturePoche: 'ES',
      modeGestionDispositif: 'PILOTE',
      typePilotage: 'Gestion profilée',
      profilePilotageDto: { profilDeRisque: 'Prudent', codeProfilDeRisque: 'PRUDENT' },
      grillesPilotageDto,
    }),
  ],
};
