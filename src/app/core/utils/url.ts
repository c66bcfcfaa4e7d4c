/*
 * Takes a remembered address apart into a path and query parameters; without a question mark there
 * are no parameters at all.
 */
import { type Params } from '@angular/router';

export interface RedirectUrl {
  url: string;
  queryParams?: Params;
}

/** Splits a remembered address into its path and its decoded query parameters. */
export function parseRedirectUrl(value: string): RedirectUrl {
  const [url, query] = value.split('?');
  if (query === undefined) return { url };
  const queryParams = Object.fromEntries(
    query
      .split('&')
      .filter(Boolean)
      .map((piece) => {
        // A value may itself hold equals signs: `a=b=c` gives `b=c`.
        const [name, ...text] = piece.split('=');
        return [name, decode(text.join('='))];
      }),
  );
  return { url, queryParams };
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    // A malformed escape such as `%zz` throws; the text then stays as it is.
    return text;
  }
}
