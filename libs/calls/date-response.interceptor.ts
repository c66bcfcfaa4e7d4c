import { type HttpInterceptorFn, HttpResponse } from '@angular/common/http';
import { tap } from 'rxjs';

const DATE = String.raw`\d{4}[-/]\d{2}[-/]\d{2}T\d{2}:\d{2}:\d{2}`;
const DATE_TIME_WITH_OFFSET = new RegExp(String.raw`${DATE}(\.\d{3})?[+-]\d{2}:?\d{2}|${DATE}\.\d{3}[+-]\d{2}`);
const OFFSET_AT_END = /(\.\d{3})?[+-]\d{2}(:?\d{2})?$/;
const PLAIN_DATE = /^\d{4}[-+]\d{2}[-+]\d{2}$/;
/** Numbers that a round trip through a JavaScript number would change. */
const LONG_NUMBER = /\d{16}/;

/** The back end's date-times are wall times: each is declared as UTC and stays a text. */
export const dateResponseInterceptor: HttpInterceptorFn = (request, next) =>
  next(request).pipe(
    tap((event) => {
      if (event instanceof HttpResponse && isRecord(event.body)) normaliseDates(event.body);
    }),
  );

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && (Array.isArray(value) || value.constructor === Object);
}

function normaliseDates(record: Record<string, unknown>) {
  for (const key of Object.keys(record)) {
    const value = record[key];
    if (typeof value === 'string') record[key] = normaliseText(value);
    else if (isRecord(value)) normaliseDates(value);
  }
}

function normaliseText(text: string): string {
  // Most texts are codes, too short for a date.
  if (text.length < 10) return text;
  const json = /^\s*[[{]/.test(text) && !LONG_NUMBER.test(text) ? parse(text) : undefined;
  if (isRecord(json)) {
    normaliseDates(json);
    return JSON.stringify(json);
  }
  if (DATE_TIME_WITH_OFFSET.test(text)) return text.replace(OFFSET_AT_END, '$1Z');
  return PLAIN_DATE.test(text) ? `${text}T00:00:00.000Z` : text;
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
