import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, path, runsOn } from '@vek/services';
import { map } from 'rxjs';
import { CONFIG_PROVIDER } from '../config';
import { type ParametreOrganisation } from './organisation.model';

@Injectable({ providedIn: 'root' })
export class OrganisationService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly config = inject(CONFIG_PROVIDER);

  getOrganisations(codes: string[]) {
    return this.http
      .get<{ parametres: ParametreOrganisation[] }>(
        this.api.url + path`/api/organisation/${this.config.idTc ?? ''}/parametres`,
        { params: { nom: codes.join(',') }, context: runsOn() },
      )
      .pipe(map(({ parametres }) => parametres));
  }
}
