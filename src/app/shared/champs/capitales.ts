import { COMPOSITION_BUFFER_MODE, type FormGroup } from '@angular/forms';
import { lireVisible } from '@app/core/utils/chiffres';

/**
 * Puts the texts of a form in capitals while the saver types. The fields stay as they are, and `capitales` shows them so:
 * a phone writes a word again whose letters change under it.
 */
export function transformInputToUpperCase(value: Record<string, unknown>, form: FormGroup) {
  for (const [name, text] of Object.entries(value)) {
    if (typeof text !== 'string') continue;
    const capitales = lireVisible(text).toUpperCase();
    if (text !== capitales) form.get(name)!.setValue(capitales, { emitModelToViewChange: false });
  }
}

/**
 * For who provides it, each letter counts at once. Tablets ask for the pages of a computer, where a form would wait until the
 * word that the keyboard proposes is left: the first tap on its button would be lost.
 */
export const LETTRE_PAR_LETTRE = { provide: COMPOSITION_BUFFER_MODE, useValue: false };
