import { avoir, dansAnnees } from '../argent/portefeuille.ts';
import { bilingue } from '../commun/langue.ts';
import type { Plan, Saver } from '../commun/saver.ts';
import { camille } from './camille.ts';
import { pee, perCol, pilote } from './plans.ts';

const RETRAITE = '2100-01-01';
const EQUILIBRE = pilote('Équilibré', 'EQUILIBRE', `${dansAnnees(20, '09-01')}T00:00:00.000+0100`);
const FERME: Partial<Plan> = { flagDispositifVVautoriseC: false };

/** Her employer has closed its plans to payments, and shows no gains; one risk holds for several pockets. */
export const nina: Saver = {
  ...camille,
  shows: 'plans closed to payments and open to switches, one piloted in several pockets; gains that are not shown',
  individu: {
    ...camille.individu,
    id: '1061',
    login: '57246813',
    prenom: 'Nina',
    nom: 'Faure',
    individuProfilDto: { ...camille.individu.individuProfilDto, email: 'nina.faure@exemple.fr' },
  },
  entreprises: { '501': { habilitationEntreprise: { flagInternetPval: false } } },
  plans: [
    pee(
      '501',
      [
        avoir('101', 1200),
        avoir('101', 900, dansAnnees(-1)),
        avoir('101', 700, dansAnnees(-2)),
        avoir('101', 500, dansAnnees(2)),
      ],
      { ...FERME, idDispositif: '6101' },
    ),
    perCol('501', [avoir('107', 990, RETRAITE), avoir('108', 810, RETRAITE)], {
      ...FERME,
      ...EQUILIBRE,
      idDispositif: '6102',
      naturePoche: 'ES',
      libelleDispositif: bilingue('PER collectif, épargne salariale', 'PER collectif, employee savings'),
    }),
    perCol('501', [avoir('107', 715, RETRAITE), avoir('108', 585, RETRAITE)], {
      ...FERME,
      ...EQUILIBRE,
      idDispositif: '6103',
      naturePoche: 'VVNDF',
      libelleDispositif: 'PER collectif, versements non déduits',
    }),
    // The only grids of this pocket are the riskier ones.
    perCol('501', [avoir('107', 220, RETRAITE), avoir('108', 180, RETRAITE)], {
      ...FERME,
      ...EQUILIBRE,
      grillesPilotageDto: EQUILIBRE.grillesPilotageDto.slice(1),
      idDispositif: '6104',
      naturePoche: 'CO',
      libelleDispositif: bilingue('PER collectif, cotisations', 'PER collectif, contributions'),
    }),
  ],
};
