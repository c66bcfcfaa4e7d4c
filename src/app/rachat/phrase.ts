import { type Texte } from '@app/core/flux';
import { type FormatPipe } from '@app/shared/texte/format.pipe';
import { type RachatSigne } from './enregistre';
import { type OrdreRachat } from './ordre';
import { type PrevisionRachat } from './prevision';

/** The withdrawal in a sentence: the sale, and the saver's share of it. */
export function getPhraseRetrait(
  { effet: { depart, arrivees = [] }, recu }: Pick<PrevisionRachat, 'effet' | 'recu'>,
  format: FormatPipe,
): Texte {
  const euros = (montant: number) => format.transform(montant, 'amount');
  const [arrivee, autre] = arrivees;
  // The money stays in no plan.
  const lieu = arrivee?.type as OrdreRachat['destination'] | undefined;
  // One sentence tells them all, but for several cheques.
  const isUneFois = !autre || (lieu !== 'cheque' && arrivees.every(({ type }) => type === lieu));
  const suite = isUneFois ? (lieu ?? 'rien') : 'plusieurs';
  return {
    key: `rachat#ui.page.rachat.phrase.${suite}`,
    interpolation: {
      montant: euros(depart!.montant),
      recu: euros(recu),
      lieu: arrivee?.libelle,
      nombre: arrivees.length,
    },
  };
}

/** A regular withdrawal in a sentence. */
export const getPhraseProgramme = (
  { montant, prochain, frequence }: NonNullable<RachatSigne['programme']>,
  lieu: string,
  format: FormatPipe,
): Texte => ({
  key: `rachat#ui.page.rachat.phrase.${frequence.toLowerCase()}`,
  interpolation: {
    montant: format.transform(montant, 'amount'),
    date: format.transform(prochain, 'date'),
    lieu,
  },
});
