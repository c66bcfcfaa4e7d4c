/*
 * Checks isProtege on small PDF texts built by hand. The first table gives encryption entries with
 * and without a password to open, each written once with hexadecimal strings and once with
 * bracketed ones, which must give the same answer. The second covers files whose entry is absent,
 * can't be found or uses another filter.
 */
import { expect, test } from 'vitest';
import { isProtege } from './pdf-protege.ts';

const ID = '3539633230626261656338326531623563363363616265663561666165663131';
const O = 'e055904b33d4930aa523b4ba31f63b29d5eb9d6fa6c71ff220f23208f863afb0';

const hexa = (chaine: string) => `<${chaine}>`;
/**
 * Brackets, backslashes and carriage returns are escaped, and some bytes become octal codes, so
 * that the reader has to undo each kind. These codes have three digits, so a digit that follows
 * can't be taken as part of them.
 */
const entreParentheses = (chaine: string) =>
  `(${Buffer.from(chaine, 'hex')
    .toString('latin1')
    .replace(/[()\\]/g, '\\$&')
    .replaceAll('\r', '\\r')
    .replace(/[\x7f-\x9f]/g, (signe) => `\\${signe.charCodeAt(0).toString(8)}`)})`;

/** What other programs wrote into documents whose owner's password only forbids changes, and into others. */
test.each([
  [
    'RC4, 40 bits',
    false,
    2,
    '8e8d4351357ff09a45376dfdcf60d56796ec57124e004d64d7e2aa67c9089c36',
    '38e87aa62b3ab7906feccce90c8134b1cf273ea8263b4bac60b88375de42631d',
  ],
  ['RC4, 128 bits', false, 3, O, 'dc11e804c0567da26b7f2572ebb8aee728bf4e5e4e758a4164004e56fffa0108'],
  ['AES, 128 bits', false, 4, O, 'dc11e804c0567da26b7f2572ebb8aee728bf4e5e4e758a4164004e56fffa0108'],
  [
    'AES, 256 bits',
    false,
    6,
    '',
    'd0ce49505516b2a49f127590ffc6cb9cb845e0460fc192f3300eccae4a1c0424665541a43291e5219a0da8a1ddfa8c94',
  ],
  [
    'RC4 and a password',
    true,
    3,
    'bb8fbd6718d531f48f7db499444d5e21b593622377a70f5c0f484b9ea2b0e9c6',
    '6be69058bc1d1df2988806a7b8c70d6328bf4e5e4e758a4164004e56fffa0108',
  ],
  [
    'AES and a password',
    true,
    6,
    '',
    '07b641bcd20435299e01eb4ea31988b57cbf7ac46912c2adb01a9e591c0c694e5ce3f04d32584376ce6064fa5e4ab531',
  ],
])('a PDF with %s needs a password to open: %s', (_, expected, R, proprietaire, lecteur) => {
  for (const chaine of [hexa, entreParentheses]) {
    // /P is written unsigned: read as a signed 32-bit number, 4294967292 is -4.
    const entree = `/Filter /Standard /R ${R} /Length 128 /P 4294967292 /O ${chaine(proprietaire)} /U ${chaine(lecteur)}`;
    // Object 15 ends with the digit of object 5 and must not be taken for it.
    const pdf = `%PDF-1.7\n15 0 obj\n<<>>\nendobj\n5 0 obj\n<< ${entree} >>\nendobj\ntrailer\n<< /ID [ ${chaine(ID)} ${hexa(ID)} ] /Encrypt 5 0 R >>`;
    expect(isProtege(Buffer.from(pdf, 'latin1'))).toBe(expected);
  }
});

// Without /Encrypt the file opens; an entry that is missing or unknown counts as protected.
test.each([
  ['%PDF-1.7 trailer << /Root 1 0 R >>', false],
  ['%PDF-1.7 trailer << /Encrypt 5 0 R >>', true],
  ['%PDF-1.7 trailer << /Encrypt << /Filter /Adobe.PubSec /V 4 >> >>', true],
])('%s: %s', (pdf, expected) => expect(isProtege(Buffer.from(pdf))).toBe(expected));
