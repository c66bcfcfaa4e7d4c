import { bilingue } from './langue.ts';

/**
 * Thrown anywhere behind a route: ends the request with this answer. Nothing was recorded then. What a saver can meet has its
 * English.
 */
export class Refus extends Error {
  readonly status: number;
  readonly answer: object;

  constructor(status: number, answer: string | object, anglais?: string) {
    super(typeof answer === 'string' ? answer : `${status}`);
    this.status = status;
    this.answer = typeof answer === 'string' ? { message: anglais ? bilingue(answer, anglais) : answer } : answer;
  }
}

/** Answers what was found, or refuses with 404. */
export function trouve<T>(found: T | undefined, message: string): T {
  if (found === undefined) throw new Refus(404, message);
  return found;
}
