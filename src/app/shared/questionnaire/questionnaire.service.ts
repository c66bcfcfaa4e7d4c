import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { API_CONFIG, keepsNulls, needed, path } from '@vek/calls';
import { map, type Observable } from 'rxjs';
import { type ResultatQuestionnaire, type Score, type Survey } from './questionnaire.model';

/** How much risk suits the saver: the questions, and what the back end makes of the answers. */
@Injectable({ providedIn: 'root' })
export class QuestionnaireService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly store = inject(Store);

  /** It goes back as it came, null members and entries too. */
  getQuestionnaire() {
    const langue = this.store.selectSnapshot(LexivoState.languageCode);
    return this.http
      .get<Survey | null>(this.api.url + path`/api/questionaireMIF/DIVEP/${langue}`, { context: keepsNulls() })
      .pipe(map((survey) => needed(survey)));
  }

  /** Whether a few more questions are to be asked. */
  hasComplements(survey: Survey): Observable<boolean> {
    return this.post<{ showQuestionComplementaire?: boolean } | null>('affichageQuestionComplementaire', survey).pipe(
      map((answer) => answer?.showQuestionComplementaire === true),
    );
  }

  /** Whether the answers contradict one another: the back end then says that they are coherent. */
  isAVerifier(survey: Survey): Observable<boolean> {
    return this.post<{ risqueRendementCoherent?: boolean } | null>('coherence', survey).pipe(
      map((answer) => answer?.risqueRendementCoherent === true),
    );
  }

  getResultat(survey: Survey): Observable<ResultatQuestionnaire> {
    return this.post<Score>('calculNiveauRisque', survey).pipe(
      map(({ resultat }) => ({
        noteQuestionnaire: resultat.noteGlobale,
        codeQuestionnaire: `DIVEP-${resultat.niveauRisque.code}`,
        versionQuestionnaire: 'v0',
      })),
    );
  }

  enregistrer(resultat: ResultatQuestionnaire): Observable<unknown> {
    return this.http.put(`${this.api.url}/api/individu/profilRisque`, resultat);
  }

  private post<T>(address: string, survey: Survey) {
    return this.http.post<T>(`${this.api.url}/api/questionaireMIF/${address}`, survey);
  }
}
