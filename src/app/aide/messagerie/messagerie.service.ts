import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, needed, path, query, toList, withLists } from '@vek/services';
import { map, type Observable, of, tap } from 'rxjs';
import { saufSiFait } from '@app/core/utils/sauf-si-fait';
import type {
  Boite,
  CategorieMessage,
  Message,
  NouveauMessage,
  PageMessages,
  PieceJointe,
  Question,
} from './messagerie.model';
import { ConfigProvider } from '@app/core/config/config.provider';

type Ref = Pick<Message, 'activityid' | 'boite'>;

/** The saver's mailbox at customer service, and the survey about its answers. */
@Injectable({ providedIn: 'root' })
export class MessagerieService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly config = inject(ConfigProvider);

  /** Pages count from 1. */
  getMessages(boite: Boite, page: number): Observable<PageMessages> {
    return this.http
      .get<PageMessages | null>(this.url('/egain/smb/messages'), { params: { boite, page } })
      .pipe(map((answer) => withLists(needed(answer), 'list')));
  }

  getMessage({ activityid, boite }: Ref): Observable<Message> {
    return this.http
      .get<{ emaildata: Message }[]>(this.url(path`/egain/smb/message/${activityid}`), { params: { smb: boite } })
      .pipe(map((answer) => needed(answer?.[0]?.emaildata ?? null)));
  }

  getPiecesJointes({ activityid, boite }: Ref): Observable<PieceJointe[]> {
    const url = this.url(path`/egain/smb/message/${activityid}/attachments`);
    return this.http.get<PieceJointe[]>(url, { params: { smb: boite } }).pipe(toList());
  }

  getPieceJointe({ activityid, boite }: Ref, id: string): Observable<Blob> {
    const url = this.url(path`/egain/smb/message/${activityid}/attachment/${id}`);
    return this.http.get(url, { params: { smb: boite }, responseType: 'blob' });
  }

  /** One that is not there any more is deleted. */
  supprimer({ activityid, boite }: Ref): Observable<unknown> {
    return this.http
      .delete(this.url(path`/egain/smb/message/${activityid}`), { params: { smb: boite } })
      .pipe(saufSiFait(({ status }) => of(status === 404)));
  }

  getCategories(): Observable<CategorieMessage[]> {
    return this.http.get<CategorieMessage[]>(this.url('/egain/smb/categories')).pipe(
      toList(),
      map((categories) => categories.map((categorie) => withLists(categorie, 'subjects'))),
    );
  }

  /** Ends once the message was accepted: it has left then, whatever becomes of the acknowledgement. */
  envoyer(message: NouveauMessage): Observable<unknown> {
    return this.http
      .post<{ emaildata: Message }[] | null>(this.url('/egain/smb/message'), { ...message, byPassHTML: true })
      .pipe(tap((answer) => this.accuserReception(answer?.[0]?.emaildata.activityid)));
  }

  private accuserReception(activityid?: string) {
    if (!activityid) return;
    const listeBnEvtDetail = [{ donnee: 'ID_ACTIVITE', valeurAvant: activityid, valeurApres: '' }];
    this.http
      .post(this.url('/individu/evenements/EVT-EGAIN-AR-SMB'), { listeBnEvtDetail })
      .subscribe({ error: () => undefined });
  }

  getNombreNonLus(): Observable<number> {
    return this.http.get<number | null>(this.url('/egain/smb/unreadCount')).pipe(map((count) => count ?? 0));
  }

  /** The name of the survey that runs, if any. */
  getEnqueteEnCours(): Observable<string | undefined> {
    return this.http
      .get<{ nomEnquete?: string } | null>(this.url('/enquete/enCours'))
      .pipe(map((enquete) => enquete?.nomEnquete));
  }

  /** The place for the saver's answers about a message; none: no survey. */
  creerReponse({ activityid, boite, customAttribute }: Message): Observable<string | undefined> {
    const body = { activityid, boite, equipe: customAttribute?.equipe ?? '' };
    return this.http
      .post<{ id?: string } | null>(this.url('/enquete/reponse'), body)
      .pipe(map((reponse) => reponse?.id));
  }

  getQuestions(nomEnquete: string): Observable<Question[]> {
    const params = query({ nomEnquete, idTc: this.config.idTc });
    return this.http.get<{ questions?: Question[] } | null>(this.url('/enquete'), { params }).pipe(toList('questions'));
  }

  repondre(idReponse: string, valeurs: readonly (string | number)[]) {
    return this.http.put(this.url(path`/enquete/reponse/${idReponse}`), { choix: valeurs.join(',') });
  }

  private url(address: string) {
    return `${this.api.url}/api${address}`;
  }
}
