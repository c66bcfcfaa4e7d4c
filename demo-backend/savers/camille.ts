import { fondsOf, prixAu } from '../argent/fonds.ts';
import { avoir, dansAnnees, round, somme } from '../argent/portefeuille.ts';
import { getAnnee, jour, joursOuvresApres, minuit } from '../commun/jours.ts';
import { bilingue } from '../commun/langue.ts';
import type { Saver } from '../commun/saver.ts';
import { getJourReleve } from '../courrier/releves.ts';
import { evenementOf, passee } from './genres.ts';
import { pee, perCol, pilote } from './plans.ts';

const RETRAITE = '2100-01-01';
const HORIZON = dansAnnees(24, '09-01');
/** What a bonus is worth today. It was placed last February, at the price of that day. */
const PRIME = 1850.4;
const ANNEE_PRIME = Number(jour(-45).slice(0, 4));
const JOUR_PRIME = `${ANNEE_PRIME}-02-10`;
const PLACE = round((PRIME * prixAu('104', joursOuvresApres(JOUR_PRIME, 1))) / fondsOf('104').vl);
/** Of which social levies were taken. */
const BRUT = round(PLACE / 0.903);
/** The top-up of this year, which nothing has earned before its first orders are booked. */
const ABONDE = joursOuvresApres(`${getAnnee()}-01-01`, 3) <= jour() ? 360 : 0;

/** Others are told by how they differ from her. */
export const camille: Saver = {
  password: '049527',
  shows: 'the usual saver: several plans and employers',
  individu: {
    id: '1001',
    login: '12345678',
    idTc: '1',
    civilite: 'Madame',
    nom: 'Martin',
    prenom: 'Camille',
    codeLangue: 'FRA',
    dtNaissance: '1984-05-17T00:00:00.000+0100',
    villeNaissance: 'Annecy',
    codePaysNaissance: 'FRA',
    nationalite: 'FRA',
    idEntreprise: '501',
    codeEntreprise: 'LAC',
    nomEntreprise: 'Ateliers du Lac',
    nbPcoMifDateDuJour: 0,
    estIndividuVEK: true,
    oppositionIndividu: '',
    individuProfilDto: {
      email: 'camille.martin@exemple.fr',
      origineEmail: 'SALARIE',
      statutEmail: 'INTEG',
      telPortable: '+33612345678',
      indicatifTelPortable: '33',
      statutTelPortable: 'INTEG',
      dateDernierDepotCGU: '2025-01-15T00:00:00.000+0100',
    },
    individuUserDto: {
      dateAcceptationCGU: '2025-02-03T10:12:00.000+0100',
      estMotPassePersonnaliseUtilisateur: true,
      dtAvantDerConnexionUtilisateur: `${jour(-11)}T18:20:00.000+0100`,
    },
    adressePrincipaleDto: {
      voie: '12 rue du Lac',
      codePostal: '75001',
      ville: 'Paris',
      pays: 'FRANCE',
      paysIso3: 'FRA',
    },
    idAdressePrincipale: '9001',
    ibanDto: [],
    organisationTCCPDto: {
      libelle: 'Velmora VEK',
      adresse: { lieuDit: '1 place des Tilleuls', codePostal: '75999', ville: 'Paris' },
    },
  },
  emplois: [
    {
      idEntreprise: '501',
      libelleEntreprise: 'Ateliers du Lac',
      statut: 'PRESENT',
      flagSalariePrincipal: 'Y',
      contributionsEntrepriseModel: { montantNetInvesti: 0, montantNetPercu: 0 },
    },
    { idEntreprise: '502', libelleEntreprise: 'Fonderie Morel', statut: 'SORTI', flagSalariePrincipal: 'N' },
  ],
  abondement: { percu: 0, restant: 1000 },
  evenements: [
    {
      id: 'E-RELEVE',
      categoriePortail: 'DOC_RDC',
      creDate: minuit(getJourReleve()),
      codeProduit: 'EVT-EDITIQUE-ARCHIVE-RELEVE',
      entiteDeclenchement: 'RELEVE_UNITAIRE',
      idEntiteDeclenchement: 'RELEVE',
      data: '{"EDI_TYPE_RELEVE":"RELEVE_ANNUEL"}',
    },
  ],
  documents: { RELEVE: bilingue('Relevé annuel', 'Annual statement') },
  plans: [
    pee(
      '501',
      [
        avoir('101', 4104.55),
        avoir('104', 8000),
        avoir('104', 3525.07, dansAnnees(2)),
        avoir('104', PRIME, `${ANNEE_PRIME + 5}-06-01`),
        avoir('103', 2500, dansAnnees(2)),
        avoir('106', 1500, dansAnnees(2)),
      ],
      { idDispositif: '9101' },
    ),
    perCol('501', [avoir('108', 18_756.15, RETRAITE), avoir('107', 8000, RETRAITE)], {
      idDispositif: '9102',
      naturePoche: 'ES',
      ...pilote('Équilibré', 'EQUILIBRE', `${HORIZON}T00:00:00.000+0100`),
    }),
    pee('502', [avoir('102', 2210.4), avoir('105', 1000)], { idDispositif: '9103', ouvertLe: '2014-09-01' }),
  ],
};

const prime = passee('C-INT', JOUR_PRIME, ['SOUS', 'INT'], {
  codeLibelleComm: 'INT',
  montantBrut: BRUT,
  prelevementSociaux: somme([BRUT, -PLACE]),
  montantNet: PLACE,
  operationCollective: { idEntreprise: '501', nomEntreprise: 'Ateliers du Lac' },
  lignes: [
    {
      idDispositif: '9101',
      typeDispositif: 'PEE',
      libelleDispositifMetier: 'PEE',
      idFonds: '104',
      montantNet: PLACE,
    },
  ],
});

/** Camille herself, with the bonus and the top-up that her plan holds. */
export const camilleMartin: Saver = {
  ...camille,
  abondement: { percu: ABONDE, restant: 1000 - ABONDE },
  emplois: camille.emplois.map((emploi, i) =>
    i || ANNEE_PRIME < getAnnee()
      ? emploi
      : { ...emploi, contributionsEntrepriseModel: { montantNetInvesti: PLACE, montantNetPercu: 0 } },
  ),
  operations: [prime],
  evenements: [evenementOf(prime), ...camille.evenements!].sort((a, b) => b.creDate.localeCompare(a.creDate)),
};
