import type { Operation } from '../../src/app/core/operation/operation.model.ts';
import { FONDS, FONDS_NOMBREUX } from '../argent/fonds.ts';
import { avoir, dansAnnees } from '../argent/portefeuille.ts';
import { jour, minuit } from '../commun/jours.ts';
import { bilingue } from '../commun/langue.ts';
import { sansAccents } from '../commun/sans-accents.ts';
import type { Plan, Saver } from '../commun/saver.ts';
import { getPartsGrille } from '../ordres/arbitrages-per.ts';
import { camille } from './camille.ts';
import { verse } from './genres.ts';
import { contratRetraite, pee, perCol } from './plans.ts';

const RETRAITE = '2100-01-01';

/** A saver who differs from the usual one in a few things. */
function comme(
  login: string,
  [prenom, nom]: [string, string],
  shows: string,
  individu: Partial<Saver['individu']> = {},
  changes: Partial<Saver> = {},
): Saver {
  const email = sansAccents(`${prenom}.${nom}@exemple.fr`.toLowerCase());
  return {
    ...camille,
    shows,
    plans: [pee('501', [avoir('101', 1200), avoir('103', 800, dansAnnees(1))], { idDispositif: `${login[0]}101` })],
    ...changes,
    individu: {
      ...camille.individu,
      id: `100${login[0]}`,
      login,
      prenom,
      nom,
      individuProfilDto: { ...camille.individu.individuProfilDto, email },
      ...individu,
    },
  };
}

/** A compartment of a retirement contract: the contract is the same for all. */
const compartiment = (idDispositif: string, libelleDispositif: string, code: string, naturePoche: string) =>
  ({
    idDispositif,
    libelleDispositif,
    codePocheEpargneRetraite: code,
    naturePoche,
    idContratPER: '7001',
    numeroContratPER: 'CR-7001',
    numeroAffilieRetraite: 'A-551',
  }) satisfies Partial<Plan>;

/** What the employer has paid into that contract, a quarter each. */
const cotisations = [20, 111, 202].map((jours, i) =>
  verse(
    ['COT', 'Cotisation obligatoire'],
    412.5,
    {
      referenceOperation: `540${i}`,
      gestionFinanciere: { libelleCompartiment: bilingue('Versements obligatoires', 'Compulsory payments') },
      dateDemandeVersement: minuit(jour(-jours)),
      codeModePaiement: 'VIR',
    },
    {
      idContrat: '7001',
      numAffilie: 'A-551',
      idDispositif: '9201',
      infoContrat: {
        raisonSociale: 'Fonderie Morel',
        libelleProduit: 'Contrat de retraite',
        numeroContrat: 'CR-7001',
      },
    },
  ),
);

/** An amount in the funds that managed contracts hold today. */
const selonGrille = (montant: number) =>
  Object.entries(getPartsGrille('DR', 'E')).map(([id, part]) => avoir(id, (montant * part) / 100, RETRAITE));

/** 3000 operations over the last ten years. */
function grandHistorique(): Operation[] {
  const types = ['SOUS', 'RACH_AE', 'ARB'] as const;
  return Array.from({ length: 3000 }, (_, i) => ({
    idOpeInd: String(500_000 + i),
    idEnt: '501',
    type: types[i % 3],
    codeLibelleComm: types[i % 3],
    statut: 'CPTA',
    dateDeLaDemande: `${dansAnnees(-1 - Math.floor(i / 300), `${String(1 + (i % 12)).padStart(2, '0')}-15`)}T00:00:00.000+0100`,
    montantNet: 10 + (i % 90),
    instructions: [],
  }));
}

/** 40 plans, the first of them with 600 funds. */
function grandPortefeuille(): Plan[] {
  return Array.from({ length: 40 }, (_, i) => {
    const avoirs = [...(i ? FONDS : FONDS_NOMBREUX).keys()].map((id, j) =>
      avoir(id, 100 + 37.51 * j + i, j % 3 ? dansAnnees(1 + (j % 5)) : undefined),
    );
    const changes = { idDispositif: String(8000 + i), codeDispositifMetier: `GRAND${i}` };
    return i % 2 ? perCol('501', avoirs, { ...changes, naturePoche: 'ES' }) : pee('501', avoirs, changes);
  });
}

export const AUTRES = [
  comme(
    '23456781',
    ['Bernard', 'Petit'],
    'a retirement contract (open it on pel.localhost)',
    {
      civilite: 'Monsieur',
      dtNaissance: '1963-05-17T00:00:00.000+0100',
      idEntreprise: '502',
      codeEntreprise: 'MOREL',
      nomEntreprise: 'Fonderie Morel',
      estIndividuVEK: false,
      ibanDto: [{ id: '6001', flux: 'VIR', iban: 'FR7630006000011234567890189', codeBic: 'AGRIFRPP', statut: 'Actif' }],
    },
    {
      emplois: [
        { idEntreprise: '502', libelleEntreprise: 'Fonderie Morel', statut: 'PRESENT', flagSalariePrincipal: 'Y' },
        { idEntreprise: '501', libelleEntreprise: 'Ateliers du Lac', statut: 'SORTI', flagSalariePrincipal: 'N' },
      ],
      mandatPer: {
        iban: 'FR7630006000011234567890189',
        bic: 'AGRIFRPP',
        dateSignature: '2024-03-12T00:00:00.000+0100',
        rum: 'CR7001-0001',
        infoCreancier: { ics: 'FR00ZZZ000002' },
        libelleStatutMandat: 'Actif',
        codeStatutMandat: 'ACT',
      },
      operationsPer: cotisations,
      plans: [
        contratRetraite(
          '502',
          selonGrille(14_250.8),
          compartiment('9201', bilingue('Versements obligatoires', 'Compulsory payments'), 'C3', 'CO'),
        ),
        contratRetraite(
          '502',
          selonGrille(5000),
          compartiment('9202', bilingue('Versements volontaires', 'Voluntary payments'), 'C1', 'VVDF'),
        ),
      ],
    },
  ),
  comme(
    '34567812',
    ['Inès', 'Leroy'],
    'a first use: terms, password, e-mail, mobile, device',
    {
      individuUserDto: { estMotPassePersonnaliseUtilisateur: false },
      individuProfilDto: {
        email: 'ines.leroy@ateliers-du-lac.exemple.fr',
        origineEmail: 'ENTREPRISE',
        statutEmail: 'INTEG',
        flagConfirmEmail: true,
        flagAdresseMailObligatoire: true,
        flagTelPortableObligatoire: true,
        dateDernierDepotCGU: '2025-01-15T00:00:00.000+0100',
      },
    },
    { connexion: { appareilInconnu: true } },
  ),
  comme('29384756', ['Samir', 'Haddad'], 'a first use: a mobile number that was never confirmed', {
    id: '1029',
    civilite: 'Monsieur',
    individuProfilDto: {
      ...camille.individu.individuProfilDto,
      email: 'samir.haddad@exemple.fr',
      telPortable: '+33611223344',
      statutTelPortable: undefined,
      flagTelPortableObligatoire: true,
    },
  }),
  comme(
    '45678123',
    ['Hugo', 'Garnier'],
    'alerts to acknowledge before going on',
    { civilite: 'Monsieur' },
    {
      alertes: [
        {
          id: 'cgu-2026',
          code: 'INFO',
          codeMaquetteAlerte: 'CGU',
          contexte: 'REGLEMENTAIRE',
          title: bilingue('Vos conditions changent', 'Your terms are changing'),
          body: bilingue(
            '<div>Les frais de tenue de compte baissent de {{amount baisse}}\u00a0€ au 1er janvier.</div><p><button type="button" class="bouton bouton--lien" data-toggle="collapse" data-target="#detail" aria-expanded="false">Qu\'est-ce qui ne change pas\u00a0?</button></p><p id="detail" class="collapse">Les frais de chaque opération.</p>',
            '<div>The fee for keeping your account goes down by {{amount baisse}}\u00a0€ on 1 January.</div><p><button type="button" class="bouton bouton--lien" data-toggle="collapse" data-target="#detail" aria-expanded="false">What stays the same?</button></p><p id="detail" class="collapse">The fees for each transaction.</p>',
          ),
          data: '{"baisse": 4.5}',
        },
      ],
    },
  ),
  comme(
    '56781234',
    ['Nadia', 'Benali'],
    'an account under opposition',
    { oppositionIndividu: 'Saisie', oppositionVVAutorise: true },
    // The usual answer says that money can be withdrawn.
    { courrier: [] },
  ),
  comme(
    '47913586',
    ['Inès', 'Caron'],
    'advice that is held back: a fund that can not be moved, a date that has passed, savings that have drifted, a profile without a date',
    {
      id: '1054',
      statutPcoMif: 'INTEG',
      individuProfilDto: {
        ...camille.individu.individuProfilDto,
        email: 'ines.caron@exemple.fr',
        codeQuestionnaire: 'DIVEP-EQUILIBRE',
      },
    },
    {
      projetsDivep: [
        { idDispositif: '4901', statutDivep: 'OUVERT' },
        {
          idDispositif: '4902',
          statutDivep: 'OUVERT',
          statutProjet: 'EN_COURS',
          codeProjet: 'ER_RES_PRC',
          profilProjet: 'DIVEP-PRUDENT-2',
          dtEcheanceProjet: minuit(dansAnnees(-1, '03-01')),
          dtPremiereCompta: minuit(dansAnnees(-4, '03-01')),
        },
      ],
      plans: [
        pee('501', [avoir('101', 2000), avoir('104', 1500)], { idDispositif: '4901', flagBlocageFondsDivEp: true }),
        perCol('501', [avoir('101', 4000, RETRAITE), avoir('103', 3000, RETRAITE)], {
          idDispositif: '4902',
          naturePoche: 'ES',
        }),
      ],
      alertes: [
        {
          id: 'derive-4902',
          code: 'DIVEP-DERIVE-SRRI',
          codeMaquetteAlerte: 'DIVEP-DERIVE-SRRI',
          categorie: 'DIVEP-CENTRE',
          title: '',
          body: '',
          data: '{"codeDispositif": "D4902"}',
        },
      ],
    },
  ),
  comme(
    '54321687',
    ['Yves', 'Perrin'],
    'a retirement contract alone, inside which nothing can be switched',
    { id: '1053', civilite: 'Monsieur', estIndividuVEK: false },
    {
      plans: [
        contratRetraite('501', [avoir('109', 2600, RETRAITE)], {
          idDispositif: '5101',
          idContratPER: '7006',
          numeroContratPER: 'CR-7006',
          numeroAffilieRetraite: 'A-953',
          codePocheEpargneRetraite: undefined,
          naturePoche: 'VVDF',
        }),
      ],
      alertes: [
        {
          id: 'contrat-CR-7006',
          code: 'INFO',
          codeMaquetteAlerte: 'LIBRE',
          categorie: 'ARBITRAGE_ACCUEIL_ALERTE',
          title: bilingue('Votre contrat change de fonds', 'The funds of your contract are changing'),
          body: bilingue(
            '<p>Pendant ce changement, vous ne pouvez pas changer de fonds.</p>',
            "<p>You can't switch funds during this change.</p>",
          ),
        },
      ],
    },
  ),
  comme('67812345', ['Paul', 'Roche'], 'a deceased saver: the login is refused', {
    civilite: 'Monsieur',
    oppositionIndividu: 'Decede',
  }),
  comme(
    '81234567',
    ['Odile', 'Marchand'],
    'retired: can take money out every month or year',
    {
      dtNaissance: '1956-05-17T00:00:00.000+0100',
      flagRetraiteJustifiee: true,
      ibanDto: [{ id: '6008', flux: 'VIR', iban: 'FR7630006000011234567890189', codeBic: 'AGRIFRPP', statut: 'Actif' }],
    },
    {
      plans: [pee('501', [avoir('109', 5000)], { idDispositif: '8801' })],
      parametres: { 'DUREE-MIN-RACHAT-PROG': '2' },
      abondement: { percu: 0, restant: 0 },
      emplois: camille.emplois.map((emploi) =>
        emploi.flagSalariePrincipal === 'Y' ? { ...emploi, statut: 'RETRAITE' } : emploi,
      ),
    },
  ),
  comme(
    '78123456',
    ['Louise', 'Fabre'],
    'a large account, for measuring',
    {},
    {
      plans: grandPortefeuille(),
      operations: grandHistorique(),
    },
  ),
];
