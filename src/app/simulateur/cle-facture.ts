import { getEmpreinte } from '@app/core/utils/empreinte';

/** The key under which this device keeps a saver's bill until it is settled. It tells nobody the saver's number. */
export const getCleFacture = async (service: 'analyse' | 'verification', idIndividu: string): Promise<string> =>
  `facture-${service}.${await getEmpreinte(idIndividu)}`;
