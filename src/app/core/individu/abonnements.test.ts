import { expect, test } from 'vitest';
import { getAcces, getAccesAnalyse } from './abonnements';

test.each([
  [{}, 'ENTREPRISE', 'offert'],
  [{ statut: false }, 'ENTREPRISE', 'offert'],
  [{ statut: true }, undefined, 'ouvert'],
  [{ statut: true }, 'SALARIE', 'ouvert'],
  [{}, undefined, undefined],
  [{}, 'SALARIE', 'payant'],
  [{ prestation: { montantAbonnement: 0 } }, 'SALARIE', undefined],
  [{ statut: false, libelleStatut: 'REJETE' }, 'SALARIE', 'payant'],
  [{ statut: false, libelleStatut: 'DESABONNE', dateFinPeriode: '2026-05-31T00:00:00.000Z' }, 'SALARIE', 'payant'],
  [{ statut: false, libelleStatut: 'DESABONNE', dateFinPeriode: '2026-06-30T00:00:00.000Z' }, 'SALARIE', undefined],
  [{ statut: false, libelleStatut: 'DESABONNE' }, 'SALARIE', undefined],
] as const)('an analysis %j that is paid by %s is %s', (abonnement, priseEnCharge, acces) => {
  const offre = { nomProduit: 'ABONNEMENT-BRI-ANALYSE', prestation: { montantAbonnement: 29 }, ...abonnement } as const;
  expect(getAcces([offre], offre.nomProduit, priseEnCharge, new Date('2026-06-01'))).toBe(acces);
});

test.each([
  [true, undefined, 'payant'],
  [undefined, undefined, undefined],
  [undefined, true, 'ouvert'],
  [undefined, false, undefined],
])('offered: %s, and a subscription that runs: %s', (flagAccesNiv2, statut, acces) => {
  const offre = { nomProduit: 'ABONNEMENT-BRI-ANALYSE', prestation: { montantAbonnement: 29 }, statut } as const;
  expect(getAccesAnalyse([offre], { flagAccesNiv2, priseEnChargeNiv2: 'SALARIE' })).toBe(acces);
});
