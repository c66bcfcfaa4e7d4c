import { getFondsSort } from './familles';
import { groupBy } from '../utils/lists';
import { FAMILLES, isAssurantiel } from './cartes';
import { type CodeRegroupement, type Dispositif } from './dispositifs.model';

/** The plans under one business code, as a payment or a bonus is shared out among them. */
export interface DispositifMetier extends Pick<
  Dispositif,
  | 'typeDispositif'
  | 'libelleDispositifMetier'
  | 'dispositifArt83'
  | 'nomEntreprise'
  | 'idEntreprise'
  | 'dureeBlocage'
  | 'codeRegroupement'
  | 'idContratPER'
  | 'numeroAffilieRetraite'
  | 'numeroContratPER'
  | 'sousTypeLegal'
> {
  codeDispositifMetier: string;
  listDispos: Dispositif[];
  /** 0 without one. */
  ordreAffichageDispositif: number;
  /** Place of the family, from 1. */
  ordreAffichageCodeDisp: number;
  flagDeployePacte: boolean;
  profilDeRisque?: string;
  /** Has a pocket whose payments are deducted from the income. */
  natureVVDF: boolean;
  /** The payment goes to that pocket. */
  switchPacte: boolean;
  dtAccessEntVV: string;
  /** Topic of the knowledge base. */
  faqEgain: string;
  /** The least that a fund takes, in euros. */
  seuilSouscriptionParFonds?: number;
  isAssurantiel: boolean;
}

/** Groups plans by their business code, in the order in which they come. */
export function getNewArrayDispos(dispositifs: readonly Dispositif[]): DispositifMetier[] {
  const codes = new Set(dispositifs.map(({ codeDispositifMetier = '' }) => codeDispositifMetier));
  const groups = groupBy(dispositifs, 'codeDispositifMetier');
  return [...codes].map((code) => toDispositifMetier(code, groups[code]));
}

function toDispositifMetier(codeDispositifMetier: string, listDispos: Dispositif[]): DispositifMetier {
  const [first] = listDispos;
  const flagDeployePacte = listDispos.some((plan) => plan.flagDeployePacte);
  const seuils = listDispos.flatMap(({ seuilSouscriptionParFonds }) => seuilSouscriptionParFonds ?? []);
  return {
    typeDispositif: first.typeDispositif,
    codeDispositifMetier,
    libelleDispositifMetier: first.libelleDispositifMetier,
    listDispos,
    dispositifArt83: first.dispositifArt83,
    nomEntreprise: first.nomEntreprise,
    idEntreprise: first.idEntreprise,
    dureeBlocage: first.dureeBlocage,
    codeRegroupement: first.codeRegroupement,
    ordreAffichageDispositif: Math.max(...listDispos.map((plan) => plan.ordreAffichageDispositif ?? 0)),
    ordreAffichageCodeDisp: FAMILLES.indexOf(first.codeRegroupement) + 1,
    flagDeployePacte,
    profilDeRisque: listDispos.find((plan) => plan.profilePilotageDto)?.profilePilotageDto?.profilDeRisque,
    natureVVDF: listDispos.some(({ naturePoche }) => naturePoche === 'VVDF'),
    switchPacte: true,
    dtAccessEntVV: first.dtAccessEntVV ?? '',
    faqEgain: getFaqEgain(first.codeRegroupement, flagDeployePacte),
    seuilSouscriptionParFonds: seuils.length ? Math.min(...seuils) : undefined,
    isAssurantiel: isAssurantiel(first),
    idContratPER: first.idContratPER,
    numeroAffilieRetraite: first.numeroAffilieRetraite,
    numeroContratPER: first.numeroContratPER,
    sousTypeLegal: first.sousTypeLegal,
  };
}

const getFaqEgain = (famille: CodeRegroupement, flagDeployePacte: boolean) =>
  `ZARV_D_${flagDeployePacte ? 'PACTE_' : ''}${famille === 'RC' ? 'RC' : 'VEK'}_VV`;

/** The order in which a payment shows its plans; one for the employer's top-up starts with employee savings. */
export function ordreDispositifs<
  T extends Pick<DispositifMetier, 'ordreAffichageCodeDisp' | 'ordreAffichageDispositif'>,
>(dispositifs: readonly T[], typeVersement: string): T[] {
  const direction = typeVersement === 'abondement' ? 1 : -1;
  const ordre = ({ ordreAffichageDispositif }: T) => ordreAffichageDispositif || Number.MAX_VALUE;
  return [...dispositifs].sort(
    (a, b) => direction * (a.ordreAffichageCodeDisp - b.ordreAffichageCodeDisp) || ordre(a) - ordre(b),
  );
}

/** Sorts the funds of each plan. */
export const ordreSupports = (dispositifs: readonly Dispositif[]): Dispositif[] =>
  dispositifs.map((plan) => ({ ...plan, positionsSalarieFondsDto: getFondsSort(plan) }));

/** A piloted plan takes money only once the saver has said how it is to be run. */
export function isProfilComplet({ profilePilotageDto, typePilotage }: Dispositif): boolean {
  if (!profilePilotageDto?.profilDeRisque) return false;
  return !!profilePilotageDto.dateHorizonPlacement || typePilotage === 'Gestion profilée';
}

/** The plan accepts a payment that is made once, or one that comes back. */
export const checkVV = ({ flagVVE, flagVVP }: Dispositif, frequence: 'unique' | 'programme') =>
  !!(frequence === 'unique' ? flagVVE : flagVVP);
