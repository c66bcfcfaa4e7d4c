import { type Individu } from './individu.model';

/** Loads the saver record where none is held, or anew when `reload` is true. */
export class IndividuRequest {
  static readonly type = '[Individu] Request';
  constructor(readonly reload = false) {}
}

export class IndividuSuccess {
  static readonly type = '[Individu] Success';
  constructor(readonly payload: Individu) {}
}
