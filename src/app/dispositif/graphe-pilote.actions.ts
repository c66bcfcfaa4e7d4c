export class GraphePiloteRequest {
  static readonly type = '[GraphePilote] get graphe pilote';
  constructor(
    readonly idDispositif: string,
    readonly profilDeRisque?: string,
    /** dd/MM/yyyy. */
    readonly dateHorizon?: string,
  ) {}
}

/** The grids of a retirement contract's compartments. */
export class GraphePilotePERRequest {
  static readonly type = '[GraphePilote] Get graphe pilote per request';
  constructor(readonly payload: { id: string; numAffilie: string }) {}
}

export class ClearGraphePilote {
  static readonly type = '[GraphPilote] Clear graphe pilote';
}
