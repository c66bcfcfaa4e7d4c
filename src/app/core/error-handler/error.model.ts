import { type HttpErrorResponse } from '@angular/common/http';
import { InjectionToken } from '@angular/core';
import { type ErrorProviderImpl } from './error.provider';

export enum VekErrorType {
  TECHNIQUE = 'Technique',
  FONCTIONNELLE = 'Fonctionnelle',
}

/** The failures that a later screen tells of. */
export enum VekErrorName {
  Config = 'ConfigError',
  Authenticate = 'AuthenticationError',
}

/** A failed call, kept under its name until the screen that waits for it has read it. */
export interface VekError {
  blocking: boolean;
  name: string;
  type: VekErrorType;
  status: number;
  /** A translation key, or the back end's own words. */
  message?: string;
  error?: HttpErrorResponse;
}

export type VekErrorQuery = Partial<VekError>;
export type ErrorStateModel = Record<string, VekError>;

export const ERROR_PROVIDER = new InjectionToken<ErrorProviderImpl>('ERROR_PROVIDER');
