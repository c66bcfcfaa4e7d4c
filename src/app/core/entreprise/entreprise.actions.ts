/** Loads an employer, once. */
export class GetEntrepriseRequest {
  static readonly type = '[Entreprise] Get Entreprise Request';
  constructor(readonly id: string) {}
}

/** Loads all the saver's employers, once. */
export class GetALLEntrepriseRequest {
  static readonly type = '[Entreprise] Get ALL Entreprise Request';
}
