import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { type Demande, DemandesState } from '@app/core/demandes';
import { IndividuState } from '@app/core/individu';
import { Store } from '@ngxs/store';
import { expect, test } from 'vitest';
import { textesParCle } from '../../texte/lexivo.testing';
import { AdresseChequeComponent } from './adresse-cheque.component';

test.each<[string, Partial<Demande> | undefined, string]>([
  ['is not being changed', undefined, 'changer_adresse'],
  ['lacks its proof', { statut: 'INIT' }, 'alerte_postale_1'],
  ['is being checked', { statut: 'INIT', flagUpload: true }, 'alerte_postale_2'],
  ['had its proof refused', { statut: 'ATT_PJ' }, 'alerte_postale_3'],
])('a cheque goes to an address that %s', async (_, demande, attendu) => {
  const demandes = demande ? [{ id: '1', activites: [{ adresseIndividu: {} }], ...demande }] : [];
  const lus = new Map<unknown, unknown>([
    [IndividuState.individu, { adressePrincipaleDto: { codePostal: '69003', ville: 'LYON' } }],
    [DemandesState.getDemandes, demandes],
  ]);
  const selectSignal = (lu: unknown) => () => lus.get(lu);
  TestBed.configureTestingModule({
    providers: [provideRouter([]), textesParCle, { provide: Store, useValue: { selectSignal } }],
  });
  const fixture = TestBed.createComponent(AdresseChequeComponent);
  await fixture.whenStable();
  const texte = (fixture.nativeElement as HTMLElement).textContent;
  expect(/changer_adresse|alerte_postale_\d/.exec(texte)?.[0]).toBe(attendu);
});
