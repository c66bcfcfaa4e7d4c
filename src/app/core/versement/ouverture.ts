import { createSelector, type Store } from '@ngxs/store';
import { forkJoin, type Observable, switchMap } from 'rxjs';
import { NewDispositifRequest } from '../dispositifs/dispositifs.actions';
import { type Plan } from '../dispositifs/dispositifs.model';
import { DispositifsState } from '../dispositifs/dispositifs.state';
import { loadEmployeurs } from '../entreprise/employeurs';
import { type Entreprise } from '../entreprise/entreprise.model';
import { EntrepriseState } from '../entreprise/entreprise.state';
import { IndividuContratsPerRequest } from '../individu/individu.actions';
import { type ContratsPer } from '../individu/individu.model';
import { IndividuState } from '../individu/individu.state';
import {
  isOuvert as isParametreOuvert,
  OrganisationEnum,
  type ParametreOrganisation,
} from '../organisation/organisation.model';
import { OrganisationRequest } from '../organisation/organisation.actions';
import { OrganisationState } from '../organisation/organisation.state';
import { optionnel } from '../utils/optionnel';
import { filterContratsPer } from '../individu/contrats-per';
import { isContratOuvert, isFrequenceOuverte, getVersables } from './plans';

/** The plans that take payments online. What is not known yet closes nothing. */
export function getPlansEnLigne(
  plans: readonly Plan[],
  entreprises: readonly Entreprise[],
  contratsPer?: ContratsPer,
  activation?: ParametreOrganisation,
): Plan[] {
  const isAutorise = isParametreOuvert(activation);
  const numeros = contratsPer && filterContratsPer(false, contratsPer).map(({ numeroContrat }) => numeroContrat);
  return getVersables(plans).filter((plan) => {
    const employeur = entreprises.find(({ idEntreprise }) => idEntreprise === plan.idEntreprise);
    const isOuvert =
      !employeur ||
      (plan.flagVVE && isFrequenceOuverte(employeur, 'unique')) ||
      (plan.flagVVP && isFrequenceOuverte(employeur, 'programme'));
    return isOuvert && (!plan.isContrat || !numeros || isContratOuvert(plan, { isAutorise, numeros }));
  });
}

/** Loads what tells them. */
export function loadPlansEnLigne(store: Store): Observable<unknown> {
  return optionnel(store.dispatch(new NewDispositifRequest())).pipe(
    switchMap(() => {
      const plans = store.selectSnapshot(DispositifsState.allDispositifs) ?? [];
      const contrats = [
        new IndividuContratsPerRequest(),
        new OrganisationRequest(OrganisationEnum.ACTIVATION_VERSEMENT_PER),
      ].map((demande) => optionnel(store.dispatch(demande)));
      return forkJoin([loadEmployeurs(store), ...(plans.some(({ isContrat }) => isContrat) ? contrats : [])]);
    }),
  );
}

/** Absent while the saver's plans are not known. */
export const plansEnLigne = createSelector(
  [
    DispositifsState.allDispositifs,
    EntrepriseState.getAllEntreprises,
    IndividuState.contratsPer,
    OrganisationState.getParamOrga(OrganisationEnum.ACTIVATION_VERSEMENT_PER),
  ],
  (plans, entreprises, contratsPer, activation) =>
    plans && getPlansEnLigne(plans, entreprises, contratsPer, activation),
);

/** For whoever leads to payments: none leads to a refusal. */
export const versementOuvert = createSelector([plansEnLigne], (plans) => !plans || plans.length > 0);
