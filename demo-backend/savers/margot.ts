import { avoir, dansAnnees } from '../argent/portefeuille.ts';
import type { Saver } from '../commun/saver.ts';
import { camille } from './camille.ts';
import { bulletin, collective, comptaApres } from './leo.ts';
import { pee, perCol, pilote } from './plans.ts';

const RETRAITE = '2100-01-01';

/** Her employer offers more than one plan of a kind: some are managed in two ways, one takes no more money. */
export const margot: Saver = {
  ...camille,
  shows: "the employer's letters where it has many plans: a bonus, and days to place",
  individu: {
    ...camille.individu,
    id: '1075',
    login: '75319864',
    prenom: 'Margot',
    nom: 'Lenoir',
    individuProfilDto: { ...camille.individu.individuProfilDto, email: 'margot.lenoir@exemple.fr' },
  },
  plans: [
    pee('501', [avoir('103', 900, dansAnnees(3))], {
      idDispositif: '7501',
      codeDispositifMetier: 'PEEGROUPE501',
      libelleDispositifMetier: 'PEE Groupe',
      ordreAffichageDispositif: 5,
    }),
    pee('501', [avoir('107', 1500, dansAnnees(3))], {
      idDispositif: '7502',
      ...pilote('Prudent', 'PRUDENT', `${dansAnnees(6, '09-01')}T00:00:00.000+0100`),
    }),
    pee('501', [avoir('101', 1200), avoir('104', 800, dansAnnees(1))], { idDispositif: '7503' }),
    perCol('501', [avoir('102', 2400, RETRAITE)], { idDispositif: '7504', naturePoche: 'ES' }),
    perCol('501', [avoir('105', 3100, RETRAITE)], {
      idDispositif: '7505',
      codeDispositifMetier: 'PERCOANCIEN501',
      naturePoche: 'ES',
      libelleDispositifMetier: 'PERCO',
      flagDeployePacte: false,
      pacte: false,
      flagDispositifSousAutorise: false,
    }),
  ],
  operations: [
    bulletin('M-INT', 'INT', collective(20, { cadre: 'NORMAL' }), {
      idInd: '1075',
      montantBrut: 1661.13,
      prelevementSociaux: 161.13,
      montantNet: 1500,
      datePrevComptaFCP: comptaApres(20),
    }),
    bulletin('M-CET', 'VVENT', collective(15, { cadre: 'RTT' }), {
      idInd: '1075',
      cetNbJoursCumules: 18,
      cetNbJoursTransferables: 15,
      cetNbJoursTransferablesAbd: 1.25,
      cetTauxJournalier: 180,
      cetMontantGlobalValorise: 3240,
    }),
  ],
};
