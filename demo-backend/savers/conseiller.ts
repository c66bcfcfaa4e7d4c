import type { Saver } from '../commun/saver.ts';

export const conseiller: Saver = {
  password: '271828',
  shows: 'an advisor, who then names the saver to act for',
  conseiller: ['individuOperation.valider', 'bulletinOptions.modifier'],
  plans: [],
  emplois: [],
  individu: {
    id: '9000',
    login: 'GDURAND',
    idTc: '1',
    nom: 'Durand',
    prenom: 'Gaëlle',
    idEntreprise: '501',
    codeEntreprise: 'LAC',
    nomEntreprise: 'Ateliers du Lac',
    individuProfilDto: {},
    individuUserDto: {},
  },
};
