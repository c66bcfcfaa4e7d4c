import type { Entreprise } from '../../src/app/core/entreprise/entreprise.model.ts';
import { jour, minuit } from '../commun/jours.ts';
import { Refus } from '../commun/refus.ts';
import type { Saver } from '../commun/saver.ts';

const ENTREPRISES: Entreprise[] = [
  {
    idEntreprise: '501',
    nomEntreprise: 'Ateliers du Lac',
    habilitationEntreprise: {
      flagOuvertureSecureMailBox: true,
      flagCommunicationAbd: true,
      flagSimulateurAbd: true,
      flagInternetVVCB: true,
      flagInternetVVCHEQUE: true,
      flagInternetRachat: true,
      flagRachatProg: true,
      hasPrestationRP: true,
      flagInternetPval: true,
      flagInternetPilotage: true,
      flagInternetModifAdr: true,
      flagInternetARB: true,
      flagInternetDivep: true,
      flagArbitrageEpargneRetraiteWeb: true,
      flagSimulateurBri: true,
      flagSimulateurRetraite: true,
      flagPropositionPretConso: true,
      flagAdiWeb: true,
    },
    parametreAbondement: {
      modeAbondement: 'REGLES',
      get dateDebutPeriodeAbd() {
        return minuit(`${jour().slice(0, 4)}-01-01`);
      },
      get dateFinPeriodeAbd() {
        return minuit(`${jour().slice(0, 4)}-12-31`);
      },
    },
    flagVVEInternet: 'Y',
    flagVVPInternet: 'Y',
  },
  {
    idEntreprise: '502',
    nomEntreprise: 'Fonderie Morel',
    habilitationEntreprise: {
      flagInternetRachat: true,
      flagInternetARB: true,
      flagArbitrageEpargneRetraiteWeb: true,
      flagInternetPval: true,
      flagBlocageDoddFrank: true,
    },
    parametreAbondement: { modeAbondement: 'SANS_ABD' },
    flagVVEInternet: 'N',
    flagVVPInternet: 'N',
  },
  {
    idEntreprise: '503',
    nomEntreprise: 'Verrerie Blanc',
    telephonePlateform: '0199002030',
    plageHorairePlateforme: 'Orange',
    habilitationEntreprise: {
      flagInternetVVCB: true,
      flagInternetVVCHEQUE: true,
      flagInternetRachat: true,
      flagInternetARB: true,
      flagInternetPval: true,
      flagInternetPilotage: true,
      flagInternetModifAdr: true,
      flagMasquerVideo: true,
      flagMasquerFichePratique: true,
      flagMasquerDossier: true,
    },
    parametreAbondement: { modeAbondement: 'SANS_ABD' },
    flagVVEInternet: 'Y',
    flagVVPInternet: 'N',
  },
];

/** A saver sees the employers under which something is held, or was, and the one of a plan that is still empty. */
export function employeursOf({ emplois, individu, plans, entreprises = {} }: Saver): Entreprise[] {
  const ids = [individu, ...emplois, ...plans].map(({ idEntreprise }) => idEntreprise);
  return ENTREPRISES.filter(({ idEntreprise }) => ids.includes(idEntreprise)).map((entreprise) => {
    const { habilitationEntreprise, ...autres } = entreprises[entreprise.idEntreprise] ?? {};
    const droits = { ...entreprise.habilitationEntreprise, ...habilitationEntreprise };
    return { ...entreprise, ...autres, habilitationEntreprise: droits };
  });
}

/** Refuses an order that an employer of the saver has closed. */
export function exigerOuvert(saver: Saver, id: string, isOuvert: (employeur: Entreprise) => boolean | undefined) {
  const employeur = employeursOf(saver).find(({ idEntreprise }) => idEntreprise === id);
  if (employeur && !isOuvert(employeur))
    throw new Refus(
      422,
      `${employeur.nomEntreprise} ne permet pas cet ordre.`,
      `${employeur.nomEntreprise} does not allow this request.`,
    );
}
