import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import files from '@fastify/static';
import type { FastifyInstance } from 'fastify';
import { avancerHorloge } from '../commun/horloge.ts';
import { getAvance } from '../commun/jours.ts';

const hostsOf = (setting: string) => (process.env[setting] ?? '').split(/[\s,]+/).filter(Boolean);
/** Origins of the card payment and of the video player, such as `https://cartes.example`. */
const CARTES = hostsOf('VEK_HOTES_CARTES');
const VIDEOS = hostsOf('VEK_HOTES_VIDEOS');
const BACK_END = hostsOf('VEK_BACK_END');

/** Sources from which the pages may load. Styles are inline in delivered pages; scripts never are. */
const CONTENT_SECURITY_POLICY = [
  "default-src 'self'",
  ["script-src 'self'", ...CARTES, ...VIDEOS].join(' '),
  ["connect-src 'self'", ...BACK_END, ...CARTES, ...VIDEOS].join(' '),
  ["frame-src 'self'", ...CARTES, ...VIDEOS].join(' '),
  ["media-src 'self' data: blob:", ...VIDEOS].join(' '),
  ["style-src 'self' 'unsafe-inline'", ...BACK_END, ...CARTES].join(' '),
  ["img-src 'self' data: blob:", ...BACK_END, ...CARTES, ...VIDEOS].join(' '),
  "font-src 'self' data:",
  "object-src 'none'",
  "base-uri 'self'",
  // The account-aggregation partner receives its token in a form.
  ["form-action 'self' https://wesave.example", ...CARTES].join(' '),
  "frame-ancestors 'self'",
].join('; ');

const HEADERS = {
  'Content-Security-Policy': CONTENT_SECURITY_POLICY,
  // The site that opened this page can't lead it elsewhere later; pages that it opens itself go on as before.
  'Cross-Origin-Opener-Policy': 'same-origin-allow-popups',
};

/** Back opens the page anew: one that the browser had kept would be of a session that may be over. */
const PAGE = 'no-store';

/** Serves a built application as a production site would. Its pages share a clock that is so many milliseconds fast. */
export function serveSite(app: FastifyInstance, folder: string, avance = 0) {
  const getAvancePage = () => avance + getAvance() * 864e5;
  // Where the day has moved, the page begins with a script that sets its clock. The service worker keeps all others.
  app.get('/horloge.js', (_request, reply) => {
    reply.header('Cache-Control', 'no-store').type('text/javascript');
    return reply.send(`(${avancerHorloge})(${getAvancePage()});`);
  });
  for (const page of ['/', '/index.html']) {
    app.get(page, (_request, reply) => {
      if (!getAvancePage()) return reply.sendFile('index.html');
      const html = readFileSync(join(folder, 'index.html'), 'utf8');
      reply.headers({ ...HEADERS, 'Cache-Control': PAGE }).type('text/html; charset=utf-8');
      return reply.send(html.replace('<script', '<script defer src="horloge.js"></script><script'));
    });
  }
  app.register(files, {
    root: folder,
    preCompressed: true,
    setHeaders(reply, file) {
      const hashed = /-[\w-]{8}\.(js|css)(\.br|\.gz)?$/.test(file);
      const kept = hashed ? 'public, max-age=31536000, immutable' : 'no-cache';
      reply.header('Cache-Control', /\/index\.html(\.br|\.gz)?$/.test(file) ? PAGE : kept);
      for (const [name, value] of Object.entries(HEADERS)) reply.header(name, value);
    },
  });
}
