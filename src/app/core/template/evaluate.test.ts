import { parse } from '@handlebars/parser';
import { expect, test } from 'vitest';
import { evaluate } from './evaluate';

const functions = {
  double: (value: number) => value * 2,
  same: (a: unknown, b: unknown) => a === b,
};
const data = {
  nom: `<b title="x">Léa & co</b>`,
  montant: 12,
  vide: [],
  plans: [{ nom: 'PEE' }, { nom: 'PER' }],
  adresse: { ville: 'Paris' },
  non: false,
};

test.each([
  ['{{montant}} {{absent}}{{adresse.ville}} {{adresse.absent.rue}}', '12 Paris '],
  ['{{nom}}', '&lt;b title=&quot;x&quot;&gt;Léa &amp; co&lt;/b&gt;'],
  ['{{{nom}}}', data.nom],
  ['{{double montant}} {{double (double 2)}}', '24 8'],
  ['{{#same montant 12}}oui{{else}}non{{/same}}{{#same montant "12"}}oui{{else}}non{{/same}}', 'ouinon'],
  ['{{#if vide}}a{{else if non}}b{{else}}c{{/if}}{{#unless non}}d{{/unless}}', 'cd'],
  ['{{#each plans}}{{nom}} de {{../adresse.ville}}, {{/each}}', 'PEE de Paris, PER de Paris, '],
  ['{{#adresse}}{{ville}}{{/adresse}}{{^vide}} rien{{/vide}}{{! note }}', 'Paris rien'],
  // Nothing but the record's own fields can be read.
  ['{{constructor}}{{plans.constructor.name}}{{__proto__}}{{nom.constructor}}', ''],
])('%s', (template, text) => {
  expect(evaluate(parse(template), data, functions)).toBe(text);
});

test.each(['{{unknown montant}}', '{{constructor "return 1"}}', '{{toString 1}}', '{{> part}}'])(
  'refuses %s',
  (template) => {
    expect(() => evaluate(parse(template), data, functions)).toThrow("A template can't");
  },
);
