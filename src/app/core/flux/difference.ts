import { type Interpolation } from '@vek/texts';
import { type EffetOrdre, type Prevision } from './effet';

/** Something that the saver has signed, and is not so any more. Without a name, only that there is one. */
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

/** What of an effect has a name and a value; what the rest follows from comes first. */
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

const isDit = (valeur?: number | string) => valeur !== undefined && valeur !== '';

/** The first difference between what was signed and what the order comes to now. */
export function getDifference(signee: Prevision, actuelle: Prevision): Difference | undefined {
  const dire = ({ montant, effet }: Prevision) => JSON.stringify([montant, effet]);
  if (dire(signee) === dire(actuelle)) return undefined;
  const actuelles = getLignes(actuelle.effet);
  const ecarts = getLignes(signee.effet).map(({ valeur: signe, ...ligne }, i): Difference | undefined => {
    const autre = actuelles.at(i);
    const actuel = autre?.key === ligne.key ? autre.valeur : undefined;
    return signe !== actuel && isDit(signe) && isDit(actuel) ? { ...ligne, signe, actuel } : undefined;
  });
  return ecarts.find(Boolean) ?? {};
}
