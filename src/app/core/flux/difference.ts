import { type Interpolation } from '@vek/texts';
import { type EffetOrdre, type Prevision } from './effet';

/** A line of the signed order that has changed since. Without a `key` the line has no name. */
export interface Difference {
  key?: string;
  interpolation?: Interpolation;
  format?: 'amount' | 'date' | 'texte';
  signe?: number | string;
  actuel?: number | string;
}

type Ligne = Required<Pick<Difference, 'key' | 'format'>> &
  Pick<Difference, 'interpolation'> & { valeur?: number | string };

const EFFET = 'ui.component.effet.';
const euros = (key: string, valeur = 0, interpolation?: Interpolation): Ligne => ({
  key: EFFET + key,
  valeur,
  interpolation,
  format: 'amount',
});
const texte = (key: string, valeur = ''): Ligne => ({ key: EFFET + key, valeur, format: 'texte' });
const jour = (key: string, valeur?: string): Ligne => ({ key: EFFET + key, valeur, format: 'date' });

/** The lines of an effect that have a name and a value. Those that the others follow from come first. */
function getLignes({
  prix,
  frais,
  ajout,
  prelevements,
  dettes,
  depart,
  arrivees = [],
  dates = {},
}: EffetOrdre): Ligne[] {
  const { type = 'vente', montant, libelle } = depart ?? {};
  return [
    euros(type, montant),
    texte(type, libelle),
    { ...euros('prix'), valeur: prix },
    euros('frais', frais),
    euros('ajout', ajout?.net ?? ajout?.montant),
    euros('prelevements', prelevements),
    euros('dettes', dettes),
    ...arrivees.flatMap((arrivee) => [
      euros(arrivee.type, arrivee.montant, { libelle: arrivee.libelle }),
      ...(arrivee.type === 'place' ? [] : [texte(arrivee.type, arrivee.libelle)]),
    ]),
    jour('date_prelevement', dates.prelevement),
    jour('date_vente', dates.vente),
    jour('date_achat', dates.achat),
    jour('date_arrivee', dates.arrivee),
  ];
}

const JOURS = ['dates', 'jour'];
const isDit = (valeur?: number | string) => valeur !== undefined && valeur !== '';

/** The first difference between the signed order and the same order now. */
export function getDifference(signee: Prevision, actuelle: Prevision): Difference | undefined {
  // A failed call for the days of the prices changes no day.
  const isDate = [signee, actuelle].every(({ effet }) => Object.values(effet.dates ?? {}).some(Boolean));
  const dire = ({ montant, effet }: Prevision) =>
    JSON.stringify([montant, effet], (cle, valeur) => (isDate || !JOURS.includes(cle) ? valeur : undefined));
  if (dire(signee) === dire(actuelle)) return undefined;
  const actuelles = getLignes(actuelle.effet);
  const ecarts = getLignes(signee.effet).map(({ valeur: signe, ...ligne }, i): Difference | undefined => {
    const autre = actuelles.at(i);
    const actuel = autre?.key === ligne.key ? autre.valeur : undefined;
    return signe !== actuel && isDit(signe) && isDit(actuel) ? { ...ligne, signe, actuel } : undefined;
  });
  return ecarts.find(Boolean) ?? {};
}
