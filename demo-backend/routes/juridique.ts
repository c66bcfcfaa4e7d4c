import type { FastifyInstance } from 'fastify';
import type { BaseJuridique, Pack } from '../../src/app/core/juridique/juridique.model.ts';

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

const REFERENTIELS = [
  base('MIV_GED_MAJREF_IBAN', 'Changement de compte bancaire', pack('RIB'), pack(...IDENTITE)),
  base('MAD_GED_MAJREF_ADR', "Changement d'adresse", pack('JUSTIFICATIF_DOMICILE')),
  base('MEC_GED_MAJREF_EC', "Changement d'état civil", pack(...IDENTITE)),
  base('MEC_GED_MAJREF_EC_2', 'Changement de nom et de prénom', pack(...IDENTITE), pack('ACTE_NAISSANCE')),
  base('MFI-PCO-FISC-OFAC', 'Données fiscales', pack(...IDENTITE)),
  base('RET_GED_MAJ_DATE_RETRAITE', 'Date de retraite', pack('NOTIFICATION_RETRAITE')),
];

const cas = (code: string, nom: string, groupe: string, ordre: number, ...packs: Pack[]): BaseJuridique => ({
  ...base(code, nom, ...packs, attestation()),
  codeMotifPrincWebVek: groupe,
  ordreMotifPrincWebVek: ordre,
  motifPEE: true,
});

const DEBLOCAGES = [
  {
    ...cas(
      'HA_RESIDENCE_PRINCIPALE',
      'Achat de la résidence principale',
      'LOGEMENT',
      1,
      pack('COMPROMIS_VENTE'),
      pack('RIB_NOTAIRE'),
    ),
    motifPERCO: true,
    motifPERCol: true,
  },
  cas('TRAVAUX', 'Agrandissement de la résidence principale', 'LOGEMENT', 1, pack('PERMIS_CONSTRUIRE')),
  cas('MARIAGE', 'Mariage ou Pacs', 'FAMILLE', 2, pack('ACTE_MARIAGE', 'ATTESTATION_PACS')),
  cas('NAISSANCE', 'Naissance ou adoption du troisième enfant', 'FAMILLE', 2, pack('LIVRET_FAMILLE')),
  cas('DIVORCE', 'Divorce avec garde d’enfant', 'FAMILLE', 2, pack('JUGEMENT_DIVORCE')),
  cas('RUPTURE_CONTRAT', 'Fin du contrat de travail', 'TRAVAIL', 3, pack('CERTIFICAT_TRAVAIL')),
  cas('CREATION_ENTREPRISE', 'Création ou reprise d’entreprise', 'TRAVAIL', 3, pack('KBIS')),
  {
    ...cas('INVALIDITE', 'Invalidité', 'DIFFICULTE', 4, pack('NOTIFICATION_INVALIDITE')),
    motifPERCO: true,
    motifPERCol: true,
    motifPERColCO: true,
    motifArt83: true,
  },
  {
    ...cas('SURENDETTEMENT', 'Surendettement', 'DIFFICULTE', 4, pack('DECISION_COMMISSION')),
    motifPERCO: true,
    motifPERCol: true,
    motifPERColCO: true,
    motifArt83: true,
  },
];

export function juridiqueRoutes(app: FastifyInstance) {
  app.get('/api/juridique/referentiels', () => ({ listBaseJuridique: REFERENTIELS }));
  app.get('/api/juridique/deblocages', () => ({ listBaseJuridique: DEBLOCAGES }));
}
