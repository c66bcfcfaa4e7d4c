import { type Edition } from '@app/core/config';
import { isNaissanceAttendue } from '@app/core/individu/naissance';
import { attendEpargnant as attend, type DemandeObj, type DemandeServiceEnum } from '@app/core/demandes';
import { type Individu } from '@app/core/individu';

interface Etat {
  individu: Individu;
  demandes: Partial<Record<DemandeServiceEnum, DemandeObj>>;
  edition: Pick<Edition, 'hasDonneesCollectees'>;
  isOfacActif: boolean;
  hasDocumentsPer: boolean;
  /** Visits are measured, as far as the saver agrees. */
  isMesure: boolean;
}

export interface LienMenu {
  route: string;
  query?: { type: 'versement' | 'retrait' };
  cle: string;
  badge?: 'attention' | 'en_cours';
}

/** An e-mail address or a mobile number was given and waits for its code. */
const hasEmailOrTelMissing = ({ individuProfilDto: profil }: Individu) =>
  (profil.statutEmail === 'A_INTEG' && !!profil.email) ||
  (profil.statutTelPortable === 'A_INTEG' && !!profil.telPortable);

const attention = (...raisons: (boolean | undefined)[]) => (raisons.some(Boolean) ? 'attention' : undefined);

const lien = (page: string, titre: string, badge?: LienMenu['badge']): LienMenu => ({
  route: `/profil/${page}`,
  cle: titre.includes('#') ? titre : `profil#ui.page.profil.main_page.${titre}`,
  badge,
});

/** The pages about the saver, those that are open to this one, each with what it waits for. */
export function getMenu({ individu, demandes, edition, isOfacActif, hasDocumentsPer, isMesure }: Etat) {
  const { estIndividuRentier, adressePrincipaleDto } = individu;
  const isNaissanceDue = isOfacActif && isNaissanceAttendue(individu) && demandes.fiscalIndividu?.state !== 2;
  const si = (condition: boolean | undefined, ...liens: LienMenu[]) => (condition ? liens : []);
  return [
    {
      titre: 'vous',
      liens: [
        lien(
          'etat-civil',
          'etat_civil',
          attention(attend(demandes.etatCivil), attend(demandes.fiscalIndividu), isNaissanceDue),
        ),
        lien(
          'coordonnees',
          'coordonnees',
          attention(
            hasEmailOrTelMissing(individu),
            attend(demandes.adresseIndividu),
            adressePrincipaleDto?.estNPAI === 'Y',
          ),
        ),
        lien(
          'coordonnees-bancaires',
          'donnees_bancaires',
          attention(attend(demandes.ibanVirement), attend(demandes.ibanPrelevement)),
        ),
        ...si(!estIndividuRentier, lien('epargnant', 'profil_epargne')),
        lien('donnees-fiscales', 'donnees_fiscales'),
        lien(
          'entreprises',
          'statut_pro',
          attention(attend(demandes.dateRetraite)) ?? (demandes.dateRetraite && 'en_cours'),
        ),
      ],
    },
    {
      titre: 'operations',
      liens: (['versement', 'retrait'] as const).map((type) => ({
        ...lien('operations', `programmes_${type}`),
        query: { type },
      })),
    },
    {
      titre: 'preferences',
      liens: [
        lien('preferences-contact', 'pref_contact'),
        lien('consentements', 'consentements'),
        ...si(isMesure, lien('cookies', 'cookies')),
        ...si(edition.hasDonneesCollectees, lien('donnees-collectees', 'donnees-collectees')),
      ],
    },
    {
      titre: 'securite',
      liens: [
        lien('mot-de-passe', 'password'),
        lien('appareils', 'appareils'),
        ...si(
          individu.estVisionAgregeeActiveeEnt || !!individu.loginVisionAgregee,
          lien('vision-agregee', 'vision_agregee'),
        ),
      ],
    },
    {
      titre: 'documents',
      liens: [
        ...si(hasDocumentsPer && individu.estIndividuPER, lien('documents-per', 'docs_per_entreprise')),
        lien('guide-tarifaire', 'profil#ui.page.profil.guide_tarifaire.title_guide_tarifaire'),
        lien('clause-beneficiaire', 'clause_beneficiaire'),
      ],
    },
  ];
}
