import { ACTIONNARIAT, avoir, dansAnnees } from '../argent/portefeuille.ts';
import { minuit } from '../commun/jours.ts';
import { bilingue } from '../commun/langue.ts';
import type { Saver } from '../commun/saver.ts';
import { camille } from './camille.ts';
import { contratRetraite, pee, perCol } from './plans.ts';

const RETRAITE = '2100-01-01';

/** Old enough to take money out regularly, and holds some of each kind, also what is kept from leaving. */
export const marthe: Saver = {
  ...camille,
  shows: 'withdrawals and switches: each pocket of a plan, other savings, money that is held back',
  individu: {
    ...camille.individu,
    id: '1052',
    login: '65432178',
    prenom: 'Marthe',
    nom: 'Colin',
    dtNaissance: minuit(dansAnnees(-64, '05-17')),
    rachatProgrammeAgeLegal: true,
    individuProfilDto: { ...camille.individu.individuProfilDto, email: 'marthe.colin@exemple.fr' },
    ibanDto: [{ id: '6052', flux: 'VIR', iban: 'FR7630006000011234567890189', codeBic: 'AGRIFRPP', statut: 'Actif' }],
  },
  plans: [
    pee(
      '501',
      [
        avoir('101', 2900),
        avoir('103', 900, dansAnnees(-1)),
        avoir('104', 1100, dansAnnees(2)),
        avoir(ACTIONNARIAT, 100),
        avoir(ACTIONNARIAT, 400, dansAnnees(2)),
      ],
      { idDispositif: '9501', fondsSansRetrait: ['103'] },
    ),
    perCol('501', [avoir('102', 700, RETRAITE), avoir('103', 300, RETRAITE)], {
      idDispositif: '9502',
      naturePoche: 'ES',
      libelleDispositif: bilingue(
        'PER collectif, versements de votre entreprise',
        'PER collectif, payments from your employer',
      ),
      fondsSansRetrait: ['103'],
    }),
    perCol('501', [avoir('102', 500, RETRAITE), avoir('105', 400, RETRAITE)], {
      idDispositif: '9503',
      naturePoche: 'VVDF',
      libelleDispositif: 'PER collectif, versements déduits',
    }),
    perCol('501', [avoir('102', 200, RETRAITE)], {
      idDispositif: '9504',
      naturePoche: 'VVNDF',
      libelleDispositif: 'PER collectif, versements non déduits',
    }),
    perCol('501', [avoir('102', 600, RETRAITE)], {
      idDispositif: '9505',
      naturePoche: 'CO',
      libelleDispositif: bilingue('PER collectif, cotisations obligatoires', 'PER collectif, compulsory contributions'),
    }),
    // The employer's own shares are not sold here.
    pee('502', [avoir(ACTIONNARIAT, 300), avoir(ACTIONNARIAT, 500, dansAnnees(1))], { idDispositif: '9506' }),
    pee('501', [avoir('105', 2500)], {
      idDispositif: '9507',
      codeRegroupement: 'HES',
      typeDispositif: 'TITRES',
      codeDispositifMetier: 'TITRES501',
      libelleDispositif: bilingue('Compte-titres', 'Securities account'),
      libelleDispositifMetier: 'Compte-titres',
    }),
    contratRetraite('502', [avoir('101', 1800, RETRAITE), avoir('109', 2400, RETRAITE)], {
      idDispositif: '9508',
      naturePoche: 'VVDF',
      libelleDispositif: 'Versements volontaires',
      idContratPER: '7005',
      numeroContratPER: 'CR-7005',
      numeroAffilieRetraite: 'A-952',
      gestion: { codeInvestissement: 'LS', codeProfilInvestissement: 'E' },
    }),
  ],
};
