import { randomUUID } from 'node:crypto';
import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { Alerte, AlerteFonds } from '../../src/app/core/alerte/alerte.model.ts';
import { fondsOf } from '../argent/fonds.ts';
import { saverOf } from '../commun/saver.ts';
import { courrierOf } from '../courrier/messagerie.ts';
import { isRetenu } from '../ordres/rachats.ts';

/** News comes without an id: its words are its own. */
const idOf = ({ id, codeMaquetteAlerte, title, body }: Alerte) => id ?? [codeMaquetteAlerte, title, body].join('-');

const NON_LUS: Alerte = { code: 'SMB-MESSAGES-NONLUS', codeMaquetteAlerte: '', title: '', body: '' };

const RETENUE: Alerte = { code: 'COMM-OFAC', codeMaquetteAlerte: 'COMM-OFAC', title: '', body: '' };

/** Alerts of the account keeper, and those that the saver has asked for on a fund. */
export function alertesCalls(app: FastifyInstance) {
  app.get<{ Querystring: { categories?: string; codes?: string } }>('/api/alertes', (request) => {
    const { categories = '', codes = '' } = request.query;
    const wanted = [...categories.split(','), ...codes.split(',')].filter(Boolean);
    const saver = saverOf(request);
    const { alertes = [], alertesEteintes = [] } = saver;
    const hasNonLus = courrierOf(request).some(({ dossier, isRead }) => dossier === 'received' && !isRead);
    return {
      alertes: [...alertes, ...(isRetenu(saver) ? [RETENUE] : []), ...(hasNonLus ? [NON_LUS] : [])].filter(
        (alerte) =>
          !alerte.contexte &&
          [alerte.categorie, alerte.code].some((place) => wanted.includes(place ?? '')) &&
          !alertesEteintes.includes(idOf(alerte)),
      ),
    };
  });
  app.put<{ Body: { ids: string[] } | null }>('/api/alertes/eteindre', (request) => {
    const saver = saverOf(request);
    const ids = request.body?.ids ?? (saver.alertes ?? []).map(idOf);
    saver.alertesEteintes = [...(saver.alertesEteintes ?? []), ...ids];
    return {};
  });

  const isToAcknowledge = ({ contexte }: Alerte) => contexte !== undefined;
  app.get('/api/alertes/acquittables', (request) => {
    const { alertes = [], alertesEteintes = [] } = saverOf(request);
    return { alertes: alertes.filter((alerte) => isToAcknowledge(alerte) && !alertesEteintes.includes(idOf(alerte))) };
  });
  app.put<{ Params: { id: string } }>('/api/alertes/acquittables/:id', (request) => {
    const saver = saverOf(request);
    saver.alertes = saver.alertes?.filter(({ id }) => id !== request.params.id);
    return {};
  });

  const alertesFonds = (request: FastifyRequest) => (saverOf(request).alertesFonds ??= []);
  /** An upper threshold lies above today's value, a lower one below it. */
  const isSound = ({ idFonds, type, sens, valeur }: AlerteFonds) => {
    if (type === 'REPORT') return true;
    const { vl } = fondsOf(idFonds);
    return sens === 'PLAFOND'
      ? Number(valeur) >= vl
      : sens === 'PLANCHER' && Number(valeur) > 0 && Number(valeur) <= vl;
  };

  app.get<{ Params: { id: string } }>('/api/fonds/:id/alertes', (request) =>
    alertesFonds(request).filter(({ idFonds }) => idFonds === request.params.id),
  );
  app.post<{ Body: AlerteFonds }>('/api/fonds/:id/alertes', (request, reply) => {
    if (!isSound(request.body)) return reply.code(422).send({ message: 'Seuil refusé.' });
    alertesFonds(request).push({ ...request.body, id: randomUUID() });
    return {};
  });
  app.put<{ Params: { alerte: string }; Body: AlerteFonds }>('/api/fonds/:id/alertes/:alerte', (request, reply) => {
    const held = alertesFonds(request).find(({ id }) => id === request.params.alerte);
    if (!held) return reply.code(404).send({ message: 'Alerte inconnue.' });
    if (!isSound(request.body)) return reply.code(422).send({ message: 'Seuil refusé.' });
    Object.assign(held, request.body, { id: held.id });
    return {};
  });
  app.delete<{ Params: { alerte: string } }>('/api/fonds/:id/alertes/:alerte', (request) => {
    const kept = alertesFonds(request);
    const index = kept.findIndex(({ id }) => id === request.params.alerte);
    if (index >= 0) kept.splice(index, 1);
    return {};
  });
}
