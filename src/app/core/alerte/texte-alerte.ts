/** Splits the text of an alert, and has its documents and images come from the back end of this site. */
export function splitAlerteBody(
  html: string,
  alerte: { title?: string },
  { url, idTc }: { url: string; idTc: string },
): { title: string; body: string } {
  const page = new DOMParser().parseFromString(html, 'text/html');
  const complete = (element: Element, attribute: string) =>
    element.setAttribute(
      attribute,
      `${url}${element.getAttribute(attribute)}?idTc=${encodeURIComponent(idTc)}&categorie=ALERTES`,
    );
  page.querySelectorAll('.pdf[href]').forEach((link) => complete(link, 'href'));
  page.querySelectorAll('img[src*="public/resource"]:not([src*="idTc"])').forEach((image) => complete(image, 'src'));
  const title = page.querySelector('.c-card--title');
  title?.remove();
  return { title: title?.textContent ?? alerte.title ?? '', body: page.body.innerHTML };
}
