import { expect, test, vi } from 'vitest';
import { isJourOuvre } from '../../libs/common/jours-ouvres.ts';
import { createServer } from '../server.ts';
import { SAVERS } from './index.ts';

/** A Saturday, after a public holiday. */
vi.hoisted(() => vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2027-01-02T09:00:00Z') }));

test.each(['12345678', '71234568', '83456712'])(
  '%s: the year has two days, on which nobody has worked',
  async (login) => {
    const { operations = [], evenements = [], emplois, abondement, ordres } = SAVERS[login];
    const places = operations.flatMap(({ statut, dateComptabilisation = '' }) =>
      statut === 'CPTA' ? dateComptabilisation.slice(0, 10) : [],
    );
    const { app, demo } = await createServer();
    const headers = { 'x-quor-authorization': demo.openSession(login).token };
    const lireBoite = async (boite: string): Promise<string[]> => {
      const answer = await app.inject({ url: `/api/egain/smb/messages?boite=${boite}&page=1`, headers });
      return answer.json().list.map(({ emaildata }: { emaildata: { createdate: string } }) => emaildata.createdate);
    };
    const [recus, envoyes] = [await lireBoite('received'), await lireBoite('sent')];
    expect(recus).toEqual([...recus].sort().reverse());
    expect(envoyes[0] < recus[0]).toBe(true);
    const documents = evenements.filter(({ codeProduit }) => codeProduit?.includes('ARCHIVE'));
    const jours = [...places, ...recus, ...documents.map(({ creDate }) => creDate)].map((date) => date.slice(0, 10));
    expect(jours.filter((date) => date > '2026-12-31' || (date > '2026' && !isJourOuvre(new Date(date))))).toEqual([]);
    // A top-up that is promised counts in the new year.
    expect(!!abondement?.percu).toBe(!!ordres);
    expect(emplois[0].contributionsEntrepriseModel?.montantNetInvesti).toBeFalsy();
  },
);
