import { bilingue } from '../commun/langue.ts';
import type { Avoir, Plan } from '../commun/saver.ts';

const PEE = {
  codeRegroupement: 'ES',
  typeDispositif: 'PEE',
  libelleDispositifMetier: 'PEE',
  dureeBlocage: 5,
  ordreAffichageDispositif: 1,
} as const satisfies Partial<Plan>;
const PER_COL = {
  codeRegroupement: 'ER',
  typeDispositif: 'PERCO',
  libelleDispositifMetier: 'PER collectif',
  ordreAffichageDispositif: 2,
  flagDeployePacte: true,
  pacte: true,
} as const satisfies Partial<Plan>;
const ART_83 = {
  codeRegroupement: 'RC',
  typeDispositif: 'ART 83',
  typeGestionnaire: 'ASSURANCE',
  libelleDispositifMetier: bilingue('Contrat de retraite', 'Retirement contract'),
  ordreAffichageDispositif: 3,
  dispositifArt83: true,
  codePocheEpargneRetraite: 'C1',
} as const satisfies Partial<Plan>;

const EMPLOYEURS: Record<string, string> = {
  '501': 'Ateliers du Lac',
  '502': 'Fonderie Morel',
  '503': 'Verrerie Blanc',
};

type Changes = Partial<Plan> & Pick<Plan, 'idDispositif'>;

function plan(
  kind: typeof PEE | typeof PER_COL | typeof ART_83,
  idEntreprise: string,
  avoirs: Avoir[],
  changes: Changes,
): Plan {
  return {
    ...kind,
    idEntreprise,
    nomEntreprise: EMPLOYEURS[idEntreprise],
    codeDispositif: `D${changes.idDispositif}`,
    codeDispositifMetier: `${kind.typeDispositif.replace(/\W/g, '')}${idEntreprise}`,
    libelleDispositif: kind.libelleDispositifMetier,
    modeGestionDispositif: 'LIBRE',
    flagDispositifActif: true,
    flagDispositifSousAutorise: true,
    flagDispositifVVautoriseC: true,
    flagDispositifINT: kind.codeRegroupement !== 'RC',
    flagDispositifRSP: kind.codeRegroupement !== 'RC',
    flagVVE: true,
    flagVVP: true,
    ouvertLe: '2019-03-01',
    avoirs,
    ...changes,
  };
}

export const pee = (idEntreprise: string, avoirs: Avoir[], changes: Changes) =>
  plan(PEE, idEntreprise, avoirs, changes);
export const perCol = (idEntreprise: string, avoirs: Avoir[], changes: Changes) =>
  plan(PER_COL, idEntreprise, avoirs, changes);
export const contratRetraite = (idEntreprise: string, avoirs: Avoir[], changes: Changes) =>
  plan(ART_83, idEntreprise, avoirs, changes);

/** A plan that moves from risk to safety by itself. */
export const pilote = (profilDeRisque: string, codeProfilDeRisque: string, dateHorizonPlacement: string) =>
  ({
    modeGestionDispositif: 'PILOTE',
    profilePilotageDto: { profilDeRisque, codeProfilDeRisque, dateHorizonPlacement },
    grillesPilotageDto: [
      { profilDeRisque: 'Prudent', codeProfilDeRisque: 'PRUDENT' },
      { profilDeRisque: 'Équilibré', codeProfilDeRisque: 'EQUILIBRE' },
      { profilDeRisque: 'Dynamique', codeProfilDeRisque: 'DYNAMIQUE' },
    ],
  }) satisfies Partial<Plan>;
