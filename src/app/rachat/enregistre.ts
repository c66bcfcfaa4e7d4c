import { type OperationRachat, type Programme } from '@app/core/rachat';
import { type PrevisionRachat } from './prevision';

/** What the back end recorded, with what the confirmation tells of it. */
export interface RachatEnregistre {
  operations: OperationRachat[];
  /** Absent for the request of a contract, which has no amount yet. */
  prevision?: Omit<PrevisionRachat, 'suivis'>;
  /** The papers are there, or none are asked for. */
  isComplet: boolean;
  programme?: { montant: number; frequence: string; prochain: string; compte?: Programme };
}
