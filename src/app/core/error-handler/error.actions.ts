import { type VekError, type VekErrorQuery } from './error.model';

export class AddVekError {
  static readonly type = '[Error] Generate error';
  constructor(readonly payload: VekError) {}
}

export class ClearVekError {
  static readonly type = '[Error] Clear Error';
  constructor(readonly payload: VekErrorQuery) {}
}
