import { avoir, dansAnnees } from '../argent/portefeuille.ts';
import { jour, minuit } from '../commun/jours.ts';
import type { Saver } from '../commun/saver.ts';
import { camille } from './camille.ts';
import { pee, perCol } from './plans.ts';

const RETRAITE = '2100-01-01';
/** The first of a month some years ago. */
const DEBUT = dansAnnees(-2, '03-01');

export const adele: Saver = {
  ...camille,
  shows: 'advice: a plan to place, another already advised, a risk profile',
  individu: {
    ...camille.individu,
    id: '1046',
    login: '46813579',
    prenom: 'Adèle',
    nom: 'Bonnet',
    dtNaissance: '1980-05-03T00:00:00.000+0100',
    statutPcoMif: 'INTEG',
    individuProfilDto: {
      ...camille.individu.individuProfilDto,
      email: 'adele.bonnet@exemple.fr',
      codeQuestionnaire: 'DIVEP-EQUILIBRE',
      dateQuestionnaire: minuit(jour(-120)),
    },
  },
  tarifDivep: '12.5',
  questionnaires: [{ id: 'A-MIF-1', statut: 'INTEG' }],
  projetsDivep: [
    { idDispositif: '4601', statutDivep: 'OUVERT' },
    {
      idDispositif: '4602',
      statutDivep: 'OUVERT',
      statutProjet: 'EN_COURS',
      codeProjet: 'ER_RET',
      profilProjet: 'DIVEP-PRUDENT-2',
      dtEcheanceProjet: minuit(dansAnnees(12, '09-01')),
      dureeProjet: 174,
      dtPremiereCompta: minuit(DEBUT),
      isMtTotalGeree: true,
    },
  ],
  plans: [
    pee('501', [avoir('101', 7200), avoir('104', 1800, dansAnnees(2)), avoir('103', 1000), avoir('106', 2500)], {
      idDispositif: '4601',
    }),
    perCol('501', [avoir('101', 5400, RETRAITE), avoir('102', 4200, RETRAITE), avoir('103', 2400, RETRAITE)], {
      idDispositif: '4602',
      naturePoche: 'ES',
    }),
  ],
};
