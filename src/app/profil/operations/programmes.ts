import { getGestion, getPoche, type Plan } from '@app/core/dispositifs';
import { MOIS } from '@vek/common';
import { contient, getDuree, getEcheancesJusquaRien, getNatureProgramme, type ProgrammeLimite } from '@app/core/rachat';
import { type Duree, getJour } from '@app/core/utils/dates';
import { getSomme } from '@app/core/utils/money';
import { type VersementProgramme } from '@app/core/versement/versement.service';

export type TypeProgramme = 'versement' | 'retrait';

/** A payment or a withdrawal that comes back regularly, as the profile shows it. */
export interface OperationProgrammee {
  type: TypeProgramme;
  idOperation: string;
  /** Of one instalment, in euros. */
  montantNet: number;
  codeFrequence?: string;
  /** Absent while it is not known. */
  dateProchainInvestissement?: string;
  nomEntreprise?: string;
  /** The plans that pay, or are paid into. */
  plans: string[];
  versement?: VersementProgramme;
  retrait?: SuiteRetrait;
}

/** How long a withdrawal goes on. */
export interface SuiteRetrait {
  montantRestant: number;
  /** The next one, where there will not be enough for all of it. */
  prochainMontant?: number;
  /** All that it draws on changes funds first. */
  isEnAttente?: boolean;
  /** Another regular withdrawal draws on the same money. */
  isPartage?: boolean;
  /** The last instalment, as far as it is known. */
  finEstimee?: string;
  /** Absent: until nothing is left. */
  duree?: Duree;
  natureFiscale?: string;
}

/**
 * The instalments that are left. A withdrawal until nothing is left ends with the savings; a counted one never exceeds
 * its count.
 */
function compterRestants(programme: ProgrammeLimite): number {
  const { montantRestant, montant, nombreOccurrencesDemande, nombreRachatsGeneres = 0 } = programme;
  if (!nombreOccurrencesDemande) return getEcheancesJusquaRien(montantRestant, montant);
  return Math.min(contient(montantRestant, montant), nombreOccurrencesDemande - nombreRachatsGeneres);
}

/** Never before the next instalment, also when less than a whole one is left. */
export function getFinEstimee(programme: ProgrammeLimite): string | undefined {
  const { dateProchaineExecution, frequence, montant } = programme;
  if (!dateProchaineExecution) return undefined;
  const suivants = montant > 0 ? Math.max(0, compterRestants(programme) - 1) : 0;
  const fin = new Date(`${getJour(dateProchaineExecution)}T00:00:00Z`);
  fin.setUTCMonth(fin.getUTCMonth() + suivants * MOIS[frequence]);
  return fin.toISOString();
}

export function toRetrait(programme: ProgrammeLimite, nomEntreprise?: string, isPartage = false): OperationProgrammee {
  const { id, montant, frequence, nombreOccurrencesDemande, montantRestant, prochainMontant, natureFiscale } =
    programme;
  return {
    type: 'retrait',
    idOperation: String(id),
    montantNet: montant,
    codeFrequence: frequence,
    dateProchainInvestissement: programme.dateProchaineExecution,
    nomEntreprise,
    plans: [...new Set((programme.instructionsProgramme ?? []).map((une) => une.libelleDispositifMetier))],
    retrait: {
      montantRestant,
      isEnAttente: programme.isEnAttente,
      prochainMontant: prochainMontant < montant ? prochainMontant : undefined,
      isPartage,
      finEstimee: isPartage ? undefined : getFinEstimee(programme),
      duree: nombreOccurrencesDemande ? getDuree(nombreOccurrencesDemande, frequence) : undefined,
      natureFiscale: getNatureProgramme(natureFiscale),
    },
  };
}

export function toVersement(versement: VersementProgramme, plans: readonly Plan[]): OperationProgrammee {
  const plan = plans.find(({ idDispositif }) => idDispositif === versement.idDispositif);
  const places = getPlansProgramme(versement.vvpInstruction).map(({ titre }) => titre);
  return {
    type: 'versement',
    idOperation: String(versement.idOperation),
    montantNet: versement.montantNet,
    codeFrequence: versement.codeFrequence,
    dateProchainInvestissement: versement.dateProchainInvestissement,
    nomEntreprise: plan?.nomEntreprise,
    plans: places.length > 1 ? places : [plan?.libelleDispositifMetier ?? places[0]],
    versement,
  };
}

type Instruction = NonNullable<VersementProgramme['vvpInstruction']>[number];

/** Where an instalment goes: one group for each plan, in the order in which they first come. */
export function getPlansProgramme(instructions: readonly Instruction[] = []) {
  const ids = [...new Set(instructions.map(({ idDispositif }) => idDispositif))];
  return ids.map((id) => {
    const duPlan = instructions.filter(({ idDispositif }) => idDispositif === id);
    const [{ titreDuDispositif, libelleDispositifMetier, typeDeDispositif, modeGestionDispositif, naturePoche }] =
      duPlan;
    return {
      idDispositif: id,
      titre: libelleDispositifMetier || titreDuDispositif,
      typeDispositif: typeDeDispositif,
      gestion: getGestion(modeGestionDispositif),
      poche: naturePoche && getPoche({ naturePoche }).toLowerCase(),
      instructions: duPlan,
      montant: getSomme(duPlan.map(({ montantNet }) => montantNet)),
    };
  });
}
