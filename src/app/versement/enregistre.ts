import { type Dispositif } from '@app/core/dispositifs/dispositifs.model';
import { type EffetOrdre } from '@app/core/flux/effet';
import { type Operation, type OperationPer } from '@app/core/operation/operation.model';
import { getFraisSansTaxes } from '@app/core/operation/reglements';
import { getSomme } from '@app/core/utils/money';
import { isJuste, type PlacementVersement, type PlanChoisi, placer } from './prevision';

/** A payment in the figures of its operation. */
interface Enregistre extends Pick<EffetOrdre, 'ajout' | 'frais'> {
  statut?: string;
  montant?: number;
  placements: PlacementVersement[];
}

export function lireOperation(operation: Operation): Enregistre {
  const { statut, montantBrut, instructions, reglements } = operation;
  const { montantBrutAbondement: ajout, montantNetAbondement: net } = operation;
  // A cheque has no price day before it has come.
  const isPaye = !reglements?.some(({ type }) => type === 'CHQIN');
  return {
    statut,
    montant: montantBrut,
    frais: getFraisSansTaxes(operation),
    ajout: ajout ? { montant: ajout, net } : undefined,
    placements: (instructions ?? []).flatMap(({ idDispositif, idFonds, nomFonds, fondsRisque, ...ligne }) => {
      const jour = isPaye ? ligne.dateVlExecution : undefined;
      const fonds = { idDispositif, idFonds, libelle: nomFonds, SRRI: fondsRisque, jour };
      return [
        { ...fonds, montant: ligne.montantNet ?? 0, isAjout: ligne.origineAvoirs === 'ABD' },
        { ...fonds, montant: ligne.montantAbondementNet ?? 0, isAjout: true },
      ];
    }),
  };
}

/** A contract names its funds only. */
export function lireOperationPer(
  { versement, repartitionVersement }: OperationPer,
  signe: EffetOrdre,
  [choisi]: readonly Pick<PlanChoisi, 'plan'>[],
): Enregistre {
  const { codeStatutDemande: statut, montantVersementBrut: montant, montantVersementNet: net } = versement ?? {};
  const idDispositif = choisi?.plan.listDispos[0].idDispositif ?? '';
  const connus = (signe.arrivees ?? []).flatMap(({ fonds = [] }) => fonds);
  const supports = repartitionVersement?.listeSupport?.supports ?? [];
  return {
    statut,
    montant,
    frais: getSomme([montant, -(net ?? 0)]),
    placements: supports.length
      ? supports.map(({ nomSupport: libelle, montantNetSupport = 0 }) => {
          const idFonds = connus.find(({ libelleFonds }) => libelleFonds === libelle)?.idFonds ?? libelle;
          return { idDispositif, idFonds, libelle, montant: montantNetSupport };
        })
      : [{ idDispositif, montant: net ?? 0 }],
  };
}

/** What was recorded, in place of what was signed. Where the operation does not tell all of it, what was signed stays. */
export function getEffetEnregistre(
  signe: EffetOrdre,
  { montant, ajout, frais, placements }: Enregistre,
  choisis: readonly Pick<PlanChoisi, 'plan'>[],
  dispositifs: readonly Dispositif[],
  aujourdhui: Date,
): EffetOrdre {
  if (!montant || !signe.depart) return signe;
  const lieux = placer(placements, choisis, dispositifs, aujourdhui);
  const effet = { ...signe, depart: { ...signe.depart, montant }, ajout, frais, ...lieux };
  return isJuste(effet) ? effet : signe;
}
