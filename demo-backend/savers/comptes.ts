import type { IbanDto } from '../../src/app/core/individu/individu.model.ts';
import { dansAnnees } from '../argent/portefeuille.ts';
import { minuit } from '../commun/jours.ts';

/** An account that pays in, with its mandate. */
export const comptePreleve = (id: string, idMandat: string, iban: string): IbanDto => ({
  id,
  flux: 'PREL',
  iban,
  codeBic: 'AGRIFRPP',
  statut: 'Actif',
  mandatDto: {
    id: idMandat,
    statut: 'ACTIF',
    rum: `VEK${idMandat}`,
    ics: 'FR00ZZZ000001',
    dtSignature: minuit(dansAnnees(-2, '03-12')),
  },
});
