import { HttpErrorResponse, provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { provideStore, Store } from '@ngxs/store';
import { API_CONFIG } from '@vek/calls';
import { firstValueFrom, lastValueFrom, NEVER, of, throwError } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { ApresChangement } from '../app/apres-changement';
import { TagService } from '../atinternet/tag.service';
import { type Demande } from '../demandes/demandes.model';
import { DemandesService } from '../demandes/demandes.service';
import { DemandesState } from '../demandes/demandes.state';
import { Envois } from '../envoi';
import { CoordonneesService } from './coordonnees.service';
import { IbanService } from './iban.service';
import { type Individu } from './individu.model';
import { type EnvoiDossier, IndividuProvider } from './individu.provider';
import { IndividuService } from './individu.service';
import { IndividuState } from './individu.state';
import { PcoService } from './pco.service';

const RECORD = {
  civilite: 'Madame',
  nom: 'LEFÈVRE',
  prenom: 'Zoé',
  adressePrincipaleDto: { voie: "12, Rue de l'Église", codePostal: '38000', ville: 'GRENOBLE', pays: 'FRANCE' },
  ibanDto: [
    { flux: 'VIR', iban: 'FR14' },
    { flux: 'PREL', iban: 'FR76' },
  ],
} as Individu;

const ADRESSE = { voie: "12 RUE DE L'EGLISE", codePostal: '38000', ville: 'Grenoble', pays: 'FRANCE', lieuDit: '' };
const compte = (iban: string, type: 'VIR' | 'TOUS') => ({ iban, bic: 'B', type });
const nom = (civilite: string) => ({ civilite, nom: 'Lefevre', prenom: 'ZOE' });

const lire = (selector: unknown) => (selector === DemandesState.getDemandes ? [] : RECORD);

const provide = (store: object, calls: object = {}) =>
  TestBed.configureTestingModule({
    providers: [
      { provide: Store, useValue: { selectSnapshot: lire, dispatch: () => of(undefined), ...store } },
      ...[ApresChangement, CoordonneesService, DemandesService, IbanService, IndividuService, PcoService].map(
        (provide) => ({
          provide,
          useValue: calls,
        }),
      ),
    ],
  });

/** After a lost answer, the record tells whether the change holds. */
test.each<[string, (provider: IndividuProvider) => EnvoiDossier, boolean]>([
  ['an address in capitals', (provider) => provider.updateAdresse(ADRESSE), true],
  ['an address with another floor', (provider) => provider.updateAdresse({ ...ADRESSE, lieuDit: 'HAUT' }), false],
  ['a name without its accents', (provider) => provider.updateEtatCivil(nom('MME')), true],
  ['a name with another title', (provider) => provider.updateEtatCivil(nom('M')), false],
  ['an account', (provider) => provider.updateIban(compte('FR14', 'VIR')), true],
  ['an account that has one of its two uses', (provider) => provider.updateIban(compte('FR14', 'TOUS')), false],
])('%s is found: %s', async (_, changer, isFait) => {
  let record = {} as Individu;
  const relire = () => {
    record = RECORD;
    return of(undefined);
  };
  provide({ dispatch: relire, selectSnapshot: () => record });
  const traces = await firstValueFrom(changer(TestBed.inject(IndividuProvider)).chercher!());
  expect(traces).toHaveLength(Number(isFait));
});

test('where the record held the same before, only a new request tells that the change has left', async () => {
  const demandes = [{ activites: [{ etatCivil: {} }] }, { activites: [{ adresseIndividu: {} }] }] as Demande[];
  provide({}, { chercher: (isSienne: (demande: Demande) => boolean) => of(demandes.filter(isSienne)) });
  const { chercher } = TestBed.inject(IndividuProvider).updateAdresse(ADRESSE);
  expect(await firstValueFrom(chercher!())).toEqual([demandes[1]]);
  expect(chercher!.isEtat, 'what is there before the sending is no trace').toBeUndefined();
});

test('an account is the first one until it takes the place of one that was checked', () => {
  TestBed.configureTestingModule({
    providers: [
      provideStore([IndividuState, DemandesState]),
      provideHttpClient(),
      { provide: API_CONFIG, useValue: { url: '' } },
    ],
  });
  const store = TestBed.inject(Store);
  const provider = TestBed.inject(IndividuProvider);
  store.reset({ IndividuState: { individu: {} }, DemandesState: { demandes: [] } });
  const changer = (iban: string, isVerifie = false) => {
    provider.updateIban(compte(iban, 'VIR')).envoyer();
    const { IndividuState: tenu } = store.snapshot();
    store.reset({
      IndividuState: { ...tenu, individu: { ibanDto: [{ flux: 'VIR', iban }] } },
      DemandesState: { demandes: isVerifie ? [] : [{ statut: 'ATT_PJ', activites: [{ ibanVirement: {} }] }] },
    });
    return store.selectSnapshot(IndividuState.isPremierCompte);
  };
  expect([changer('A'), changer('B'), changer('C', true), changer('D'), changer('E')]).toEqual([
    true,
    true,
    true,
    false,
    false,
  ]);
  // The account that is there was given in another session, and is not checked yet.
  const ibanDto = [{ flux: 'VIR', iban: 'F' }];
  const demandes = [{ statut: 'ATT_PJ', activites: [{ ibanVirement: {} }] }];
  store.reset({ IndividuState: { individu: { ibanDto } }, DemandesState: { demandes } });
  expect(changer('G'), 'nobody knows').toBeUndefined();
});

test('a mandate that was signed on the way is not signed again', async () => {
  const createMandat = vi.fn(() => of({}));
  const prel = { id: 'P', flux: 'PREL', iban: 'FR76' };
  let record = { ibanDto: [prel] };
  const relire = () => {
    record = { ibanDto: [{ ...prel, ...(createMandat.mock.calls.length && { mandatDto: { statut: 'ACTIF' } }) }] };
    return of(undefined);
  };
  provide({ dispatch: relire, selectSnapshot: () => record }, { createMandat, load: () => of(undefined) });
  const { envoyer } = TestBed.inject(IndividuProvider).createMandat();
  await lastValueFrom(envoyer());
  await lastValueFrom(envoyer());
  expect(createMandat).toHaveBeenCalledExactlyOnceWith('P');
});

test('the measuring learns that a change has left, with which documents, and what came back', async () => {
  const answers = [of({}), throwError(() => ({ status: 503 }))];
  provide({}, { putIban: () => answers.shift(), updateAdresse: () => answers.shift() });
  const publish = vi.spyOn(TestBed.inject(TagService), 'publish');
  const provider = TestBed.inject(IndividuProvider);
  // As `Envois` sends: nobody listens after the answer.
  await firstValueFrom(provider.updateIban({ ...compte('FR14', 'VIR'), idLotUpload: 'L' }).envoyer());
  await firstValueFrom(provider.updateAdresse(ADRESSE).envoyer()).catch(() => undefined);
  expect(publish.mock.calls.map(([e]) => [e.creation, e.variant, e.format, e.generalPlacement])).toEqual([
    ['[envoi]', '[ok]', '[a_priori]', '[L]'],
    ['[retour_serveur]', '[ok]', '[a_priori]', '[L]'],
    ['[envoi]', '[ok]', '[sans_piece_jointe]', undefined],
    ['[retour_serveur]', '[timeout]', '[sans_piece_jointe]', undefined],
  ]);
});

test('a record that does not come holds up no new e-mail address for long', async () => {
  const majEmail = vi.fn(() => NEVER);
  provide({ dispatch: () => NEVER }, { majEmail });
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval', 'Date'] });
  const change = TestBed.inject(IndividuProvider).changerCoordonnee('email', 'zoe@exemple.fr').envoyer().subscribe();
  // The change waits for its turn first.
  await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1));
  vi.advanceTimersByTime(10_000);
  expect(majEmail).toHaveBeenCalledOnce();
  change.unsubscribe();
  vi.useRealTimers();
});

/** The record that another page has left, once it is read again. */
test.each<[string, Partial<Individu['individuProfilDto']>, boolean]>([
  ['confirmed there', { telPortable: '+262692123456', statutTelPortable: 'INTEG' }, true],
  [
    'given up there for one that differs in a digit',
    { telPortable: '+33682123456', statutTelPortable: 'INTEG' },
    false,
  ],
  ['replaced there', { telPortable: '+33655667788', statutTelPortable: 'A_INTEG', idPcoTelPortable: '2' }, false],
])('a new number that was %s: %o', async (_, individuProfilDto, isFait) => {
  const attente = {
    individuProfilDto: { telPortable: '+33692123456', statutTelPortable: 'A_INTEG', idPcoTelPortable: '1' },
  } as Individu;
  let record = attente;
  const relire = () => {
    record = { individuProfilDto } as Individu;
    return of(undefined);
  };
  const refuser = (status: number) => () => throwError(() => new HttpErrorResponse({ status }));
  const calls = { validateOperation: refuser(422), cancelPco: refuser(404), load: () => of(undefined) };
  provide({ dispatch: relire, selectSnapshot: () => record }, calls);
  const router = { url: '/profil', events: NEVER, currentNavigation: () => null };
  TestBed.overrideProvider(Router, { useValue: router });
  const abandon = TestBed.inject(IndividuProvider).cancelOperation('mobile');
  const isAbandonne = !individuProfilDto.idPcoTelPortable && !isFait;
  expect((await TestBed.inject(Envois).envoyer(abandon))?.etat).toBe(isAbandonne ? 'accepte' : 'refuse');
  record = attente;
  for (let essai = 0; essai < 2; essai++) {
    const envoi = TestBed.inject(IndividuProvider).validateOperation('123456', 'mobile', '+33692123456');
    expect((await TestBed.inject(Envois).envoyer(envoi))?.etat).toBe(isFait ? 'accepte' : 'refuse');
  }
});
