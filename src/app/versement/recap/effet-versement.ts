import { type SimulationAbondement } from '@app/core/versement/abondement.model';
import { type Dispositif, type DispositifMetier, getNewArrayDispos } from '@app/core/dispositifs';
import { type EffetOrdre, getRisque } from '@app/core/flux';
import { getSeul } from '@app/core/utils/dates';
import { getSomme } from '@app/core/utils/money';
import { getBlocage, type PartSupport } from '@app/core/versement';
import { type PlanChoisi } from '../versement.provider';

export interface VersementAConfirmer {
  choisis: readonly PlanChoisi[];
  autres: readonly DispositifMetier[];
  montant: number;
  frais: number;
  /** Where the money comes from: an account that is debited, a cheque, a card. */
  source: string;
  isDebite: boolean;
  /** Absent where the employer adds nothing. */
  abondement?: SimulationAbondement;
  /** The day of the next price, by fund. */
  jours?: ReadonlyMap<string, string | undefined>;
  aujourdhui: Date;
}

/** What a payment does to the saver's money. What is debited and added, less fees and levies, is what arrives. */
export function getEffetVersement({
  choisis,
  autres,
  abondement,
  aujourdhui,
  ...reste
}: VersementAConfirmer): EffetOrdre {
  const { montant, frais, source, isDebite, jours } = reste;
  const recevants = [...choisis, ...autres.map((plan) => ({ plan, parts: [], montant: 0, frais: 0 }))];
  const achat = getSeul([...(jours?.values() ?? [])]);
  const arrivees = recevants.map(({ plan, parts, ...verse }) => {
    const fonds = getFonds(plan, parts, abondement?.listeAbondementSimulationDetails ?? []).map((f) => ({
      ...f,
      jour: achat ? undefined : jours?.get(f.idFonds),
    }));
    return {
      type: 'place' as const,
      libelle: plan.libelleDispositifMetier ?? '',
      // A contract may not say how it shares a payment out.
      montant: getSomme([verse.montant, -verse.frais, ...fonds.map(({ ajout }) => ajout)]),
      fonds,
      blocage: getBlocage(plan, aujourdhui) ?? 'regles',
    };
  });
  const risque = getRisque(arrivees.flatMap(({ fonds }) => fonds));
  return {
    depart: { type: isDebite ? 'prelevement' : 'versement', montant, libelle: source },
    ajout: abondement?.mtAbondementBrut
      ? { montant: abondement.mtAbondementBrut, net: abondement.mtAbondementNet }
      : undefined,
    frais,
    arrivees,
    risque: risque ? { avant: risque, apres: risque } : undefined,
    impots: `versement#ui.page.versement.recap.impots.${getImpots(choisis)}`,
    dates: { achat },
    annulable: choisis.some(({ plan }) => plan.dispositifArt83) ? 'non' : 'avant_achat',
  };
}

type Ajout = SimulationAbondement['listeAbondementSimulationDetails'][number];

/** The plans that only the employer pays into: a payment can earn its top-up elsewhere. */
export function getAutresPlans(
  choisis: readonly PlanChoisi[],
  abondement: SimulationAbondement | undefined,
  dispositifs: readonly Dispositif[],
): DispositifMetier[] {
  const payes = new Set(choisis.flatMap(({ plan }) => plan.listDispos).map(({ idDispositif }) => idDispositif));
  const ajoutes = (abondement?.listeAbondementSimulationDetails ?? [])
    .filter(({ idDispositif, mtAbondementNet }) => mtAbondementNet && !payes.has(idDispositif))
    .map(({ idDispositif }) => idDispositif);
  return getNewArrayDispos(dispositifs.filter(({ idDispositif }) => ajoutes.includes(idDispositif)));
}

/** The funds of a plan that the saver, the employer or both pay into. */
function getFonds({ listDispos }: DispositifMetier, parts: readonly PartSupport[], ajouts: readonly Ajout[]) {
  const getCle = (ligne: { idDispositif: string; idFonds: string }) => `${ligne.idDispositif}-${ligne.idFonds}`;
  const payes = new Set(parts.map(getCle));
  const seuls = listDispos.flatMap(({ idDispositif, positionsSalarieFondsDto }) =>
    ajouts
      .filter((ajout) => ajout.idDispositif === idDispositif && ajout.mtAbondementNet && !payes.has(getCle(ajout)))
      .map(({ idFonds }) => {
        const fonds = positionsSalarieFondsDto.find((position) => position.idFonds === idFonds);
        return { idDispositif, idFonds, libelle: fonds?.libelleFonds ?? '', SRRI: fonds?.SRRI, net: 0 };
      }),
  );
  return [...parts, ...seuls].map((part) => {
    const siens = ajouts.filter((autre) => getCle(autre) === getCle(part));
    const ajout = getSomme(siens.map(({ mtAbondementNet }) => mtAbondementNet));
    const { idFonds, libelle: libelleFonds, SRRI, net } = part;
    return { idFonds, libelleFonds, SRRI, montant: getSomme([net, ajout]), ajout };
  });
}

function getImpots(choisis: readonly PlanChoisi[]): 'deduit' | 'en_partie' | 'non' {
  const deduits = choisis.filter(({ deductible }) => deductible);
  if (!deduits.length) return 'non';
  return deduits.length === choisis.length ? 'deduit' : 'en_partie';
}
