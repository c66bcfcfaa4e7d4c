import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, needed, path, query, toList, withLists } from '@vek/calls';
import { getRestant } from '@vek/common';
import { map, type Observable, tap } from 'rxjs';
import { Store } from '@ngxs/store';
import { getEmpechement, IndividuState } from '../individu';
import { type CredentialOrSMSCode } from '../security/auth.model';
import {
  type DemandeProgramme,
  type DemandeRachat,
  type DemandeRachatContrat,
  type Dette,
  type OperationRachat,
  type OptionsPaiement,
  type PositionsEligibles,
  type PositionsProgramme,
  type RachatProgramme,
  type SimulationRachat,
} from './rachat.model';

/** The case for which savings are released early, as the back end is asked about it. */
export interface CasRachat {
  idSousMotif: string;
  /** dd/MM/yyyy. */
  dateMotif: string;
  /** Asks for the plans of this employer only. */
  idEnt?: string;
}

/** Every call about taking money out. */
@Injectable({ providedIn: 'root' })
export class RachatService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly store = inject(Store);

  /** Holdings that can be withdrawn now, or that a case frees. */
  getPositionsEligibles(cas?: CasRachat): Observable<PositionsEligibles> {
    return this.http
      .get<Partial<PositionsEligibles> | null>(
        this.api.url + path`/api/individu/rachats/positions/${cas ? 'TOTAL' : 'DISPO'}`,
        {
          params: query({ ...cas }),
        },
      )
      .pipe(map(toPositions));
  }

  getDettes(): Observable<Dette[]> {
    return this.http
      .get<{ dette?: Dette[] } | null>(`${this.api.url}/api/individu/rachats/dettes`, {
        params: { statut: 'EN_COURS' },
      })
      .pipe(toList('dette'));
  }

  /** Whether one certificate takes the place of all papers. */
  hasAttestationSimplifiee(cas: { idSousMotif: string; idEnt: string }): Observable<boolean> {
    return this.http
      .get<object | null>(`${this.api.url}/api/individu/rachats/attestationSimplifiee`, { params: query({ ...cas }) })
      .pipe(map(Boolean));
  }

  simuler(demande: DemandeRachat): Observable<SimulationRachat> {
    return this.http.post<SimulationRachat>(`${this.api.url}/api/individu/rachats/simule`, demande).pipe(
      map((simulation) => ({
        ...simulation,
        montantNet: needed(simulation.montantNet),
        operationsIndividuellesDto: simulation.operationsIndividuellesDto ?? [],
      })),
    );
  }

  postRachat(demande: DemandeRachat, proof: CredentialOrSMSCode): Observable<OperationRachat[]> {
    return this.http
      .post<{ operationsIndividuelles?: OperationRachat[] } | null>(`${this.api.url}/api/individu/rachats`, {
        ...demande,
        ...proof,
      })
      .pipe(
        toList('operationsIndividuelles'),
        // Every withdrawal stands in one operation at least.
        tap(([premiere]) => needed(premiere)),
      );
  }

  getOptionsPaiement(idEnt: string): Observable<OptionsPaiement> {
    return this.http.get<OptionsPaiement>(this.api.url + path`/api/individu/optionsPaiement/${idEnt}`);
  }

  // Regular withdrawals

  getPositionsProgramme(): Observable<PositionsProgramme[]> {
    return this.http
      .get<PositionsProgramme[] | null>(`${this.api.url}/api/individu/rachatsProgrammes/positionEligibles`)
      .pipe(
        toList(),
        map((positions) =>
          positions.map((position) => ({
            ...position,
            dispositifs: withLists(position, 'dispositifs').dispositifs.map((dispositif) =>
              withLists(dispositif, 'naturesFiscalesDispositif'),
            ),
          })),
        ),
      );
  }

  /** Nothing leaves an account that is closed to withdrawals: there they have no next day. */
  getProgrammes(): Observable<RachatProgramme[]> {
    return this.http.get<RachatProgramme[] | null>(`${this.api.url}/api/individu/rachatsProgrammes/programmes`).pipe(
      toList(),
      map((programmes) => {
        const individu = this.store.selectSnapshot(IndividuState.individu);
        const isFerme = !!individu && !!getEmpechement('rachat', individu);
        return programmes.map((un) => ({
          ...un,
          montantRestant: getRestant(un),
          ...(isFerme && { dateProchaineExecution: '' }),
        }));
      }),
    );
  }

  postProgramme(demande: DemandeProgramme, proof: CredentialOrSMSCode): Observable<RachatProgramme> {
    return this.http
      .post<RachatProgramme | null>(`${this.api.url}/api/individu/rachatsProgrammes/programmes`, {
        ...demande,
        ...proof,
      })
      .pipe(map(needed));
  }

  deleteProgramme(id: string): Observable<unknown> {
    return this.http.delete(this.api.url + path`/api/individu/rachatsProgrammes/${id}/programmes`);
  }

  // Retirement contracts

  postRachatContrat(idContrat: string, numeroAffilie: string, demande: DemandeRachatContrat): Observable<unknown> {
    return this.http.post(this.api.url + path`/api/individu/per/${idContrat}/${numeroAffilie}/rachat`, {
      ...demande,
      canal: 'INTERNET',
    });
  }
}

const toPositions = (answer: Partial<PositionsEligibles> | null): PositionsEligibles => ({
  mtBrutDispoTot: answer?.mtBrutDispoTot ?? 0,
  mtBrutIndispoTot: answer?.mtBrutIndispoTot ?? 0,
  rachatAnticipe: answer?.rachatAnticipe ?? undefined,
  dispositifs: (answer?.dispositifs ?? []).map((dispositif) => ({
    ...dispositif,
    fonds: (dispositif.fonds ?? []).map((fonds) => ({
      ...fonds,
      mtBrutDispo: fonds.mtBrutDispo ?? 0,
      mtBrutIndispo: fonds.mtBrutIndispo ?? 0,
      nbPartsDispo: fonds.nbPartsDispo ?? 0,
      nbPartsIndispo: fonds.nbPartsIndispo ?? 0,
    })),
  })),
});
