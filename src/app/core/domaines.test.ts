import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngxs/store';
import { API_CONFIG } from '@vek/calls';
import { type Plan } from './dispositifs/dispositifs.model';
import { EntrepriseState, GetALLEntrepriseRequest, GetEntrepriseRequest } from './entreprise';
import { GraphePiloteService } from './fonds/graphe-pilote.service';
import { getNombre, isActif, OrganisationRequest, OrganisationState } from './organisation';
import { IndividuState } from './individu/individu.state';
import { ConfigProvider } from './config/config.provider';

function start() {
  TestBed.configureTestingModule({
    providers: [
      provideStore([IndividuState, EntrepriseState, OrganisationState]),
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: API_CONFIG, useValue: { url: '', web: true } },
      { provide: ConfigProvider, useValue: { idTc: '1' } },
    ],
  });
  return { store: TestBed.inject(Store), http: TestBed.inject(HttpTestingController) };
}

test('an employer is asked for once, and the first record stays', () => {
  const { store, http } = start();
  store.dispatch(new GetEntrepriseRequest('7'));
  http.expectOne('/api/entreprise/7').flush({ idEntreprise: '7', nomEntreprise: 'A' });
  store.dispatch([new GetEntrepriseRequest('7'), new GetALLEntrepriseRequest()]);
  http.expectOne('/api/individu/entreprises').flush({
    entreprises: [{ idEntreprise: '7', nomEntreprise: 'B' }, { idEntreprise: '8' }],
  });
  store.dispatch(new GetALLEntrepriseRequest());
  http.verify();
  expect(store.selectSnapshot(EntrepriseState.getAllEntreprises).map((e) => e.nomEntreprise)).toEqual(['A', undefined]);
});

test('a parameter that could not be loaded is unknown; one that a good answer lacks is off, and no ceiling', () => {
  const { store, http } = start();
  const plafond = () => getNombre(store.selectSnapshot(OrganisationState.getParamOrga('PRESTA_CB')));
  const failed = vi.fn();
  store.dispatch(new OrganisationRequest('PRESTA_CB')).subscribe({ error: failed });
  http.expectOne('/api/organisation/1/parametres?nom=PRESTA_CB').flush({}, { status: 500, statusText: 'Down' });
  expect(failed).toHaveBeenCalled();
  expect(plafond()).toBeUndefined();

  store.dispatch(new OrganisationRequest('PRESTA_CB', 'ACTIVATION_OFAC'));
  http
    .expectOne('/api/organisation/1/parametres?nom=PRESTA_CB,ACTIVATION_OFAC')
    .flush({ parametres: [{ nom: 'ACTIVATION_OFAC', valeur: 'Y' }] });
  expect(plafond()).toBe(0);
  expect(isActif(store.selectSnapshot(OrganisationState.getParamOrga('ACTIVATION_OFAC'))!)).toBe(true);
  store.dispatch(new OrganisationRequest('PRESTA_CB'));
  http.verify();
});

test.each([
  [
    { profilDeRisque: 'Prudent', dateHorizonPlacement: '2040-06-01T00:00:00.000+0100' },
    '?profil=Prudent&dateHorizon=01/06/2040',
  ],
  [{ dateHorizonPlacement: '2040-06-01' }, ''],
  [undefined, ''],
])('the grid of a plan is that of its profile: %o', (profilePilotageDto, query) => {
  const { http } = start();
  const plan = { idDispositif: '9', typeDispositif: 'PERCO', idContratPER: '4', profilePilotageDto } as Plan;
  TestBed.inject(GraphePiloteService).getPilotage(plan).subscribe();
  http.expectOne(`/api/individu/graphPilote/9${query}`);
});

test('a contract that tells no compartment has no grid, only a risk', () => {
  const { http } = start();
  const profilePilotageDto = { profilDeRisque: 'Prudent' };
  const plan = { idDispositif: '9', typeDispositif: 'ART 83', idContratPER: '4', profilePilotageDto } as Plan;
  const pilotage = vi.fn();
  TestBed.inject(GraphePiloteService).getPilotage(plan).subscribe(pilotage);
  expect(pilotage).toHaveBeenCalledWith({ profil: 'Prudent' });
  http.verify();
});
