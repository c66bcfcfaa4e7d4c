import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, needed, toList, withLists } from '@vek/calls';
import { map } from 'rxjs';
import { type CredentialOrSMSCode } from '@app/core/security/auth.model';
import {
  type DispositifCible,
  type DispositifEligible,
  type OrdreArbitrage,
  type SyntheseArbitrage,
} from './arbitrage.model';

/** One that leads nowhere keeps no other from being moved; one without a name is known by its code. */
const lireFonds = (fonds: DispositifEligible['fonds'][number]) => {
  const { dispositifs } = withLists(fonds.dispositifsCible, 'dispositifs');
  const lireCible = (cible: DispositifCible) => ({
    ...cible,
    fonds: withLists(cible, 'fonds').fonds.map((fond) => ({ ...fond, libelle: fond.libelle || fond.id })),
  });
  return { ...fonds, dispositifsCible: { dispositifs: dispositifs.map(lireCible) } };
};

@Injectable({ providedIn: 'root' })
export class ArbitrageService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getDispositifsEligibles() {
    return this.http
      .get<{ dispositifs?: DispositifEligible[] }>(`${this.api.url}/api/individu/arbitrages/dispositifsEligibles`)
      .pipe(
        toList('dispositifs'),
        map((dispositifs) =>
          dispositifs.map((dispositif) => ({
            ...dispositif,
            fonds: withLists(dispositif, 'fonds').fonds.map(lireFonds),
          })),
        ),
      );
  }

  postArbitragesEtendus(ordre: OrdreArbitrage, proof: CredentialOrSMSCode) {
    return this.http
      .post<SyntheseArbitrage | null>(`${this.api.url}/api/individu/arbitragesEtendus`, { ...ordre, ...proof })
      .pipe(map((synthese) => ({ ...needed(synthese), referenceOperation: needed(synthese?.referenceOperation) })));
  }
}
