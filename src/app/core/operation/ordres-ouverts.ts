import { createSelector } from '@ngxs/store';
import { type Plan } from '../dispositifs/dispositifs.model';
import { DispositifsState } from '../dispositifs/dispositifs.state';
import { type Entreprise } from '../entreprise/entreprise.model';
import { EntrepriseState } from '../entreprise/entreprise.state';
import { IndividuState } from '../individu/individu.state';
import { getMotifBlocage } from '../individu/motif-blocage';
import { versementOuvert } from '../versement/ouverture';

export const ORDRES = ['versement', 'rachat', 'arbitrage'] as const;

/** An amount that is not told may be there. */
const isTenu = ({ mtBrut }: { mtBrut?: number }) => mtBrut === undefined || mtBrut > 0;

export const hasEpargne = (plans: readonly Pick<Plan, 'mtBrut'>[]) => plans.some(isTenu);

type PlanTenu = Pick<Plan, 'mtBrut' | 'idEntreprise' | 'isContrat'>;
type Employeur = Pick<Entreprise, 'idEntreprise' | 'habilitationEntreprise'>;

/** There is something to move, and an employer who lets it. What is not known yet closes nothing. */
export const isArbitrageOuvert = (plans: readonly PlanTenu[], entreprises: readonly Employeur[]) =>
  plans.filter(isTenu).some(({ idEntreprise, isContrat }) => {
    const employeur = entreprises.find((entreprise) => entreprise.idEntreprise === idEntreprise);
    return isContrat || !employeur || employeur.habilitationEntreprise.flagInternetARB;
  });

/** The orders that the saver can give: whoever leads to others leads to a refusal. */
export const ordresOuverts = createSelector(
  [
    IndividuState.individu,
    DispositifsState.allDispositifs,
    EntrepriseState.getAllEntreprises,
    EntrepriseState.getEntrepriseIndividu,
    versementOuvert,
  ],
  (individu, plans, entreprises, principale, isVersementOuvert) => {
    const ouverts = {
      versement: isVersementOuvert,
      rachat: !plans || (hasEpargne(plans) && (!principale || principale.habilitationEntreprise.flagInternetRachat)),
      arbitrage: !plans || isArbitrageOuvert(plans, entreprises),
    };
    return ORDRES.filter((ordre) => ouverts[ordre] && !(individu && getMotifBlocage(ordre, individu, principale)));
  },
);
