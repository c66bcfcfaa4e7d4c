import { type Blocage } from '@app/core/flux';
import { COMMANDES } from '@app/core/envoi/commande';
import {
  comparerRisques,
  type EffetOrdre,
  getEcheancesVendues,
  getPartDisponible,
  type Prevision,
  toFondsPlace,
  type Vente,
} from '@app/core/flux/effet';
import { type FondsOffert, getCleFonds, getFondsChoisis } from '@app/core/fonds/fonds-offerts';
import { getQuand } from '@app/core/dispositifs/echeances';
import { getFamille } from '@app/core/dispositifs/types';
import { getAujourdhui, getJour } from '@app/core/utils/dates';
import { getDureeBlocage, isBloque, type Retraite } from '@app/core/versement/plans';
import { groupBy } from '@app/core/utils/lists';
import { getRepartition, getSomme } from '@app/core/utils/money';
import { RIEN_REPARTI } from '@app/core/utils/repartition';
import { type InstructionDispositif, type OrdreArbitrage, type ReponsesArbitrage } from './arbitrage.model';
import { type Cible, type FondsCible } from './cibles';
import { type Depart, enJeu, getMontantArbitrable, type LigneSource } from './depart';
import { getInstructionsArbitrage, getMontantsVendus } from './ordre';

/** Forecast of a switch, with the request that does just that. */
export interface PrevisionArbitrage extends Prevision {
  ordre: OrdreArbitrage;
  /** The funds that are bought, each by its id; those of a piloted plan by the plan's. */
  achetes: Record<string, string[]>;
  aLire: FondsOffert[];
}

/** Said of money that keeps its due dates, in its plan or in another one. */
const MEMES_DATES = 'arbitrage#ui.page.arbitrage.recap.memes_dates';
const LIBRE = 'arbitrage#ui.page.arbitrage.recap.libre';
const OPPOSE = 'ui.component.liste_avoirs.bloque';

/** What changes for money that comes from another kind of plan into one for retirement. */
const getBlocageCible = (cible: Cible, depart?: Depart, epargnant?: Retraite) =>
  getFamille(cible) === 'er' && !depart?.isRetraite ? getDureeBlocage(cible, epargnant) : undefined;

/** Money that can be taken out today, and can't any more in a retirement plan. `montants`: euros by target. */
export function getBlocageArbitrage(
  montants: Record<string, number>,
  cibles: readonly Cible[],
  epargnant?: Retraite,
  depart?: Depart,
  ligne?: LigneSource,
  jours: readonly string[] = [],
): EffetOrdre['blocage'] {
  const bloques = cibles.filter((cible) => montants[cible.code] && isBloque(getBlocageCible(cible, depart, epargnant)));
  if (!bloques.length) return undefined;
  const echeances = (ligne?.fonds ?? []).flatMap((fond) =>
    enJeu(fond, jours).map(({ dateEcheance, mntArbitrable }) => ({ dateEcheance, montant: mntArbitrable })),
  );
  const montant = getSomme(bloques.map(({ code }) => montants[code]));
  const jusque = getBlocageCible(bloques[0], depart, epargnant)!;
  return { jusque, disponible: getPartDisponible(montant, echeances, getJour(getAujourdhui())) };
}

/** All that may leave can be taken out today. */
export const isLibre = (ligne: LigneSource | undefined, jours: readonly string[] = []) =>
  (ligne?.fonds ?? []).every((fond) =>
    enJeu(fond, jours).every(({ dateEcheance }) => getQuand(dateEcheance) === 'maintenant'),
  );

/** What can be lost, before and with these funds. */
export function getRisques(
  ligne: LigneSource | undefined,
  fonds: readonly { montant: number; SRRI?: number; vlGarantie?: number }[],
): Pick<EffetOrdre, 'risque' | 'isGarantiePerdue'> {
  const vendus = (ligne?.fonds ?? []).map((fond) => ({ ...fond, montant: fond.mntArbitrable }));
  return comparerRisques(vendus, fonds);
}

/** From what is held now. Where less is left than was chosen, each fund gets its share of that. */
export function getPrevisionArbitrage(
  { source, dispositifs = {}, cibles: choisis = {} }: ReponsesArbitrage,
  depart: Depart | undefined,
  ligne: LigneSource | undefined,
  cibles: readonly Cible[],
  epargnant?: Retraite,
  /** An opposition holds what is free otherwise. */
  isOppose = false,
): PrevisionArbitrage {
  const libre = isOppose ? OPPOSE : LIBRE;
  const jours = source?.echeances ?? [];
  const tenu = ligne ? getMontantArbitrable(ligne, jours) : 0;
  const demande = source?.isTout ? tenu : Math.min(source?.montant ?? 0, tenu);
  const actives = cibles.filter(({ code }) => dispositifs[code]);
  const choix = actives.map(({ code, fonds }) =>
    getFondsChoisis(dispositifs[code], choisis[code] ?? RIEN_REPARTI, fonds),
  );
  const places = getRepartition(
    demande,
    choix.flat().map((fonds) => fonds.montant),
  );
  const voulues = choix.flat().map((fond, i) => ({ ...fond, montant: places[i] }));
  const { idDispositif = '', idFonds, seuil } = source ?? {};
  const sources = (ligne?.fonds ?? []).map((fond) => ({ ...fond, echeances: enJeu(fond, jours) }));
  const instructions = getInstructionsArbitrage(idDispositif, sources, voulues.filter(isPlace), {
    pilote: !idFonds,
    avecEcheances: !idFonds || jours.length > 0,
  });
  // Only whole parts are sold.
  const vendus = getMontantsVendus(instructions, sources);
  const lignes = choix.map((fonds) =>
    fonds.map((fond) => ({ ...fond, montant: vendus[getCleFonds(fond)] ?? 0 })).filter(isPlace),
  );
  const isReparti = getSomme(choix.flat().map((fonds) => fonds.montant)) === source?.montant;
  const montants = lignes.map((fonds) => getSomme(fonds.map((fond) => fond.montant)));
  const montant = getSomme(montants);
  const blocage = getBlocageArbitrage(
    Object.fromEntries(actives.map(({ code }, i) => [code, montants[i]])),
    cibles,
    epargnant,
    depart,
    ligne,
    jours,
  );
  return {
    montant,
    sansArrondi: demande,
    raison: montant && isReparti ? '' : `arbitrage#ui.page.arbitrage.raison.${montant ? 'fonds_changes' : 'rien'}`,
    commande: COMMANDES.arbitrage(
      instructions.flatMap(({ fonds }) =>
        fonds.map(({ idSource, nbParts }) => ({ idDispositif, idFonds: idSource, montant: nbParts })),
      ),
      lignes.flat(),
      actives.flatMap(({ pilotes }) => pilotes.map((pilote) => pilote.idDispositif)),
    ),
    achetes: Object.fromEntries(
      lignes.flat().map(({ idDispositif, idFonds, aLire }) => {
        const isPilote = actives.some(({ pilotes }) => pilotes.some((plan) => plan.idDispositif === idDispositif));
        return isPilote ? [idDispositif, aLire.map((fonds) => fonds.idFonds)] : [idFonds, [idFonds]];
      }),
    ),
    aLire: lignes.flat().flatMap(({ aLire }) => aLire),
    ordre: {
      dispositifs: instructions,
      ...(seuil && {
        seuil: {
          idFonds,
          idDispositif,
          idInstrumentDeclenchement: seuil.instrument.id,
          sensPlancher: !!seuil.instrument.sensPlancher,
          type: seuil.instrument.type,
          seuil: seuil.seuil,
        },
      }),
    },
    effet: {
      depart: {
        type: 'vente',
        montant,
        libelle: ligne?.libelle ?? '',
        detail: depart?.nom,
        notes: depart?.notes,
        echeances: jours.length ? getEcheancesVendues(jours) : undefined,
        // A piloted plan has several prices.
        ventes: idFonds ? undefined : getVentes(montant, instructions, sources),
        parts: idFonds
          ? getSomme(
              instructions.flatMap(({ fonds }) => fonds.map(({ nbParts }) => nbParts)),
              10,
            )
          : undefined,
      },
      arrivees: actives.flatMap((cible, i) =>
        getArrivees(cible, lignes[i], getBlocageCible(cible, depart, epargnant)).map((arrivee) => ({
          ...arrivee,
          notes: arrivee.blocage
            ? arrivee.notes
            : [...(arrivee.notes ?? []), isLibre(ligne, jours) ? libre : MEMES_DATES],
        })),
      ),
      ...getRisques(ligne, lignes.flat()),
      blocage,
      seuil,
      annulable: 'avant_vente',
    },
  };
}

/** Each pocket of a plan is taxed, and managed, for itself. */
function getArrivees(
  { pilotes }: Cible,
  lignes: readonly (FondsCible & { montant: number })[],
  blocage?: Blocage,
): NonNullable<EffetOrdre['arrivees']> {
  return Object.values(groupBy(lignes, 'idDispositif')).map((siennes) => {
    const [{ idDispositif, nomPlan: libelle, notes }] = siennes;
    const pilote = pilotes.find((plan) => plan.idDispositif === idDispositif);
    return {
      type: 'place',
      montant: getSomme(siennes.map(({ montant }) => montant)),
      idDispositif,
      libelle,
      notes,
      blocage,
      // A piloted plan stands for its funds.
      ...(pilote ? { profil: pilote.profilePilotageDto?.profilDeRisque } : { fonds: siennes.map(toFondsPlace) }),
    };
  });
}

/** The sales of each fund of a piloted plan. */
function getVentes(
  montant: number,
  instructions: readonly InstructionDispositif[],
  sources: NonNullable<LigneSource>['fonds'],
): Vente[] {
  const lignes = instructions.flatMap(({ fonds }) => fonds);
  const ventes = sources.map(({ idFonds, libelleFonds: libelle, ...fond }) => {
    const vendues = lignes.filter(({ idSource }) => idSource === idFonds).map(({ nbParts }) => nbParts);
    const parts = getSomme(vendues, 10);
    return {
      idFonds,
      libelle,
      parts,
      valeur: fond.nbPartsArbitrable ? (parts * fond.mntArbitrable) / fond.nbPartsArbitrable : 0,
    };
  });
  const montants = getRepartition(
    montant,
    ventes.map(({ valeur }) => valeur),
  );
  return ventes.map(({ valeur: _, ...vente }, i) => ({ ...vente, montant: montants[i] })).filter(isPlace);
}

const isPlace = ({ montant }: { montant: number }) => montant > 0;
