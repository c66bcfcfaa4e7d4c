import { afterEach, expect, test } from 'vitest';
import { avoir, valeurOf } from '../argent/portefeuille.ts';
import { jour, setAvance } from '../commun/jours.ts';
import type { Plan, Saver } from '../commun/saver.ts';
import { repondreEcheance } from '../lettres/reponses-bulletins.ts';
import { SAVERS } from '../savers/index.ts';
import { echeance } from '../savers/leo.ts';
import { perCol, pilote } from '../savers/plans.ts';
import { passer } from '../vie.testing.ts';
import { Ordre } from './ordres.ts';

afterEach(() => setAvance(0));

const RETRAITE = '2100-01-01';

function demander(login: string, type = 'GED_TRSF_VEK_INTRA_TC'): Saver {
  const saver = structuredClone(SAVERS[login]);
  saver.operations = [];
  saver.evenements = [];
  saver.demandes = [{ id: 'T', type, statut: 'INIT', activites: [{ codeSousMotif: type }], completeLe: jour(-30) }];
  return saver;
}
const valeurChez = ({ plans }: Saver, idEnt: string) =>
  valeurOf(plans.filter(({ idEntreprise }) => idEntreprise === idEnt).flatMap(({ avoirs }) => avoirs));
/** What is said of the transfer: each year ends with fees, interest and a statement. */
const dits = ({ evenements = [] }: Saver) =>
  evenements
    .map(({ codeProduit }) => codeProduit)
    .filter((code) => /TRSF|TRANSFERT/.test(code))
    .reverse();

test.each([
  ['12345678', '501', undefined],
  // Savings from an employer go into no pocket of the saver's own payments.
  ['35791246', '503', 'ES'],
])('%s: what a former employer holds goes to the main one, into the same family', (login, principal, naturePoche) => {
  const saver = demander(login);
  const [avant, ancien] = [principal, '502'].map((id) => valeurChez(saver, id));
  const [quitte] = saver.plans.filter(({ idEntreprise }) => idEntreprise === '502');
  const echeances = new Set(quitte.avoirs.map(({ echeance }) => echeance));
  passer(saver, 20);
  expect([valeurChez(saver, '502'), saver.demandes]).toEqual([0, []]);
  expect(valeurChez(saver, principal) / (avant + ancien)).toBeCloseTo(1, 1);
  const { statut, instructions } = saver.operations!.find(({ type }) => type === 'TRSF')!;
  expect([statut, dits(saver)]).toEqual(['CPTA', ['EVT-OPE-TRSF-DEMANDE', 'EVT-OPE-TRSF-COMPTA']]);
  const { idDispositif } = instructions!.find(({ indicateurArbitrage }) => indicateurArbitrage === 'Cible')!;
  const recu = saver.plans.find((plan) => plan.idDispositif === idDispositif)!;
  expect([recu.codeRegroupement, recu.naturePoche]).toEqual([quitte.codeRegroupement, naturePoche]);
  const memes = saver.plans.filter(({ codeDispositifMetier: code }) => code === recu.codeDispositifMetier);
  expect(new Set(memes.map(({ libelleDispositif }) => libelleDispositif)).size).toBe(memes.length);
  for (const echeance of echeances) expect(recu.avoirs.map((avoir) => avoir.echeance)).toContain(echeance);
});

test.each([
  ['the plan that is left', 'Dynamique', 85],
  ['its own first grid', '', 30],
])('a managed plan whose risk was never chosen has that of %s', (_, profilDeRisque, partRisquee) => {
  const saver = demander('12345678');
  const date = '2060-09-01T00:00:00.000+0100';
  const tenus = [avoir('107', 5000, RETRAITE), avoir('108', 5000, RETRAITE)];
  const cible = perCol('501', [], { idDispositif: 'C', ...pilote('', '', date) });
  const quitte = perCol('502', tenus, { idDispositif: 'Q', ...pilote(profilDeRisque, '', date) });
  saver.plans = [cible, quitte];
  passer(saver, 20);
  const { avoirs } = saver.plans.find(({ idDispositif }) => idDispositif === 'C')!;
  const risques = avoirs.filter(({ idFonds }) => idFonds === '108');
  expect((valeurOf(risques) * 100) / valeurOf(avoirs)).toBeCloseTo(partRisquee, -1);
});

test("a company's own shares leave its plan from the day on which they can", () => {
  const saver = demander('12345678');
  const quitte = saver.plans.find(({ idEntreprise }) => idEntreprise === '502')!;
  const garde = avoir('106', 500);
  quitte.avoirs = [garde, avoir('106', 700, '2020-06-01')];
  passer(saver, 20);
  expect(saver.plans.find(({ idDispositif }) => idDispositif === quitte.idDispositif)!.avoirs).toEqual([garde]);
});

/** Orders that hold money of a plan for weeks. */
const ATTENTES: Record<string, (saver: Saver, plan: Plan) => void> = {
  'a switch that waits for its price': (saver, { idDispositif, avoirs: [{ idFonds, nbParts }] }) => {
    const ordre = new Ordre(saver);
    ordre.replacer(idDispositif, ordre.vendre({ idDispositif, idFonds, nbParts }), { '101': 1 });
    const seuil = { seuil: 1e6, sensPlancher: true, idInstrumentDeclenchement: '', type: 'VPP' };
    ordre.enregistrer({ type: 'ARB', codeLibelleComm: 'ARB' }, { seuil });
  },
  'the answer to a letter': (saver, plan) => {
    saver.operations = [echeance('ECH', plan.avoirs[0], { plan }, 'MAINT_DISPO')];
    const { idInstruction } = saver.operations[0].instructions!.find(({ type }) => type === 'RACH_TIT')!;
    repondreEcheance(saver, 'ECH', { instructions: [{ idInstruction, pourcentage: 100 }], pourcentageDefaut: 0 });
  },
};
test.each(Object.entries(ATTENTES))('%s keeps its money, and a transfer takes the rest at once', (_, ordonner) => {
  const saver = demander('12345678');
  const getPlan = () => saver.plans.find(({ idEntreprise }) => idEntreprise === '502')!;
  const [tenu] = getPlan().avoirs;
  ordonner(saver, getPlan());
  passer(saver, 20);
  expect(getPlan().avoirs).toEqual([tenu]);
  // The fees of a year come on its last day.
  const ordres = saver.operations!.filter(({ type }) => type !== 'autre');
  expect(ordres.map(({ type, statut }) => [type, statut])).toEqual([
    ['TRSF', 'CPTA'],
    [expect.stringMatching(/ARB|ECHLEG/), 'FIN_SAISIE'],
  ]);
});

test.each([
  ['is an annuity', { dateRente: '2020-01-01' }, []],
  ['will be one', {}, [{ id: 'R', idContrat: '7005', rente: { periodicite: 'M', isReversible: false } }]],
])('a transfer into a contract that %s is refused, one into another contract is not', (_, change, rentes) => {
  const saver = demander('12345678', 'GED_TRANSFERT_ART83');
  const [plan] = saver.plans;
  saver.plans.push(...['7005', '7006'].map((id) => ({ ...plan, ...(id === '7005' && change), idContratPER: id })));
  const [transfert] = saver.demandes!;
  const autres = rentes.map((rente) => ({ ...transfert, completeLe: undefined, ...rente }));
  saver.demandes = [{ ...transfert, versContrat: '7005' }, { ...transfert, id: 'A', versContrat: '7006' }, ...autres];
  passer(saver, 4);
  expect(dits(saver).sort()).toEqual(['EVT-IND-TRANSFERT-ACCEPTE', 'EVT-IND-TRANSFERT-REFUSE']);
});

test.each([
  ['58246913', 'GED_TRSF_VEK_INTRA_TC', 'EVT-IND-TRANSFERT-REFUSE', 0],
  ['12345678', 'GED_TRSF_VEK_ES', 'EVT-IND-TRANSFERT-ACCEPTE', 1],
])('%s, %s: a letter ends what moves nothing here', (login, type, lettre, nouvelles) => {
  const saver = demander(login, type);
  const avant = saver.plans.map(({ avoirs }) => avoirs.length);
  passer(saver, 4);
  expect([dits(saver), saver.plans.map(({ avoirs }) => avoirs.length)]).toEqual([[lettre], avant]);
  expect(saver.alertes ?? []).toHaveLength(nouvelles);
});
