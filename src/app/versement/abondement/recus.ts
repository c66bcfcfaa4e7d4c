import { attendReponse, getAjout, type Operation } from '@app/core/operation';
import { groupBy } from '@app/core/utils/lists';
import { getSomme } from '@app/core/utils/money';
import { type LigneAbondement } from '@app/core/versement/abondement.model';
import { getJourAjout } from '@app/core/versement/encore-abonde';

const TEXTE = 'abondement#ui.page.abondement.';

const LIBELLES: Record<string, Record<string, string>> = {
  NORMAL: { INT: 'intr', RSP: 'partc', VV: 'versvol' },
  CET: { '': 'versvol', VV: 'tcetperco' },
  CONGES_PAYES: { '': 'versvol', VV: 'tcpperco' },
  EXC: { INT: 'primeexcep', RSP: 'primeexcep', VV: 'versvol' },
  PERIODIQUE: { '': 'abduni', INT: 'abduni', RSP: 'abduni', VV: 'abduni' },
};

/** The text of the money that earned a top-up. */
export function getLibelleOrigine({ oav, cadre }: Partial<Pick<LigneAbondement, 'oav' | 'cadre'>>): string {
  const libelles = LIBELLES[cadre ?? ''] ?? LIBELLES.NORMAL;
  return TEXTE + (libelles[oav ?? ''] ?? 'autre');
}

/** The top-up received in the plans of one business code, by origin of the money. */
export function getOriginesRecues(lignes: readonly LigneAbondement[], code: string) {
  const recues = lignes.filter(({ codeDispositifMetier }) => codeDispositifMetier === code);
  return Object.values(groupBy(recues, 'oav')).map((groupe) => ({
    libelle: getLibelleOrigine(groupe[0]),
    montant: getSomme(groupe.map(({ montantNet }) => montantNet)),
  }));
}

/** What orders that are under way will bring of this year's top-up, or still of an earlier one's. */
export function getAjoutPrevu(ordres: readonly Operation[], idEntreprise: string, annee: number): number {
  const siens = ordres.filter((ordre) => ordre.idEnt === idEntreprise && !attendReponse(ordre));
  return getSomme(
    siens.map((ordre) => {
      const ajout = getAjout(ordre);
      return Number(getJourAjout(ordre).slice(0, 4)) <= annee ? (ajout?.net ?? ajout?.montant) : 0;
    }),
  );
}
