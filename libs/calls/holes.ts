import { HttpContext, HttpContextToken, type HttpInterceptorFn, HttpResponse } from '@angular/common/http';
import { map, type Observable, tap } from 'rxjs';

/*
 * Members that are null count as absent, an absent list as empty, and a good answer may be empty: services read answers
 * with the functions below. A number too large to be one fails the answer, so that no wrong figure is made of it.
 */

const KEEPS_NULLS = new HttpContextToken<boolean>(() => false);

/** Marks a call in whose answer null says something else than an absent member. */
export const keepsNulls = (context = new HttpContext()) => context.set(KEEPS_NULLS, true);

export const holesInterceptor: HttpInterceptorFn = (request, next) => {
  if (request.context.get(KEEPS_NULLS)) return next(request);
  return next(request).pipe(
    tap((event) => {
      if (event instanceof HttpResponse) removeNulls(event.body);
    }),
  );
};

/** Takes null members out of records, and null entries out of lists of records. */
export function removeNulls(value: unknown): void {
  if (value === Infinity || value === -Infinity) throw new Error('A number of this answer is not finite');
  if (Array.isArray(value)) {
    const isOfRecords = !value.some((entry) => entry !== null && typeof entry !== 'object');
    for (let i = value.length - 1; i >= 0; i--) {
      if (value[i] === null && isOfRecords) value.splice(i, 1);
      else removeNulls(value[i]);
    }
  } else if (typeof value === 'object' && value?.constructor === Object) {
    const record = value as Record<string, unknown>;
    // Some answers have 40 000 members: a list of them for each record takes longer than reading them.
    for (const name in record) {
      if (record[name] === null) delete record[name];
      else removeNulls(record[name]);
    }
  }
}

/** The list that an answer is, or holds under a name: empty where there is none. */
export function toList(): <T>(answer$: Observable<T[] | null>) => Observable<T[]>;
export function toList<K extends string>(
  name: K,
): <T>(answer$: Observable<Partial<Record<K, T[]>> | null>) => Observable<T[]>;
export function toList(name?: string) {
  return (answer$: Observable<unknown>): Observable<never[]> =>
    answer$.pipe(
      map((answer) => ((name ? (answer as Record<string, unknown> | null)?.[name] : answer) ?? []) as never[]),
    );
}

/** Returns the record or member that a page can't do without. Where it is missing, the call has failed. */
export function needed<T>(answer: T | null | undefined): T {
  if (answer === null || answer === undefined) throw new Error('Empty answer');
  return answer;
}

type ListOf<T> = { [K in keyof T]-?: NonNullable<T[K]> extends readonly unknown[] ? K : never }[keyof T];

/** The record with its lists: those that it lacks are empty. */
export const withLists = <T extends object, K extends ListOf<T>>(record: T | null | undefined, ...names: K[]) =>
  ({ ...Object.fromEntries(names.map((name) => [name, []])), ...record }) as T & Required<Pick<T, K>>;
