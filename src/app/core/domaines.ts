import { provideStates } from '@ngxs/store';
import { DispositifsState } from './dispositifs';
import { EntrepriseState } from './entreprise';
import { FondState } from './fonds';
import { GraphePiloteState } from './graphe-pilote';
import { JuridiqueState } from './juridique';
import { OrganisationState } from './organisation';
import { PaysState } from './pays/pays.state';
import { SalarieState } from './salaries/salaries.state';

/** What the screens behind the login read. It is loaded with the first of them, not with the login page. */
export default provideStates([
  DispositifsState,
  EntrepriseState,
  FondState,
  GraphePiloteState,
  JuridiqueState,
  OrganisationState,
  PaysState,
  SalarieState,
]);
