import { type Evenement } from '@app/core/operation';
import { expect, test } from 'vitest';
import { getReleves } from './releves';

const releve = (id: string | undefined, data?: string, kind = 'DOCINT_IFU') =>
  ({
    categoriePortail: 'DOC_FISC',
    codeProduit: `EVT-EDITIQUE-ARCHIVE-${kind}`,
    entiteDeclenchement: 'RELEVE_UNITAIRE',
    idEntiteDeclenchement: id,
    data,
  }) as Evenement;

test.each([
  ['nothing', [], []],
  ['its type names the file', [releve('1', '{"EDI_TYPE_RELEVE":"IFU"}')], [['ifu', '1', 'IFU.pdf']]],
  ['the first received counts', [releve('1', '{'), releve('2')], [['ifu', '1', 'releve.pdf']]],
  ['one without a document is passed over', [releve(undefined), releve('2')], [['ifu', '2', 'releve.pdf']]],
  ['other documents', [releve('1', undefined, 'RELEVE')], []],
  [
    'both',
    [releve('3', undefined, 'DOCINT_RDC_PAS'), releve('4')],
    [
      ['ifu', '4', 'releve.pdf'],
      ['pas', '3', 'releve.pdf'],
    ],
  ],
])('%s', (_, evenements, releves) => {
  expect(getReleves(evenements).map(({ sorte, id, nom }) => [sorte, id, nom])).toEqual(releves);
});
