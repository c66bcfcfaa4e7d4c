import { expect, test } from 'vitest';
import { getRefus } from './upload.service';

const PDF = 'application/pdf';

test.each([
  ['exactly the largest size', 5_000_000, PDF, []],
  ['one byte more', 5_000_001, PDF, ['file_size']],
  ['a photograph', 10, 'image/jpg', []],
  ['a type that the browser does not know', 10, '', ['file_format']],
  ['too large, and not a document', 5_000_001, 'video/mp4', ['file_size', 'file_format']],
])('%s', (_, size, type, refus) => {
  expect(getRefus({ size, type } as File)).toEqual(refus);
});
