/** Where transferred days come from. */
export enum transfertCadre {
  CADRE_CET = 'cet',
  CADRE_CP = 'cp',
  CADRE_RTT = 'rtt',
}

const CADRES: Record<string, transfertCadre> = {
  CET: transfertCadre.CADRE_CET,
  'Compte Epargne Temps': transfertCadre.CADRE_CET,
  CONGES_PAYES: transfertCadre.CADRE_CP,
  RTT: transfertCadre.CADRE_RTT,
};

export const cadreTransfert = (cadre: string): transfertCadre | undefined => CADRES[cadre];
