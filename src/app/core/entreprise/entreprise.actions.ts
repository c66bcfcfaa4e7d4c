export type Parametres = Record<string, string | number | boolean | undefined>;

/** Loads an employer, once. */
export class GetEntrepriseRequest {
  static readonly type = '[Entreprise] Get Entreprise Request';
  constructor(
    readonly id: string,
    readonly entrepriseParam: Parametres = {},
  ) {}
}

/** Loads all the saver's employers, once. */
export class GetALLEntrepriseRequest {
  static readonly type = '[Entreprise] Get ALL Entreprise Request';
}
