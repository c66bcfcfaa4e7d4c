import { FormControl, FormGroup } from '@angular/forms';
import { expect, test } from 'vitest';
import { transformInputToUpperCase } from './capitales';

test('a form turns its texts into capitals, for those who listen too, and leaves files alone', () => {
  const files = [new File([], 'rib.pdf')];
  const form = new FormGroup({ iban: new FormControl(''), files: new FormControl(files) });
  const heard: unknown[] = [];
  form.valueChanges.subscribe((value) => transformInputToUpperCase(value, form));
  form.valueChanges.subscribe(({ iban }) => heard.push(iban));
  form.controls.iban.setValue('fr٧6');
  expect(form.value).toEqual({ iban: 'FR76', files });
  expect(heard).toContain('FR76');
});

test('nothing changes in the field under who types', () => {
  const shown: string[] = [];
  const form = new FormGroup({ nom: new FormControl('') });
  form.controls.nom.registerOnChange((text: string, isShown: boolean) => isShown && shown.push(text));
  form.valueChanges.subscribe((value) => transformInputToUpperCase(value, form));
  form.controls.nom.setValue('d’Angelo-Groß', { emitModelToViewChange: false });
  expect(form.value).toEqual({ nom: "D'ANGELO-GROSS" });
  expect(shown).toEqual([]);
});
