import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, path, toList, withLists } from '@vek/calls';
import { map, type Observable } from 'rxjs';
import { type InstrumentDeclenchement } from '../dispositifs/dispositifs.model';

export interface EcheanceArbitrable {
  dateEcheance: string;
  nbPartsArbitrable: number;
  mntArbitrable: number;
}

/** The parts of a fund that can be moved, and what holds the rest back. */
export interface FondsArbitrable {
  idFonds: string;
  libelleFonds: string;
  nbPartsTotal: number;
  nbPartsArbitrable: number;
  mntArbitrable: number;
  precisionParts?: number;
  echeances: EcheanceArbitrable[];
  blocages: { dateEcheance?: string; nbParts: number; dtFinContrainte?: string }[];
  operationsEnCours: { idOperation: string; nbParts: number; montant: number }[];
  instrumentsDeclenchement?: InstrumentDeclenchement[];
  modeTraitementII?: string;
  dateDebutTrtII?: string;
  dateFinTrtII?: string;
}

export interface AvoirsEligibles {
  idDispositif: string;
  fonds: FondsArbitrable[];
}

/** What of a plan can go to other funds, or to another plan: never a company's own shares. */
@Injectable({ providedIn: 'root' })
export class AvoirsEligiblesService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  load(idDispositif: string): Observable<AvoirsEligibles> {
    return this.http
      .get<AvoirsEligibles | null>(this.api.url + path`/api/individu/arbitrages/avoirsEligibles/${idDispositif}`)
      .pipe(
        toList('fonds'),
        map((fonds) => ({
          idDispositif,
          fonds: fonds.map((fond) => withLists(fond, 'echeances', 'blocages', 'operationsEnCours')),
        })),
      );
  }
}
