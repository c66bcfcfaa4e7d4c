import { createSelector } from '@ngxs/store';
import { AuthState } from '../security/auth.state';
import { lireCoordonnee } from './coordonnee';
import { IndividuState } from './individu.state';

/** Without a mobile for the code, an order is proved by the password, which advisors never ask for. */
export const isPreuveReservee = createSelector(
  [AuthState.isAgentCloneur, IndividuState.individu],
  (isConseiller, individu) => isConseiller && !!individu && !lireCoordonnee(individu, 'mobile').valeur,
);
