import type { Boite, Message } from './messagerie.model';

const JOURS_POUR_REPONDRE = 7;

/** The hour of a message, read in UTC as all wall times are; nothing where it can't be read. */
export function getDateMessage(createdate = ''): Date | undefined {
  const date = new Date(`${createdate.trim().replace(' ', 'T')}Z`);
  return isNaN(date.getTime()) ? undefined : date;
}

/** A message from customer service can be answered for seven days, and deleted afterwards. */
export function peutRepondreAuMessage(
  { createdate }: Pick<Message, 'createdate'>,
  boite: Boite,
  now = new Date(),
): boolean {
  const date = getDateMessage(createdate);
  if (boite !== 'received' || !date) return false;
  date.setUTCDate(date.getUTCDate() + JOURS_POUR_REPONDRE);
  // The date and time in Paris.
  const paris = now.toLocaleString('sv-SE', { timeZone: 'Europe/Paris' });
  return date > getDateMessage(paris)!;
}

/** An address in brackets, as a quoted message names people and pages. */
const ADRESSE = /<([^\s<>@]+@[^\s<>@]+|https?:[^\s<>]+)>/gi;

/** What breaks lines by itself. */
const BLOC = /<(!|(br|p|div|li|d[dt]|table|tr|td|h\d|hr|blockquote|pre|section|article|center|html|body)\b)/i;

/** Lines end where they were typed, unless tags break them: a mail program ends its own anywhere. */
export function avecLignes(html = ''): string {
  const texte = html.replace(ADRESSE, '&lt;$1&gt;');
  if (BLOC.test(texte)) return texte;
  // Those inside of a tag are none.
  return texte.replace(/<\/?[a-z][^<>]*>|\n/gi, (trouve) => (trouve === '\n' ? '<br>' : trouve));
}

/** Text of an HTML fragment, its line breaks kept. Nothing of it runs, or is loaded. */
function toText(html: string): string {
  const text = html.replace(/<br\s*\/?>/gi, '\n').replace(/<\/(p|div|li)>\s*/gi, '$&\n');
  const { body } = new DOMParser().parseFromString(text, 'text/html');
  for (const hidden of body.querySelectorAll('script, style')) hidden.remove();
  return body.textContent ?? '';
}

/** What a message says. */
export const getTexte = ({ htmlcontent, textcontent }: Message) =>
  htmlcontent ? toText(avecLignes(htmlcontent)) : (textcontent ?? '');

/** Quotes the message that a reply answers. */
export function citer(message: Message): string {
  const { fromemailaddress, toemailaddress, createdate, subject } = message;
  return [
    '\n',
    ' --Original Message-- ',
    ...Object.entries({ From: fromemailaddress, Date: createdate, To: toemailaddress, Subject: subject })
      .filter(([, valeur]) => valeur)
      .map(([nom, valeur]) => `${nom}: ${valeur}`),
    '',
    getTexte(message),
  ].join('\n');
}
