import type { Activite } from '../../src/app/core/demandes/demandes.model.ts';
import type { BaseJuridique } from '../../src/app/core/juridique/juridique.model.ts';
import type { Operation, Reglement } from '../../src/app/core/operation/operation.model.ts';
import type {
  Avoirs,
  CompteRachat,
  DemandeRachat,
  DispositifRachat,
  FondsEligible,
  InstructionRachat,
  PositionsEligibles,
} from '../../src/app/core/rachat/rachat.model.ts';
import { payerDettes } from '../argent/dettes.ts';
import { COMPTES_BLOQUES, fondsOf, getNomAnglais } from '../argent/fonds.ts';
import { fraisCheque } from '../argent/frais.ts';
import { leveesSur } from '../argent/levees.ts';
import { isDisponible, montantOf, partager, somme, valeurOf } from '../argent/portefeuille.ts';
import { jour, jourDansMois, minuit } from '../commun/jours.ts';
import { modifier } from '../commun/modifier.ts';
import { Refus, trouve } from '../commun/refus.ts';
import type { Avoir, Plan, Saver } from '../commun/saver.ts';
import { openDemande } from '../courrier/demandes.ts';
import { parametresOf } from '../reglages/parametres.ts';
import { getDeblocages, piecesAttendues } from '../reglages/referentiel.ts';
import { avoirsLibres, Ordre, type SeuilOrdre, totalOf } from './ordres.ts';

/** Available and locked parts of a fund are rounded together. */
const ARRONDI = 0.01;
/** Employers that pay back themselves what was lent to them. */
const PAYEURS = ['501'];

export const isPayeur = (idEnt: string) => PAYEURS.includes(idEnt);
/** Their money can come by cheque. */
export const isParCheque = (idEnt: string) => ['501', '503'].includes(idEnt);

/** The event that frees money: none for money that is available already. */
export interface Cas {
  base?: BaseJuridique;
  /** The day of the event. */
  date?: string;
  idEnt?: string;
}

export function casOf({ idSousMotif, dateMotif }: { idSousMotif?: string; dateMotif?: string }): Cas {
  if (!idSousMotif) return {};
  const base = trouve(
    getDeblocages().find((found) => found.idSousMotif === idSousMotif),
    'Cas inconnu',
  );
  const date = /^\d{2}\/\d{2}\/\d{4}$/.test(dateMotif ?? '') && dateMotif!.split('/').reverse().join('-');
  if (!date || date > jour())
    throw new Refus(422, "Choisissez une date passée, ou aujourd'hui.", 'Choose a past date, or today.');
  if (date < (base.dateMinimaleMotif ?? '').slice(0, 10))
    throw new Refus(422, "C'est trop tard pour cet événement.", 'It is too late for this event.');
  return { base, date };
}

/** An event frees the savings of an employer once, unless that was cancelled. */
const isDejaLibere = ({ deblocages = [], operations = [] }: Saver, { base, date }: Cas, idEnt: string) =>
  deblocages
    .filter((un) => un.idEnt === idEnt && un.idSousMotif === base?.idSousMotif && un.date === date)
    .some(({ idOpeInd }) => operations.some((une) => une.idOpeInd === idOpeInd && une.statut !== 'ANNULE'));

/** Retirement savings are freed by fewer cases. */
const isLibere = ({ codeRegroupement, naturePoche, flagDeployePacte }: Plan, base: BaseJuridique) => {
  if (codeRegroupement === 'ES') return !!base.motifPEE;
  if (naturePoche === 'CO') return !!base.motifPERColCO;
  return !!(flagDeployePacte ? base.motifPERCol : base.motifPERCO);
};

const parts = (avoirs: Avoir[], id: string) =>
  somme(
    avoirs.map(({ nbParts }) => nbParts),
    fondsOf(id).precisionParts || 4,
  );

function fondsEligible(idFonds: string, avoirs: Avoir[], cas: Cas): FondsEligible {
  const { libelle, SRRI } = fondsOf(idFonds);
  const dispo = avoirs.filter(isDisponible);
  const indispo = cas.base ? avoirs.filter((avoir) => !isDisponible(avoir)) : [];
  const hasSeuil = SRRI >= 5;
  return {
    idFonds,
    libelleFonds: libelle,
    mtBrutDispo: valeurOf(dispo),
    // Together they are worth what the plan tells.
    mtBrutIndispo: somme([valeurOf([...dispo, ...indispo]), -valeurOf(dispo)]),
    nbPartsDispo: parts(dispo, idFonds),
    nbPartsIndispo: parts(indispo, idFonds),
    flagOrdreConditionnel: hasSeuil,
    instrumentsDeclenchement: hasSeuil ? [{ id: `VPP-${idFonds}`, type: 'VPP', sensPlancher: true }] : [],
  };
}

/** Holdings that the saver can withdraw now, or that a case frees. */
export function positionsOf(saver: Saver, cas: Cas): PositionsEligibles {
  const dispositifs = saver.plans
    .filter(
      (plan) =>
        plan.codeRegroupement !== 'RC' &&
        (!cas.idEnt || plan.idEntreprise === cas.idEnt) &&
        (!cas.base || (isLibere(plan, cas.base) && !isDejaLibere(saver, cas, plan.idEntreprise))),
    )
    .map((plan): DispositifRachat => {
      const libres = avoirsLibres(saver, plan.idDispositif).filter(
        ({ idFonds }) => !plan.fondsSansRetrait?.includes(idFonds),
      );
      const fonds = [...new Set(libres.map(({ idFonds }) => idFonds))]
        .map((id) =>
          fondsEligible(
            id,
            libres.filter(({ idFonds }) => idFonds === id),
            cas,
          ),
        )
        .filter(({ nbPartsDispo, nbPartsIndispo }) => nbPartsDispo + nbPartsIndispo > 0);
      return {
        idDispositif: plan.idDispositif,
        idEnt: plan.idEntreprise,
        codeDispositifMetier: plan.codeDispositifMetier ?? plan.codeDispositif,
        codeDispositif: plan.codeDispositif,
        libelleDispositif: plan.libelleDispositif,
        libelleDispositifMetier: plan.libelleDispositifMetier ?? plan.libelleDispositif,
        libelleEntreprise: plan.nomEntreprise,
        typeDispositif: plan.typeDispositif,
        ordreAffichage: plan.ordreAffichageDispositif,
        naturePoche: plan.naturePoche,
        flagDeployePacte: plan.flagDeployePacte,
        mtBrutDispoTot: somme(fonds.map(({ mtBrutDispo }) => mtBrutDispo)),
        mtBrutIndispoTot: somme(fonds.map(({ mtBrutIndispo }) => mtBrutIndispo)),
        fonds,
      };
    })
    .filter(({ fonds }) => fonds.length);
  return {
    mtBrutDispoTot: somme(dispositifs.map(({ mtBrutDispoTot }) => mtBrutDispoTot)),
    mtBrutIndispoTot: somme(dispositifs.map(({ mtBrutIndispoTot }) => mtBrutIndispoTot)),
    dispositifs,
    ...(!cas.base && saver.rachatAnticipe && { rachatAnticipe: saver.rachatAnticipe }),
  };
}

const cle = ({ idDispositif, idFonds, avoirs }: Pick<InstructionRachat, 'idDispositif' | 'idFonds' | 'avoirs'>) =>
  [idDispositif, idFonds, avoirs].join('/');

/** The parts that can be withdrawn, by plan, fund and kind of holding. */
function prenables(positions: PositionsEligibles) {
  const kinds: Avoirs[] = ['DISPO', 'INDISPO'];
  return new Map(
    positions.dispositifs.flatMap(({ idDispositif, idEnt, naturePoche, fonds }) =>
      fonds.flatMap((fond) =>
        kinds.map((avoirs) => {
          const [nbParts, montant] =
            avoirs === 'DISPO' ? [fond.nbPartsDispo, fond.mtBrutDispo] : [fond.nbPartsIndispo, fond.mtBrutIndispo];
          const held = { idEnt, naturePoche, nbParts, montant };
          return [cle({ idDispositif, idFonds: fond.idFonds, avoirs }), held] as const;
        }),
      ),
    ),
  );
}

/** A creditor or a court keeps the money where it is. */
export const isOppose = ({ individu }: Saver) => !!individu.oppositionIndividu && !individu.oppositionRachatAutorise;

export function refuserOpposition(saver: Saver) {
  if (isOppose(saver)) throw new Refus(422, 'Votre compte est bloqué.', 'Your account is blocked.');
}

const isPayeParEmployeur = (lignes: readonly InstructionRachat[]) =>
  lignes.every(({ idFonds, idEnt }) => COMPTES_BLOQUES.has(idFonds) && isPayeur(idEnt));

/** What comes back regularly is asked for without an account too: then its payment waits for one. */
type But = 'ordre' | 'simulation' | 'programme';

/** Refuses an order that does not add up. */
function verifier(saver: Saver, demande: DemandeRachat, cas: Cas, pour: But) {
  const { type, avoirs, instructions = [], modeReglement, typePaiement } = demande;
  refuserOpposition(saver);
  if (!instructions.length) throw new Refus(422, 'Choisissez ce que vous voulez retirer.');
  if ((avoirs === 'INDISPO') !== !!cas.base) throw new Refus(422, 'Choisissez le motif de votre demande.');
  if (cas.base && saver.rachatAnticipe?.flagPossible === false) {
    throw new Refus(
      422,
      'Les retraits anticipés ne se demandent pas en ligne.',
      "Early withdrawals can't be requested online.",
    );
  }
  if (instructions.some(({ idEnt }) => isDejaLibere(saver, cas, idEnt))) {
    throw new Refus(
      422,
      'Vous avez déjà fait un retrait pour cet événement.',
      'You have already made a withdrawal for this event.',
    );
  }
  const tenus = prenables(positionsOf(saver, cas));
  for (const ligne of instructions) {
    const tenu = tenus.get(cle(ligne));
    const nom = fondsOf(ligne.idFonds).libelle;
    if (!tenu || tenu.idEnt !== ligne.idEnt || ligne.nbParts > tenu.nbParts || ligne.montant > tenu.montant) {
      throw new Refus(
        422,
        `Vous ne pouvez pas retirer autant de ${nom}.`,
        `You can't withdraw that much from ${getNomAnglais(ligne.idFonds)}.`,
      );
    }
    const { vl, precisionParts } = fondsOf(ligne.idFonds);
    const ecart = Math.abs(montantOf(ligne) - ligne.montant);
    if (ecart > vl / 10 ** (precisionParts || 4) + 0.03) {
      throw new Refus(422, `Le montant et les parts de ${nom} ne vont pas ensemble.`);
    }
  }
  if (type !== 'PARTIEL' && pour === 'ordre') {
    // A saver may ask for the savings of one employer alone.
    const employeurs = new Set(instructions.map(({ idEnt }) => idEnt));
    const attendus = [...tenus].filter(
      ([, { idEnt, nbParts, naturePoche }]) =>
        nbParts && employeurs.has(idEnt) && (type === 'TOTAL' || naturePoche !== 'VVDF'),
    );
    const demandes = new Map(instructions.map((ligne) => [cle(ligne), ligne.nbParts]));
    if (demandes.size !== attendus.length || attendus.some(([key, { nbParts }]) => demandes.get(key) !== nbParts)) {
      throw new Refus(
        422,
        'Votre épargne a changé depuis\u00a0: recommencez votre demande.',
        'Your savings have changed since: start your request again.',
      );
    }
  }
  const isNotaire = modeReglement === 'NOTAIRE';
  if (isNotaire && cas.base?.codeSousMotif !== 'HA_RESIDENCE_PRINCIPALE') {
    throw new Refus(
      422,
      "Seul l'achat d'un logement se paie chez un notaire.",
      'Only the purchase of a home is paid to a notary.',
    );
  }
  const isSurCompte = !isNotaire && !isPayeParEmployeur(instructions) && typePaiement !== 'CHQOUT';
  if (isSurCompte && pour !== 'programme' && !compteOf(saver)) {
    throw new Refus(
      422,
      'Ajoutez un compte bancaire pour recevoir cet argent.',
      'Add a bank account to receive this money.',
    );
  }
}

/** Payments of who has left every employer wait until the birth data are checked. */
export const isRetenu = (saver: Saver) =>
  parametresOf(saver).ACTIVATION_OFAC === 'Y' &&
  !!saver.individu.estSoumisOfac &&
  !saver.individu.flagOfacValide &&
  saver.emplois.every(({ statut }) => ['SORTI', 'RETRAITE'].includes(statut));

export const compteOf = ({ individu }: Pick<Saver, 'individu'>) =>
  individu.ibanDto?.find(({ flux, iban }) => flux === 'VIR' && iban);

const getChangement = ({ demandes }: Saver) =>
  demandes?.find(({ activites }) => activites.some((activite) => activite.ibanVirement));

/** The account that was confirmed last: none while the first one is still being checked. */
export function compteConfirmeOf(saver: Saver) {
  const changement = getChangement(saver);
  return compteOf(changement ? { individu: { ...saver.individu, ibanDto: changement.avant?.ibanDto } } : saver);
}

/** An account, as an order names it. */
export const nommerCompte = (iban?: string): Pick<Reglement, 'iso' | 'bban'> =>
  iban ? { iso: iban.slice(0, 4), bban: iban.slice(4) } : {};

/** The account in an order. While it is being changed, the one that is valid on the day of the transfer is paid to. */
export function versCompte(saver: Saver): Pick<Reglement, 'iso' | 'bban'> {
  return nommerCompte(getChangement(saver) ? undefined : compteOf(saver)?.iban);
}

/** Sells what was asked, and records an operation for each employer, kind of holding and price waited for. */
export function racheter(saver: Saver, demande: DemandeRachat, pour: But = 'ordre'): Operation[] {
  const cas = casOf(demande);
  verifier(saver, demande, cas, pour);
  const groupes = new Map<string, InstructionRachat[]>();
  for (const ligne of demande.instructions) {
    const key = [ligne.idEnt, ligne.avoirs, ligne.seuil && cle(ligne)].join('/');
    groupes.set(key, [...(groupes.get(key) ?? []), ligne]);
  }
  // Debts are paid from sales at today's price, not from those that wait for a price.
  const ordre = [...groupes.values()].sort(([a], [b]) => Number(!!a.seuil) - Number(!!b.seuil));
  const operations = ordre.map((lignes) => enregistrer(saver, demande, lignes, cas, pour));
  // Before its prices are known the amount of a withdrawal is an estimate.
  for (const operation of pour === 'simulation' ? [] : operations) {
    operation.montantNetEstime = operation.montantNet;
    operation.montantNet = undefined;
  }
  return operations;
}

function enregistrer(
  saver: Saver,
  demande: DemandeRachat,
  lignes: InstructionRachat[],
  { base, date }: Cas,
  pour: But,
): Operation {
  const [{ avoirs, idEnt, seuil, sensPlancher, idInstrumentDeclenchement, type }] = lignes;
  const ordre = new Ordre(saver);
  for (const { idDispositif, idFonds, nbParts, montant } of lignes) {
    const ventes = ordre.vendre({ idDispositif, idFonds, nbParts, avoirs });
    const montants = ventes.map((vente) => vente.montant);
    // But for what was rounded away, it is worth its whole parts.
    if (Math.abs(somme([montant, ...montants.map((un) => -un)])) > ARRONDI) continue;
    for (const [i, sien] of partager(montant, montants).entries()) ventes[i].montant = sien;
  }
  const levees = leveesSur(totalOf(ordre.mouvements));
  const { modeReglement: mode = 'PRELEV' } = demande;
  const isCheque = mode === 'PRELEV' && demande.typePaiement === 'CHQOUT' && !isPayeParEmployeur(lignes);
  // Debts come first, and an employer pays its part itself.
  const parNous = lignes.filter((ligne) => !isPayeParEmployeur([ligne]));
  const retires = [
    ...levees.map(({ montantTTC }) => montantTTC),
    ...(saver.dettes ?? []).map(({ montant }) => montant),
  ];
  const reste = somme([...parNous.map(({ montant }) => montant), ...retires.map((montant) => -montant)]);
  const frais = isCheque ? [...levees, ...fraisCheque(reste)] : levees;
  const isTotal = demande.type !== 'PARTIEL';
  const attente: SeuilOrdre | undefined = seuil
    ? {
        seuil,
        sensPlancher: !!sensPlancher,
        idInstrumentDeclenchement: idInstrumentDeclenchement!,
        type: type!,
        // Money that an event frees can be withdrawn for half a year after it.
        fin: base?.dateMinimaleMotif && jourDansMois(6, date),
      }
    : undefined;
  const operation = ordre.enregistrer(
    {
      type: avoirs === 'DISPO' ? 'RACH_AE' : 'RACH_HE',
      codeLibelleComm: 'RACH',
      // It comes by itself: nobody has sent it in.
      ...(pour === 'programme' && { codeLibelleComm: 'RACH_PROG', canalValidation: undefined }),
      typeAvoirs: avoirs,
      casDeGestion: isTotal ? (avoirs === 'INDISPO' ? 'TOTAL_INDISPO' : 'TOTAL') : 'PARTIEL',
      codeMotifDeblocage: base?.codeSousMotif,
      evenementMotifDto: base && { flagReglementTiers: mode === 'NOTAIRE' },
      dateNumerisation: demande.idLotUpload && minuit(jour()),
      frais,
    },
    { seuil: attente, regler: (recue) => regler(saver, recue, { mode, isCheque, idEnt }) },
  );
  if (base && avoirs === 'INDISPO') {
    const { idOpeInd } = operation;
    saver.deblocages = [...(saver.deblocages ?? []), { idOpeInd, idEnt, idSousMotif: base.idSousMotif, date }];
  }
  ouvrirDemande(saver, operation, demande, base);
  return operation;
}

/** The payments of the net amount: by whom, to whom and how. */
function regler(saver: Saver, operation: Operation, options: { mode: CompteRachat; isCheque: boolean; idEnt: string }) {
  const { montantNet = 0, instructions = [] } = operation;
  const comptes = instructions.filter(({ idFonds = '' }) => COMPTES_BLOQUES.has(idFonds));
  const parEmployeur = isPayeur(options.idEnt)
    ? Math.min(montantNet, somme(comptes.map(({ montantNet: montant = 0 }) => montant)))
    : 0;
  const dettes = payerDettes(saver, somme([montantNet, -parEmployeur]));
  const reste = somme([montantNet, -parEmployeur, ...dettes.map(({ montant = 0 }) => -montant)]);
  const nom = `${saver.individu.prenom} ${saver.individu.nom}`;
  const virement = { type: 'VIROUT', particularite: 'INDIV', montant: reste } as const;
  const modes: Record<CompteRachat, Reglement> = {
    PRELEV: options.isCheque
      ? { type: 'CHQOUT', nomBeneficiaire: nom, montant: reste }
      : { ...virement, nomBeneficiaire: nom, ...versCompte(saver) },
    NOTAIRE: { ...virement, nomBeneficiaire: '' },
  };
  const employeur = saver.emplois.find(({ idEntreprise }) => idEntreprise === options.idEnt)?.libelleEntreprise ?? '';
  operation.reglements = [
    ...(parEmployeur ? [{ type: 'ENTPAY' as const, nomBeneficiaire: employeur, montant: parEmployeur }] : []),
    ...dettes,
    ...(reste ? [modes[options.mode]] : []),
  ];
}

/** Papers prove the case; a large amount is looked at before it is paid. */
function ouvrirDemande(
  saver: Saver,
  operation: Operation,
  { idSousMotif = '', idLotUpload, modeReglement }: DemandeRachat,
  base?: BaseJuridique,
) {
  const seuil = Number(parametresOf(saver).SEUIL_RETENTION_RACHAT_COMMUNICATION);
  const isRetenu = operation.typeAvoirs === 'DISPO' && seuil > 0 && (operation.montantBrut ?? 0) >= seuil;
  const isProuve = base && operation.typeAvoirs === 'INDISPO';
  if (!isProuve && !isRetenu) return;
  const activite: Activite = isProuve
    ? {
        rachat: {
          idOi: operation.idOpeInd,
          idSsMotif: idSousMotif,
          codeSsMotif: base.codeSousMotif,
          dateDemande: minuit(jour()),
        },
        codeSousMotif: base.codeSousMotif,
        piecesJustif: piecesAttendues(base.codeSousMotif)?.filter(
          ({ codePiece }) => codePiece !== 'RIB_NOTAIRE' || modeReglement === 'NOTAIRE',
        ),
      }
    : { codeSousMotif: 'GED_RETENTION_DISPO' };
  const { id, referenceDS } = openDemande(saver, activite, isRetenu ? { type: 'RETENTION_DISPO' } : { idLotUpload });
  modifier(operation, { idDS: id, referenceDS });
}
