import { type OrganisationEnum } from './organisation.model';

/** Loads the parameters named that are not held yet. Fails when they can't be loaded: they are then unknown, not off. */
export class OrganisationRequest {
  static readonly type = '[Organisation] Load Organisation request';
  readonly payload: `${OrganisationEnum}`[];

  constructor(...codes: `${OrganisationEnum}`[]) {
    this.payload = codes;
  }
}
