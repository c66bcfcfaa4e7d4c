/** Where the money of a retirement plan's pocket comes from; the name that ends the keys of its texts. */
export type Poche = 'VVDF' | 'VVNDF' | 'CO' | 'ES';

interface AvecPoche {
  naturePoche?: string;
}

/** Payments that were deducted from the income: they are taxed with it once withdrawn. */
export const isDeduite = ({ naturePoche }: AvecPoche) => naturePoche === 'VVDF';

/** The saver's own payments, deducted or not. */
export const isVolontaire = ({ naturePoche }: AvecPoche) => naturePoche === 'VVDF' || naturePoche === 'VVNDF';

/** Any other than these is the employer's. */
export const getPoche = (plan: AvecPoche): Poche =>
  isDeduite(plan) ? 'VVDF' : isVolontaire(plan) ? 'VVNDF' : plan.naturePoche === 'CO' ? 'CO' : 'ES';
