import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, needed, path, toList, withLists } from '@vek/calls';
import { map } from 'rxjs';
import { type CredentialOrSMSCode } from '@app/core/security/auth.model';
import {
  type AvoirsEligibles,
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

  getAvoirsEligibles(idDispositif: string) {
    return this.http
      .get<AvoirsEligibles | null>(this.api.url + path`/api/individu/arbitrages/avoirsEligibles/${idDispositif}`)
      .pipe(
        toList('fonds'),
        map((fonds): AvoirsEligibles => ({
          idDispositif,
          fonds: fonds.map((fond) => withLists(fond, 'echeances', 'blocages', 'operationsEnCours')),
        })),
      );
  }

  postArbitragesEtendus(ordre: OrdreArbitrage, proof: CredentialOrSMSCode) {
    return this.http
      .post<SyntheseArbitrage | null>(`${this.api.url}/api/individu/arbitragesEtendus`, { ...ordre, ...proof })
      .pipe(map((synthese) => ({ ...needed(synthese), referenceOperation: needed(synthese?.referenceOperation) })));
  }
}
