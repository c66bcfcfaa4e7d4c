import { groupBy } from '@app/core/utils/lists';
import { getSomme } from '@app/core/utils/money';
import { type LigneAbondement } from '@app/core/versement/abondement.model';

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
