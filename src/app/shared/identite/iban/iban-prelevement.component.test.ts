import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { expect, test, vi } from 'vitest';
import { textesParCle } from '../../texte/lexivo.testing';
import { IbanPrelevementComponent } from './iban-prelevement.component';
import { AppProvider } from '@app/core/app/app.provider';

const vir = { flux: 'VIR', iban: 'FR76', codeBic: 'BIC' };
const prel = { flux: 'PREL', iban: 'FR14', codeBic: 'BIC' };
const demande = (state?: number) => ({ ibanPrelevement: { state, element: { id: 'ds' } } });
const copy = { iban: 'FR76', bic: 'BIC' };

test.each([
  ['no account', [], {}, [undefined]],
  ['the other account only', [vir], {}, [copy, undefined]],
  ['the other account, and one without a number', [vir, { ...prel, iban: '' }], {}, [copy, undefined]],
  ['the other account, which is being checked', [vir], { ibanVirement: { state: 2 } }, [copy, undefined]],
  ['both accounts', [vir, prel], {}, [undefined]],
  ['a request that waits for its documents', [vir], demande(1), ['/upload ds', 'ds']],
  ['a request that waits for its documents, within an order', [vir], demande(1), ['ds'], true],
  ['a request that is being processed', [vir, prel], demande(2), []],
  ['a request that wants other documents', [vir, prel], demande(3), ['/upload ds', 'ds']],
])('%s', async (_, ibanDto, dsIban, offers, isEnSaisie = false) => {
  const offered = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      {
        provide: AppProvider,
        useValue: {
          isEnSaisie: () => isEnSaisie,
          navigate: ([url]: string[], { reference }: { reference: string }) => offered(`${url} ${reference}`),
        },
      },

      {
        provide: Store,
        useValue: { selectSnapshot: () => ({ permissions: ['iban.controler'] }), selectSignal: () => () => false },
      },
      textesParCle,
    ],
  });
  const fixture = TestBed.createComponent(IbanPrelevementComponent);
  fixture.componentRef.setInput('individu', { ibanDto });
  fixture.componentRef.setInput('dsIban', dsIban);
  const { modifIban, cancelIban } = fixture.componentInstance;
  for (const output of [modifIban, cancelIban]) output.subscribe(offered);
  await fixture.whenStable();
  for (const button of fixture.nativeElement.querySelectorAll('button')) button.click();
  expect(offered.mock.calls.flat()).toEqual(offers);
});
