import { type FormGroup } from '@angular/forms';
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
