import { type Entreprise } from '../entreprise';
import { type Individu } from './individu.model';

/**
 * The flag that opens an operation in spite of an opposition, and whether it is closed to savers who live in the
 * States.
 */
const REGLES = {
  versement: { malgreOpposition: 'oppositionVVAutorise', horsEtatsUnis: true },
  rachat: { malgreOpposition: 'oppositionRachatAutorise', horsEtatsUnis: false },
  arbitrage: { malgreOpposition: 'oppositionArbitrageAutorise', horsEtatsUnis: true },
  conseil: { malgreOpposition: undefined, horsEtatsUnis: true },
} as const;

export type TypeOrdre = keyof typeof REGLES;
export type Empechement = 'opposition' | 'us_person' | 'employeur_inconnu';

type Employeur = Pick<Entreprise, 'habilitationEntreprise'>;

/** Why the saver may not give such an order; empty when nothing stands against it. */
export function getEmpechement(
  operation: TypeOrdre,
  individu: Pick<
    Individu,
    | 'oppositionIndividu'
    | 'oppositionVVAutorise'
    | 'oppositionRachatAutorise'
    | 'oppositionArbitrageAutorise'
    | 'adressePrincipaleDto'
  >,
  employeur?: Employeur,
): '' | Empechement {
  const { malgreOpposition, horsEtatsUnis } = REGLES[operation];
  if (individu.oppositionIndividu && !(malgreOpposition && individu[malgreOpposition])) return 'opposition';
  if (!horsEtatsUnis || individu.adressePrincipaleDto?.pays !== 'ETATS-UNIS') return '';
  if (!employeur) return 'employeur_inconnu';
  return employeur.habilitationEntreprise.flagBlocageDoddFrank ? 'us_person' : '';
}

/** Its text, wherever it is asked for. */
export const DECLARATION_US = 'ui.component.declaration_us.texte';

/** The saver declares not to be a United States person, unless the employer is known not to ask for it. */
export const isDeclarationUsDemandee = (employeur?: Employeur) =>
  !employeur || !!employeur.habilitationEntreprise.flagBlocageDoddFrank;
