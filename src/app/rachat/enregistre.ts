import { type OrdreSigne } from '@app/core/flux';
import { type BaseJuridique } from '@app/core/juridique';
import { type Programme } from '@app/core/rachat';
import { type Arrivee, type PrevisionRachat } from './prevision';
import { type DejaRetire } from './programme-rachat';
import { type PlansTires } from './sources';

/** The signed withdrawal, with the texts of its confirmation. */
export interface RachatSigne extends OrdreSigne {
  /** Absent for the request of a contract, which has no amount yet. */
  prevision?: Omit<PrevisionRachat, 'suivis'>;
  /** The papers are there, or none are asked for. */
  isComplet: boolean;
  /** The event that frees the money, where there is one. */
  evenement?: BaseJuridique;
  programme?: {
    montant: number;
    frequence: string;
    prochain: string;
    compte?: Programme;
    tires?: PlansTires;
    /** Why its payments wait. */
    sansDate?: Arrivee['sansDate'];
    deja?: DejaRetire;
  };
}
