import type { Saver } from './saver.ts';

export const camille: Saver = {
  password: '049527',
  shows: 'the usual saver: several plans and employers',
  individu: {
    id: '1001',
    login: '12345678',
    idTc: '1',
    civilite: '2',
    nom: 'Martin',
    prenom: 'Camille',
    codeLangue: 'FRA',
    codePaysNaissance: 'FRA',
    idEntreprise: '501',
    codeEntreprise: 'LAC',
    estIndividuPER: true,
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
      dtAvantDerConnexionUtilisateur: '2026-12-14T18:20:00.000+0100',
    },
    adressePrincipaleDto: {
      voie: '12 rue du Lac',
      codePostal: '75001',
      ville: 'Paris',
      pays: 'France',
      paysIso3: 'FRA',
    },
    idAdressePrincipale: '9001',
    ibanDto: [],
  },
};
