import { afterEach, expect, test } from 'vitest';
import { ACTIONNARIAT, avoir, montantOf, somme } from '../argent/portefeuille.ts';
import { setAvance } from '../commun/jours.ts';
import { SAVERS } from '../savers/index.ts';
import { attendre, conclure, passerJusqua } from '../vie.testing.ts';
import { conseil, isEnMouvement, PROFILS } from './divep.ts';
import { annuler, avoirsLibres, Ordre } from './ordres.ts';
import { reequilibrer } from './reequilibrer.ts';

afterEach(() => setAvance(0));

const adele = () => structuredClone(SAVERS['46813579']);
const PLAN = '4601';

test.each(PROFILS.flatMap((profil) => [1, 8].map((horizon) => [profil, horizon] as const)))(
  'money follows the advice for %s over %d years, to the cent',
  (profil, horizon) => {
    const saver = adele();
    saver.plans[0].avoirs = [avoir('101', 3333.33), avoir('104', 1234.56, '2030-01-01'), avoir(ACTIONNARIAT, 500)];
    const cibles = conseil(profil, horizon);
    expect(somme(cibles.map(({ pourcentage }) => pourcentage))).toBe(100);
    const ordre = reequilibrer(saver, PLAN, cibles);
    const { mouvements } = ordre;
    ordre.retenir('1');
    const total = (sens: 1 | -1) =>
      somme(mouvements.filter(({ nbParts }) => nbParts * sens > 0).map(({ montant }) => montant));
    expect(total(1)).toBe(total(-1));

    conclure(saver);
    const tenus = avoirsLibres(saver, PLAN).filter(({ idFonds }) => idFonds !== ACTIONNARIAT);
    const somme1 = somme(tenus.map(montantOf));
    for (const { idFonds, pourcentage } of cibles) {
      const tenu = somme(tenus.filter((autre) => autre.idFonds === idFonds).map(montantOf));
      expect(tenu).toBeCloseTo((somme1 * pourcentage) / 100, 1);
    }
    // Money that was locked until a day still is, and nothing else.
    expect(somme(tenus.filter(({ echeance }) => echeance).map(montantOf))).toBeCloseTo(1234.56, 1);
  },
);

test('an order that is cancelled takes its project back, one that is booked starts it', () => {
  for (const [fin, statut] of [
    [annuler, undefined],
    [(saver, operation) => attendre(saver, operation, 'CPTA'), 'EN_COURS'],
  ] as [typeof annuler, string | undefined][]) {
    const saver = adele();
    const ordre = reequilibrer(saver, PLAN, conseil('DIVEP-EQUILIBRE', 8));
    const operation = ordre.enregistrer({ type: 'ARB', codeLibelleComm: 'ARB', casDeGestion: 'DIVEP' });
    saver.ordres![operation.idOpeInd].projet = saver.projetsDivep![0];
    saver.projetsDivep![0] = { ...saver.projetsDivep![0], statutProjet: 'INIT' };
    fin(saver, operation);
    expect(saver.projetsDivep![0].statutProjet).toBe(statut);
  }
});

test('the journal names no amount of advice that moves nothing', () => {
  const saver = adele();
  const operation = reequilibrer(saver, PLAN, conseil('DIVEP-EQUILIBRE', 8), 1e6).enregistrer({
    type: 'ARB',
    codeLibelleComm: 'ARB',
    casDeGestion: 'DIVEP',
  });
  attendre(saver, operation, 'CPTA');
  const codes = saver.evenements!.slice(0, 2).map(({ codeProduit }) => codeProduit);
  expect(codes).toEqual(['EVT-OPE-ARB-COMPTA-RIEN', 'EVT-OPE-ARB-DEMANDE-RIEN']);
});

test('advice waits until what a switch has sold is placed', () => {
  const saver = adele();
  const ordre = new Ordre(saver);
  const [{ idFonds, nbParts }] = avoirsLibres(saver, PLAN);
  ordre.replacer(PLAN, ordre.vendre({ idDispositif: PLAN, idFonds, nbParts }), { '102': 1 });
  const operation = ordre.enregistrer({ type: 'ARB', codeLibelleComm: 'ARB' });
  const tenir = () => isEnMouvement(saver, PLAN);
  expect(tenir()).toBe(true);
  passerJusqua(saver, () => operation.instructions!.some(({ dateVlReel }) => dateVlReel));
  expect(tenir()).toBe(true);
  attendre(saver, operation, 'CPTA');
  expect(tenir()).toBe(false);
});
