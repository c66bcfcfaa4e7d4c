import type { FastifyRequest } from 'fastify';
import type { Tcc } from '../../src/app/core/config/config.model.ts';

export interface SiteEdition {
  tcc: Tcc;
  idTc: string;
  labelTc: string;
  /** Colours of what can be done: white is read on the first two, the second on the third. */
  marque: string;
  marqueSombre: string;
  marquePale: string;
  /** The number of customer service. */
  telephone: string;
}

const edition = (
  tcc: Tcc,
  idTc: string,
  labelTc: string,
  marque: string,
  marqueSombre: string,
  marquePale: string,
  telephone: string,
): SiteEdition => ({ tcc, idTc, labelTc, marque, marqueSombre, marquePale, telephone });

export const EDITIONS: SiteEdition[] = [
  edition('kor', '1', 'Velmora VEK', '#0f5c6e', '#0a4452', '#e3f0f3', '0199001001'),
  edition('pel', '2', 'Pélorine Assurance', '#4a3f9e', '#352c78', '#ecebf8', '0199001002'),
  edition('vam', '3', 'Vamoise Épargne', '#8c2f5f', '#672145', '#f8e9f0', '0199001003'),
  edition('tib', '4', 'Tibelle Épargne', '#7a5200', '#5a3c00', '#f8f0df', '0199001004'),
  edition('wex', '5', 'Banque Wexane', '#a33b22', '#7a2b18', '#fbeae5', '0199001005'),
  edition('mervel', '6', 'Groupe Mervel', '#2f6b3f', '#214d2d', '#e6f2e9', '0199001006'),
];

/** Where mails lead. The other editions stand before it, as in `pel.localhost`. */
const SITE = new URL(process.env.VEK_SITE ?? `http://localhost:${process.env.PORT ?? 4200}`);

/** The edition that the host name begins with, as in `pel.localhost`; else the first one. */
export const editionOf = ({ hostname }: FastifyRequest): SiteEdition =>
  EDITIONS.find(({ tcc }) => hostname.startsWith(`${tcc}.`)) ?? EDITIONS[0];

/** The site of an edition, for links that are sent: whoever asks for one does not say where it leads. */
export function siteOf(request: FastifyRequest): string {
  const edition = editionOf(request);
  return edition === EDITIONS[0] ? SITE.origin : `${SITE.protocol}//${edition.tcc}.${SITE.host}`;
}
