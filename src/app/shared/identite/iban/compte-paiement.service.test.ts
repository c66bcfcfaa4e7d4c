import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { DemandesState } from '@app/core/demandes';
import { IndividuState } from '@app/core/individu';
import { provideStore, Store } from '@ngxs/store';
import { API_CONFIG } from '@vek/calls';
import { ComptePaiementService } from './compte-paiement.service';

test('an account is the first one until it takes the place of one that was checked', () => {
  TestBed.configureTestingModule({
    providers: [
      provideStore([IndividuState, DemandesState]),
      provideHttpClient(),
      { provide: API_CONFIG, useValue: { url: '' } },
    ],
  });
  const store = TestBed.inject(Store);
  const service = TestBed.inject(ComptePaiementService);
  const changer = (iban: string, isVerifie = false) => {
    service.changer();
    const { IndividuState: tenu } = store.snapshot();
    store.reset({
      IndividuState: { ...tenu, individu: { ibanDto: [{ flux: 'VIR', iban }] } },
      DemandesState: { demandes: isVerifie ? [] : [{ statut: 'ATT_PJ', activites: [{ ibanVirement: {} }] }] },
    });
    return service.isPremier();
  };
  expect([changer('A'), changer('B'), changer('C', true), changer('D'), changer('E')]).toEqual([
    true,
    true,
    true,
    false,
    false,
  ]);
});
