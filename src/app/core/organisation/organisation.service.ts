import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, path, runsOn, toList } from '@vek/calls';
import { map } from 'rxjs';
import { type ParametreOrganisation } from './organisation.model';
import { ConfigProvider } from '../config/config.provider';

@Injectable({ providedIn: 'root' })
export class OrganisationService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly config = inject(ConfigProvider);

  /** Settings of the account keeper. One that is missing in the answer has an empty value here. */
  getOrganisations(codes: string[]) {
    return this.http
      .get<{ parametres?: ParametreOrganisation[] }>(
        this.api.url + path`/api/organisation/${this.config.idTc ?? ''}/parametres`,
        { params: { nom: codes.join(',') }, context: runsOn() },
      )
      .pipe(
        toList('parametres'),
        map((parametres) => codes.map((nom) => ({ valeur: '', ...parametres.find((held) => held.nom === nom), nom }))),
      );
  }
}
