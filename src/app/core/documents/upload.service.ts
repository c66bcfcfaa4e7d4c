import { type HttpErrorResponse, type HttpEvent, HttpClient, HttpEventType } from '@angular/common/http';
import { inject, Injectable, signal } from '@angular/core';
import { LexivoProvider } from '@vek/texts';
import { API_CONFIG, path } from '@vek/calls';
import {
  BehaviorSubject,
  catchError,
  concat,
  defer,
  finalize,
  from,
  ignoreElements,
  mergeMap,
  type Observable,
  of,
  tap,
  throwError,
  timeout,
} from 'rxjs';
import { ToastService } from '../app/toast.service';
import { TagService } from '../atinternet/tag.service';
import { formatBytes } from '../atinternet/tagging';
import { type BaseJuridique, type Pack } from '../juridique/juridique.model';
import { reduire } from './photo';

/** The size and types that the back end takes as a supporting document. */
const TAILLE_MAX = 5_000_000;
export const TYPES_ACCEPTES = ['image/gif', 'image/jpeg', 'image/jpg', 'image/png', 'application/pdf'];

/** Why files were refused once they were sent, as translation keys. */
const refuses = signal<ReadonlyMap<File, readonly string[]>>(new Map());
const noterRefus = (file: File, raisons: readonly string[]) =>
  refuses.update((files) => new Map(files).set(file, raisons));

/** Where it gives no reason. */
export const REFUSE = 'ui.component.file_upload.error.file_refused';

const isTropLourd = ({ size }: File) => size > TAILLE_MAX;
const isAcceptable = ({ type }: File) => TYPES_ACCEPTES.includes(type);
const isPhoto = (file: File) => isAcceptable(file) && file.type.startsWith('image/');

const DEFAUTS: Record<string, (file: File) => boolean> = {
  file_empty: ({ size }) => !size,
  file_size: (file) => isTropLourd(file) && !isPhoto(file),
  file_format: (file) => !isAcceptable(file),
};

/**
 * What leaves of a file. A phone's photos are larger than a document needs: they are made smaller from their choice on. Fails
 * where one is refused, as it can't be.
 */
export async function alleger(file: File): Promise<File> {
  if (!isTropLourd(file) || !isPhoto(file)) return file;
  const petite = await reduire(file);
  if (petite && !isTropLourd(petite)) return petite;
  noterRefus(file, ['ui.component.file_upload.error.photo_size']);
  throw new Error('The photo stays too large');
}

/** Why a file is refused. */
export interface RefusFichier {
  key: string;
  filename: string;
  /** The end of its name, with the point. */
  ext: string;
}

/** Each reason why one of these files is refused, most often before it is sent. */
export function getRefus(fichiers: readonly File[]): RefusFichier[] {
  const refuser = (file: File, key: string) => ({
    key,
    filename: file.name,
    ext: /\.[^.]*$/.exec(file.name)?.[0] ?? '',
  });
  const defauts = Object.entries(DEFAUTS).flatMap(([defaut, isRefuse]) =>
    fichiers.filter(isRefuse).map((file) => refuser(file, `ui.component.file_upload.error.${defaut}`)),
  );
  return [...defauts, ...fichiers.flatMap((file) => (refuses().get(file) ?? []).map((key) => refuser(file, key)))];
}

export const isAccepte = (file: File) => !getRefus([file]).length;

/** A file of which nothing moves for so long does not arrive. */
const SILENCE = 60_000;

/** One that was changed or moved since it was chosen can't be read any more: it would never arrive. */
async function verifierLecture(file: File, failure: HttpErrorResponse): Promise<never> {
  await file
    .slice(0, 1)
    .arrayBuffer()
    .catch(() => noterRefus(file, ['ui.component.file_upload.error.file_changed']));
  throw failure;
}

/** A document, and the piece of the legal basis that it answers. */
export interface FichierJoint {
  file: File;
  sousMotifId: string;
  sousMotifCode: string;
  packId: string;
  pieceId: string;
  pieceCode: string;
}

export interface UploadProgress {
  filesCount: number;
  /** Files already sent. */
  currentFileIndex: number;
  /** Of all bytes. */
  progressPercentage: number;
}

const NOTHING_SENT: UploadProgress = { filesCount: 0, currentFileIndex: 0, progressPercentage: 0 };

export interface OptionsEnvoi {
  /** The page tells a failure itself. */
  isMuet?: boolean;
  /** A bundle to which these files are added. */
  idLotUpload?: string;
}

/** The saver's documents for a pack. */
export interface PiecesDePack {
  pack: Pack;
  file: readonly File[];
}

/** Each file answers the first piece of its own pack. */
export const toFichiersJoints = (
  pieces: readonly PiecesDePack[],
  { idSousMotif, codeSousMotif }: BaseJuridique,
): FichierJoint[] =>
  pieces.flatMap(({ pack, file: files }) => {
    const [piece] = pack.listePiecesJointes;
    const answers = { packId: pack.id, pieceId: piece?.id ?? '', pieceCode: piece?.code ?? '' };
    return files.map((file) => ({ file, sousMotifId: idSousMotif, sousMotifCode: codeSousMotif, ...answers }));
  });

/** The one way to send files: a new bundle, then each file in its turn. The bundle goes with the request it supports. */
@Injectable({ providedIn: 'root' })
export class UploadService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);
  private readonly tags = inject(TagService);
  private readonly lexivo = inject(LexivoProvider);
  private readonly toast = inject(ToastService);

  readonly progress = signal(NOTHING_SENT);
  /** How many bundles are on their way. */
  readonly enCours$ = new BehaviorSubject(0);

  /** Answers the bundle; without files there is none. A failure is shown to the saver here, unless told. */
  send(fichiers: FichierJoint[], typeUpload = '', options: OptionsEnvoi = {}): Observable<string | undefined> {
    this.progress.set({ ...NOTHING_SENT, filesCount: fichiers.length });
    if (!fichiers.length) return of(undefined);
    this.toast.oublierEchec();
    const lot$ = options.idLotUpload
      ? of({ idLotUpload: options.idLotUpload })
      : this.http.post<{ idLotUpload: string }>(`${this.api.url}/api/individu/lotUpload`, {}).pipe(timeout(SILENCE));
    return defer(() => {
      this.enCours$.next(this.enCours$.value + 1);
      return lot$;
    }).pipe(
      mergeMap(({ idLotUpload }) => this.sendAll(fichiers, idLotUpload, typeUpload)),
      catchError((failure: HttpErrorResponse) => {
        this.progress.set(NOTHING_SENT);
        if (!options.isMuet) {
          const message = this.explain(failure, fichiers);
          // At the foot of a phone it would cover the button that tries again.
          const opts = { duration: 10_000, verticalPosition: 'top' as const };
          this.toast.dire({ message, action: 'OK', opts });
        }
        return throwError(() => failure);
      }),
      finalize(() => this.enCours$.next(this.enCours$.value - 1)),
    );
  }

  private sendAll(fichiers: FichierJoint[], idLotUpload: string, typeUpload: string): Observable<string> {
    const total = fichiers.reduce((sum, { file }) => sum + file.size, 0) || 1;
    let sent = 0;
    const files = fichiers.map((fichier) => {
      const { size, type } = fichier.file;
      const envoi$ = this.tags.publishEnvoi(this.sendOne(fichier, idLotUpload), {
        format: typeUpload,
        generalPlacement: `[${idLotUpload}]`,
        // The name of a file may tell of an illness, a divorce or a debt.
        detailedPlacement: `[${type.split('/')[1]}]`,
        advertiserId: `[${formatBytes(size)}]`,
      });
      return envoi$.pipe(
        tap({
          next: (event) => {
            // A photo leaves smaller than it was chosen.
            if (event.type === HttpEventType.UploadProgress && event.total)
              this.show((sent + (size * event.loaded) / event.total) / total);
          },
          complete: () => {
            sent += size;
            this.progress.update((progress) => ({ ...progress, currentFileIndex: progress.currentFileIndex + 1 }));
            this.show(sent / total);
          },
          error: (failure: HttpErrorResponse) => {
            if (failure.status !== 412) return;
            const raisons = getRaisons(failure);
            noterRefus(fichier.file, raisons.length ? raisons : [REFUSE]);
          },
        }),
        ignoreElements(),
      );
    });
    return concat(...files, of(idLotUpload));
  }

  private sendOne({ file, ...piece }: FichierJoint, idLotUpload: string): Observable<HttpEvent<unknown>> {
    const envoyer = (envoye: File) => {
      const form = new FormData();
      form.append('file', envoye, envoye.name);
      form.append('canal', 'WEBSAL');
      for (const [name, value] of Object.entries(piece)) form.append(name, value);
      return this.http
        .post(this.api.url + path`/api/individu/telecharger/${idLotUpload}`, form, {
          observe: 'events',
          reportProgress: true,
        })
        .pipe(
          timeout(SILENCE),
          catchError((failure: HttpErrorResponse) =>
            failure.status === 0 ? verifierLecture(envoye, failure) : throwError(() => failure),
          ),
        );
    };
    return from(alleger(file)).pipe(mergeMap(envoyer));
  }

  private show(part: number) {
    this.progress.update((progress) => ({ ...progress, progressPercentage: Math.min(100, Math.round(part * 100)) }));
  }

  private explain({ status }: HttpErrorResponse, fichiers: FichierJoint[]): string {
    if (status === 502) return 'upload#ui.page.upload.networkerror';
    const refus = getRefus(fichiers.map(({ file }) => file));
    if (!refus.length) return 'ui.page.error.envoifich';
    return refus.map(({ key, ...valeurs }) => this.lexivo.translateText([key, REFUSE], valeurs)).join('\n');
  }
}

/** Why the back end refuses a file: a list of translation keys, each with the name of the file. */
const getRaisons = ({ error }: HttpErrorResponse): string[] =>
  Array.isArray(error?.errors) ? error.errors.flatMap((raison?: [string?]) => raison?.[0] || []) : [];
