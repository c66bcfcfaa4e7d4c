/** Splits the service-status page into the title and the body of its banner. */
export function splitInfoTrafic(html: string): { title: string; body: string } {
  const page = new DOMParser().parseFromString(html, 'text/html');
  const part = (name: string) => page.querySelector(`.${name}`)?.innerHTML ?? '';
  return { title: part('title'), body: part('body') };
}
