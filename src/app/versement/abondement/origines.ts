import { type DispositifAbondable, type Flag } from '@app/core/versement/abondement.model';

/** An origin of money that earns a top-up in a plan. */
export interface OrigineAbondement {
  trigger: string;
  /** Key of its text. */
  label: string;
  origine: 'VV' | 'INT' | 'RSP';
  cadre?: 'CET' | 'CONGES_PAYES' | 'EXC';
  idDispositif: string;
  modeDeGestion?: string;
}

type Origine = Pick<OrigineAbondement, 'origine' | 'cadre'> & {
  flag: Flag;
  /** A transfer is named after the plan that it goes to, and exists for no other. */
  label: string | Record<string, string>;
};

const ORIGINES: Origine[] = [
  { flag: 'flagVV', label: 'abondement#ui.page.abondement.verse', origine: 'VV' },
  { flag: 'flagINT', label: 'abondement#ui.page.abondement.intr', origine: 'INT' },
  { flag: 'flagRSP', label: 'abondement#ui.page.abondement.partc', origine: 'RSP' },
  {
    flag: 'flagTransfertCetVersPerco',
    label: {
      'PER COL': 'abondement#ui.page.abondement.tceptpercol',
      PERCO: 'abondement#ui.page.abondement.tcetperco',
    },
    origine: 'VV',
    cadre: 'CET',
  },
  {
    flag: 'flagTransfertCpVersPerco',
    label: { 'PER COL': 'abondement#ui.page.abondement.tcppercol', PERCO: 'abondement#ui.page.abondement.tcpperco' },
    origine: 'VV',
    cadre: 'CONGES_PAYES',
  },
  { flag: 'flagExceptionnelleINT', label: 'abondement#ui.page.abondement.intexcep', origine: 'INT', cadre: 'EXC' },
  { flag: 'flagExceptionnelleVV', label: 'abondement#ui.page.abondement.verexep', origine: 'VV', cadre: 'EXC' },
  { flag: 'flagExceptionnelleRSP', label: 'abondement#ui.page.abondement.partexcep', origine: 'RSP', cadre: 'EXC' },
  {
    flag: 'flagTransfertPeeVersPerco',
    label: { 'PER COL': 'abondement#ui.page.abondement.tpeepercol', PERCO: 'abondement#ui.page.abondement.tpeeperco' },
    origine: 'VV',
  },
];

const PLAIN: Flag[] = ['flagVV', 'flagINT', 'flagRSP'];

/** The origins of money that earn a top-up in a plan. */
export function getOrigines(dispositif: DispositifAbondable): OrigineAbondement[] {
  const { idDispositif, modeDeGestion, libelleDispositifMetier } = dispositif;
  return ORIGINES.filter(({ flag }) => dispositif[flag]).flatMap(({ flag, label: labels, ...origine }) => {
    const label = typeof labels === 'string' ? labels : labels[libelleDispositifMetier];
    if (!label) return [];
    const plain = PLAIN.includes(flag);
    return { trigger: flag.replace('flag', ''), label, ...origine, idDispositif, ...(!plain && { modeDeGestion }) };
  });
}
