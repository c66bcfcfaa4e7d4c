const PIECE = 'FS_SEIBEL:';

/** Links of a news item: outside ones open in a new window, documents are marked for whoever opens them. */
export function preparerActualite(html: string | undefined, id: string): string {
  if (!html) return '';
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  for (const link of body.querySelectorAll('a[href]')) {
    const href = link.getAttribute('href')!;
    if (/^https?:/.test(href)) {
      link.className = 'externalLink';
      link.setAttribute('target', '_blank');
      link.setAttribute('rel', 'noreferrer');
    } else if (href.startsWith(PIECE)) {
      link.id = `message-content-${id}${href}`;
      link.setAttribute('href', '#/actualites');
    }
  }
  return body.innerHTML;
}
