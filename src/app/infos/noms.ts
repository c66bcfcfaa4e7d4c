/** The pages that have a name of their own: its text, and what they count as, if anything. */
export interface Nom {
  titre: string;
  tag?: string;
}

const NAV = 'ui.component.nav_header.';

export const INFOS: Record<string, Nom> = {
  'mentions-legales': { titre: `${NAV}mentions_legales`, tag: 'mentions_legales' },
  cgu: { titre: `${NAV}cgu`, tag: 'cgu' },
  'groupe-mervel': { titre: `${NAV}groupe_mervel`, tag: 'le_groupe_mervel' },
  'groupe-velmora': { titre: `${NAV}groupe_velmora`, tag: 'le_groupe_velmora' },
  vam: { titre: `${NAV}groupe_velmora`, tag: 'le_groupe_velmora' },
  partenaires: { titre: `${NAV}partenaires`, tag: 'nos_partenaires' },
  'bq-assurance': { titre: `${NAV}bq_assurance`, tag: 'nos_partenaires' },
  'informations-securite': { titre: `${NAV}informations_securite`, tag: 'information_securite' },
  'donnees-personnelles': { titre: `${NAV}donnees_personnelles`, tag: 'donnees_personnelles' },
  reclamations: { titre: `${NAV}reclamations`, tag: 'gestion_des_reclamations' },
  'reclamations-pel': { titre: `${NAV}reclamations`, tag: 'gestion_des_reclamations' },
  deblocages: { titre: `${NAV}cas_deblocage`, tag: 'cas_de_deblocage' },
  'deblocages-pel': { titre: `${NAV}cas_deblocage`, tag: 'cas_de_deblocage' },
  fiscalites: { titre: `${NAV}fiscalites`, tag: 'la_fiscalite' },
  faq: { titre: 'ui.component.faq.titre' },
};

const ENT = 'ui.page.quilan.titre_';

export const ENTREPRISE: Record<string, Nom> = {
  'gestion-epargne': { titre: `${ENT}gestion_epargne`, tag: 'gestion_epargne' },
  'bulletins-operations': { titre: `${ENT}bulletins_operations`, tag: 'bulletins_operations' },
  fiscalite: { titre: `${ENT}fiscalite`, tag: 'fiscalite' },
  'releves-compte': { titre: `${ENT}releves_comptes`, tag: 'releves_compte' },
  'liste-fonds': { titre: `${ENT}liste_fonds`, tag: 'liste_fonds' },
  'conseil-surveillance': { titre: `${ENT}conseil_surveillance`, tag: 'conseil_surveillance' },
  'fiche-percol': { titre: `${ENT}fiche_percol`, tag: 'fiche-percol' },
};

export const getNom = (noms: Record<string, Nom>, name: string | null) =>
  name && Object.hasOwn(noms, name) ? noms[name] : undefined;
