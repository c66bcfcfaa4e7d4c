import { FormControl, FormGroup } from '@angular/forms';
import { expect, test } from 'vitest';
import { transformInputToUpperCase } from './capitales';

test('a form turns its texts into capitals, for those who listen too, and leaves files alone', () => {
  const files = [new File([], 'rib.pdf')];
  const form = new FormGroup({ iban: new FormControl(''), files: new FormControl(files) });
  const heard: unknown[] = [];
  form.valueChanges.subscribe((value) => transformInputToUpperCase(value, form));
  form.valueChanges.subscribe(({ iban }) => heard.push(iban));
  form.controls.iban.setValue('fr76');
  expect(form.value).toEqual({ iban: 'FR76', files });
  expect(heard).toContain('FR76');
});

test('who types goes on behind the last letter, also where its capital is longer', () => {
  const field = document.body.appendChild(document.createElement('input'));
  field.focus();
  const voie = new FormControl('');
  const form = new FormGroup({ voie });
  voie.registerOnChange((text: string) => (field.value = text));
  form.valueChanges.subscribe((value) => transformInputToUpperCase(value, form));
  for (const letter of 'Königstraße 5') {
    field.setRangeText(letter, field.selectionStart!, field.selectionEnd!, 'end');
    voie.setValue(field.value, { emitModelToViewChange: false });
  }
  expect(voie.value).toBe('KÖNIGSTRASSE 5');
  field.remove();
});
