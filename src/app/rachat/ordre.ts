import { isDeduite, type Seuil } from '@app/core/dispositifs';
import { type EffetOrdre } from '@app/core/flux/effet';
import { type Mouvement } from '@app/core/operation/mouvement';
import { getImpot, type Impot } from '@app/core/rachat/impot';
import { isPrete } from '@app/core/fonds/fonds.model';
import { type Operation } from '@app/core/operation/operation.model';
import {
  type Avoirs,
  type CompteRachat,
  type DemandeRachat,
  type FondsEligible,
  type InstructionRachat,
  type SeuilRachat,
} from '@app/core/rachat/rachat.model';
import { toDateQuery } from '@app/core/utils/dates';
import { calculPartsWithPrecision, getPrecisionParts, getReste, getSomme, repartirVentes } from '@app/core/utils/money';
import { type CarteRachat, cleOf, getMaximumFonds, getPrixPart, IMPOT_GAINS, type PlanRachat } from './avoirs';
import { getPreuve, type ReponsesRachat, type Retrait } from './reponses';

export type LigneRachat = InstructionRachat & { libelleFonds: string };

/**
 * The parts that an amount of a fund sells: locked parts first for an early release, available ones before them in the
 * list.
 */
function vendre(
  { idDispositif, idEnt }: PlanRachat,
  fonds: FondsEligible,
  montant: number,
  { avoirs, choix, seuils }: Retrait,
): LigneRachat[] {
  const { idFonds, libelleFonds, mtBrutDispo, mtBrutIndispo, nbPartsDispo, nbPartsIndispo } = fonds;
  const indispo = avoirs === 'INDISPO' ? Math.min(montant, mtBrutIndispo) : 0;
  const dispo = Math.min(getReste(montant, [indispo]), mtBrutDispo);
  const ligne = (pris: number, tenu: number, nbParts: number, avoirs: Avoirs): LigneRachat => ({
    idDispositif,
    idFonds,
    libelleFonds,
    idEnt,
    // All is exactly all.
    nbParts: pris === tenu ? nbParts : calculPartsWithPrecision(pris, nbParts, tenu, fonds),
    montant: pris,
    avoirs,
    ...seuils[cleOf(idDispositif, idFonds)],
  });
  return [
    ligne(dispo, mtBrutDispo, nbPartsDispo, 'DISPO'),
    ...(avoirs === 'INDISPO' ? [ligne(indispo, mtBrutIndispo, nbPartsIndispo, 'INDISPO')] : []),
  ].filter(
    // All takes along parts that are worth less than a cent.
    (vendue) => vendue.nbParts > 0 && (vendue.montant > 0 || choix !== 'PARTIEL'),
  );
}

const isLaisse = (plan: PlanRachat, { choix }: Retrait) => choix === 'TOTAL-VVDF' && isDeduite(plan);

/** The most that each fund of a plan can give. */
const getLimites = (plan: PlanRachat, { avoirs, choix, sansDispo }: Retrait): number[] =>
  plan.fonds.map((fonds) => getMaximumFonds(fonds, avoirs, choix === 'PARTIEL' && sansDispo));

/** What was asked of a plan: whole parts may come to more, or less. */
function getDemande(plan: PlanRachat, retrait: Retrait): number {
  if (isLaisse(plan, retrait)) return 0;
  if (retrait.choix !== 'PARTIEL' || !plan.isPilote) return getSomme(getMontantsFonds(plan, retrait));
  return Math.min(retrait.montants[cleOf(plan.idDispositif)] ?? 0, getSomme(getLimites(plan, retrait)));
}

/** The amount of each fund of a plan: never more than it holds. */
function getMontantsFonds(plan: PlanRachat, retrait: Retrait): number[] {
  const { choix, montants } = retrait;
  const limites = getLimites(plan, retrait);
  if (choix !== 'PARTIEL') return limites;
  if (plan.isPilote) return repartirVentes(getDemande(plan, retrait), plan.fonds.map(getPrixPart), limites);
  return plan.fonds.map(({ idFonds }, i) => Math.min(montants[cleOf(plan.idDispositif, idFonds)] ?? 0, limites[i]));
}

/** The sales of a plan. */
export function getLignesRachat(plan: PlanRachat, retrait: Retrait): LigneRachat[] {
  if (isLaisse(plan, retrait)) return [];
  const montants = getMontantsFonds(plan, retrait);
  return plan.fonds.flatMap((fonds, i) => vendre(plan, fonds, montants[i], retrait));
}

export const toSeuilRachat = ({ instrument: { id, type, sensPlancher = false }, seuil }: Seuil): SeuilRachat => ({
  seuil,
  idInstrumentDeclenchement: id,
  type,
  sensPlancher,
});

/** The price that a fund waits for, in these thresholds. */
export function getSeuil(
  { idDispositif }: PlanRachat,
  { idFonds, instrumentsDeclenchement = [] }: FondsEligible,
  seuils: Retrait['seuils'],
): Seuil | undefined {
  const tenu = seuils[cleOf(idDispositif, idFonds)];
  const instrument = instrumentsDeclenchement.find(({ id }) => id === tenu?.idInstrumentDeclenchement);
  return instrument && { instrument, seuil: tenu.seuil };
}

/** The part of a withdrawal from plans that the saver sees as one. */
interface BlocRachat {
  carte: CarteRachat;
  lignes: LigneRachat[];
}

/** A withdrawal as it will leave, from what is held now. */
export interface OrdreRachat {
  demande: DemandeRachat;
  blocs: BlocRachat[];
  /** What was chosen of what is held, before parts are rounded. */
  sansArrondi: number;
  /** Each fund that waits for a price has one entry, also when it sells two kinds of holding. */
  seuils: {
    cle: string;
    libelle: string;
    montant: number;
    parts: number;
    seuil: Seuil;
    /** The last day, once an operation tells it. */
    fin?: string;
  }[];
  /** Of the money that the event could free, what is taken, and what stays locked. */
  debloque: number;
  resteBloque: number;
  /** It would leave some of that locked, for an amount that is available without any event. */
  isSansBesoin: boolean;
  /** What it changes about regular withdrawals. */
  reguliers?: EffetOrdre['reguliers'];
  /** Letters that will not pay this money any more. */
  courriers?: EffetOrdre['courriers'];
  /** The event frees something of what is taken, not only what was available before. */
  isDebloque: boolean;
  /** The event is still to be proved. */
  isSansPapiers: boolean;
  /** The notary's bank details go with it. */
  hasRibNotaire: boolean;
  /** The notary's bank details are missing. */
  isRibManquant: boolean;
  /** What of it is taxed with the income, but for the gains in it, which are taxed apart. */
  imposable: number;
  /** The income tax on it, as a text's key. */
  impots?: string;
  destination: 'compte' | 'cheque' | 'notaire' | 'employeur';
  /** Masked; empty without one. */
  compte: string;
}

export interface ContexteOrdre {
  reponses: ReponsesRachat;
  cartes: readonly CarteRachat[];
  retrait: Retrait;
  /** The event that releases locked money. */
  cas?: string;
  /** How the saver wants to be paid. */
  mode: CompteRachat;
  compte: string;
  /** All that can be withdrawn without any event. */
  disponible: number;
}

const TYPES = { TOTAL: 'TOTAL', 'TOTAL-VVDF': 'TOTAL_NON_IR', PARTIEL: 'PARTIEL' } as const;

export function getOrdre(contexte: ContexteOrdre): OrdreRachat {
  const { reponses, cartes, retrait, cas, mode, compte, disponible } = contexte;
  const destinations: Record<CompteRachat, OrdreRachat['destination']> = {
    PRELEV: compte ? 'compte' : 'cheque',
    NOTAIRE: 'notaire',
  };
  const destination = destinations[mode];
  const isNotaire = destination === 'notaire';
  const { depart } = reponses;
  const { documents, reglement } = getPreuve(reponses);
  const blocs = cartes.map((carte) => ({
    carte,
    lignes: carte.plans.flatMap((plan) => getLignesRachat(plan, retrait)),
  }));
  const lignes = blocs.flatMap((bloc) => bloc.lignes);
  const seuils = cartes
    .flatMap(({ plans }) => plans)
    .flatMap((plan) => plan.fonds.map((fonds) => ({ plan, fonds, cle: cleOf(plan.idDispositif, fonds.idFonds) })))
    .flatMap(({ plan, fonds, cle }) => {
      const siennes = lignes.filter((ligne) => cleOf(ligne.idDispositif, ligne.idFonds) === cle);
      const seuil = getSeuil(plan, fonds, retrait.seuils);
      if (!siennes.length || !seuil) return [];
      const montant = getSomme(siennes.map((ligne) => ligne.montant));
      const parts = getSomme(
        siennes.map((ligne) => ligne.nbParts),
        getPrecisionParts(fonds),
      );
      return { cle, libelle: fonds.nomExact, montant, parts, seuil };
    });
  const sommeImposee = (impot: Impot) =>
    getSomme(
      cartes
        .flatMap(({ plans }) => plans)
        .flatMap((plan) =>
          lignes
            .filter(({ idDispositif }) => idDispositif === plan.idDispositif)
            .filter(({ avoirs }) => getImpot(plan, avoirs === 'INDISPO' ? cas : undefined) === impot)
            .map(({ montant }) => montant),
        ),
    );
  const imposable = sommeImposee('tout');
  const isDebloque = lignes.some(({ avoirs }) => avoirs === 'INDISPO');
  const debloque = getSomme(lignes.map(({ avoirs, montant }) => (avoirs === 'INDISPO' ? montant : 0)));
  const bloques = cartes.flatMap(({ plans }) => plans.flatMap(({ fonds }) => fonds.map((f) => f.mtBrutIndispo)));
  const resteBloque = retrait.avoirs === 'DISPO' ? 0 : getReste(getSomme(bloques), [debloque]);
  const sansArrondi = getSomme(cartes.flatMap(({ plans }) => plans.map((plan) => getDemande(plan, retrait))));
  const isSansPapiers = isDebloque && !documents?.idLotUpload;
  // A notary's bank details go with the papers of the event: alone they would be taken for all of them.
  const idLotUpload = documents?.idLotUpload ?? (isNotaire && !isSansPapiers ? reglement?.idLotUpload : undefined);
  const hasRibNotaire = isNotaire && !!idLotUpload && idLotUpload === reglement?.idLotUpload;
  return {
    demande: {
      type: TYPES[retrait.choix],
      avoirs: retrait.avoirs,
      instructions: lignes.map(({ libelleFonds: _libelleFonds, ...instruction }) => instruction),
      ...(destination === 'cheque' && { typePaiement: 'CHQOUT' }),
      ...(depart?.parcours === 'TOTAL' && {
        idSousMotif: depart.idSousMotif,
        dateMotif: toDateQuery(depart.date),
        idLotUpload,
        flagAttestationSimplifiee: documents?.flagAttestationSimplifiee,
        modeReglement: mode,
      }),
    },
    blocs: blocs.filter((bloc) => bloc.lignes.length),
    sansArrondi,
    seuils,
    isDebloque,
    debloque,
    resteBloque,
    isSansBesoin: isDebloque && resteBloque > 0 && sansArrondi <= disponible,
    isSansPapiers,
    hasRibNotaire,
    isRibManquant: isNotaire && !isSansPapiers && !hasRibNotaire,
    imposable,
    impots: imposable ? 'rachat#ui.page.rachat.recap.impot_montant' : sommeImposee('gains') ? IMPOT_GAINS : undefined,
    destination,
    compte,
  };
}

/** The request as it can be simulated: a line that waits for a price has no date, unless all do. */
export function getDemandeSimulable<T extends Pick<DemandeRachat, 'instructions'>>(demande: T): T {
  const sansSeuil = demande.instructions.filter(({ seuil }) => !seuil);
  return sansSeuil.length ? { ...demande, instructions: sansSeuil } : demande;
}

/** What it takes from plans. */
export const getMouvement = ({ blocs }: OrdreRachat): Mouvement => ({
  ventes: blocs
    .flatMap(({ lignes }) => lignes)
    .map(({ avoirs, ...ligne }) => ({ ...ligne, isLibere: avoirs === 'INDISPO' })),
  achats: [],
});

/** The employer may pay: all must be lent to it for a full withdrawal, some of it for a part. */
export function isPeutEtrePayeParEmployeur({ demande: { type }, blocs }: OrdreRachat): boolean {
  const lignes = blocs.flatMap((bloc) => bloc.lignes);
  return type === 'PARTIEL' ? lignes.some(isPrete) : lignes.length > 0 && lignes.every(isPrete);
}

/** The employer pays all that was simulated: nobody needs an account. */
export const isPayeParEmployeur = (operations: readonly Pick<Operation, 'reglements'>[]) =>
  operations.length > 0 &&
  operations.every(({ reglements }) => !!reglements?.length && reglements.every(({ type }) => type === 'ENTPAY'));
