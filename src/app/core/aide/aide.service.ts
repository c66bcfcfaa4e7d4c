import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { API_CONFIG, path, toList } from '@vek/calls';
import { map, type Observable, of, switchMap, tap } from 'rxjs';
import { ConfigState } from '../config';
import { EntrepriseState, GetEntrepriseRequest } from '../entreprise';
import { IndividuState } from '../individu';

/** The help of one screen. */
export interface Aide {
  /** Id of a video. */
  video?: string;
  /** File names of practical sheets. */
  fiches: string[];
  /** HTML. */
  dossiers?: string;
}

/** Explains one subject by a video, a guide or a file. */
export interface Tutoriel {
  labelCode: string;
  video?: string;
  /** File name of one practical sheet. */
  fiches?: string;
  /** Address of a folder. */
  dossier?: string;
}

/** Help that the account keeper sets up for its screens. */
@Injectable({ providedIn: 'root' })
export class AideService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly store = inject(Store);
  /** Help by language and screen: it is the same for every saver. */
  private readonly connues = new Map<string, Aide>();

  /** Nothing where the screen has no help. */
  getAide(resource: string): Observable<Aide | undefined> {
    const { locale } = this;
    const cle = `${locale} ${resource}`;
    const connue = this.connues.get(cle);
    if (connue) return of(connue);
    return this.http
      .get<Partial<Aide> | null>(`${this.api.url}/public/aide/config`, { params: { resource, locale } })
      .pipe(
        map((aide) => (aide ? { ...aide, video: this.getJouable(aide.video), fiches: aide.fiches ?? [] } : undefined)),
        tap((aide) => aide && this.connues.set(cle, aide)),
      );
  }

  /** The tutorials in which the employer leaves something to see: without its record nobody knows what it hides. */
  getTutoriels(): Observable<Tutoriel[]> {
    const { locale } = this;
    const { idEntreprise = '' } = this.store.selectSnapshot(IndividuState.individu) ?? {};
    return this.store.dispatch(new GetEntrepriseRequest(idEntreprise)).pipe(
      switchMap(() => this.http.get<Tutoriel[]>(`${this.api.url}/public/aide/config`, { params: { locale } })),
      toList(),
      map((tutoriels) => {
        const masques = this.store.selectSnapshot(EntrepriseState.displayHelpTabs);
        return tutoriels
          .filter(({ labelCode }) => labelCode)
          .map((tutoriel) => ({
            ...tutoriel,
            video: masques?.flagMasquerVideo ? undefined : this.getJouable(tutoriel.video),
            fiches: masques?.flagMasquerFichePratique ? undefined : tutoriel.fiches,
            dossier: masques?.flagMasquerDossier ? undefined : tutoriel.dossier,
          }))
          .filter(({ video, fiches, dossier }) => video || fiches || dossier);
      }),
    );
  }

  /** Where a practical sheet opens, written for what this saver holds. */
  getAdresseFiche(fichier: string, subject = '1'): string {
    const { estIndividuPER, estIndividuVEK } = this.store.selectSnapshot(IndividuState.individu) ?? {};
    const holds = [estIndividuVEK && 'VEK', estIndividuPER && 'PER'].filter(Boolean).join('_') || 'VEK';
    const query = new URLSearchParams({ locale: this.locale, subject, case: holds });
    return `${this.api.url}${path`/public/aide/content/${fichier}`}?${query}`;
  }

  /** Without a player there is no video to offer. */
  private getJouable(video?: string) {
    return this.store.selectSnapshot(ConfigState.config)?.lecteurVideo ? video : undefined;
  }

  private get locale() {
    return this.store.selectSnapshot(LexivoState.activeLng);
  }
}
