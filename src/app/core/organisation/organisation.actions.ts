import { type OrganisationEnum } from './organisation.model';

/** Loads the parameters named again: they were seen to have changed. */
export class OrganisationRefresh {
  static readonly type = '[Organisation] Load Organisation again';
  readonly payload: `${OrganisationEnum}`[];

  constructor(...codes: `${OrganisationEnum}`[]) {
    this.payload = codes;
  }
}

/** Loads the parameters named that are not held yet. Fails when they can't be loaded: they are then unknown, not off. */
export class OrganisationRequest {
  static readonly type = '[Organisation] Load Organisation request';
  readonly payload: `${OrganisationEnum}`[];

  constructor(...codes: `${OrganisationEnum}`[]) {
    this.payload = codes;
  }
}
