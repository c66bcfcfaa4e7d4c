import { type EffetOrdre, getRisque, type Prevision, type Texte, toFondsPlace } from '@app/core/flux';
import { getCleFonds } from '@app/core/fonds';
import { getSomme } from '@app/core/utils/money';
import { type Support } from '@app/core/versement';
import { type PlacementLettre } from './reponse';
import { type TextesLettre } from './textes-lettre';

/** Forecast of an answer, with all its texts, and the request that does just that. */
export interface PrevisionLettre<Ordre = unknown> extends Prevision {
  ordre: Ordre;
  placements: readonly PlacementLettre[];
  /** Notices that the saver must know before confirming. */
  alertes?: readonly Texte[];
  /** A note under the figures. */
  note?: Texte;
  /** Consents that the saver must tick, as keys of texts. */
  consentements: readonly string[];
}

type Arrivee = NonNullable<EffetOrdre['arrivees']>[number];

/** The placements with the amount that the order really gives each of their funds. */
export function executer(placements: readonly PlacementLettre[], montants: readonly number[]): PlacementLettre[] {
  let place = 0;
  return placements.map((placement) => {
    const fonds = placement.fonds.map((fond) => ({ ...fond, montant: montants[place++] }));
    return { ...placement, fonds, montant: getSomme(fonds.map(({ montant }) => montant)) };
  });
}

/** Percentages have two decimals: what they come to is not always what was asked for. */
export const getNoteArrondi = (demandes: readonly number[], executes: readonly number[]): Texte | undefined =>
  executes.some((montant, i) => montant !== demandes[i]) ? { key: 'bulletin#bulletin.recap.arrondi' } : undefined;

export const getMontantsFonds = (placements: readonly PlacementLettre[]) =>
  placements.flatMap(({ fonds }) => fonds.map(({ montant }) => montant));

/**
 * Where the money is placed, with what is added to each fund. What was typed in percent is told so too, and a piloted plan
 * by its profile: it stands for its funds, which change by themselves.
 */
export const getArrivees = (
  placements: readonly PlacementLettre[],
  { getAjout = () => 0, decrire }: DetailsArrivee = {},
): Arrivee[] =>
  placements.flatMap((placement) => {
    const { nom: libelle, blocage, isAssure, pilotes } = placement.destination;
    const placer = (idDispositif: string, montant: number) => ({
      type: 'place' as const,
      idDispositif,
      libelle,
      montant,
      blocage,
      isAssure,
      ...decrire?.(placement),
    });
    const { unite, lignes } = placement.repartition;
    const fonds = placement.fonds.map((fond) => {
      const ajout = getAjout(fond);
      const part = unite === 'pourcentage' ? lignes[getCleFonds(fond)] : undefined;
      const pilote = pilotes.find(({ idDispositif }) => idDispositif === fond.idDispositif);
      const montant = placement.montant === undefined ? 0 : getSomme([fond.montant, ajout]);
      return { ...fond, ajout, part, montant, pilote };
    });
    const libres = fonds.flatMap(({ pilote, ajout, part, ...fond }) => (pilote ? [] : [{ ...fond, ajout, part }]));
    const poches = [...new Set(libres.map(({ idDispositif }) => idDispositif))];
    const arrivees: Arrivee[] = [
      ...fonds.flatMap(({ pilote, idDispositif, poche = libelle, montant, ajout, part }) => {
        const profil = pilote?.profilePilotageDto?.profilDeRisque;
        return pilote ? [{ ...placer(idDispositif, montant), libelle: poche, ajout, part, profil }] : [];
      }),
      ...poches.map((idDispositif) => {
        const siens = libres.filter((fond) => fond.idDispositif === idDispositif);
        return {
          ...placer(idDispositif, getSomme(siens.map(({ montant }) => montant))),
          libelle: siens[0].poche ?? libelle,
          fonds: siens.map(({ ajout, part, ...fond }) => ({ ...toFondsPlace(fond), ajout, part })),
        };
      }),
    ];
    // What is said of all that the plan gets is true of none of its parts.
    return arrivees.length > 1 ? arrivees.map((arrivee) => ({ ...arrivee, detail: undefined })) : arrivees;
  });

interface DetailsArrivee {
  /** What the employer adds to a fund. */
  getAjout?: (fonds: Support) => number;
  /** More about the plan. */
  decrire?: (placement: PlacementLettre) => Pick<Arrivee, 'detail' | 'mention'>;
}

/** Of what is placed, before and after; unknown as soon as one fund does not tell its own. New money had none. */
export function getRisques(fonds: Parameters<typeof getRisque>[0], avant?: number): EffetOrdre['risque'] {
  const apres = getRisque(fonds);
  return apres ? { avant: avant ?? apres, apres } : undefined;
}
/** A piloted plan tells none. */
export const getFondsPlaces = (arrivees: readonly Arrivee[]) =>
  arrivees.flatMap(({ montant, fonds }): Parameters<typeof getRisque>[0] => fonds ?? [{ montant }]);

/**
 * When an answer is carried out, as a text's key; nothing of money that stays where it is, tells its own day, is sold first, or
 * is paid out on a day that nobody knows.
 */
export function getCleJour({ arrivees = [], dates }: EffetOrdre, isPaiementSansJour = false): string {
  const isPaye =
    !isPaiementSansJour &&
    !dates?.arrivee &&
    arrivees.some(({ type, isEstime }) => !isEstime && !['place', 'garde'].includes(type));
  const isPlace = arrivees.some(({ type }) => type === 'place');
  const cas = [isPaye && 'paye', isPlace && 'place'].filter(Boolean).join('_');
  return cas && `bulletin#bulletin.synthese.jour.${cas}`;
}

/** What is paid out and what is kept, in one sentence: "about", where it is to be sold first. */
export function getPhraseLettre(
  { arrivees = [], ajout }: { arrivees?: readonly Pick<Arrivee, 'type' | 'montant' | 'isEstime'>[]; ajout?: object },
  textes: TextesLettre,
): Texte {
  const lire = (nom: string, isPlace: boolean) => {
    const siennes = arrivees.filter(({ type }) => ['place', 'garde'].includes(type) === isPlace);
    const montant = getSomme(siennes.map((arrivee) => arrivee.montant));
    const cas = montant && [nom, siennes.some(({ isEstime }) => isEstime) && 'environ'].filter(Boolean).join('_');
    return { montant, cas };
  };
  const [recu, garde] = [lire('recu', false), lire('garde', true)];
  const cas = [recu.cas, garde.cas, garde.cas && ajout && 'ajout'].filter(Boolean).join('_');
  return {
    key: `bulletin#bulletin.synthese.${cas}`,
    interpolation: { recu: textes.format(recu.montant, 'amount'), garde: textes.format(garde.montant, 'amount') },
  };
}
