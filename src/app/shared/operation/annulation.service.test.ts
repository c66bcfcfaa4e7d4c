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

const VERSEMENT = uneOperation({
  statut: 'VALIDE',
  reglements: [{ type: 'CHQIN', nomBeneficiaire: '', montant: 100 }],
});

test.each<[string, Observable<Operation>]>([
  ['stays', of(VERSEMENT)],
  ['leaves the page while its record is read anew', EMPTY],
])('who cancels a payment whose cheque has come reads that it is cancelled: also who %s', async (_, annulee) => {
  const showSnackBar = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      textesParCle,
      { provide: AppProvider, useValue: { showSnackBar } },
      { provide: Envois, useValue: { envoyer: () => Promise.resolve({ etat: 'accepte' }) } },
      { provide: OperationService, useValue: { getOperation: () => annulee } },
      { provide: ContexteOperationService, useValue: { load: () => of({}), getContexteRachat: () => ({}) } },
      ...[ChoixEffaces, ComptePaiementService, ToastService].map((provide) => ({ provide, useValue: {} })),
      ...[FormatPipe, JusquePipe].map((provide) => ({ provide, useValue: { transform: String } })),
    ],
  });
  const annulation = TestBed.inject(AnnulationService);
  await annulation.annuler(VERSEMENT, '');
  expect(showSnackBar).toHaveBeenCalledOnce();
  expect(annulation.isEnRoute(VERSEMENT.idOpeInd)).toBe(false);
});
