import { HttpContext, HttpContextToken } from '@angular/common/http';
import { Injectable } from '@angular/core';
import { first, type Observable, startWith, Subject, switchMap } from 'rxjs';

const RUNS_ON = new HttpContextToken<boolean>(() => false);

/** Marks a read that several screens wait for: leaving the page does not end it. */
export const runsOn = () => new HttpContext().set(RUNS_ON, true);

export const isMarkedToRunOn = (context: HttpContext) => context.get(RUNS_ON);

@Injectable({ providedIn: 'root' })
export class HttpCancelService {
  private readonly pending$ = new Subject<void>();
  private readonly session$ = new Subject<void>();

  cancelPendingRequests() {
    this.pending$.next();
  }

  onCancelPendingRequests() {
    return this.pending$.asObservable();
  }

  /** Leaving a page meanwhile ends what was asked for: it is asked for again. */
  untilAnswered<T>(ask: () => Observable<T>): Observable<T> {
    return this.pending$.pipe(startWith(undefined), switchMap(ask), first());
  }

  /** Nobody hears the answers to requests that the ended session has sent. */
  endSession() {
    this.session$.next();
  }

  onSessionEnded() {
    return this.session$.asObservable();
  }
}
