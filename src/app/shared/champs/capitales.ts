import { type FormGroup } from '@angular/forms';

/** Puts the texts of a form in capitals while the saver types, without moving the cursor. */
export function transformInputToUpperCase(value: Record<string, unknown>, form: FormGroup) {
  const capitals = Object.entries(value).flatMap(([name, text]) =>
    typeof text === 'string' && text !== text.toUpperCase() ? [[name, text.toUpperCase()]] : [],
  );
  if (!capitals.length) return;
  const field = document.activeElement;
  // A capital can be longer than its letter: "ß" becomes "SS".
  const cursor =
    field instanceof HTMLInputElement && field.selectionStart !== null
      ? field.value.slice(0, field.selectionStart).toUpperCase().length
      : null;
  form.patchValue(Object.fromEntries(capitals));
  if (cursor !== null) (field as HTMLInputElement).setSelectionRange(cursor, cursor);
}
