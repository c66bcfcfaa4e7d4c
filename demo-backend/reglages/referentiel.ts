import type { BaseJuridique, Pack } from '../../src/app/core/juridique/juridique.model.ts';
import { jourDansMois, minuit } from '../commun/jours.ts';

let ids = 0;
const nextId = () => String(++ids);

/** A pack is answered by one of its documents. */
const pack = (...codes: string[]): Pack => ({
  id: nextId(),
  listePiecesJointes: codes.map((code) => ({ id: nextId(), code })),
});

const base = (codeSousMotif: string, nomSousMotif: string, ...listePacks: Pack[]): BaseJuridique => ({
  idSousMotif: nextId(),
  codeSousMotif,
  nomSousMotif,
  listePacks,
});

const IDENTITE = ['CARTE_IDENTITE', 'PASSEPORT', 'TITRE_SEJOUR'];
const attestation = (): Pack => ({ ...pack('ATTESTATION_SIMPLIFIEE'), flagAttestationSimplifiee: true });

/** A case for each answer to "is it passed on", "do you live abroad", "did you work abroad". */
const RENTES = ['NOREV', 'REV'].flatMap((reversion) =>
  ['NOETR', 'ETR'].flatMap((etranger) =>
    ['NOCFE', 'CFE'].map((caisse) =>
      base(
        `RENT_${reversion}_NOIMP_${etranger}_${caisse}`,
        'Demande de rente',
        pack('NOTIFICATION_RETRAITE'),
        pack(...IDENTITE),
        pack('RIB'),
        ...(reversion === 'REV' ? [pack('LIVRET_FAMILLE')] : []),
      ),
    ),
  ),
);

const TRANSFERTS = [
  ['GED_TRSF_VEK_INTRA_TC', "Transfert d'un autre plan chez nous"],
  ['GED_TRSF_VEK_PER_PERCOL', "Transfert d'un PER individuel"],
  ['GED_TRSF_VEK_PER_PERCOL_ART83', "Transfert d'un PER obligatoire"],
  ['GED_TRSF_VEK_ES', "Transfert d'une épargne salariale tenue ailleurs"],
  ['GED_TRSF_VEK_GRP_TOVA', 'Transfert au sein du groupe'],
  ['GED_TRANSFERT_ART83', "Transfert vers un contrat d'entreprise"],
].map(([code, nom]) =>
  // What is held here needs no statement.
  base(
    code,
    nom,
    pack('FORMULAIRE_TRANSFERT'),
    ...(code === 'GED_TRSF_VEK_INTRA_TC' ? [] : [pack('RELEVE_SITUATION')]),
  ),
);

/** The first pack of this case is never asked for online. */
const DATE_RETRAITE = 'RET_GED_MAJ_DATE_RETRAITE';

/** The reasons of requests, with the documents that each takes. */
export const REFERENTIELS = [
  base('MIV_GED_MAJREF_IBAN', 'Changement de compte bancaire', pack('RIB'), pack(...IDENTITE)),
  base('MAD_GED_MAJREF_ADR', "Changement d'adresse", pack('JUSTIFICATIF_DOMICILE')),
  base('MEC_GED_MAJREF_EC', "Changement d'état civil", pack(...IDENTITE)),
  base('MEC_GED_MAJREF_EC_2', 'Changement de nom et de prénom', pack(...IDENTITE), pack('ACTE_NAISSANCE')),
  base('MFI-PCO-FISC-OFAC', 'Données fiscales', pack(...IDENTITE)),
  base(DATE_RETRAITE, 'Date de retraite', pack('CERTIFICAT_TRAVAIL'), pack('NOTIFICATION_RETRAITE')),
  base('GED_RETENTION_DISPO', 'Retrait important', pack(...IDENTITE)),
  ...RENTES,
  ...TRANSFERTS,
];

type Groupe = [code: string, ordre: number];
const LOGEMENT: Groupe = ['ACHAT_RESIDENCE_PRINCIPALE', 1];
const MARIAGE: Groupe = ['MARIAGE_OU_PACS', 2];
const ENFANT: Groupe = ['TROISIEME_ENFANT', 3];
const SORTIE: Groupe = ['SORTIE_ENTREPRISE', 4];
const AUTRES: Groupe = ['AUTRES', 5];

/** Events that free money at any time; the others do for half a year. */
const SANS_DELAI = [
  'RUPTURE_CONTRAT',
  'INVALIDITE',
  'SURENDETTEMENT',
  'DECES_CONJOINT',
  'VIOLENCES',
  'PROCHE_AIDANT',
  'FIN_CHOMAGE',
  'LIQUIDATION',
];

const cas = (code: string, nom: string, [groupe, ordre]: Groupe, ...packs: Pack[]): BaseJuridique => ({
  ...base(
    code,
    nom,
    ...packs,
    ...(packs.some(({ flagAttestationSimplifiee }) => flagAttestationSimplifiee) ? [] : [attestation()]),
  ),
  attestationSimplifiee: 'ATTESTATION_SIMPLIFIEE',
  codeMotifPrincWebVek: groupe,
  ordreMotifPrincWebVek: ordre,
  motifPEE: true,
});

const RETRAITE: Partial<BaseJuridique> = { motifPERCO: true, motifPERCol: true, motifPERColCO: true };

/** The cases in which savings are released early. */
export const DEBLOCAGES: BaseJuridique[] = [
  {
    ...cas(
      'HA_RESIDENCE_PRINCIPALE',
      'Achat de la résidence principale',
      LOGEMENT,
      pack('COMPROMIS_VENTE'),
      pack('RIB_NOTAIRE'),
    ),
    ...RETRAITE,
    motifPERColCO: false,
  },
  cas('TRAVAUX', 'Agrandissement de la résidence principale', LOGEMENT, pack('PERMIS_CONSTRUIRE')),
  cas('MARIAGE', 'Mariage ou Pacs', MARIAGE, pack('ACTE_MARIAGE', 'ATTESTATION_PACS')),
  cas('NAISSANCE', 'Naissance ou adoption du troisième enfant', ENFANT, pack('LIVRET_FAMILLE')),
  cas('DIVORCE', 'Divorce ou séparation avec garde d’enfant (date du jugement)', AUTRES, pack('JUGEMENT_DIVORCE')),
  { ...cas('DECES_CONJOINT', 'Décès du conjoint ou du partenaire de Pacs', AUTRES, pack('ACTE_DECES')), ...RETRAITE },
  cas('RUPTURE_CONTRAT', 'Fin du contrat de travail', SORTIE, pack('CERTIFICAT_TRAVAIL')),
  cas('CREATION_ENTREPRISE', 'Création ou reprise d’entreprise', AUTRES, pack('KBIS')),
  {
    // The certificate comes with another document.
    ...cas(
      'INVALIDITE',
      'Invalidité',
      AUTRES,
      pack('NOTIFICATION_INVALIDITE'),
      {
        ...pack(...IDENTITE),
        flagAttestationSimplifiee: true,
      },
      attestation(),
    ),
    ...RETRAITE,
  },
  {
    // Its certificate goes by post.
    ...cas('SURENDETTEMENT', 'Surendettement', AUTRES, pack('DECISION_COMMISSION'), {
      ...attestation(),
      flagNoNeedWeb: true,
    }),
    ...RETRAITE,
  },
  {
    ...cas('FIN_CHOMAGE', 'Fin des allocations de chômage', AUTRES, pack('ATTESTATION_CHOMAGE')),
    ...RETRAITE,
    motifPEE: false,
  },
  {
    ...cas(
      'LIQUIDATION',
      'Fin de votre propre entreprise, décidée par un tribunal',
      AUTRES,
      pack('JUGEMENT_LIQUIDATION'),
    ),
    ...RETRAITE,
    motifPEE: false,
    motifPERCO: false,
  },
  cas('VIOLENCES', 'Violences conjugales', AUTRES, pack('ORDONNANCE_PROTECTION')),
  cas('PROCHE_AIDANT', 'Aide à un proche dépendant', AUTRES, pack('JUSTIFICATIF_AIDANT')),
  cas('RENOVATION', 'Rénovation énergétique de la résidence principale', AUTRES, pack('FACTURE')),
  cas('VEHICULE', 'Achat d’une voiture électrique ou d’un vélo électrique', AUTRES, pack('FACTURE')),
];

/** Today's cases: each tells the earliest day of its event. */
export const getDeblocages = (): BaseJuridique[] =>
  DEBLOCAGES.map((base) =>
    SANS_DELAI.includes(base.codeSousMotif) ? base : { ...base, dateMinimaleMotif: minuit(jourDansMois(-6)) },
  );

const casContrat = (
  code: string,
  nom: string,
  ordre: number,
  changes: Partial<BaseJuridique>,
  ...packs: Pack[]
): BaseJuridique => ({
  ...base(code, nom, pack('FORMULAIRE_DEBLOCAGE'), ...packs, pack('RIB')),
  typeMotif: 'motif NC',
  codeMotifPrincWebArt83: 'AUTRES',
  ordreMotifPrincWebArt83: ordre,
  ...changes,
});

const TOUS_CONTRATS: Partial<BaseJuridique> = { motifArt83: true, motifArt83PER: true };

/** The cases in which a retirement contract is released early; the law of 2019 added one. The form names the account. */
export const DEBLOCAGES_CONTRAT: BaseJuridique[] = [
  casContrat('PER_INVALIDITE', 'Invalidité', 1, TOUS_CONTRATS, pack('NOTIFICATION_INVALIDITE')),
  casContrat(
    'PER_SURENDETTEMENT',
    'Surendettement',
    2,
    TOUS_CONTRATS,
    pack('DECISION_COMMISSION'),
    // Asked for by post.
    { ...pack('RELEVE_SITUATION'), flagNoNeedWeb: true },
  ),
  casContrat(
    'PER_RESIDENCE_PRINCIPALE',
    'Achat de la résidence principale',
    3,
    { motifArt83PER: true },
    pack('COMPROMIS_VENTE'),
  ),
  casContrat('PER_DECES_CONJOINT', 'Décès du conjoint ou du partenaire de Pacs', 4, TOUS_CONTRATS, pack('ACTE_DECES')),
  casContrat('PER_FIN_CHOMAGE', 'Fin des allocations de chômage', 5, TOUS_CONTRATS, pack('ATTESTATION_CHOMAGE')),
  casContrat(
    'PER_LIQUIDATION',
    'Fin de votre propre entreprise, décidée par un tribunal',
    6,
    TOUS_CONTRATS,
    pack('JUGEMENT_LIQUIDATION'),
  ),
];

/** The documents of a request with this legal basis: the first piece of each pack. */
export const piecesAttendues = (codeSousMotif: string) =>
  [...REFERENTIELS, ...DEBLOCAGES, ...DEBLOCAGES_CONTRAT]
    .find((found) => found.codeSousMotif === codeSousMotif)
    ?.listePacks.filter(({ flagAttestationSimplifiee }) => !flagAttestationSimplifiee)
    .slice(codeSousMotif === DATE_RETRAITE ? 1 : 0)
    .map(({ id: packId, flagNoNeedWeb, listePiecesJointes: [piece] }) => ({
      packId,
      flagNoNeedWeb,
      pieceId: piece!.id,
      codePiece: piece!.code,
      statut: 'Attendu',
    }));
