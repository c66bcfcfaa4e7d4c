import { TestBed } from '@angular/core/testing';
import { getAujourdhui, getJour } from '@app/core/utils/dates';
import { textesParCle } from '@app/shared/texte/lexivo.testing';
import { Store } from '@ngxs/store';
import { Subject } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { HistoriqueComponent } from './historique.component';
import { DispositifsProvider } from '../dispositif.provider';

async function create() {
  const answers = new Map<number, Subject<unknown>>();
  const getHistorique = vi.fn((_: unknown, duree: number) => {
    const answer = new Subject();
    answers.set(duree, answer);
    return answer;
  });
  TestBed.configureTestingModule({
    providers: [
      textesParCle,
      { provide: DispositifsProvider, useValue: { getHistorique, famille: () => 'ES' } },
      { provide: Store, useValue: { selectSignal: () => () => 'fr-FR' } },
    ],
  });
  const fixture = TestBed.createComponent(HistoriqueComponent);
  fixture.componentRef.setInput('carte', {});
  await fixture.whenStable();
  const page: HTMLElement = fixture.nativeElement;
  return {
    page,
    getHistorique,
    async choisir(periode: string) {
      const select = page.querySelector('select')!;
      select.value = periode;
      select.dispatchEvent(new Event('change'));
      await fixture.whenStable();
    },
    async repondre(duree: number, premier: string) {
      answers.get(duree)!.next({ duree, listegrapheHistoriqueMvDetailDto: [{ date: premier, montant: 1 }] });
      await fixture.whenStable();
    },
    async echouer(duree: number) {
      answers.get(duree)!.error(new Error('down'));
      await fixture.whenStable();
    },
  };
}

test('a period chosen before the first answer stays chosen', async () => {
  const { page, getHistorique, choisir, repondre } = await create();
  await choisir('36');
  await repondre(12, '2020-01-01');
  expect(page.querySelector('select')!.value).toBe('36');
  expect(getHistorique.mock.calls.map(([, duree]) => duree)).toEqual([12, 36, 60]);
});

const AUJOURDHUI = getJour(getAujourdhui());
type Historique = Awaited<ReturnType<typeof create>>;

test.each<[string, (historique: Historique) => Promise<unknown>]>([
  [
    'after a first answer that failed',
    async ({ page, echouer, repondre }) => {
      await echouer(12);
      expect(page.querySelector('select')).toBeNull();
      page.querySelector('button')!.click();
      await repondre(12, AUJOURDHUI);
    },
  ],
  [
    'also where a period was chosen meanwhile',
    async ({ choisir, repondre }) => {
      await choisir('36');
      await repondre(12, AUJOURDHUI);
      await repondre(36, AUJOURDHUI);
    },
  ],
  [
    'also where all of that has failed first',
    async ({ page, choisir, echouer, repondre }) => {
      await choisir('36');
      await echouer(12);
      await echouer(36);
      page.querySelector('button')!.click();
      await repondre(12, AUJOURDHUI);
      await repondre(36, AUJOURDHUI);
    },
  ],
])('a plan that is too young for a chart has none, and offers no period: %s', async (_, demander) => {
  const historique = await create();
  await demander(historique);
  expect(historique.page.textContent).toContain('graphe.jeune');
  expect(historique.page.querySelector('select, app-graphique')).toBeNull();
});
