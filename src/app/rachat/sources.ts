import { type Plan } from '@app/core/dispositifs/dispositifs.model';
import { isDeduite } from '@app/core/dispositifs/poches';
import { type Famille, getFamille, type Nature } from '@app/core/dispositifs/types';
import { getSomme } from '@app/core/utils/money';
import { getImpot } from '@app/core/rachat/impot';
import { type PositionsProgramme } from '@app/core/rachat/rachat.model';
import { IMPOT_GAINS } from './avoirs';

/** The payments that a regular withdrawal can draw on: all, the deducted ones only, or all but these. */
export type SourceProgramme = 'all' | 'vvdf' | 'vvndf';

const RETRAITE = 'RETRAITE';
/** Savings for retirement, whose pockets are taxed each in its own way. */
const EPARGNE_RETRAITE: Famille = 'er';

type PlanTenu = Nature & Pick<Plan, 'idDispositif'>;

const familleOf = (plans: readonly PlanTenu[], id: string) =>
  getFamille(plans.find(({ idDispositif }) => idDispositif === id) ?? {}) ?? '';

/** The kinds of savings among an employer's plans, in their order. Those that an order names alike are one choice: "es,hes". */
export function getEpargnes(position: PositionsProgramme, plans: readonly PlanTenu[]): string[] {
  const familles = new Set(
    position.dispositifs.map(({ idDispositif }) => familleOf(plans, idDispositif)).filter(Boolean),
  );
  const parNature = new Map<string, string[]>();
  for (const famille of familles) {
    const nature = getNatureFiscale(position, plans, famille, 'all');
    parNature.set(nature, [...(parNature.get(nature) ?? []), famille]);
  }
  return [...parNature.values()].map((siennes) => siennes.join());
}

const plansOf = ({ dispositifs }: PositionsProgramme, plans: readonly PlanTenu[], epargne: string) =>
  dispositifs.filter(({ idDispositif }) => epargne.split(',').includes(familleOf(plans, idDispositif)));

const isDeduit = ({ naturePocheDispositif: naturePoche }: PositionsProgramme['dispositifs'][number]) =>
  isDeduite({ naturePoche });

export interface PlansTires {
  /** As the order names them, and as the saver reads them. */
  libelles: string[];
  noms: string[];
  /** The part of them, where that is not all: the key of a text. */
  partie?: string;
  /** How it is taxed with the income, as the key of a text. */
  impots?: string;
}

const PARTIES: Partial<Record<SourceProgramme, string>> = {
  vvdf: 'rachat#ui.page.rachat.saisie_detail.poche.VVDF',
  vvndf: 'rachat#ui.page.rachat.choix_remboursement.eparne_total_vvdf',
};

/** The plans that a source draws on, by name: their pockets, where the saver holds others of that plan. */
export function getPlansTires(
  position: PositionsProgramme,
  plans: readonly (PlanTenu &
    Pick<Plan, 'codeDispositifMetier' | 'libelleDispositifMetier' | 'mtBrut' | 'nom' | 'nomExact'>)[],
  epargne: string,
  source: SourceProgramme,
): PlansTires {
  const tous = plansOf(position, plans, epargne);
  const tires = tous.filter((dispositif) => source === 'all' || isDeduit(dispositif) === (source === 'vvdf'));
  const siens = plans.filter(({ idDispositif }) => tires.some((tire) => tire.idDispositif === idDispositif));
  const isEntier = ({ codeDispositifMetier: code }: (typeof siens)[number]) =>
    plans.every(
      (plan) => plan.codeDispositifMetier !== code || siens.includes(plan) || (source === 'all' && !plan.mtBrut),
    );
  const noms = [...new Set(siens.map(({ nom }) => nom))];
  const exacts = [...new Set(siens.map((plan) => (isEntier(plan) ? plan.nom : plan.nomExact)))];
  // One pocket is told by its own name, several by what they have in common.
  const isNommee = exacts.length === 1 && exacts[0] !== noms[0];
  const partie = isNommee || tires.length === tous.length ? undefined : PARTIES[source];
  return {
    libelles: [...new Set(siens.map(({ libelleDispositifMetier }) => libelleDispositifMetier))],
    noms: partie ? noms : exacts,
    partie,
    impots: tires.some(isDeduit)
      ? `rachat#ui.page.rachat.recap.impot_${tires.every(isDeduit) ? 'ajoute' : 'partie'}`
      : tires.some(({ naturePocheDispositif: naturePoche }) => getImpot({ naturePoche }) === 'gains')
        ? IMPOT_GAINS
        : undefined,
  };
}

const getNatures = (dispositifs: PositionsProgramme['dispositifs']) => [
  ...new Set(
    dispositifs
      .flatMap(({ naturesFiscalesDispositif }) => naturesFiscalesDispositif)
      .filter((nature) => nature !== RETRAITE),
  ),
];

export function getSources(
  position: PositionsProgramme,
  plans: readonly PlanTenu[],
  epargne: string,
): { source: SourceProgramme; montant: number }[] {
  const dispositifs = plansOf(position, plans, epargne);
  const deduits = dispositifs.filter(isDeduit);
  const autres = dispositifs.filter((dispositif) => !deduits.includes(dispositif));
  const isRetraite = epargne === EPARGNE_RETRAITE;
  const isUneNature = isRetraite && getNatures(dispositifs).length === 1;
  return [
    { source: 'all' as const, parmi: isUneNature ? [] : dispositifs },
    { source: 'vvdf' as const, parmi: deduits },
    { source: 'vvndf' as const, parmi: isRetraite ? autres : [] },
  ]
    .filter(({ parmi }) => parmi.length)
    .map(({ source, parmi }) => ({ source, montant: getSomme(parmi.map(({ montantEligible }) => montantEligible)) }));
}

/** How the savings drawn on are taxed, as the order names it. */
export function getNatureFiscale(
  position: PositionsProgramme,
  plans: readonly PlanTenu[],
  epargne: string,
  source: SourceProgramme,
): string {
  if (source !== 'all') return source === 'vvdf' ? 'RETRAITE_VVDF' : 'RETRAITE_HVVDF';
  const natures = getNatures(plansOf(position, plans, epargne));
  return (natures.length > 1 && epargne === EPARGNE_RETRAITE ? undefined : natures[0]) ?? RETRAITE;
}
