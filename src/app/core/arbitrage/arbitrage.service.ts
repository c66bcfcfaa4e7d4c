import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, path } from '@vek/services';
import { map } from 'rxjs';
import { type CredentialOrSMSCode } from '../security/auth.model';
import {
  type AvoirsEligibles,
  type DispositifEligible,
  type OrdreArbitrage,
  type SyntheseArbitrage,
} from './arbitrage.model';

@Injectable({ providedIn: 'root' })
export class ArbitrageService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getDispositifsEligibles() {
    return this.http
      .get<{ dispositifs: DispositifEligible[] }>(`${this.api.url}/api/individu/arbitrages/dispositifsEligibles`)
      .pipe(map(({ dispositifs }) => dispositifs));
  }

  getAvoirsEligibles(idDispositif: string) {
    return this.http.get<AvoirsEligibles>(
      this.api.url + path`/api/individu/arbitrages/avoirsEligibles/${idDispositif}`,
    );
  }

  postArbitragesEtendus(ordre: OrdreArbitrage, proof: CredentialOrSMSCode) {
    return this.http.post<SyntheseArbitrage>(`${this.api.url}/api/individu/arbitragesEtendus`, { ...ordre, ...proof });
  }
}
