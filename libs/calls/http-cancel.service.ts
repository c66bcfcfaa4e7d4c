import { HttpContext, HttpContextToken } from '@angular/common/http';
import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';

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

  /** Nobody hears the answers to requests that the ended session has sent. */
  endSession() {
    this.session$.next();
  }

  onSessionEnded() {
    return this.session$.asObservable();
  }
}
