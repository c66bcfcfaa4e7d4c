const PIECE = 'FS_SEIBEL:';

/** The documents of a news item are marked for whoever opens them. */
export function preparerActualite(html: string | undefined, id: string): string {
  if (!html) return '';
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  for (const link of body.querySelectorAll(`a[href^="${PIECE}"]`)) {
    link.id = `message-content-${id}${link.getAttribute('href')}`;
    link.setAttribute('href', '#/actualites');
  }
  return body.innerHTML;
}
