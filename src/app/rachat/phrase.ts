import { type Texte } from '@app/core/flux';
import { getSomme } from '@app/core/utils/money';
import { type TranslatePipe } from '@app/shared/texte';
import { type FormatPipe } from '@app/shared/texte/format.pipe';
import { type RachatSigne } from './enregistre';
import { type OrdreRachat } from './ordre';
import { type PrevisionRachat } from './prevision';

/** The withdrawal in a sentence: the sale, and the saver's share of it. */
export function getPhraseRetrait(
  { effet: { depart, arrivees = [] }, recu, arrivees: paiements }: Pick<PrevisionRachat, 'effet' | 'recu' | 'arrivees'>,
  format: FormatPipe,
): Texte {
  const euros = (montant: number) => format.transform(montant, 'amount');
  const [arrivee, autre] = arrivees;
  // The money stays in no plan.
  const lieu = arrivee?.type as OrdreRachat['destination'] | undefined;
  // One sentence tells them all, but for several cheques.
  const isUneFois = !autre || (lieu !== 'cheque' && arrivees.every(({ type }) => type === lieu));
  // What was lent to the employer does not go to the notary.
  const [notaire, employeur] = (['notaire', 'employeur'] as const).map((type) =>
    getSomme(arrivees.filter((une) => une.type === type).map(({ montant }) => montant)),
  );
  const suite = notaire && employeur ? 'notaire_employeur' : isUneFois ? (lieu ?? 'rien') : 'plusieurs';
  return {
    key: `rachat#ui.page.rachat.phrase.${suite}`,
    interpolation: {
      montant: euros(depart!.montant),
      recu: euros(notaire || recu),
      reste: euros(employeur),
      lieu: arrivee?.libelle,
      nombre: paiements.length,
    },
  };
}

/** A regular withdrawal in a sentence, with what those before go on to pay. */
export function getPhraseProgramme(
  { montant, prochain, frequence, sansDate, deja }: NonNullable<RachatSigne['programme']>,
  lieu: string,
  format: FormatPipe,
  translate: TranslatePipe,
): Texte {
  const euros = (somme: number) => format.transform(somme, 'amount');
  const plus = deja?.montant
    ? translate.transform(`rachat#ui.page.rachat.phrase.en_plus${deja.fin ? '_jusque' : ''}`, {
        fin: format.transform(deja.fin, 'date', 'MMMM yyyy'),
        deja: euros(deja.montant),
        total: euros(getSomme([montant, deja.montant])),
      })
    : deja?.date && translate.transform('rachat#ui.page.rachat.phrase.en_plus_autre_rythme');
  const arrivee = sansDate ? (sansDate === 'inconnue' ? '_inconnue' : '_attend') : '';
  return {
    key: `rachat#ui.page.rachat.phrase.${frequence.toLowerCase()}${arrivee}`,
    interpolation: { montant: euros(montant), plus: plus ?? '', date: format.transform(prochain, 'date'), lieu },
  };
}
