import type { Frais } from '../../src/app/core/operation/operation.model.ts';
import type { FraisPer } from '../../src/app/core/versement/per.service.ts';
import type { Saver } from '../commun/saver.ts';
import { round, somme, valeurOf } from './portefeuille.ts';

/** What a payment into an insured plan or a contract costs, in percent. */
const TAUX_CONTRAT = 2;

export function fraisPer(montantBrut: number): FraisPer {
  const montantFraisVersement = round((montantBrut * TAUX_CONTRAT) / 100);
  return {
    montantFraisVersement,
    tauxFraisVersement: TAUX_CONTRAT,
    montantNetVersement: somme([montantBrut, -montantFraisVersement]),
  };
}

/** A pocket for payments costs one percent of what goes into it; an insured plan what its contract asks. */
export function fraisDe({ plans }: Saver, idDispositif: string, montant: number): number {
  const { typeGestionnaire, naturePoche = '' } = plans.find((plan) => plan.idDispositif === idDispositif) ?? {};
  if (typeGestionnaire === 'ASSURANCE') return fraisPer(montant).montantFraisVersement;
  return ['VVDF', 'VVNDF'].includes(naturePoche) ? round(montant / 100) : 0;
}

const CHEQUE = 3.5;

/** A cheque costs nothing where it would leave nothing. */
export const fraisCheque = (montant: number): Frais[] =>
  montant > CHEQUE ? [{ nomProduit: 'CHEQUE', type: 'FRAIS', montantTTC: CHEQUE }] : [];

/** The yearly fee of an employer's accounts, as a fraction of what they hold. */
const TAUX_TENUE = 0.001;
export const tenueDe = ({ plans }: Saver, idEnt: string) =>
  round(somme(plans.filter((plan) => plan.idEntreprise === idEnt).map(({ avoirs }) => valeurOf(avoirs))) * TAUX_TENUE);
