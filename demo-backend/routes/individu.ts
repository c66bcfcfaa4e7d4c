import { randomUUID } from 'node:crypto';
import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { AbonnementParams } from '../../src/app/core/individu/abonnements.service.ts';
import type { ConsentementWesave } from '../../src/app/dashboard/wesave/individu-wesave.service.ts';
import type { DeviceUpdate } from '../../src/app/core/individu/individu-devices.service.ts';
import type { OperationCode } from '../../src/app/core/individu/coordonnees.service.ts';
import type { Credential } from '../../src/app/core/security/auth.model.ts';
import type { AdressePostale, Consentement, Individu } from '../../src/app/core/individu/individu.model.ts';
import type { Pco } from '../../src/app/core/individu/pco.service.ts';
import { getTelephone } from '../../src/app/core/utils/telephone.ts';
import { envoyerCode, isCode } from '../acces/codes.ts';
import { changements, COORDONNEES, getConfirmees, isConfirmee, type PendingChange } from '../acces/coordonnees.ts';
import { admettre } from '../acces/passwords.ts';
import { donneesOf, getTexteCode, type Objet, openConfirmation, soumettre } from '../acces/securisation.ts';
import { jetonsBio } from '../acces/session.ts';
import { monthsSince } from '../argent/portefeuille.ts';
import type { Demo } from '../commun/demo.ts';
import { heure, jour, minuit } from '../commun/jours.ts';
import { selonEpargnant } from '../commun/langue.ts';
import { modifier } from '../commun/modifier.ts';
import { Refus, trouve } from '../commun/refus.ts';
import { type Saver, saverOf } from '../commun/saver.ts';
import { demandesOf, openChangement } from '../courrier/demandes.ts';
import { type Message, sendMessage } from '../courrier/messages.ts';
import { editionOf } from '../reglages/editions.ts';
import { PAYS, paysPostal } from '../reglages/pays.ts';

interface Papiers {
  idLotUpload?: string | null;
}
interface NaissanceChange extends Papiers {
  villeNaissance: string;
  codePaysNaissance: string;
  nationalite: string;
  dateNaissance?: string;
}
interface PieceDatee {
  dateValidite: string;
  idPco: string;
  idDs: string;
}

/** The member that tells a change from what the first login asks for. */
const CHANGE = { email: 'isEmailChangedFromProfile', mobile: 'isMobileChangedFromProfile' } as const;

/** How the code of a new one is sent, what it is for, at the first login and later, and what the former one is told. */
const CODES: Record<
  PendingChange['kind'],
  { canal: 'mail' | 'SMS'; coordonnee: 'email' | 'telPortable'; premier: Objet; changement: Objet; change: Objet }
> = {
  email: {
    canal: 'mail',
    coordonnee: 'email',
    premier: ['confirmer votre adresse e-mail', 'confirm your email address'],
    changement: ["changer d'adresse e-mail", 'change your email address'],
    change: ['Votre adresse e-mail a été changée', 'Your email address has been changed'],
  },
  mobile: {
    canal: 'SMS',
    coordonnee: 'telPortable',
    premier: ['confirmer votre mobile', 'confirm your mobile number'],
    changement: ['changer de mobile', 'change your mobile number'],
    change: ['Votre numéro a été changé', 'Your number has been changed'],
  },
};

/** The saver record and everything that the saver changes in it. */
export function individuCalls(app: FastifyInstance, demo: Demo) {
  /** The edition keeps the accounts, whoever the saver is; the plans tell who has a retirement contract. */
  app.get('/api/individu', (request) => {
    const { individu, plans } = saverOf(request);
    const { organisationTCCPDto: teneur } = individu;
    return {
      ...individu,
      estIndividuPER: plans.some(({ codeRegroupement }) => codeRegroupement === 'RC'),
      ...(teneur && { organisationTCCPDto: { ...teneur, libelle: editionOf(request).labelTc } }),
    };
  });

  app.put('/api/individu/cgu', (request) => {
    saverOf(request).individu.individuUserDto.dateAcceptationCGU = heure();
    return {};
  });

  app.post<{ Body: { canal: string; listOperations: OperationCode[] } }>('/api/individu/confirmOperation', (request) =>
    openConfirmation(demo, request),
  );

  // Contact details: a new one waits for the code that was sent to it.

  const pending = () => changements(demo);

  /** Tells a saver outside the application what somebody else may have done. */
  function alerter(
    request: FastifyRequest,
    individu: Individu,
    [francais, anglais]: [string, string],
    envoi: Pick<Message, 'canal' | 'vers'>,
  ) {
    const { telephone } = editionOf(request);
    const texte = selonEpargnant(
      request,
      `${francais}. Ce n'était pas vous ? Appelez-nous : ${getTelephone(telephone, 'fr-FR').texte}`,
      `${anglais}. If this wasn't you, call us: ${getTelephone(telephone, 'en-GB').texte}`,
      individu,
    );
    sendMessage(demo, { login: individu.login, texte, code: '', ...envoi });
  }

  /** A change that follows another, still unconfirmed one would bring back what was confirmed last. */
  function announce(request: FastifyRequest, kind: PendingChange['kind'], valeur: string) {
    const { individuProfilDto: profil, login, [CHANGE[kind]]: isChange } = saverOf(request).individu;
    const id = randomUUID();
    const earlier = [...pending()].find(([, change]) => change.login === login && change.kind === kind);
    if (earlier) pending().delete(earlier[0]);
    const former = earlier?.[1].former ?? Object.fromEntries(COORDONNEES[kind].map((name) => [name, profil[name]]));
    const { canal, premier, changement } = CODES[kind];
    envoyerCode(demo, valeur, { login, canal, texte: getTexteCode(request, isChange ? changement : premier) });
    pending().set(id, { login, kind, valeur, former });
    return id;
  }

  app.put<{ Querystring: { email: string } }>('/api/individu/majEmail', (request, reply) => {
    const { individu } = saverOf(request);
    const { individuProfilDto: profil } = individu;
    const email = request.query.email.trim().toLowerCase();
    if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) return reply.code(422).send({ message: 'Adresse incorrecte.' });
    const isSettled = profil.email ? isConfirmee(profil, 'email') : !profil.flagAdresseMailObligatoire;
    if (isSettled) individu.isEmailChangedFromProfile = true;
    const idPcoEmail = announce(request, 'email', email);
    modifier(profil, {
      email,
      origineEmail: 'SALARIE',
      statutEmail: 'A_INTEG',
      flagConfirmEmail: true,
      idPcoEmail,
    });
    return {};
  });

  app.put<{ Querystring: { telPortable: string } }>('/api/individu/majTelPortable', (request, reply) => {
    const { individu } = saverOf(request);
    const { individuProfilDto: profil } = individu;
    const given = request.query.telPortable.replace(/\s/g, '');
    if (!/^\+[1-9]\d{7,14}$/.test(given)) return reply.code(422).send({ message: 'Numéro incorrect.' });
    // Numbers of Réunion are saved under their own prefix.
    const telPortable = given.replace(/^\+33(692|693)/, '+262$1');
    const isSettled = profil.telPortable ? isConfirmee(profil, 'mobile') : !profil.flagTelPortableObligatoire;
    if (isSettled) individu.isMobileChangedFromProfile = true;
    const idPcoTelPortable = announce(request, 'mobile', telPortable);
    const { indicatifTelephone: indicatifTelPortable } =
      PAYS.filter(({ indicatifTelephone }) => telPortable.startsWith(`+${indicatifTelephone}`)).sort(
        (a, b) => b.indicatifTelephone.length - a.indicatifTelephone.length,
      )[0] ?? {};
    modifier(profil, {
      telPortable,
      indicatifTelPortable,
      statutTelPortable: 'A_INTEG',
      flagConfimTelPortable: true,
      idPcoTelPortable,
    });
    return { telPortable };
  });

  app.put<{ Querystring: { idPco: string; code: string } }>('/api/individu/validateOperation', (request, reply) => {
    const { idPco, code } = request.query;
    const { individu } = saverOf(request);
    const { individuProfilDto: profil, login } = individu;
    const change = pending().get(idPco);
    if (change?.login !== login || !isCode(demo, login, change.valeur, code))
      return reply.code(422).send({ message: 'Code incorrect.' });
    pending().delete(idPco);
    individu[CHANGE[change.kind]] = undefined;
    const { canal, coordonnee, change: fait } = CODES[change.kind];
    const vers = change.former[coordonnee];
    // All later codes and links go to the new one: somebody else may have given it.
    if (vers !== change.valeur && isConfirmee(change.former, change.kind))
      alerter(request, individu, fait, { canal, vers });
    modifier(
      profil,
      change.kind === 'email'
        ? { statutEmail: 'INTEG', flagConfirmEmail: false, idPcoEmail: undefined }
        : { statutTelPortable: 'INTEG', flagConfimTelPortable: false, idPcoTelPortable: undefined },
    );
    return {};
  });

  app.get<{ Querystring: { typeActivite: string } }>('/api/pco', (request) => {
    const { individu, questionnaires = [] } = saverOf(request);
    if (request.query.typeActivite === 'profilRisque') return { listeIndividuPcoDto: questionnaires };
    const { ibanDto = [] } = individu;
    // A mandate is revoked through the change that brought it.
    const listeIndividuPcoDto: Pco[] = ibanDto.flatMap(({ mandatDto }) =>
      mandatDto?.id ? { id: mandatDto.id, statut: 'INTEG' } : [],
    );
    return { listeIndividuPcoDto: request.query.typeActivite === 'ibanPrelevement' ? listeIndividuPcoDto : [] };
  });

  app.delete<{ Params: { id: string } }>('/api/pco/cancel/:id', (request, reply) => {
    const change = pending().get(request.params.id);
    const { individu } = saverOf(request);
    if (change?.login !== individu.login) return reply.code(404).send({ message: 'Demande inconnue.' });
    pending().delete(request.params.id);
    individu[CHANGE[change.kind]] = undefined;
    modifier(individu.individuProfilDto, change.former);
    return {};
  });

  app.put<{ Body: { tel: string; mobileType: 'domicile' | 'bureau' } }>(
    '/api/individu/majTelephone',
    (request, reply) => {
      const { tel, mobileType } = request.body;
      if (!/^\d{6,15}$/.test(tel)) return reply.code(422).send({ message: 'Numéro incorrect.' });
      saverOf(request).individu.individuProfilDto[mobileType === 'domicile' ? 'telDomicile' : 'telBureau'] = tel;
      return {};
    },
  );
  app.put<{ Body: { codePays: string } }>('/api/individu/paysFiscal', (request) => {
    const { individu } = saverOf(request);
    individu.individuFiscaliteDto = { ...individu.individuFiscaliteDto, codePaysFiscalDeclare: request.body.codePays };
    return {};
  });
  app.put('/api/individu/npai', (request) => {
    const { individu } = saverOf(request);
    individu.estNPAIIndividu = 'N';
    if (individu.adressePrincipaleDto) individu.adressePrincipaleDto.estNPAI = 'N';
    return {};
  });

  // Secured changes: the record shows them at once, and a request is opened to check them.

  app.put<{ Body: AdressePostale & Papiers }>('/api/individu/adresse', (request) =>
    soumettre(demo, request, 'MAJ_COORD_POSTALE', (saver, rang) => {
      const { adressePrincipaleDto, idAdressePrincipale, estNPAIIndividu } = saver.individu;
      const paysIso3 = PAYS.find(({ codeIso3 }) => paysPostal(codeIso3) === request.body.pays)?.codeIso3;
      modifier(saver.individu, {
        adressePrincipaleDto: { ...donneesOf(request.body), paysIso3, estNPAI: 'N' },
        idAdressePrincipale: idAdressePrincipale ?? randomUUID(),
        estNPAIIndividu: 'N',
      });
      const avant = { adressePrincipaleDto, idAdressePrincipale, estNPAIIndividu };
      openChangement(saver, rang, { adresseIndividu: {} }, { idLotUpload: request.body.idLotUpload, avant });
      return {};
    }),
  );

  app.put<{ Body: { civilite: 'M' | 'MME'; nom: string; prenom: string } & Papiers }>(
    '/api/individu/etatCivil',
    (request) =>
      soumettre(demo, request, 'MAJ_ETAT_CIVIL', (saver, rang) => {
        const { civilite, nom, prenom } = saver.individu;
        const { body } = request;
        modifier(saver.individu, {
          civilite: body.civilite === 'MME' ? 'Madame' : 'Monsieur',
          nom: body.nom,
          prenom: body.prenom,
        });
        const avant = { civilite, nom, prenom };
        openChangement(saver, rang, { etatCivil: {} }, { idLotUpload: body.idLotUpload, avant });
        return {};
      }),
  );

  app.put<{ Body: NaissanceChange | PieceDatee }>('/api/individu/donneesFiscales', (request) => {
    const { body } = request;
    // The date of a document that follows an earlier change needs no proof.
    if ('idDs' in body) {
      trouve(
        demandesOf(saverOf(request)).find(({ id }) => id === body.idDs),
        'Demande inconnue',
      );
      return {};
    }
    return soumettre(demo, request, 'MAJ_OFAC', (saver, rang) => {
      const { villeNaissance, codePaysNaissance, nationalite, dtNaissance } = saver.individu;
      modifier(saver.individu, {
        villeNaissance: body.villeNaissance,
        codePaysNaissance: body.codePaysNaissance,
        nationalite: body.nationalite,
        dtNaissance: body.dateNaissance ?? dtNaissance,
      });
      openChangement(
        saver,
        rang,
        { fiscalIndividu: { idPco: randomUUID() } },
        {
          codeProduit: 'DSI-DEMANDE-WEB-OFAC',
          idLotUpload: body.idLotUpload,
          avant: { villeNaissance, codePaysNaissance, nationalite, dtNaissance },
        },
      );
      return {};
    });
  });

  // Choices

  const consentements = (saver: Saver) => (saver.consentements ??= structuredClone(CONSENTEMENTS));
  app.get<{ Querystring: { gammes?: string } }>('/api/individuConsentements', (request) =>
    consentements(saverOf(request)).filter(({ gamme }) => request.query.gammes?.split(',').includes(gamme ?? '')),
  );
  const answer = (saver: Saver, changes: Consentement[]) => {
    const dateConsentement = heure();
    for (const { codeProduit, nomProduit, statut } of changes) {
      const held = consentements(saver).find((consentement) => consentement.codeProduit === codeProduit);
      if (held) modifier(held, { statut, dateConsentement });
      else consentements(saver).push({ codeProduit, nomProduit, statut, gamme: 'Individu', dateConsentement });
    }
    return {};
  };
  app.put<{ Body: Consentement }>('/api/individuConsentements/update', (request) =>
    answer(saverOf(request), [request.body]),
  );
  app.put<{ Body: { consentements: Consentement[] } }>('/api/individuListeConsentements/update', (request) =>
    answer(saverOf(request), request.body.consentements),
  );
  app.put<{ Body: { preference: string; choice: 'Y' | 'N' } }>('/api/individu/preferences', (request, reply) => {
    const { preference, choice } = request.body;
    if (preference !== 'abonnementReleveElectronique') return reply.code(422).send({ message: 'Préférence inconnue.' });
    saverOf(request).individu.individuProfilDto.abonnementReleveElectronique = choice;
    return {};
  });
  app.put<{ Body: { profilage: boolean } }>('/api/individu/profilage', (request) => {
    saverOf(request).individu.flagProfilage = request.body.profilage;
    return {};
  });

  app.get('/api/individu/abonnements', (request) => saverOf(request).abonnements ?? []);
  /** Only what costs the saver nothing goes without a proof: to stop, and what the employer pays. */
  app.put<{ Body: { abonnementParams: AbonnementParams } }>('/api/individu/abonnement', (request) => {
    const { produitAbonnement: nomProduit, valeur, statut } = request.body.abonnementParams;
    const changer = (saver: Saver) => {
      const abonnement = saver.abonnements?.find((ancien) => ancien.nomProduit === nomProduit);
      if (valeur ? abonnement?.statut : !abonnement)
        throw new Refus(422, 'Abonnement refusé.', 'This subscription was refused.');
      const autres = (saver.abonnements ?? []).filter((autre) => autre !== abonnement);
      const debut = valeur && { statut: true, dateFinPeriode: minuit(jour(365)) };
      saver.abonnements = [...autres, { ...abonnement, nomProduit, libelleStatut: statut, ...debut }];
      return {};
    };
    const isPayant = valeur && saverOf(request).individu.priseEnChargeNiv2 !== 'ENTREPRISE';
    return isPayant ? soumettre(demo, request, 'MAJ_COORD_BANCAIRE', changer) : changer(saverOf(request));
  });

  // Devices: a login leaves one.

  const devices = (request: FastifyRequest) => (saverOf(request).terminaux ??= []);
  app.get('/api/individu/devices', (request) => ({ devicesUserDto: devices(request) }));
  app.put<{ Params: { id: string }; Body: DeviceUpdate }>('/api/individu/devices/:id', (request, reply) => {
    const device = devices(request).find(({ id }) => id === request.params.id);
    if (!device) return reply.code(404).send({ message: 'Appareil inconnu.' });
    const { nomTerminal, isConfiance, biometrics, navigateurVersion, uuid } = request.body;
    if (nomTerminal !== undefined) device.nomDuTerminal = nomTerminal;
    if (isConfiance !== undefined) device.terminalDeConfiance = isConfiance;
    if (biometrics !== undefined) device.biometrics = biometrics;
    if (navigateurVersion) device.navigateurVersion = navigateurVersion;
    if (uuid) device.uuid = uuid;
    return device;
  });
  app.delete<{ Params: { id: string } }>('/api/individu/devices/:id', (request) => {
    const kept = devices(request);
    const [removed] = kept.splice(kept.findIndex(({ id }) => id === request.params.id) >>> 0, 1);
    // It opens the account no more.
    const { login } = request.session!;
    for (const [jeton, bio] of jetonsBio(demo)) {
      if (removed && bio.login === login && bio.uuid === removed.uuid) jetonsBio(demo).delete(jeton);
    }
    return {};
  });

  // Linked account, partner, loan

  app.post<{ Body: Credential }>('/api/individu/compteLie', (request) => {
    const autre = admettre(demo, request.body, 'COMPTE_LIE', ({ individu }) =>
      selonEpargnant(
        request,
        'Votre code pour relier votre compte à un autre :',
        'Your code to link your account to another one:',
        individu,
      ),
    );
    saverOf(request).individu.loginVisionAgregee = autre.individu.login;
    const canal = getConfirmees(demo, autre.individu).telPortable ? 'SMS' : 'mail';
    const fait: Objet = ['Votre compte a été relié à un autre', 'Your account has been linked to another one'];
    alerter(request, autre.individu, fait, { canal });
    return {};
  });
  app.get('/api/individu/compteLie', (request, reply) => {
    const { loginVisionAgregee } = saverOf(request).individu;
    return loginVisionAgregee ? { montant: 15_320.4 } : reply.code(404).send({ message: 'Aucun compte relié.' });
  });
  app.delete('/api/individu/compteLie', (request) => {
    saverOf(request).individu.loginVisionAgregee = undefined;
    return {};
  });
  app.get('/api/individu/wesave', (_request, reply) => reply.code(404).send({ message: 'Aucun compte partenaire.' }));
  app.get('/api/individu/wesave/token', () => ({ token: randomUUID() }));
  app.get('/api/individu/wesave/consentement', (request): ConsentementWesave => {
    const { codeProduit, nomProduit, statut } = consentements(saverOf(request)).find(
      (consentement) => consentement.nomProduit === 'CONSENTEMENT-AGREGATEUR-WESAVE',
    )!;
    return { codeProduit, nomProduit, statut };
  });
  app.get('/api/individu/pret', () => ({ mtEmpruntable: 9000, mtEmpruntableDispo: 4000, mtEmpruntableIndipo: 5000 }));

  app.get<{ Params: { id: string } }>('/api/individu/entreprises/:id/positions', (request) => ({
    hasPos: saverOf(request).plans.some(
      ({ idEntreprise, avoirs, ouvertLe }) =>
        idEntreprise === request.params.id && avoirs.length > 0 && monthsSince(ouvertLe) >= 0,
    ),
  }));
  app.post('/api/individu/evenements/acquittement', () => ({}));
}

const CONSENTEMENTS: Consentement[] = [
  ...['CONSENTEMENT-NEWSLETTER', 'CONSENTEMENT-CONSEILS'].map((nomProduit): Consentement => ({
    codeProduit: nomProduit,
    nomProduit,
    gamme: 'INTERET_LEGITIME',
    famille: 'INFORMATIONS',
  })),
  ...['CONSENTEMENT-BRI-NIVEAU-1', 'CONSENTEMENT-BRI-NIVEAU-2', 'CONSENTEMENT-TOM'].map((nomProduit): Consentement => ({
    codeProduit: nomProduit,
    nomProduit,
    gamme: 'Individu',
  })),
  {
    codeProduit: 'ENQUETE',
    nomProduit: 'CONSENTEMENT_PUSH_ENQUETES_SATISFACTION',
    gamme: 'INTERET_LEGITIME',
    famille: 'ENQUETES',
  },
  {
    codeProduit: 'WESAVE',
    nomProduit: 'CONSENTEMENT-AGREGATEUR-WESAVE',
    gamme: 'CONSENTEMENT',
    famille: 'PARTENAIRES',
    statut: false,
  },
];
