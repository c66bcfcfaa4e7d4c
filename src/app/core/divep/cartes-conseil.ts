import { type Alerte } from '../alerte/alerte.model';
import { type Carte, type Plan, type ProjetDivep } from '../dispositifs/dispositifs.model';
import { type Valeur } from '../parametre/parametre.service';
import { getFamille } from '../dispositifs/types';

/** A profile of the adviser. */
export interface ProfilConseil {
  code: string;
  libelle: string;
  /** Riskier than the saver's own. */
  isTropRisque: boolean;
}

/** From the safest. A saver's own profile that is not among them forbids nothing. */
export function getProfils(liste: readonly Valeur[], codeQuestionnaire?: string): ProfilConseil[] {
  const profils = liste
    .filter(({ high }) => high === 'DIVEP')
    .sort((a, b) => (a.orderBy ?? 0) - (b.orderBy ?? 0))
    .map(({ nom, low }) => ({ code: nom, libelle: low ?? nom }));
  const rang = profils.findIndex(({ code }) => code === codeQuestionnaire);
  return profils.map((profil, i) => ({ ...profil, isTropRisque: rang >= 0 && i > rang }));
}

/**
 * Why a plan can't take a new project now: some of its money can't be moved, advice is closed there, or an order is under
 * way. Waiting helps only with the last.
 */
export type EmpechementConseil = 'fonds' | 'conseil' | 'plan';

const hasOperation = (plan: Plan) => !!(plan.flagAlerteOpeEnCoursDivEp || plan.flagAlerteSousEnCoursDivEp);

function getEmpechementConseil(plan: Plan): EmpechementConseil | undefined {
  if (plan.flagBlocageFondsDivEp || plan.flagAlerteBlocagePartsDivEp) return 'fonds';
  if (plan.flagBlocageDivEpEnCours) return 'conseil';
  return hasOperation(plan) ? 'plan' : undefined;
}

/** A card on which advice is offered. */
export interface CarteConseil extends Carte {
  /** The plan that is advised on, and its name. */
  idDispositif: string;
  nomExact: string;
  idEntreprise: string;
  projet?: ProjetDivep;
  empechement?: EmpechementConseil;
  /** An order under way moves money of the plan. */
  isEnMouvement: boolean;
  /** The money has moved away from what was advised, and no order under way may bring it back. */
  isDerivee: boolean;
  /** The project is riskier than the saver's profile allows today. */
  isTropRisquee: boolean;
}

/** The plan of a card whose funds the saver chooses. */
function getDispositifLibre(carte: Carte, dispositifs: readonly Plan[]): Plan | undefined {
  const [premier, autre] = carte.listeDispositifsDto;
  if (!autre) return premier;
  const isLibre = ({ gestion }: Plan) => gestion === 'libre';
  if (getFamille(carte) === 'es') return carte.listeDispositifsDto.find(isLibre);
  return dispositifs.find(
    (dispositif) =>
      dispositif.codeDispositifMetier === carte.codeDispositifMetier &&
      dispositif.naturePoche === 'ES' &&
      isLibre(dispositif),
  );
}

/** Advice that runs, or begins. */
export interface AbonnementConseil {
  idDispositif: string;
  /** As the saver knows it. */
  plan: string;
  /** Absent while the first order is under way. */
  depuis?: string;
  /** An order under way goes on without advice. */
  isEnMouvement: boolean;
}

const EN_VIE = ['EN_COURS', 'INIT'];

/** The advised plans, in the order of the cards. */
export const getAbonnements = (cartes: readonly Carte[], projets: readonly ProjetDivep[]): AbonnementConseil[] =>
  cartes.flatMap(({ libelleCarte, nomEntreprise, listeDispositifsDto }) => {
    const projet = projets.find(
      ({ idDispositif, statutDivep, statutProjet = '' }) =>
        statutDivep &&
        EN_VIE.includes(statutProjet) &&
        listeDispositifsDto.some((p) => p.idDispositif === idDispositif),
    );
    const plan = [libelleCarte, nomEntreprise].filter(Boolean).join(' · ');
    if (!projet) return [];
    const { idDispositif, dtPremiereCompta: depuis } = projet;
    const isEnMouvement = listeDispositifsDto.some((p) => p.idDispositif === idDispositif && hasOperation(p));
    return { idDispositif, plan, depuis, isEnMouvement };
  });

const DERIVES = ['DIVEP-DERIVE-SRRI', 'DIVEP-DERIVE-MACRO-CATEGORIE'];

/** The plans that drift alerts name. One that can't be read names none. */
export function getDerives(alertes: readonly Pick<Alerte, 'code' | 'data'>[]): string[] {
  return alertes.flatMap(({ code, data }) => {
    if (!DERIVES.includes(code)) return [];
    try {
      const valeurs: Record<string, unknown> = JSON.parse(data ?? '{}') ?? {};
      const cle = Object.keys(valeurs).find((nom) => nom.toLowerCase().includes('code'));
      return cle ? [String(valeurs[cle])] : [];
    } catch {
      return [];
    }
  });
}

export function getCartesConseil(
  cartes: readonly Carte[],
  dispositifs: readonly Plan[],
  projets: readonly ProjetDivep[],
  derives: readonly string[],
  profils: readonly ProfilConseil[],
): CarteConseil[] {
  return cartes.flatMap((carte) => {
    const libre = getDispositifLibre(carte, dispositifs);
    if (!carte.statutDivep || !libre) return [];
    const projet = projets.find(
      ({ idDispositif, statutProjet }) => idDispositif === libre.idDispositif && statutProjet,
    );
    return {
      ...carte,
      idDispositif: libre.idDispositif,
      nomExact: libre.nomExact,
      idEntreprise: libre.idEntreprise,
      projet,
      empechement: getEmpechementConseil(libre),
      isEnMouvement: hasOperation(libre),
      isDerivee:
        !hasOperation(libre) &&
        carte.listeDispositifsDto.some(({ codeDispositif }) => derives.includes(codeDispositif)),
      isTropRisquee: profils.some(({ code, isTropRisque }) => isTropRisque && code === projet?.profilProjet),
    };
  });
}
