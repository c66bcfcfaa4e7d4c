import { randomUUID } from 'node:crypto';
import type { FastifyInstance } from 'fastify';
import type { CompteBancaire, IbanChange } from '../../src/app/core/individu/iban.service.ts';
import type { Mandat } from '../../src/app/core/individu/individu.model.ts';
import { soumettre } from '../acces/securisation.ts';
import type { Demo } from '../commun/demo.ts';
import { heure } from '../commun/jours.ts';
import { Refus, trouve } from '../commun/refus.ts';
import { type DemandeTenue, saverOf } from '../commun/saver.ts';
import { demandesOf, openChangement } from '../courrier/demandes.ts';
import { refuserSiPreleve } from '../ordres/versements.ts';

/** The digits of an account number add up to a remainder of 1. */
function isIban(iban: string): boolean {
  if (!/^[A-Z]{2}\d{2}[A-Z\d]{10,30}$/.test(iban)) return false;
  const digits = (iban.slice(4) + iban.slice(0, 4)).replace(/[A-Z]/g, (letter) => String(letter.charCodeAt(0) - 55));
  return BigInt(digits) % 97n === 1n;
}

const isDemandeDe = ({ activites }: DemandeTenue, flux: 'VIR' | 'PREL') =>
  activites.some((activite) => activite[flux === 'VIR' ? 'ibanVirement' : 'ibanPrelevement']);

/** The papers of a request that checks an account: they count for its other use too. */
function copier(demande: DemandeTenue) {
  const { statut, flagUpload, completeLe, lots, activites } = structuredClone(demande);
  return { activite: { piecesJustif: activites[0].piecesJustif }, details: { statut, flagUpload, completeLe, lots } };
}

export function ibanCalls(app: FastifyInstance, demo: Demo) {
  app.post<{ Body: CompteBancaire }>('/api/iban/verification', ({ body }, reply) =>
    isIban(body.iban) && /^[A-Z]{6}[A-Z\d]{2}([A-Z\d]{3})?$/.test(body.bic)
      ? {}
      : reply.code(406).send({ message: 'Compte refusé.' }),
  );

  app.put<{ Body: IbanChange }>('/api/individu/iban', (request) => {
    const { iban, bic, type = 'VIR', idLotUpload } = request.body;
    return soumettre(demo, request, 'MAJ_COORD_BANCAIRE', (saver, rang) => {
      if (!isIban(iban)) throw new Refus(422, 'Compte refusé.', 'This account was refused.');
      const { individu } = saver;
      const former = individu.ibanDto ?? [];
      const flows = type === 'TOUS' ? (['VIR', 'PREL'] as const) : [type];
      const others = former.filter(({ flux }) => !flows.some((flow) => flow === flux));
      individu.ibanDto = [
        ...others,
        ...flows.map((flux) => {
          const account = { id: randomUUID(), flux, iban, codeBic: bic, statut: 'Actif' };
          // The saver has signed for the new account before sending it.
          return flux === 'PREL' ? { ...account, mandatDto: newMandat() } : account;
        }),
      ];
      const demandeDe = (flow: 'VIR' | 'PREL') => demandesOf(saver).find((demande) => isDemandeDe(demande, flow));
      // The same account, for one use or the other: it was checked where no request is open.
      const connus = former.filter((account) => account.iban === iban).map(({ flux }) => demandeDe(flux));
      for (const flow of flows) {
        const avant = { ibanDto: former.filter(({ flux }) => flux === flow) };
        const activite = flow === 'VIR' ? { ibanVirement: {} } : { ibanPrelevement: {} };
        const copie = !idLotUpload && connus[0] ? copier(connus[0]) : undefined;
        openChangement(saver, rang, { ...activite, ...copie?.activite }, { idLotUpload, avant, ...copie?.details });
      }
      if (connus.includes(undefined)) {
        saver.demandes = demandesOf(saver).filter((demande) => !flows.some((flow) => isDemandeDe(demande, flow)));
      }
      return {};
    });
  });

  app.post<{ Params: { id: string } }>('/api/iban/:id/mandat', (request, reply) => {
    const account = saverOf(request).individu.ibanDto?.find(({ id }) => id === request.params.id);
    if (!account) return reply.code(404).send({ message: 'Compte inconnu.' });
    account.mandatDto = newMandat();
    return {};
  });

  // The change that brought a mandate has the mandate's own id.
  for (const [method, url] of [
    ['DELETE', '/api/iban/mandat/:id'],
    ['PUT', '/api/pco/:id/revoqueMandat'],
  ]) {
    app.route<{ Params: { id: string } }>({
      method,
      url,
      handler: (request) => {
        const saver = saverOf(request);
        const account = trouve(
          saver.individu.ibanDto?.find(({ mandatDto }) => mandatDto?.id === request.params.id),
          'Mandat inconnu',
        );
        refuserSiPreleve(saver, 409);
        account.mandatDto = undefined;
        return {};
      },
    });
  }
}

const newMandat = (): Mandat => ({
  id: randomUUID(),
  statut: 'ACTIF',
  rum: `VEK${Date.now()}`,
  ics: 'FR00ZZZ000001',
  dtSignature: heure(),
});
