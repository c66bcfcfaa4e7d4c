import { avoir, dansAnnees } from '../argent/portefeuille.ts';
import { bilingue } from '../commun/langue.ts';
import type { Plan, Saver } from '../commun/saver.ts';
import { camille, camilleMartin } from './camille.ts';
import { comptePreleve } from './comptes.ts';
import { contratRetraite, pee, perCol } from './plans.ts';

const RETRAITE = '2100-01-01';
const IBAN = 'FR7630006000011234567890189';

const contrat: Partial<Plan> = {
  idContratPER: '7002',
  numeroContratPER: 'CR-7002',
  numeroAffilieRetraite: 'A-552',
  flagDeployePacte: true,
};

/** Pays in: every kind of plan that takes money, and an account to debit. */
export const lucie: Saver = {
  ...camille,
  abondement: camilleMartin.abondement,
  abonnements: [
    { nomProduit: 'ABONNEMENT-BRI-ANALYSE', prestation: { montantAbonnement: 29 } },
    { nomProduit: 'ABONNEMENT-BRI-VERIFICATION', prestation: { montantAbonnement: 49.5 } },
  ],
  shows: 'payments: savings, retirement with and without deduction, a contract, an account to debit',
  individu: {
    ...camille.individu,
    id: '1010',
    login: '80123456',
    nom: 'Moreau',
    prenom: 'Lucie',
    flagAccesNiv2: true,
    flagAccesNiv3: true,
    priseEnChargeNiv2: 'SALARIE',
    priseEnChargeNiv3: 'SALARIE',
    individuProfilDto: { ...camille.individu.individuProfilDto, email: 'lucie.moreau@exemple.fr' },
    ibanDto: [comptePreleve('6101', '6102', IBAN)],
  },
  plans: [
    pee(
      '501',
      [avoir('101', 1000, dansAnnees(2)), avoir('103', 1000, dansAnnees(2)), avoir('104', 1000, dansAnnees(5))],
      { idDispositif: '9301' },
    ),
    perCol('501', [avoir('102', 500, RETRAITE), avoir('105', 500, RETRAITE)], {
      idDispositif: '9302',
      naturePoche: 'VVDF',
      libelleDispositif: bilingue(
        'PER collectif, versements déduits',
        'PER collectif, payments deducted from taxable income',
      ),
    }),
    perCol('501', [avoir('102', 200, RETRAITE)], {
      idDispositif: '9303',
      naturePoche: 'VVNDF',
      libelleDispositif: bilingue('PER collectif, versements non déduits', 'PER collectif, payments not deducted'),
    }),
    contratRetraite('501', [avoir('109', 3000, RETRAITE)], {
      ...contrat,
      idDispositif: '9304',
      codePocheEpargneRetraite: 'C1',
      naturePoche: 'VVDF',
      libelleDispositif: bilingue('Versements déduits', 'Payments deducted'),
    }),
  ],
};
