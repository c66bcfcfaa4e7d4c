/*
 * Checks the helpers for messages: how long one can be answered, how a reply quotes it, and which
 * line ends become breaks. Ages are measured against a fixed moment instead of the clock. The
 * quoting tests need a DOM, since HTML content goes through DOMParser.
 */
import { expect, test } from 'vitest';
import type { Message } from './messagerie.model';
import { avecLignes, citer, peutRepondreAuMessage } from './messages';

// Noon in Paris, in winter.
const NOW = new Date('2026-12-10T11:00:00Z');

// NOW is 12:00 in Paris on 10 December. 3 December 13:00 plus seven days is an hour later than
// that, 11:59 a minute earlier. The sent message fails for its box, whatever its age.
test.each([
  ['6 days and 23 hours', '2026-12-03 13:00:00', 'received', true],
  ['7 days and a minute', '2026-12-03 11:59:00', 'received', false],
  ['a minute, sent by the saver', '2026-12-10 11:59:00', 'sent', false],
  ['no age that can be read', 'hier', 'received', false],
] as const)('a message of %s', (_age, createdate, boite, expected) => {
  expect(peutRepondreAuMessage({ createdate }, boite, NOW)).toBe(expected);
});

const message: Message = {
  activityid: '1',
  boite: 'A',
  subject: 'Taux < 3 % ?',
  createdate: '2026-12-10 11:59:00',
  isRead: true,
  fromemailaddress: 'Service <service@exemple.fr>',
  toemailaddress: 'camille@exemple.fr',
};

test('a reply quotes the message as text, its addresses whole', () => {
  const quoted = citer({ ...message, htmlcontent: 'Bonjour,<BR/>l&#39;argent est <b>arrivé</b>.<script>x()</script>' });
  expect(quoted).toContain('From: Service <service@exemple.fr>\n');
  expect(quoted).toContain('Subject: Taux < 3 % ?\n');
  expect(quoted).toContain("Bonjour,\nl'argent est arrivé.");
  expect(quoted).not.toContain('<b>');
  // Unless its brackets are escaped first, the parser takes the address for a tag and it vanishes
  // from the text.
  expect(citer({ ...message, htmlcontent: 'De : Ana <ana@exemple.fr>\nMerci' })).toContain(
    'Ana <ana@exemple.fr>\nMerci',
  );
  expect(citer({ ...message, textcontent: 'a < b' })).toContain('a < b');
  expect(citer({ ...message, subject: undefined })).not.toContain('Subject');
});

// A <p> or <br/> anywhere leaves the line ends alone, though addresses are still escaped. In the
// <a> case the first line end is matched as part of the tag and kept; the one after the tag
// becomes <br>.
test.each([
  ['Bonjour\nMerci', 'Bonjour<br>Merci'],
  ['<p\nclass="a">Bonjour</p>\n', '<p\nclass="a">Bonjour</p>\n'],
  ['2 < 3\n', '2 < 3<br>'],
  ['From: Ana <ana@exemple.fr>\nMerci', 'From: Ana &lt;ana@exemple.fr&gt;<br>Merci'],
  ['<p>Ana <ana@exemple.fr></p>\n', '<p>Ana &lt;ana@exemple.fr&gt;</p>\n'],
  ['<a\nhref="mailto:ana@exemple.fr">Ana</a>\n', '<a\nhref="mailto:ana@exemple.fr">Ana</a><br>'],
  ['Bonjour,\n<b>merci</b>\nAna', 'Bonjour,<br><b>merci</b><br>Ana'],
  ['<span>Bonjour<br/>\nAna</span>', '<span>Bonjour<br/>\nAna</span>'],
])('lines of %j', (html, expected) => expect(avecLignes(html)).toBe(expected));
