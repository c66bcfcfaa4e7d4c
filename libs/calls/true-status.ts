/** The web server itself tells that a session has ended, or that a document is too large. */
const OF_WEB_SERVER = [401, 413];

/**
 * What a failure says of the back end. A page in place of data is that of a filter or a firewall on the way: nothing was refused,
 * the back end is out of reach.
 */
export function getTrueStatus(status: number, body: unknown): number {
  const isPage = body instanceof Blob ? body.type.startsWith('text/html') : /^\s*</.test(`${body}`);
  return isPage && !OF_WEB_SERVER.includes(status) ? 502 : status;
}
