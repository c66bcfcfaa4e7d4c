import { type Plan } from '../dispositifs/dispositifs.model';
import { getLignesAdresse } from '../individu/adresse';
import { type Individu } from '../individu/individu.model';
import { getGestion } from '../dispositifs/plan';
import { getPoche } from '../dispositifs/poches';
import { getFamille } from '../dispositifs/types';
import { isAchatLogement } from '../juridique/juridique-utils';
import { type Delai, type EffetOrdre, getEcheancesVendues, getFinAnnulation, type Vente } from '../flux/effet';
import { getImpot } from '../rachat/impot';
import { getAVenir, getJour, getLatest, getPrixAttendu, isJour } from '../utils/dates';
import { masquerIban } from '../utils/iban';
import { getSeul, groupBy } from '../utils/lists';
import { getArrondis, getReste, getSomme } from '../utils/money';
import { getBlocageApproche, getBlocageFonds, type Retraite } from '../versement/plans';
import { getLimite, getPageBulletin, isLimitePassee, JOURS_EXONERES } from './lettres';
import { getOrdreSeuil, isSansPapiers, isSeuilAttendu } from './chronologie';
import { getGenre, isDejaSuivi } from './genres';
import { getCleLibelle, getNomPlan } from './libelle';
import { type Instruction, type Operation, type Reglement } from './operation.model';
import { isComptabilisee } from './etat';
import {
  getAjout,
  getBrut,
  getCotes,
  getCreanciers,
  getDetailFrais,
  getDettesPayees,
  getFraisSansTaxes,
  getMontantConnu,
  getMontantInstruction,
  getMoyen,
  getNetConnu,
  getRetenues,
  getTaxes,
  hasPaiement,
  isArgentNeuf,
  isEcheanceAVendre,
  isEntrant,
  isPaiementAttendu,
  isParEntreprise,
  isPourTiers,
  isPrimeOuJours,
  isRetrait,
} from './reglements';

export type Depart = NonNullable<EffetOrdre['depart']>;
type Paiement = NonNullable<Depart['paiements']>[number];
type Arrivee = NonNullable<EffetOrdre['arrivees']>[number];

export const JOURNAL = 'journal#ui.page.journal.';
const PILOTE = `${JOURNAL}ins.pilote`;
const CINQ_ANS = `${JOURNAL}ins.cinq_ans`;
const PARTS = 6;
const LIEUX: Partial<Record<Reglement['type'], Arrivee['type']>> = {
  VIROUT: 'compte',
  CBQOUT: 'carte',
  CHQOUT: 'cheque',
  ENTPAY: 'employeur',
};

type Epargnant = Retraite & Pick<Individu, 'adressePrincipaleDto'>;

/** The effect of an operation on the saver's money, as it is recorded: a line for each pocket. */
export function getEffet(operation: Operation, plans: readonly Plan[] = [], epargnant?: Epargnant): EffetOrdre {
  const [vendues, placees] = getMouvements(operation);
  const [vente, achat] = [vendues, placees].map((lignes) =>
    getSeul(lignes.map(({ dateVlExecution }) => dateVlExecution)),
  );
  const depart = getDepart(operation, vendues, plans);
  const isAVendre = isEcheanceAVendre(operation);
  const effet: EffetOrdre = {
    isFait: isComptabilisee(operation),
    depart: depart && { ...depart, echeances: getEcheances(operation, vendues, plans) },
    ajout: getAjout(operation),
    prelevements: getPrelevements(operation, depart),
    frais: getFrais(operation),
    detailFrais: getDetailFrais(operation),
    dettes: getDettesPayees(operation),
    creanciers: getCreanciers(operation),
    impots: getImpots(operation),
    arrivees: getArrivees(operation, placees, plans, epargnant).map((arrivee) =>
      verrouiller(
        isAVendre && arrivee.type !== 'garde' ? { ...arrivee, isEstime: true } : arrivee,
        operation,
        plans,
        epargnant,
      ),
    ),
    seuil: getSeuil(operation),
    dates: { vente, achat },
  };
  // Where it is left out, a confirmation keeps what was signed.
  if (!operation.operationAnnulable) return effet;
  return { ...effet, annulable: getFinAnnulation({ ...effet, annulable: getAnnulable(operation) }) };
}

/** A letter can be answered anew until its deadline. */
function getAnnulable(operation: Operation): Delai | undefined {
  if (isDejaSuivi(operation)) return undefined;
  if (!getPageBulletin(operation)) return getGenre(operation).ordre === 'versement' ? 'avant_achat' : 'avant_vente';
  const limite = getLimite(operation);
  return isJour(limite) && !isLimitePassee(operation) ? limite : undefined;
}

/** What a letter pays by cheque may cost something: as long as that has not left, no fee on record is not "none". */
function getFrais(operation: Operation): number | undefined {
  const { reglements = [] } = operation;
  const isAVenir = getGenre(operation).lettre && reglements.some((un) => un.type === 'CHQOUT' && !un.dateEmission);
  const frais = operation.frais && getFraisSansTaxes(operation);
  return isAVenir ? frais || undefined : frais;
}

/** Sales are always accounted for. Of savings that fall due a part may stay where it is: each levy tells itself. */
function getPrelevements(operation: Operation, depart?: Depart): number | undefined {
  if (getGenre(operation).lettre === 'echeance') return getTaxes(operation);
  const paye = getNetConnu(operation);
  const isSource = depart?.type === 'vente' || depart?.type === 'brut';
  return isSource && depart.montant && paye
    ? Math.max(0, getReste(depart.montant, [paye, getFraisSansTaxes(operation)]))
    : undefined;
}

/** A retirement plan gets more days than go untaxed. */
function hasJoursImposes(operation: Operation): boolean {
  const lignes = getRetenues(operation);
  const getMontant = (siennes: readonly Instruction[]) => getSomme(siennes.map(({ montantNet }) => montantNet));
  const jours = getSomme([operation.cetNbJoursSaisi, operation.cetNbJoursAbdSaisi]);
  const retraite = lignes.filter((ligne) => getFamille(ligne) === 'er');
  return Object.values(groupBy(retraite, 'libelleDispositifMetier')).some(
    (siennes) => getArrondis((jours * getMontant(siennes)) / getMontant(lignes), 2) > JOURS_EXONERES,
  );
}

/** What the saver still pays with the income tax: how much rests on all that the year brings. */
function getImpots(operation: Operation): string | undefined {
  const { typeAvoirs, codeMotifDeblocage } = operation;
  if (getGenre(operation).lettre === 'prime') return hasPaiement(operation) ? `${JOURNAL}impots.prime` : undefined;
  if (hasJoursImposes(operation)) return `${JOURNAL}impots.jours`;
  if (!isRetrait(operation)) return undefined;
  const impots = getRetenues(operation).map((ligne) =>
    // No event has released what was available before.
    getImpot(ligne, typeAvoirs === 'DISPO' ? undefined : codeMotifDeblocage),
  );
  const du = (['tout', 'gains'] as const).find((impot) => impots.includes(impot));
  return du && `${JOURNAL}impots.${du}`;
}

/** How a payment came. */
export function payerPar(code?: string): Pick<Paiement, 'type' | 'notes'> {
  const moyen = getMoyen(code);
  if (moyen?.argent === 'preleve') return { type: 'prelevement' };
  return { type: 'versement', notes: moyen && [`${JOURNAL}ins.moyen.${moyen.nom}`] };
}

/** The instructions that sell, and those that buy: money that comes from or goes to somewhere else is in neither. */
function getMouvements(operation: Operation): [vendues: Instruction[], placees: Instruction[]] {
  const { reglements = [] } = operation;
  const { de, vers, lettre, parts, montant } = getGenre(operation);
  const isEcheance = lettre === 'echeance';
  const isSortante =
    vers !== 'epargne' || (!isPrimeOuJours(operation) && ['CHQOUT', 'VIROUT'].includes(reglements[0]?.type));
  /** A dividend that is paid out sells nothing. */
  const isVente = ({ nombreDeParts }: Instruction) => parts !== 'nommees' || !!nombreDeParts;
  // Before the cheque, the card or the papers have come there is no price. A letter has one day for all that it does.
  const isSansJour =
    isComptabilisee(operation) ||
    isPaiementAttendu(operation) ||
    isSeuilAttendu(operation) ||
    isSansPapiers(operation) ||
    !!getPageBulletin(operation);
  // Parts that are only counted anew move no money.
  const lignes = parts === 'recomptees' ? [] : getRetenues(operation);
  const [vendues, placees] = (['Source', 'Cible'] as const).map((sens) =>
    lignes
      .filter(({ indicateurArbitrage }) => (indicateurArbitrage ?? (isSortante ? 'Source' : 'Cible')) === sens)
      .map((ligne) => ({
        ...ligne,
        dateVlExecution: isSansJour || ligne.dateVlReel ? undefined : getPrixAttendu(ligne.dateVlExecution),
        ...(isEcheance && {
          montantNet: getReste(getMontantInstruction(ligne, operation), [ligne.montantAbondementNet]),
        }),
        // Nothing but the employer's money: no part of it is told apart.
        ...(montant === 'abondement' && { origineAvoirs: undefined }),
      })),
  );
  return [
    isEcheance || de === 'ailleurs' ? [] : vendues.filter(isVente),
    vers === 'ailleurs' ? [] : placees.filter((ligne) => ligne.type !== 'RACH_TIT'),
  ];
}

function getDepart(operation: Operation, vendues: Instruction[], tenus: readonly Plan[]): Depart | undefined {
  const { reglements = [], operationCollective: collective } = operation;
  const genre = getGenre(operation);
  const montantBrut = getBrut(operation);
  const entrants = reglements.filter(isEntrant);
  if (vendues.length && !entrants.length) {
    const plans = [...new Set(vendues.map((ligne) => getNomPlan(ligne, tenus)))];
    const isUnePoche = new Set(vendues.map((ligne) => getNotesPoche(ligne, tenus).join())).size === 1;
    const ventes = parFonds(vendues).map((siennes): Vente => ({
      libelle: siennes[0].nomFonds ?? '',
      plan: plans.length > 1 ? getNomPlan(siennes[0], tenus) : undefined,
      notes: isUnePoche ? undefined : getNotesPoche(siennes[0], tenus),
      ...getExecution(siennes),
    }));
    // Without the price of one fund the sum is not known.
    const isConnu = ventes.every(({ montant }) => montant);
    const montant = montantBrut || (isConnu ? getSomme(ventes.map((vente) => vente.montant)) : 0);
    return {
      type: 'vente',
      montant,
      libelle: plans.join(', '),
      notes: isUnePoche ? getNotesPoche(vendues[0], tenus) : undefined,
      ventes,
    };
  }
  const { montant } = getMontantConnu(operation);
  if (!montant || genre.montant === 'abondement') return undefined;
  const paiements = entrants.map((entrant): Paiement => {
    const recu = { montant: entrant.montant ?? 0, libelle: getCompte(entrant) };
    if (isParEntreprise(entrant)) return { ...recu, type: 'entreprise', libelle: entrant.nomBeneficiaire };
    const par = payerPar(entrant.type);
    return genre.isTransfert ? { ...recu, ...par, type: 'ailleurs' } : { ...recu, ...par };
  });
  if (paiements.length > 1) return { type: genre.isTransfert ? 'ailleurs' : 'apport', montant, libelle: '', paiements };
  if (paiements.length) return { ...paiements[0], montant };
  if (genre.lettre === 'echeance') {
    return { type: 'origine', montant, libelle: getNomOrigine(operation, tenus), detail: collective?.libelleFonds1 };
  }
  if (genre.de === 'epargnant') return { type: 'versement', montant, libelle: '' };
  if (genre.de === 'entreprise') {
    const brut = Number(montantBrut) > montant ? montantBrut : undefined;
    return { type: 'origine', montant, brut, libelle: '', notes: [getCleLibelle(operation, 'details')] };
  }
  return montantBrut && montantBrut !== montant ? { type: 'brut', montant: montantBrut, libelle: '' } : undefined;
}

/**
 * The due dates of what a switch sells, where the plan keeps others of the same fund. Whether they were chosen tells no
 * record.
 */
function getEcheances(operation: Operation, vendues: readonly Instruction[], plans: readonly Plan[]) {
  const demande = operation.dateDeLaDemande ? getJour(operation.dateDeLaDemande) : undefined;
  const toJours = (jours: readonly (string | undefined)[]) =>
    getEcheancesVendues(
      jours.map((jour) => (jour ? getJour(jour) : '')),
      demande,
    );
  const isConnue = vendues.every(({ dateEcheance }) => dateEcheance);
  if (getGenre(operation).ordre !== 'arbitrage' || isComptabilisee(operation) || !isConnue) return undefined;
  const vendus = toJours(vendues.map(({ dateEcheance }) => dateEcheance));
  const tenues = plans.flatMap(({ idDispositif, positionsSalarieFondsDto }) =>
    positionsSalarieFondsDto
      .filter(({ idFonds }) => vendues.some((une) => une.idDispositif === idDispositif && une.idFonds === idFonds))
      .flatMap((fonds) => fonds.positionSalarieFondsEchDto.map(({ dtEcheance }) => dtEcheance)),
  );
  return toJours(tenues).some((jour) => !vendus.includes(jour)) ? vendus : undefined;
}

/** The plan in which savings fall due. */
const getNomOrigine = ({ operationCollective: collective }: Operation, plans: readonly Plan[]) =>
  getNomPlan({ idDispositif: collective?.idDispositif1, nomDispositif: collective?.titreDispositif1 }, plans);

/** The account, as its owner recognises it. */
const getCompte = ({ nomBeneficiaire, particularite, iso = '', bban }: Reglement) =>
  [nomBeneficiaire, particularite === 'INDIV' && bban ? masquerIban(iso + bban) : ''].filter(Boolean).join(', ');

/** The purchase of a home is paid to the notary. */
const getTiers = ({ codeMotifDeblocage }: Operation) => (isAchatLogement(codeMotifDeblocage) ? 'notaire' : 'tiers');

/** What savings that fall due pay out, also before it is settled. */
function getRegle(operation: Operation): number | undefined {
  const lignes = getRetenues(operation).filter(({ type }) => type === 'RACH_TIT');
  if (getGenre(operation).lettre !== 'echeance' || !lignes.length) return undefined;
  const brut = operation.montantBrutRegle || getSomme(lignes.map((ligne) => getMontantInstruction(ligne, operation)));
  return getReste(brut, [getTaxes(operation), getFraisSansTaxes(operation)]);
}

/** Who is paid, and where. Nobody knows whether the address of today is that of a cheque that has left. */
const getDestinataire = (reglement: Reglement, epargnant?: Epargnant) =>
  [
    getCompte(reglement),
    ...(reglement.type === 'CHQOUT' && !reglement.dateEmission
      ? getLignesAdresse(epargnant?.adressePrincipaleDto)
      : []),
  ]
    .filter(Boolean)
    .join(', ');

/** Where money arrives: paid out, placed, or left where it was. */
function getArrivees(
  operation: Operation,
  placees: Instruction[],
  plans: readonly Plan[],
  epargnant?: Epargnant,
): Arrivee[] {
  const { reglements = [], specifiqueEcheanceLegale: echue, operationCollective: collective } = operation;
  const payes = reglements.filter((reglement) => LIEUX[reglement.type]);
  const autre = isPourTiers(operation)
    ? getTiers(operation)
    : getGenre(operation).isTransfert
      ? 'transfert'
      : undefined;
  const recu = isRetrait(operation) ? getMontantConnu(operation).montant : getRegle(operation);
  const inconnu = getReste(
    recu ?? 0,
    payes.map(({ montant }) => montant),
  );
  const arrivees = [
    ...payes.map((reglement): Arrivee => {
      const destinataire = getDestinataire(reglement, epargnant);
      // What was lent to the employer comes back to the saver alone.
      const type = (reglement.type !== 'ENTPAY' && autre) || LIEUX[reglement.type]!;
      const entreprise = type === 'employeur' ? (collective?.nomEntreprise ?? '') : undefined;
      return {
        type,
        montant: reglement.montant ?? inconnu,
        libelle: entreprise ?? destinataire,
        detail: entreprise ? undefined : destinataire,
        notes: type === autre && autre !== 'transfert' && !reglement.bban ? [`${JOURNAL}ins.compte_tiers`] : undefined,
      };
    }),
    ...(recu && !payes.length ? [{ type: 'compte' as const, montant: recu, libelle: '' }] : []),
    ...grouper(placees, ({ type, idDispositif, naturePoche, modeDeGestion }) =>
      [type === 'REINV', idDispositif, naturePoche, modeDeGestion].join(),
    ).map((siennes) => getPlacement(siennes, plans)),
  ];
  const { montantBrutReinvesti, montantBrutArbitre, montantBrutRegle } = operation;
  // The record may know how much has left, and not where it went.
  const partis = arrivees.length
    ? [getTaxes(operation), getFraisSansTaxes(operation), ...arrivees.map(({ montant }) => montant)]
    : [montantBrutReinvesti, montantBrutArbitre, montantBrutRegle];
  const garde = getReste(echue?.montantSource ?? 0, partis);
  return garde > 0
    ? [...arrivees, { type: 'garde', montant: garde, libelle: getNomOrigine(operation, plans) }]
    : arrivees;
}

/**
 * Until when a plan locks what it got, as it was told before: the record may say so, or what the plan holds by now. Savings that
 * only move keep their days, but in a retirement plan.
 */
function verrouiller(arrivee: Arrivee, operation: Operation, plans: readonly Plan[], epargnant?: Retraite): Arrivee {
  const isSien = ({ idDispositif }: { idDispositif: string }) => idDispositif === arrivee.idDispositif;
  // The saver may hold nothing in it yet: its type tells enough of a retirement plan.
  const plan = plans.find(isSien) ?? operation.instructions?.find(isSien);
  if (!plans.length || !plan || arrivee.type !== 'place') return arrivee;
  const isRebloque = !!arrivee.notes?.includes(CINQ_ANS);
  const isPourRetraite = getFamille(plan) === 'er' && isEpargneSalariale(operation, plans);
  if (!isArgentNeuf(operation) && !isRebloque && !isPourRetraite) return arrivee;
  const isAttendu = isPaiementAttendu(operation);
  const jours = isAttendu ? [] : getJoursPlacement(operation, arrivee);
  const dernier = getLatest(jours);
  const suppose = isAttendu
    ? getBlocageApproche(plan, plans, epargnant)
    : getBlocageFonds(plan, plans, epargnant, jours);
  // Savings that only move into the same plan have none.
  const inscrit = getSeul(getLignesPlacees(operation, arrivee).flatMap(({ dateEcheance }) => dateEcheance ?? []));
  const fin = inscrit && (typeof suppose === 'number' || isJour(suppose)) ? getJour(inscrit) : suppose;
  // Some years are over with the last of them.
  const jour = typeof fin === 'number' && dernier ? `${Number(dernier.slice(0, 4)) + fin}-12-31` : fin;
  const blocage = isJour(jour) && !getAVenir(jour) ? undefined : fin;
  return { ...arrivee, blocage, notes: blocage ? arrivee.notes?.filter((note) => note !== CINQ_ANS) : arrivee.notes };
}

/** What brings its money to a plan. */
const getLignesPlacees = (operation: Operation, { idDispositif }: Arrivee) =>
  getRetenues(operation).filter(
    (ligne) =>
      ligne.idDispositif === idDispositif && ligne.indicateurArbitrage !== 'Source' && ligne.type !== 'RACH_TIT',
  );

/** The days at whose prices a plan gets its money, where they are known: it is locked from then on. */
function getJoursPlacement(operation: Operation, arrivee: Arrivee): (string | undefined)[] {
  const { dateComptabilisation, datePrevComptaFCP, datePrevComptaCCB } = operation;
  const prevu = dateComptabilisation ?? getLatest([datePrevComptaFCP, datePrevComptaCCB]);
  return getLignesPlacees(operation, arrivee).map(
    ({ dateVlReel, dateVlExecution }) => dateVlReel ?? dateVlExecution ?? prevu,
  );
}

/** Savings that fall due, or that a switch takes out of another kind of plan than those for retirement. */
function isEpargneSalariale(operation: Operation, plans: readonly Plan[]): boolean {
  const { lettre, ordre } = getGenre(operation);
  const { ventes } = getCotes(getRetenues(operation));
  const isRetraite = (vente: Instruction) =>
    getFamille(plans.find(({ idDispositif }) => idDispositif === vente.idDispositif) ?? vente) === 'er';
  return lettre === 'echeance' || (ordre === 'arbitrage' && ventes.length > 0 && !ventes.some(isRetraite));
}

/** How money in a pocket of a plan is managed, and its kind, where its name tells none. */
function getNotesPoche(ligne: Instruction, plans: readonly Plan[] = []): string[] {
  const plan = plans.find(({ idDispositif }) => idDispositif === ligne.idDispositif);
  return [
    ...(getGestion(ligne.modeDeGestion) === 'pilote' ? [PILOTE] : []),
    ...(ligne.naturePoche && plan?.nomExact === plan?.nom ? [`${JOURNAL}op.dispo_pacte_${getPoche(ligne)}`] : []),
  ];
}

/** The pocket of a plan, under its own management. */
function getPlacement(placees: Instruction[], plans: readonly Plan[]): Arrivee {
  const [{ type, idDispositif }] = placees;
  const plan = plans.find((tenu) => tenu.idDispositif === idDispositif) ?? placees[0];
  const isRebloque = type === 'REINV' && getFamille(plan) === 'es';
  const fonds = parFonds(placees).map((siennes) => ({
    idFonds: siennes[0].idFonds ?? '',
    libelleFonds: siennes[0].nomFonds ?? '',
    SRRI: siennes[0].fondsRisque,
    ...getExecution(siennes),
  }));
  return {
    type: 'place',
    idDispositif,
    libelle: getNomPlan(placees[0], plans),
    notes: [...getNotesPoche(placees[0], plans), ...(isRebloque ? [CINQ_ANS] : [])],
    montant: getSomme(fonds.map(({ montant }) => montant)),
    fonds,
  };
}

const grouper = (lignes: Instruction[], cleOf: (ligne: Instruction) => string) =>
  Object.values(
    groupBy(
      lignes.map((ligne) => ({ ligne, cle: cleOf(ligne) })),
      'cle',
    ),
  ).map((siennes) => siennes.map(({ ligne }) => ligne));
/** Funds without an id are not known to be the same. */
const parFonds = (lignes: Instruction[]) =>
  grouper(lignes, (ligne) =>
    [ligne.idDispositif, ...getNotesPoche(ligne), ligne.idFonds ?? ligne.codeFonds ?? `/${ligne.idInstruction}`].join(),
  );

/** The instructions of one fund, summed. Figures may come as text. */
function getExecution(lignes: Instruction[]) {
  const sum = (siennes: Instruction[], champ: keyof Instruction, decimals = PARTS) =>
    getSomme(
      siennes.map((ligne) => Number(ligne[champ] ?? 0)),
      decimals,
    );
  const ajoutees = (siennes: Instruction[]) => siennes.filter(({ origineAvoirs }) => origineAvoirs === 'ABD');
  const getParts = (siennes: Instruction[]) => {
    const ajout = sum(siennes, 'nombreDePartsAbdt');
    return {
      parts: getSomme([sum(siennes, 'nombreDeParts'), ajout], PARTS),
      ajout: getSomme([sum(ajoutees(siennes), 'nombreDeParts'), ajout], PARTS),
    };
  };
  const ajout = sum(lignes, 'montantAbondementNet', 2);
  const montant = getSomme([sum(lignes, 'montantNet', 2), ajout]);
  const { parts } = getParts(lignes);
  const appliques = lignes.filter(({ dateVlReel, vlReel }) => dateVlReel && Number(vlReel));
  // A day that is not known may be the first.
  const attendus = lignes.flatMap(({ dateVlReel, dateVlExecution }) => (dateVlReel ? [] : (dateVlExecution ?? '')));
  const [jour, ...ensuite] = [...new Set(attendus)].sort();
  return {
    montant,
    ajout: getSomme([sum(ajoutees(lignes), 'montantNet', 2), ajout]),
    parts,
    part: montant || parts ? undefined : sum(lignes, 'pourcentage', 2),
    jour: jour || undefined,
    ensuite: ensuite.length ? ensuite : undefined,
    prix: Object.entries(groupBy(appliques, 'dateVlReel'))
      .sort(([a], [b]) => a.localeCompare(b))
      .map(([jour, siennes]) => ({ jour, vl: Number(siennes[0].vlReel), ...getParts(siennes) })),
  };
}

/** The price that the order waits for. */
function getSeuil(operation: Operation): EffetOrdre['seuil'] {
  const ordre = getOrdreSeuil(operation);
  if (!ordre?.coursLimite) return undefined;
  const { idFonds, idSousJacent: id = '', libelleSousJacent: libelle, sensDeclenchement, coursLimite: seuil } = ordre;
  const type = id === idFonds ? 'VPP' : 'ACTION';
  return { instrument: { id, type, libelle, sensPlancher: sensDeclenchement === 'PLANCHER' }, seuil };
}
