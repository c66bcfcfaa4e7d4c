import { HttpClient, HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, path, toList } from '@vek/calls';
import { map, type Observable, tap } from 'rxjs';

/** 0 in the morning, 1 in the afternoon. */
export type DemiJournee = 0 | 1;

/** A call that customer service will make. */
export interface RendezVous {
  sousStatut: string;
  /** The booked half-day, once there is one. */
  jourRdv?: string;
  numeroCreneau?: DemiJournee;
  /** The subject: "RACHAT" for a withdrawal. */
  priorite: string;
}

export interface Creneau {
  dateRdv: string;
  numCreneau: DemiJournee;
  nbRdvPossible: number;
  nbRdvPris: number;
}

export interface DemandeRdv {
  /** "dd/MM/yyyy". */
  date: string;
  numCreneau: DemiJournee;
  action: 'enregistrer' | 'modifier';
}

@Injectable({ providedIn: 'root' })
export class RendezVousService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  /** Nothing where the appointment is unknown. */
  getRendezVous(id: string): Observable<RendezVous | undefined> {
    return this.http.get<RendezVous[]>(`${this.api.url}/api/rdv`, { params: { id } }).pipe(
      toList(),
      map(([rendezVous]) => rendezVous),
    );
  }

  getDisponibilites(): Observable<Creneau[]> {
    return this.http.get<Creneau[]>(`${this.api.url}/api/rdv/disponibilites`).pipe(
      toList(),
      map((creneaux) => creneaux.filter(({ dateRdv }) => dateRdv)),
    );
  }

  /** Refused, as other calls refuse, when the half-day was taken meanwhile. */
  reserver(id: string, demande: DemandeRdv): Observable<unknown> {
    return this.http.put<{ success: boolean }>(this.api.url + path`/api/modifierRdv/${id}`, demande).pipe(
      tap(({ success }) => {
        if (!success) throw new HttpErrorResponse({ status: 422 });
      }),
    );
  }

  annuler(id: string) {
    return this.http.delete(this.api.url + path`/api/deleteRdv/${id}`, { params: { canalAnnulation: 'ANNULE' } });
  }
}
