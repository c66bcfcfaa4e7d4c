import { type SimulationAbondement } from '@app/core/abondement/abondement.model';
import { type EffetOrdre } from '@app/core/flux';
import { getSomme } from '@app/core/utils/money';
import { getBlocage } from '@app/core/versement';
import { type PlanChoisi } from '../versement.provider';

export interface VersementAConfirmer {
  choisis: readonly PlanChoisi[];
  montant: number;
  frais: number;
  /** Where the money comes from: an account that is debited, a cheque, a card. */
  source: string;
  estDebite: boolean;
  /** Absent where the employer adds nothing. */
  abondement?: SimulationAbondement;
  dates?: EffetOrdre['dates'];
  aujourdhui: Date;
}

/** What a payment does to the saver's money. What is debited and added, less fees and levies, is what arrives. */
export function getEffetVersement({ choisis, abondement, aujourdhui, ...reste }: VersementAConfirmer): EffetOrdre {
  const { montant, frais, source, estDebite, dates } = reste;
  const blocages = choisis.map(({ plan }) => getBlocage(plan, aujourdhui));
  const estCommun = blocages.every((blocage) => blocage === blocages[0]);
  return {
    depart: { type: estDebite ? 'prelevement' : 'versement', montant, libelle: source },
    ajout: abondement?.mtAbondementBrut
      ? { montant: abondement.mtAbondementBrut, net: abondement.mtAbondementNet }
      : undefined,
    frais,
    arrivees: choisis.map(({ plan, parts }) => {
      const fonds = parts.map(({ idDispositif, idFonds, libelle: libelleFonds, net, SRRI }) => {
        const ajouts = (abondement?.listeAbondementSimulationDetails ?? []).filter(
          (ajout) => ajout.idDispositif === idDispositif && ajout.idFonds === idFonds,
        );
        const total = getSomme([net, ...ajouts.map(({ mtAbondementNet }) => mtAbondementNet)]);
        return { idFonds, libelleFonds, SRRI, montant: total };
      });
      return {
        type: 'place',
        libelle: plan.libelleDispositifMetier ?? '',
        montant: getSomme(fonds.map((f) => f.montant)),
        fonds,
      };
    }),
    impots: `versement#ui.page.versement.recap.impots.${getImpots(choisis)}`,
    dates,
    blocage: estCommun && blocages[0] ? { jusque: blocages[0] } : undefined,
  };
}

function getImpots(choisis: readonly PlanChoisi[]): 'deduit' | 'en_partie' | 'non' {
  const deduits = choisis.filter(({ deductible }) => deductible);
  if (!deduits.length) return 'non';
  return deduits.length === choisis.length ? 'deduit' : 'en_partie';
}
