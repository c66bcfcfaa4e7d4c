import { DOCUMENT, inject, Injectable } from '@angular/core';
import { ConfigState } from '@app/core/config';
import { HttpClient } from '@angular/common/http';
import { Store } from '@ngxs/store';
import { API_CONFIG, path, ResourceService } from '@vek/calls';
import { defer, type Observable, tap } from 'rxjs';

export type Partenaire = 'zelb' | 'valdoren';

/** Calls for the partners' offers. */
@Injectable({ providedIn: 'root' })
export class PartenairesService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly store = inject(Store);
  private readonly resources = inject(ResourceService);
  private readonly document = inject(DOCUMENT);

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

  /** Leaves for the insurer's site, where the saver is logged in. */
  quitter(): Observable<unknown> {
    return this.http.post(`${this.api.url}/api/valdoren/signOn`, {}, { responseType: 'text' }).pipe(
      tap((adresse) => {
        const { protocol, href } = new URL(adresse);
        if (!/^https?:$/.test(protocol)) throw new Error('Only web pages open outside');
        this.document.location.assign(href);
      }),
    );
  }
}
