import { createHmac, randomBytes, randomUUID } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import { getAvance, jour, maintenant, setAvance } from './jours.ts';
import type { Saver } from './saver.ts';

export interface ReceivedRequest {
  method: string;
  url: string;
  headers: Record<string, unknown>;
  body: unknown;
}

/** A fault on demand, for the requests whose path matches. */
export interface Fault {
  /** A regular expression on the path and query. */
  path: string;
  method?: string;
  status?: number;
  body?: unknown;
  /** Milliseconds before the answer; a repair ends them. */
  delay?: number;
  /** Cuts the connection before the request is carried out, or after it. */
  cut?: 'before' | 'after';
  /** Carries the request out before the delay, and before it answers `status`. */
  done?: boolean;
  /** Only the next matching request. */
  once?: boolean;
}

/** Answers come late, each by another time, so not in the order of asking. The same seed draws the same times. */
export interface Lateness {
  /** Milliseconds. */
  from: number;
  to: number;
  seed?: string;
}

declare module 'fastify' {
  interface FastifyRequest {
    session?: Session;
  }
}

export interface Session {
  token: string;
  login: string;
  /** The advisor who acts for the saver. */
  cloneur?: string;
  /** Seconds that it lives on after each call. */
  secondes: number;
  fin: number;
}

const SECRET = randomBytes(32);
const SESSION_SECONDS = 3600;
/** Seconds for which a token is good at most: its session ends long before. */
const TOKEN_SECONDS = 24 * 3600;

/** All that the demo back end remembers. */
export class Demo {
  savers = new Map<string, Saver>();
  sessions = new Map<string, Session>();
  requests: ReceivedRequest[] = [];
  faults: Fault[] = [];
  late?: Lateness;
  private repaired = new AbortController();
  /** State that belongs to no saver: keypads, codes sent ... one map for each kind. */
  private kinds = new Map<string, Map<string, unknown>>();
  private kept = { savers: this.savers, sessions: this.sessions, kinds: this.kinds, avance: 0 };
  /** The day on which all orders were last moved on. */
  private vecu = jour();
  /** The savers that ship with it, by login. */
  private readonly connus: Record<string, Saver>;
  /** Moves a saver on to today. */
  private readonly faireVivre: (saver: Saver) => void;

  constructor(connus: Record<string, Saver>, faireVivre: (saver: Saver) => void) {
    this.connus = connus;
    this.faireVivre = faireVivre;
    this.reset();
  }

  reset() {
    this.sessions.clear();
    this.setAvance(0);
    this.savers = new Map(
      Object.entries(this.connus).map(([login, saver]) => [login, { ...structuredClone(saver), vecuLe: this.vecu }]),
    );
    this.requests = [];
    this.repair();
    this.late = undefined;
    // Routes may hold these maps: they stay the same ones.
    for (const memory of this.kinds.values()) memory.clear();
  }

  /** Makes the present state the one that `restore` brings back, also after a reset. */
  keep() {
    const { savers, sessions, kinds } = this;
    this.kept = structuredClone({ savers, sessions, kinds, avance: getAvance() });
  }

  restore() {
    const { savers, sessions, kinds, avance } = structuredClone(this.kept);
    this.savers = savers;
    this.setAvance(avance);
    refill(this.sessions, sessions);
    for (const [kind, memory] of kinds) refill(this.memory(kind), memory);
  }

  private setAvance(jours: number) {
    setAvance(jours);
    this.vecu = jour();
  }

  /** An earlier day, on which everybody holds what they hold now. */
  reculer(vers: string) {
    this.setAvance(getAvance() - (Date.parse(jour()) - Date.parse(vers)) / 864e5);
  }

  /** One day more, for everybody. */
  avancer() {
    setAvance(getAvance() + 1);
    this.vivre();
  }

  /** Orders go on where a day has begun. */
  vivre() {
    if (this.vecu === jour()) return;
    this.vecu = jour();
    for (const saver of this.savers.values()) this.faireVivre(saver);
  }

  repair() {
    this.faults = [];
    this.repaired.abort();
    this.repaired = new AbortController();
  }

  /** Waits for as long as a fault asks. */
  async delay({ delay }: Fault) {
    if (delay) await wait(delay, undefined, { signal: this.repaired.signal }).catch(() => undefined);
  }

  memory<T>(kind: string): Map<string, T> {
    if (!this.kinds.has(kind)) this.kinds.set(kind, new Map());
    return this.kinds.get(kind) as Map<string, T>;
  }

  openSession(login: string, cloneur?: string, secondes = SESSION_SECONDS): Session {
    const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
    const exp = Math.round(maintenant() / 1000) + TOKEN_SECONDS;
    const content = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode({ sub: login, exp, jti: randomUUID() })}`;
    const token = `${content}.${createHmac('sha256', SECRET).update(content).digest('base64url')}`;
    const session = { token, login, cloneur, secondes, fin: maintenant() + secondes * 1000 };
    this.sessions.set(token, session);
    return session;
  }

  /** The session of a token that was given here and has not ended. Each call keeps it open. */
  session(token: unknown): Session | undefined {
    const session = this.sessions.get(String(token));
    if (!session || session.fin <= maintenant()) return undefined;
    session.fin = maintenant() + session.secondes * 1000;
    return session;
  }

  /** Creates a saver from the usual one, or changes one. */
  putSaver(login: string, changes: Partial<Saver>): Saver {
    const known = this.savers.get(login) ?? structuredClone(this.connus['12345678']);
    // Requests on their way hold the record: it stays the same object.
    const saver = Object.assign(known, merge(known, changes));
    saver.individu.login = login;
    this.savers.set(login, saver);
    return saver;
  }
}

/** Changes the contents of a map that others hold. */
function refill<T>(map: Map<string, T>, contents: Map<string, T>) {
  map.clear();
  for (const [key, value] of contents) map.set(key, value);
}

/** Objects merge, everything else is replaced. */
function merge(base: unknown, changes: unknown): unknown {
  const isObject = (value: unknown): value is Record<string, unknown> =>
    typeof value === 'object' && value !== null && !Array.isArray(value);
  if (!isObject(base) || !isObject(changes)) return changes;
  const merged = { ...base };
  for (const [key, value] of Object.entries(changes)) merged[key] = merge(base[key], value);
  return merged;
}
