import { Injectable } from '@angular/core';
import {
  getActionTypeFromInstance,
  getValue,
  InitState,
  type NgxsNextPluginFn,
  type NgxsPlugin,
  setValue,
} from '@ngxs/store/plugins';
import { tap } from 'rxjs';

/** A reload of the tab goes on with the session; the one reset empties these too. */
const KEPT = [
  'AuthState',
  'AppState.baseUrl',
  'AppState.redirectUrl',
  'AppState.redirectMarque',
  'AppState.documentAttendu',
  'FluxState',
  'IndividuState.isPremierCompte',
];

/** Keeps these parts of the store in the session storage, each under its own name. */
@Injectable()
export class TabStorage implements NgxsPlugin {
  private readonly written = new Map<string, unknown>();

  handle(state: object, action: object, next: NgxsNextPluginFn) {
    if (getActionTypeFromInstance(action) === InitState.type) return next(KEPT.reduce(restore, state), action);
    return next(state, action).pipe(tap((after) => KEPT.forEach((key) => this.write(key, getValue(after, key)))));
  }

  private write(key: string, value: unknown) {
    if (this.written.has(key) && this.written.get(key) === value) return;
    try {
      if (value === undefined) sessionStorage.removeItem(key);
      else sessionStorage.setItem(key, JSON.stringify(value));
      this.written.set(key, value);
    } catch (error) {
      console.warn(`${key} is not kept for this tab`, error);
    }
  }
}

function restore(state: object, key: string): object {
  try {
    return setValue(state, key, JSON.parse(sessionStorage.getItem(key)!) ?? getValue(state, key));
  } catch {
    return state;
  }
}
