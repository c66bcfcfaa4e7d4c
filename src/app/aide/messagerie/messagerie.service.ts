/*
 * Wraps the calls to the mailbox and survey endpoints. Messages arrive in envelopes, which are
 * taken off here, so callers see plain Message objects. Whoever opens, deletes or reads
 * attachments passes back the activityid and boite that the list gave. The service keeps no state:
 * a returned observable makes its request when it is subscribed to. Sending also starts a second
 * request, which nobody waits for.
 */
import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, needed, path, query, toList, withLists } from '@vek/calls';
import { catchError, map, type Observable, of, tap, throwError } from 'rxjs';
import type {
  Boite,
  CategorieMessage,
  Message,
  NouveauMessage,
  PageMessages,
  FichierMessage,
  QuestionEnquete,
} from './messagerie.model';
import { ConfigProvider } from '@app/core/config/config.provider';

/**
 * Enough to address a message: the id goes into the path and the box into the query, as smb.
 */
type Ref = Pick<Message, 'activityid' | 'boite'>;
/** As the vendor wraps it. */
type Enveloppe = { emaildata?: Message } | null;

/** The saver's mailbox at customer service, and the survey about its answers. */
@Injectable({ providedIn: 'root' })
export class MessagerieService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly config = inject(ConfigProvider);

  /** Pages count from 1. */
  getMessages(boite: Boite, page: number): Observable<PageMessages> {
    // The flatMap drops null envelopes and messages without an id, while paginationInfo passes
    // through as received. A page of ten envelopes with one empty thus gives nine messages.
    return this.http
      .get<(Omit<PageMessages, 'list'> & { list: Enveloppe[] }) | null>(this.url('/egain/smb/messages'), {
        params: { boite, page },
      })
      .pipe(
        map((answer) => withLists(needed(answer), 'list')),
        // A message without an id can't be opened.
        map((answer) => ({
          ...answer,
          list: answer.list.flatMap((item) => (item?.emaildata?.activityid ? item.emaildata : [])),
        })),
      );
  }

  /** Undefined when it is not there any more. */
  getMessage({ activityid, boite }: Ref): Observable<Message | undefined> {
    // The answer is an array of which the first envelope is read. A 404 becomes undefined; a
    // failure with another status, or with none, is thrown on to the caller.
    return this.http
      .get<Enveloppe[] | null>(this.url(path`/egain/smb/message/${activityid}`), { params: { smb: boite } })
      .pipe(
        map((answer) => needed(answer?.[0]?.emaildata)),
        catchError((failure) => (failure.status === 404 ? of(undefined) : throwError(() => failure))),
      );
  }

  getPiecesJointes({ activityid, boite }: Ref): Observable<FichierMessage[]> {
    const url = this.url(path`/egain/smb/message/${activityid}/attachments`);
    return this.http.get<FichierMessage[]>(url, { params: { smb: boite } }).pipe(toList());
  }

  getPieceJointe({ activityid, boite }: Ref, id: string): Observable<Blob> {
    const url = this.url(path`/egain/smb/message/${activityid}/attachment/${id}`);
    // Without this responseType, HttpClient would try to parse the file as JSON.
    return this.http.get(url, { params: { smb: boite }, responseType: 'blob' });
  }

  supprimer({ activityid, boite }: Ref) {
    return this.http.delete(this.url(path`/egain/smb/message/${activityid}`), { params: { smb: boite } });
  }

  getCategories(): Observable<CategorieMessage[]> {
    return this.http.get<CategorieMessage[]>(this.url('/egain/smb/categories')).pipe(
      toList(),
      map((categories) => categories.map((categorie) => withLists(categorie, 'subjects'))),
    );
  }

  /** Answers the id of what was sent. */
  envoyer(message: NouveauMessage): Observable<string> {
    // A failed post skips both steps below. Otherwise the id is taken from the first envelope, the
    // record is started, and the id is emitted without waiting for that record.
    return this.http.post<Enveloppe[] | null>(this.url('/egain/smb/message'), { ...message, byPassHTML: true }).pipe(
      map((answer) => needed(answer?.[0]?.emaildata?.activityid)),
      tap((activityid) => this.accuserReception(activityid)),
    );
  }

  /** Records that the message has left. A failure changes nothing for the saver. */
  accuserReception(activityid: string) {
    const listeBnEvtDetail = [{ donnee: 'ID_ACTIVITE', valeurAvant: activityid, valeurApres: '' }];
    // HttpClient sends nothing before it is subscribed to, so this happens here and callers get
    // nothing to wait for. The empty error handler keeps a failure from surfacing as an unhandled
    // error.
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
    // The fallback keeps equipe in the body: an undefined value would be dropped from the JSON.
    const body = { activityid, boite, equipe: customAttribute?.equipe ?? '' };
    return this.http
      .post<{ id?: string } | null>(this.url('/enquete/reponse'), body)
      .pipe(map((reponse) => reponse?.id));
  }

  getQuestions(nomEnquete: string): Observable<QuestionEnquete[]> {
    const params = query({ nomEnquete, idTc: this.config.idTc });
    return this.http
      .get<{ questions?: QuestionEnquete[] } | null>(this.url('/enquete'), { params })
      .pipe(toList('questions'));
  }

  repondre(idReponse: string, valeurs: readonly (string | number)[]) {
    // The values travel as one string: [4, 'YES'] is sent as "4,YES". No question codes go with
    // them, so the caller has to keep their order.
    return this.http.put(this.url(path`/enquete/reponse/${idReponse}`), { choix: valeurs.join(',') });
  }

  private url(address: string) {
    return `${this.api.url}/api${address}`;
  }
}
