import { type Plan } from '../dispositifs/dispositifs.model';
import { type Texte } from '../flux/effet';
import { type Instruction, type Operation } from '../operation/operation.model';
import { getJour } from '../utils/dates';
import { type RachatProgramme } from './rachat.model';
import { limiterProgrammes } from './reste-programme';

/** The operation that an order will make, as far as it is known before. */
export type OrdrePrevu = Pick<Operation, 'type'> &
  Partial<Omit<Operation, 'instructions'>> & { instructions: Partial<Instruction>[] };

interface Formater {
  transform(valeur: unknown, type: 'amount' | 'date'): string | null;
}

/**
 * What an order will change about regular withdrawals, as sentences: some may stop, since nothing is left to them, and the
 * next payment of others may be smaller, or left out.
 */
export function getEffetProgrammes(
  ordre: OrdrePrevu,
  programmes: readonly RachatProgramme[],
  plans: readonly Plan[],
  operations: readonly Operation[],
  format: Formater,
): Texte[] {
  const apres = limiterProgrammes(programmes, plans, [...operations, ordre as Operation]);
  const suites = limiterProgrammes(programmes, plans, operations)
    .map((avant, i) => ({ avant, apres: apres[i] }))
    .filter(({ avant }) => avant.montantRestant);
  const arretes = suites.filter(({ apres }) => !apres.montantRestant);
  const dire = (nom: string): Texte => ({ key: `ui.component.effet.reguliers.${nom}` });
  return [
    ...(arretes.length ? [dire(arretes.length < programmes.length ? 'arret_partie' : 'arret')] : []),
    ...suites.flatMap(({ avant, apres }) => {
      const [prevu, suivant] = [avant, apres].map((un) => un.dateProchaineExecution);
      const isReporte = !!prevu && (!suivant || getJour(suivant) !== getJour(prevu));
      const isReduit = apres.prochainMontant < avant.prochainMontant;
      if (!apres.montantRestant || !(isReporte || isReduit)) return [];
      const isDernier = apres.montantRestant <= apres.prochainMontant;
      const nom = !isReporte ? (isDernier ? 'dernier' : 'reduit') : suivant ? 'reporte' : 'attend';
      return {
        ...dire(nom),
        interpolation: {
          date: format.transform(prevu, 'date'),
          montant: format.transform(avant.prochainMontant, 'amount'),
          reduit: format.transform(apres.prochainMontant, 'amount'),
          suivant: format.transform(suivant, 'date'),
        },
      };
    }),
  ];
}
