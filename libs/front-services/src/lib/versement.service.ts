import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { type Observable } from 'rxjs';
import { API_CONFIG, path } from './api-config';
import { toList } from './holes';

/** The created payment; its id opens the card form. */
export interface VersementCree {
  idOpeInd: string;
}

export interface SimulationTarification {
  idInd: string;
  idEnt: string;
  idUser: string;
  valType: 'montant';
  typeReglement: '';
  montant: number;
  instructions: { idDispositif: string; idFonds: string; valeur: number }[];
}

export interface VersementProgramme {
  idOperation: string;
  idDispositif: string;
  montantNet: number;
  codeFrequence: string;
  dateProchainInvestissement: string;
}

/** Voluntary payments, once or regularly. */
@Injectable({ providedIn: 'root' })
export class VersementRachatService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  createVVE(versement: object) {
    return this.http.post<VersementCree>(this.address('versementVolontaireExceptionnel'), versement);
  }

  createVVP(versement: object) {
    return this.http.post<VersementCree>(this.address('versementVolontaireProgramme'), versement);
  }

  postSimulationTarification(simulation: SimulationTarification) {
    return this.http.post<{ fraisDtoListe: { nomProduit: string; montantTTC: number }[] }>(
      this.address('versementVolontaireExceptionnel/simulationTarification'),
      simulation,
    );
  }

  getVVP() {
    return this.http
      .get<{ vvpOperation?: VersementProgramme[] }>(this.address('versementsVolontairesProgrammes'))
      .pipe(toList('vvpOperation'));
  }

  deleteVVP(idOperation: string): Observable<unknown> {
    return this.http.delete(this.address(path`deleteVVP/${idOperation}`));
  }

  private address(call: string) {
    return `${this.api.url}/api/individu/versements/${call}`;
  }
}
