import { getGestion, getPoche, type Plan } from '@app/core/dispositifs';
import { nommerSansEmployeur } from '@app/core/dispositifs/noms';
import {
  type FinProgramme,
  getDuree,
  getFinProgramme,
  getNatureProgramme,
  type ProgrammeLimite,
} from '@app/core/rachat';
import { type Duree } from '@app/core/utils/dates';
import { getReste, getSomme } from '@app/core/utils/money';
import { isPeriodicite } from '@vek/common';
import { isSuspendu, type VersementProgramme } from '@app/core/versement/versement.service';

export type TypeProgramme = 'versement' | 'retrait';

/** A payment or a withdrawal that comes back regularly, as the profile shows it. */
export interface OperationProgrammee {
  type: TypeProgramme;
  idOperation: string;
  /** Of one instalment, in euros. */
  montantNet: number;
  /** What of it is not placed. */
  frais?: number;
  codeFrequence?: string;
  /** Absent while it is not known. */
  dateProchainInvestissement?: string;
  /** What is left is closed to withdrawals, or a plan to payments. */
  isFerme?: boolean;
  nomEntreprise?: string;
  /** The plans that pay, or are paid into. */
  plans: string[];
  versement?: VersementProgramme;
  retrait?: SuiteRetrait;
}

/** How long a withdrawal goes on. */
export interface SuiteRetrait {
  montantRestant: number;
  /** The next one, where it is smaller, or takes what is left along. */
  prochainMontant?: number;
  /** What decides how long it goes on could not be asked for. */
  isInconnu?: boolean;
  /** All that it draws on changes funds first. */
  isEnAttente?: boolean;
  /** Some of it does, and nobody knows until when. */
  isIncertain?: boolean;
  /** A payment that has not come yet would leave more to it. */
  isSelonVersement?: boolean;
  plusTot?: FinProgramme['plusTot'];
  /** Another regular withdrawal draws on the same money. */
  isPartage?: boolean;
  /** It will draw on what regular payments bring, too. */
  isVerse?: boolean;
  /** Asked for already: it may take all of it, or bring more. */
  demandee?: 'rente' | 'transfert' | 'transfert_recu';
  /** The last instalment, as far as it is known. */
  finEstimee?: string;
  /** Absent: until nothing is left. Nobody knows it in a rhythm that is not known. */
  duree?: Duree | 'inconnue';
  natureFiscale?: string;
}

/** Nothing leaves an account that is closed to withdrawals. */
export const isAttendue = ({ dateProchainInvestissement: jour, retrait }: OperationProgrammee) =>
  !!jour || !!retrait?.isEnAttente;

export function toRetrait(
  programme: ProgrammeLimite,
  nomEntreprise?: string,
  autres: Pick<SuiteRetrait, 'isPartage' | 'isVerse' | 'isInconnu' | 'demandee'> = {},
): OperationProgrammee {
  const { id, montant, frequence, nombreOccurrencesDemande, montantRestant, prochainMontant, natureFiscale } =
    programme;
  const { fin, plusTot } = getFinProgramme({
    isPartage: !!autres.isPartage,
    isSelonCourrier: programme.isSelonCourrier,
    isAlimente: !!autres.isVerse || autres.demandee === 'transfert_recu',
  });
  return {
    type: 'retrait',
    idOperation: String(id),
    montantNet: montant,
    codeFrequence: frequence,
    dateProchainInvestissement: programme.dateProchaineExecution,
    isFerme: programme.isFerme,
    nomEntreprise,
    plans: [...new Set((programme.instructionsProgramme ?? []).map((une) => une.libelleDispositifMetier))],
    retrait: {
      montantRestant,
      isEnAttente: programme.isEnAttente,
      isIncertain: programme.isIncertain,
      isSelonVersement: programme.isSelonVersement,
      plusTot,
      // The last one takes a small rest along: after a payment it is not the last.
      prochainMontant:
        prochainMontant === montant || (autres.isVerse && prochainMontant > montant) ? undefined : prochainMontant,
      ...autres,
      finEstimee: fin === 'sure' ? programme.dernier : undefined,
      duree: nombreOccurrencesDemande
        ? isPeriodicite(frequence)
          ? getDuree(nombreOccurrencesDemande, frequence)
          : 'inconnue'
        : undefined,
      natureFiscale: getNatureProgramme(natureFiscale),
    },
  };
}

export function toVersement(versement: VersementProgramme, plans: readonly Plan[]): OperationProgrammee {
  const plan = plans.find(({ idDispositif }) => idDispositif === versement.idDispositif);
  const places = getPlansProgramme(versement.vvpInstruction, plans);
  const isFerme = isSuspendu(versement, plans);
  return {
    type: 'versement',
    idOperation: String(versement.idOperation),
    montantNet: versement.montantNet,
    frais: places.length
      ? getReste(
          versement.montantNet,
          places.map(({ montant }) => montant),
        )
      : 0,
    codeFrequence: versement.codeFrequence,
    dateProchainInvestissement: isFerme ? undefined : versement.dateProchainInvestissement,
    isFerme,
    nomEntreprise: plan?.nomEntreprise,
    // A plan of which a part is piloted may have one name.
    plans: places.length
      ? [...new Set(places.map(({ titre }) => titre))]
      : [plan ? nommerSansEmployeur(plan, plans) : ''],
    versement,
  };
}

type Instruction = NonNullable<VersementProgramme['vvpInstruction']>[number];

/** Where an instalment goes: one group for each plan, in the order in which they first come. */
export function getPlansProgramme(instructions: readonly Instruction[] = [], plans: readonly Plan[] = []) {
  const ids = [...new Set(instructions.map(({ idDispositif }) => idDispositif))];
  return ids.map((id) => {
    const duPlan = instructions.filter(({ idDispositif }) => idDispositif === id);
    const [{ titreDuDispositif, libelleDispositifMetier, typeDeDispositif, modeGestionDispositif, naturePoche }] =
      duPlan;
    const tenu = plans.find(({ idDispositif }) => idDispositif === id);
    return {
      idDispositif: id,
      titre: tenu ? nommerSansEmployeur(tenu, plans) : libelleDispositifMetier || titreDuDispositif,
      typeDispositif: typeDeDispositif,
      gestion: getGestion(modeGestionDispositif),
      // A pocket without a name of its own is told by its kind.
      poche: naturePoche && tenu?.nomExact === tenu?.nom ? getPoche({ naturePoche }).toLowerCase() : undefined,
      instructions: duPlan,
      montant: getSomme(duPlan.map(({ montantNet }) => montantNet)),
    };
  });
}
