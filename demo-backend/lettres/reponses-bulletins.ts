import type {
  BulletinEnregistre,
  ChoixEcheance,
  ChoixJours,
  ChoixPrime,
  LigneInstruction,
} from '../../src/app/core/operation/lettres.ts';
import { abonder, consommer, prelevementsOf } from '../argent/abondement.ts';
import { fondsOf, idFondsDe } from '../argent/fonds.ts';
import type { Instruction, Operation, Reglement } from '../../src/app/core/operation/operation.model.ts';
import { defautOf, isDisponible, montantOf, partager, round, somme } from '../argent/portefeuille.ts';
import { modifier } from '../commun/modifier.ts';
import { Refus } from '../commun/refus.ts';
import type { Avoir, Saver } from '../commun/saver.ts';
import { departOf } from '../ordres/jours-ordre.ts';
import { avoirsLibres, Ordre } from '../ordres/ordres.ts';
import { compteOf, versCompte } from '../ordres/rachats.ts';
import { bulletinARemplir } from './bulletins.ts';

const recu = ({ statut, idOpeInd, idEnt, operationCollective, dateDeLaDemande }: Operation): Recu => ({
  data: { statut, idOpeInd, idEnt, nomEntreprise: operationCollective?.nomEntreprise, dateDeLaDemande },
});
interface Recu {
  data: BulletinEnregistre;
}

const sommeOf = (lignes: readonly LigneInstruction[]) => somme(lignes.map(({ valeur }) => valeur));

function verifierLignes(lignes: readonly LigneInstruction[]) {
  if (lignes.some(({ valeur }) => !(valeur > 0) || round(valeur) !== valeur))
    throw new Refus(422, 'Un montant manque.');
}

function reglementOf(saver: Saver, type: Reglement['type'], montant: number): Reglement {
  const { individu } = saver;
  if (type === 'VIROUT' && !compteOf(saver))
    throw new Refus(422, 'Aucun compte pour ce paiement.', 'There is no account for this payment.');
  const compte = type === 'VIROUT' && { particularite: 'INDIV', ...versCompte(saver) };
  return { type, montant, nomBeneficiaire: `${individu.prenom} ${individu.nom}`, ...compte };
}

/** A bonus, or days. */
export function repondreBulletin(saver: Saver, id: string, choix: ChoixPrime | ChoixJours): Recu {
  const bulletin = bulletinARemplir(saver, id);
  return 'nombreJours' in choix ? placerJours(saver, bulletin, choix) : placerPrime(saver, bulletin, choix);
}

export function placerPrime(saver: Saver, bulletin: Operation, { reglement, instructions }: ChoixPrime): Recu {
  const { montantBrut = 0, montantNet = 0, casDeGestion, operationCollective } = bulletin;
  verifierLignes(instructions);
  const investi = sommeOf(instructions);
  if (somme([investi, reglement?.montant ?? 0]) !== montantNet || (reglement && !(reglement.montant > 0))) {
    throw new Refus(422, 'Les montants ne font pas la prime.');
  }
  const isPlacable = casDeGestion === 'RSP' && !!defautOf(saver.plans, bulletin.idEnt, 'RSP');
  const taux = isPlacable ? (operationCollective?.tauxInvestissementMinimumRSP ?? 0) : 0;
  if (investi < round((montantNet * taux) / 100))
    throw new Refus(422, `Au moins ${taux} % doivent être placés.`, `At least ${taux}% must be invested.`);

  const ordre = new Ordre(saver);
  for (const { idDispositif, idFonds, valeur: montant } of instructions) {
    ordre.acheter({ idDispositif, idFonds, montant });
  }
  const ajout = abonder(saver, instructions, departOf(bulletin));
  for (const { idDispositif, idFonds, mtAbondementNet: montant } of ajout.listeAbondementSimulationDetails) {
    if (montant) ordre.acheter({ idDispositif, idFonds, montant, origineAvoirs: 'ABD' });
  }
  consommer(saver, ajout);
  return recu(
    ordre.repondre(bulletin, {
      montantBrutAbondement: ajout.mtAbondementBrut,
      montantNetAbondement: ajout.mtAbondementNet,
      frais: prelevementsOf(somme([montantBrut, -montantNet, ajout.mtAbondementBrut, -ajout.mtAbondementNet])),
      reglements: reglement ? [reglementOf(saver, reglement.type, reglement.montant)] : [],
    }),
  );
}

/** The value of a day, where the letter does not say it. */
const TAUX = 150;

function placerJours(saver: Saver, bulletin: Operation, choix: ChoixJours): Recu {
  const { cetNbJoursTransferables = 0, cetNbJoursTransferablesAbd = 0, cetTauxJournalier = TAUX } = bulletin;
  const { valType, instructions, nombreJours, nombreJoursAbd } = choix;
  const isTrop = nombreJours > cetNbJoursTransferables || nombreJoursAbd > cetNbJoursTransferablesAbd;
  if (nombreJours < 0 || nombreJoursAbd < 0 || isTrop || !(nombreJours + nombreJoursAbd)) {
    throw new Refus(422, "Ce nombre de jours n'est pas possible.");
  }
  verifierLignes(instructions);
  const lignes = instructions.filter(({ origineAvoirs }) => !origineAvoirs);
  const copies = instructions.filter(({ origineAvoirs }) => origineAvoirs === 'ABD');
  const total = valType === 'pourcentage' ? 100 : round((nombreJours + nombreJoursAbd) * cetTauxJournalier);
  if (sommeOf(lignes) !== total || (nombreJoursAbd ? sommeOf(copies) !== total : copies.length)) {
    throw new Refus(422, 'Les parts ne font pas le total.');
  }
  const ordre = new Ordre(saver);
  const montantNet = round((nombreJours + nombreJoursAbd) * cetTauxJournalier);
  const valeur = round(nombreJours * cetTauxJournalier);
  for (const [montant, parts] of [
    [valeur, lignes],
    [round(montantNet - valeur), copies],
  ] as const) {
    const montants = partager(
      montant,
      parts.map(({ valeur }) => valeur),
    );
    for (const [i, { idDispositif, idFonds, origineAvoirs = 'VV' }] of parts.entries()) {
      if (montants[i]) ordre.acheter({ idDispositif, idFonds, montant: montants[i], origineAvoirs });
    }
  }
  const saisie = { cetNbJoursSaisi: nombreJours, cetNbJoursAbdSaisi: nombreJoursAbd };
  return recu(ordre.repondre(bulletin, { ...saisie, montantNet, reglements: [] }));
}

/** Money that falls due. What the saver did not choose of the offer is no longer shown. */
export function repondreEcheance(saver: Saver, id: string, choix: ChoixEcheance): Recu {
  const bulletin = bulletinARemplir(saver, id);
  return placerEcheance(saver, modifier(bulletin, lireBulletin(saver, bulletin)), choix);
}

export function placerEcheance(saver: Saver, bulletin: Operation, choix: ChoixEcheance): Recu {
  const { montantSource = 0, nbPartsSource = 0 } = bulletin.specifiqueEcheanceLegale ?? {};
  const parts = new Map(choix.instructions.map((ligne) => [ligne.idInstruction, Number(ligne.pourcentage)]));
  const offres = bulletin.instructions ?? [];
  const choisies = offres.filter(({ idInstruction }) => parts.has(idInstruction));
  const total = somme([...parts.values(), choix.pourcentageDefaut]);
  const isPlace = choisies.some(({ type }) => type !== 'RACH_TIT');
  if (choisies.length !== parts.size || [...parts.values()].some((part) => !(part > 0))) {
    throw new Refus(422, "Ce choix n'est pas proposé.");
  }
  if (isPlace ? total !== 100 : Math.abs(total - 100) > 0.011) throw new Refus(422, 'Les parts ne font pas le total.');

  const ordre = new Ordre(saver);
  const choisis = partager(round((montantSource * (100 - choix.pourcentageDefaut)) / 100), [...parts.values()]);
  const montants = new Map([...parts.keys()].map((idInstruction, i) => [idInstruction, choisis[i]]));
  if (choisies.length) {
    const source = sourceOf(bulletin);
    const { precisionParts } = fondsOf(source.idFonds);
    const nbParts = round((nbPartsSource * (100 - choix.pourcentageDefaut)) / 100, precisionParts || 4);
    const [vendu] = ordre.vendre({ ...source, nbParts, avoirs: 'DISPO' });
    for (const { idInstruction, type, idDispositif, idFonds = '' } of choisies) {
      const montant = montants.get(idInstruction)!;
      // Money that is switched keeps its due date; money that is locked again gets a new one.
      if (type !== 'RACH_TIT') {
        const achat = { idDispositif, idFonds, montant, ligne: idInstruction };
        ordre.acheter(achat, type === 'ARB' ? vendu : undefined);
      }
    }
  }
  // A piloted plan buys all of its funds: each has its own line.
  for (const achat of ordre.mouvements) {
    const { type } = choisies.find(({ idInstruction }) => idInstruction === achat.ligne) ?? {};
    const sienne = offres.find(
      (offre) => offre.type === type && offre.idDispositif === achat.idDispositif && offre.idFonds === achat.idFonds,
    );
    achat.ligne = sienne?.idInstruction ?? achat.ligne;
  }
  const montantDe = ({ idInstruction, type }: Instruction) => {
    const achats = ordre.mouvements.filter(({ ligne }) => ligne === idInstruction);
    if (type === 'RACH_TIT') return montants.get(idInstruction);
    return achats.length ? somme(achats.map(({ montant }) => montant)) : undefined;
  };
  const usage = (type: string) =>
    somme(choisies.filter((ligne) => ligne.type === type).map(({ idInstruction }) => montants.get(idInstruction)!));
  const regle = usage('RACH_TIT');
  return recu(
    ordre.repondre(bulletin, {
      montantBrutReinvesti: usage('REINV'),
      montantBrutArbitre: usage('ARB'),
      montantBrutRegle: regle,
      reglements: regle ? [reglementOf(saver, compteOf(saver) ? 'VIROUT' : 'CHQOUT', regle)] : [],
      instructions: offres.map((offre) => {
        const montantNet = montantDe(offre);
        const statut = montantNet === undefined ? 'ANNULE' : 'FIN_SAISIE';
        return { ...offre, statut, montantNet, pourcentage: montantNet && round((100 * montantNet) / montantSource) };
      }),
    }),
  );
}

const sourceOf = ({ operationCollective }: Operation) => ({
  idDispositif: operationCollective?.idDispositif1 ?? '',
  idFonds: idFondsDe(operationCollective?.libelleFonds1) ?? '',
});

/**
 * Money that falls due may be on its way elsewhere since its letter came, also what an answer leaves where it is: until the
 * deadline the letter is about the rest, if there is any, at the last known price; an answer keeps the price that it was given at.
 * `tenus`: what the plan holds, where orders that have not sold yet don't count.
 */
export function lireBulletin(saver: Saver, bulletin: Operation, tenus?: readonly Avoir[]): Operation {
  const { idOpeInd, specifiqueEcheanceLegale: echue, statut } = bulletin;
  const { idDispositif, idFonds } = sourceOf(bulletin);
  const isRepondu = statut === 'FIN_SAISIE';
  if (
    !echue ||
    !(isRepondu || statut === 'EN_COURS') ||
    !saver.plans.some((plan) => plan.idDispositif === idDispositif)
  )
    return bulletin;
  const libres = (tenus ?? avoirsLibres(saver, idDispositif)).filter(
    (avoir) => avoir.idFonds === idFonds && isDisponible(avoir),
  );
  const demandees = (saver.ordres?.[idOpeInd]?.mouvements ?? []).filter(({ nbParts }) => nbParts < 0);
  const nbParts = somme(
    [...libres.map((avoir) => avoir.nbParts), ...demandees.map((vente) => -vente.nbParts)],
    fondsOf(idFonds).precisionParts || 4,
  );
  const nbPartsSource = Math.min(nbParts, echue.nbPartsSource);
  const montantSource = isRepondu
    ? round((echue.montantSource * nbPartsSource) / echue.nbPartsSource)
    : montantOf({ idFonds, nbParts: nbPartsSource });
  return {
    ...bulletin,
    statut: nbPartsSource ? statut : 'ANNULE',
    montantBrut: montantSource,
    specifiqueEcheanceLegale: { ...echue, nbPartsSource, montantSource },
  };
}

/** What has left its fund does not fall due any more, whatever comes there later. */
export function oublierPartis(saver: Saver, bulletin: Operation) {
  const plan = saver.plans.find(({ idDispositif }) => idDispositif === sourceOf(bulletin).idDispositif);
  if (plan) modifier(bulletin, lireBulletin(saver, bulletin, plan.avoirs));
}
