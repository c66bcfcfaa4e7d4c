import { type Config } from 'dompurify';

/**
 * Formatting, links, images, controls and the player's elements stay, with their ids, `data-` and inline styles. Scripts,
 * event handlers and script addresses go; so do forms that would send elsewhere, fields for a password, rules for the
 * whole page and attributes that open something above it.
 */
const ALLOWED: Config & { RETURN_DOM: true } = {
  USE_PROFILES: { html: true },
  ADD_TAGS: ['video-js'],
  ADD_ATTR: ['target'],
  FORBID_TAGS: ['form', 'style'],
  FORBID_ATTR: ['popover', 'popovertarget', 'popovertargetaction', 'command', 'commandfor'],
  RETURN_DOM: true,
};

/** The classes that a text from outside may carry. Any other one is the application's own, and would act as it does there. */
const CLASSES = /^(bouton(--\w+)?|case|collapse|show|d-none|rolfinsso|all|pee|perco|percol|perent|perobl)$/;

/** A part of a picture leads on like a link. */
type Lien = HTMLAnchorElement | HTMLAreaElement;

const isElsewhere = ({ protocol, host, pathname }: Lien) =>
  /^https?:$/.test(protocol) && (host !== location.host || pathname !== location.pathname);

/** The one cleaner of all HTML that comes from outside. */
export async function cleanHtml(html: string): Promise<string> {
  const { default: purify } = await import('dompurify');
  const body = purify.sanitize(html, ALLOWED);
  if (!body) return '';
  for (const { classList } of body.querySelectorAll('[class]'))
    classList.remove(...[...classList].filter((name) => !CLASSES.test(name)));
  for (const field of body.querySelectorAll('input[type=password]')) field.remove();
  for (const link of body.querySelectorAll<Lien>('a, area')) {
    // A page of another site opens beside the application, not in its place.
    if (isElsewhere(link)) link.target = '_blank';
    if (link.target && !['noreferrer', 'external'].includes(link.getAttribute('rel') ?? ''))
      link.setAttribute('rel', 'noreferrer');
  }
  return body.innerHTML;
}
