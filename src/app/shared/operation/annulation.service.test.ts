/*
 * Checks what is said about a payment by cheque that is cancelled: the sentence from `direSuite`
 * before, and the message from `annuler` after. The sending is stubbed as accepted at once, so the
 * tests turn on the status of the payment and on whether its record can be read again.
 */
import { TestBed } from '@angular/core/testing';
import { AppProvider } from '@app/core/app/app.provider';
import { ToastService } from '@app/core/app/toast.service';
import { Envois } from '@app/core/envoi';
import { type Operation, OperationService } from '@app/core/operation';
import { uneOperation } from '@app/core/operation/operation.testing';
import { EMPTY, type Observable, of } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { ComptePaiementService } from '../identite/iban/compte-paiement.service';
import { FormatPipe } from '../texte/format.pipe';
import { JusquePipe } from '../texte/jusque.pipe';
import { textesParCle } from '../texte/lexivo.testing';
import { AnnulationService } from './annulation.service';
import { ChoixEffaces } from './choix-effaces';
import { ContexteOperationService } from './detail/contexte-operation.service';

const cheque = (statut: Operation['statut']) =>
  uneOperation({ statut, reglements: [{ type: 'CHQIN', nomBeneficiaire: '', montant: 100 }] });

/** `relue`: the record of the operation, once it is cancelled. */
function ouvrir(relue: Observable<Operation> = EMPTY) {
  // With the default `EMPTY`, the second reading of the record completes without a value.
  const showSnackBar = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      textesParCle,
      { provide: AppProvider, useValue: { showSnackBar } },
      { provide: Envois, useValue: { envoyer: () => Promise.resolve({ etat: 'accepte' }) } },
      { provide: OperationService, useValue: { getOperation: () => relue } },
      { provide: ContexteOperationService, useValue: { load: () => of({}), getContexteRachat: () => ({}) } },
      { provide: ComptePaiementService, useValue: { isAdresseDouteuse: () => false } },
      ...[ChoixEffaces, ToastService].map((provide) => ({ provide, useValue: {} })),
      ...[FormatPipe, JusquePipe].map((provide) => ({ provide, useValue: { transform: String } })),
    ],
  });
  return { annulation: TestBed.inject(AnnulationService), showSnackBar };
}

test.each([
  ['has come', 'VALIDE', 'rendu_cheque'],
  ['is still awaited', 'FIN_SAISIE', 'cheque_attendu'],
] as const)('who cancels a payment whose cheque %s reads what becomes of the money', (_, statut, suite) => {
  // The texts come back as their keys, so the part after the last dot names the sentence chosen: a
  // cheque that has come gives "rendu_cheque". The `null` stands for a payment that comes once;
  // neither case gets as far as using it.
  expect(ouvrir().annulation.direSuite(cheque(statut), null).split('.').at(-1)).toBe(suite);
});

// Since the cheque has come, `annuler` reads the record again for the day on which the money
// leaves. The second case ends that reading without a value: `annuler` must take its default then,
// or it would reject before it tells the saver anything.
test.each<[string, Observable<Operation>]>([
  ['stays', of(cheque('ANNULE'))],
  ['leaves the page while its record is read anew', EMPTY],
])('who cancels a payment whose cheque has come reads that it is cancelled: also who %s', async (_, relue) => {
  const { annulation, showSnackBar } = ouvrir(relue);
  const versement = cheque('VALIDE');
  await annulation.annuler(versement, '');
  // No `arret` is passed, so the outcome goes to the snack bar and not to a toast with a link.
  expect(showSnackBar).toHaveBeenCalledOnce();
  // The id is released once the outcome is known; while it is held, a second call for the same
  // operation returns at once.
  expect(annulation.isEnRoute(versement.idOpeInd)).toBe(false);
});
