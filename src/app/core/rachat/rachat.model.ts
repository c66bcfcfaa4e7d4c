/** A withdrawal that comes back regularly. */
export interface RachatProgramme {
  id: string;
  statut: string;
  idEnt: string;
  frequence: 'Mensuelle' | 'Trimestrielle' | 'Semestrielle' | 'Annuelle';
  natureFiscale: string;
  /** One instalment, in euros. */
  montant: number;
  montantRestant: number;
  /** Absent: until nothing is left. */
  nombreOccurrencesDemande?: number;
  nombreRachatsGeneres: number;
  dateProchaineExecution: string;
  dateMiseEnPlace: string;
  instructionsProgramme: { libelleDispositifMetier: string }[];
}
