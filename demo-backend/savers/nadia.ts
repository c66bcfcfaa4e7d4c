import { avoir, dansAnnees } from '../argent/portefeuille.ts';
import type { Avoir, Saver } from '../commun/saver.ts';
import { camille } from './camille.ts';
import { bulletin, collective, comptaApres, echeance } from './leo.ts';
import { pee, perCol } from './plans.ts';

const RETRAITE = '2100-01-01';

/** Two funds of one plan fall due on the same day. */
const OBLIGATIONS: Avoir = { idFonds: '102', nbParts: 31.7763 };
const MONETAIRE = avoir('101', 900);
const PEE = pee('501', [OBLIGATIONS, MONETAIRE, avoir('104', 3200, dansAnnees(2))], { idDispositif: '5801' });

/** She has left her main employer and works for two others; two of them send a bonus of the same name. */
export const nadia: Saver = {
  ...camille,
  shows: 'a main employer that was left, letters of one name, payments made regularly only',
  individu: {
    ...camille.individu,
    id: '1058',
    login: '58246913',
    prenom: 'Nadia',
    nom: 'Perrin',
    individuProfilDto: { ...camille.individu.individuProfilDto, email: 'nadia.perrin@exemple.fr' },
  },
  emplois: [
    { idEntreprise: '501', libelleEntreprise: 'Ateliers du Lac', statut: 'SORTI', flagSalariePrincipal: 'Y' },
    { idEntreprise: '502', libelleEntreprise: 'Fonderie Morel', statut: 'PRESENT', flagSalariePrincipal: 'N' },
    { idEntreprise: '503', libelleEntreprise: 'Verrerie Blanc', statut: 'PRESENT', flagSalariePrincipal: 'N' },
  ],
  parametres: { ACTIVATION_OPTIMISEUR_FISCAL: 'Y' },
  plans: [
    PEE,
    perCol('501', [avoir('101', 600, RETRAITE), avoir('105', 2000, RETRAITE)], {
      idDispositif: '5802',
      naturePoche: 'VVDF',
      flagVVE: false,
    }),
    pee('503', [avoir('101', 200, dansAnnees(2)), avoir('104', 600, dansAnnees(2))], { idDispositif: '5803' }),
  ],
  operations: [
    bulletin('N-INT-1', 'INT', collective(20, { cadre: 'NORMAL' }), {
      idInd: '1058',
      montantBrut: 1107.42,
      prelevementSociaux: 107.42,
      montantNet: 1000,
      datePrevComptaFCP: comptaApres(20),
    }),
    bulletin(
      'N-INT-2',
      'INT',
      collective(20, { cadre: 'NORMAL', idEntreprise: '503', nomEntreprise: 'Verrerie Blanc' }),
      {
        idInd: '1058',
        idEnt: '503',
        codeEnt: 'BLANC',
        montantBrut: 885.94,
        prelevementSociaux: 85.94,
        montantNet: 800,
        datePrevComptaFCP: comptaApres(20),
      },
    ),
    { ...echeance('N-ECH-1', OBLIGATIONS, { plan: PEE }, 'REMB'), idInd: '1058' },
    { ...echeance('N-ECH-2', MONETAIRE, { plan: PEE }, 'REMB'), idInd: '1058' },
  ],
};
