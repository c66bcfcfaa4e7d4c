import { type OrdreArbitragePer, type ReponsesArbitragePer } from '@app/core/arbitrage-per/arbitrage-per.model';
import { COMMANDES } from '@app/core/envoi/commande';
import { getRisque, isGarantiePerdue, type Prevision, toFondsPlace } from '@app/core/flux/effet';
import { type FondsOffert } from '@app/core/fonds/fonds-offerts';
import { getRepartition, getSomme } from '@app/core/utils/money';
import { getOrdrePer, getVentes, type PlacementPer, type SupportTenu } from './ordre-per';

/** Forecast of a switch inside a contract. `montant` is 0 where nobody knows it, or only later payments move. */
export interface PrevisionPer extends Prevision {
  ordre: OrdreArbitragePer;
  /** Under the management of today. */
  tenus: readonly SupportTenu[];
  placements: readonly PlacementPer[];
  /** The bought funds, to be read. */
  fonds: readonly FondsOffert[];
  /** The name of the fund that is sold, and the management that takes the money. */
  source: string;
  gestion: string;
}

interface Donnees extends Pick<PrevisionPer, 'tenus' | 'placements' | 'fonds' | 'gestion'> {
  /** The name of this money for the saver. */
  compartiment: string;
}

export function getPrevisionPer(reponses: ReponsesArbitragePer, { compartiment, ...donnees }: Donnees): PrevisionPer {
  const { tenus, placements, gestion } = donnees;
  const isLibre = reponses.gestion?.codeInvestissement === 'LS';
  const isPartie = isLibre && reponses.gestion?.codeTypeArbitrage === 'ARB';
  const isProchains = isLibre && reponses.gestion?.codeTypeArbitrage === 'PAR';
  const ventes = getVentes(reponses, tenus);
  // The sold parts are still held, and all of them go somewhere.
  const isReparti =
    !isLibre || ((!isPartie || !!ventes.length) && getSomme(placements.map(({ part }) => part)) === 100);
  const montant = getSomme(ventes.map((vente) => vente.montant));
  const parts = placements.map(({ part }) => part);
  const montants = getRepartition(montant, parts);
  const achetes = donnees.fonds.map((fond, i) => ({ ...fond, montant: montants[i] }));
  const fonds = achetes.map(toFondsPlace);
  const avant = getRisque(ventes.map(({ risque, ...vente }) => ({ montant: vente.montant, SRRI: risque })));
  const apres = getRisque(fonds);
  const source = (isPartie && ventes.at(0)?.nomSupport) || compartiment;
  const part = reponses.source?.pourcentage;
  const vendus = isPartie
    ? // The share of the fund stands for an amount that nobody knows.
      montant
      ? undefined
      : [{ libelle: source, montant, part }]
    : ventes.flatMap(({ nomSupport: libelle, montant }) => (montant ? [{ libelle, montant }] : []));
  return {
    ...donnees,
    montant,
    source,
    raison: isReparti ? '' : 'arbitrage#ui.page.arbitrage.pel.raison.supports_changes',
    commande: COMMANDES.contrat(reponses.depart?.idContrat ?? '', reponses.gestion?.codeTypeArbitrage ?? 'GES'),
    ordre: getOrdrePer(reponses, placements),
    effet: {
      depart: isProchains
        ? undefined
        : { type: 'vente', montant, libelle: montant ? source : compartiment, ventes: vendus },
      arrivees: [
        {
          type: 'place',
          montant,
          libelle: isLibre ? compartiment : gestion,
          notes: isProchains ? ['arbitrage#ui.page.arbitrage.pel.recap.versements'] : undefined,
          fonds: montant ? fonds : fonds.map((fond, i) => ({ ...fond, part: parts[i] })),
        },
        // The shares that were chosen hold for later payments too.
        ...(isLibre && !isPartie && montant
          ? [
              {
                type: 'place' as const,
                montant: 0,
                libelle: compartiment,
                notes: ['arbitrage#ui.page.arbitrage.pel.recap.versements'],
                fonds: fonds.map(({ idFonds, libelleFonds }, i) => ({
                  idFonds,
                  libelleFonds,
                  montant: 0,
                  part: parts[i],
                })),
              },
            ]
          : []),
      ],
      risque: montant && avant && apres ? { avant, apres } : undefined,
      isGarantiePerdue: isGarantiePerdue(ventes, achetes),
      annulable: 'non',
    },
  };
}
