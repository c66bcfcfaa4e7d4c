import { inject, Injectable } from '@angular/core';
import { ConfigState } from '@app/core/config';
import { HttpClient } from '@angular/common/http';
import { Store } from '@ngxs/store';
import { API_CONFIG, path, ResourceService } from '@vek/calls';
import { defer, map, type Observable } from 'rxjs';

export type Partenaire = 'zelb' | 'valdoren';

/** Calls for the partners' offers. */
@Injectable({ providedIn: 'root' })
export class PartenairesService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly store = inject(Store);
  private readonly resources = inject(ResourceService);

  getBanniere(partenaire: Partenaire): Observable<string> {
    return defer(() => {
      const { idTc, banniereZelbName, banniereValdorenName } = this.store.selectSnapshot(ConfigState.config)!;
      const nom = partenaire === 'zelb' ? banniereZelbName : banniereValdorenName;
      return this.resources.getBlobResource(path`/public/resource/image/${nom}?idTc=${idTc}&categorie=ALERTES`);
    });
  }

  /** The saver lets the insurer have the data that an application needs. */
  consentir(): Observable<unknown> {
    return this.http.put(`${this.api.url}/api/individu/consentementAdi`, null);
  }

  /** The address at the insurer's, where the saver is logged in. */
  getEntree(): Observable<string> {
    return this.http.post(`${this.api.url}/api/valdoren/signOn`, {}, { responseType: 'text' }).pipe(
      map((adresse) => {
        const { protocol, href } = new URL(adresse);
        if (!/^https?:$/.test(protocol)) throw new Error('Only web pages open outside');
        return href;
      }),
    );
  }
}
