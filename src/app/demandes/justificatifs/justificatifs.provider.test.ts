import { HttpErrorResponse } from '@angular/common/http';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { ApresChangement } from '@app/core/app/apres-changement';
import { ToastService } from '@app/core/app/toast.service';
import { DemandesService, DemandesState } from '@app/core/demandes';
import { UploadService } from '@app/core/documents/upload.service';
import { siFait } from '@app/core/envoi';
import { CoordonneesService } from '@app/core/individu/coordonnees.service';
import { OperationService } from '@app/core/operation';
import { RachatService } from '@app/core/rachat';
import { TemplateService } from '@app/core/template';
import { SuitesService } from '@app/shared/operation/suites.service';
import { Store } from '@ngxs/store';
import { HttpCancelService } from '@vek/calls';
import { firstValueFrom, NEVER, of, throwError } from 'rxjs';
import { expect, test } from 'vitest';
import { JustificatifsProvider } from './justificatifs.provider';

const DEMANDE = { id: 'D', type: 'RETENTION_DISPO', referenceDS: 'DS', activites: [] };
const RETRAIT = { idOpeInd: 'R', type: 'RACH', referenceDS: 'DS', operationAnnulable: true };

test.each([
  ['is refused, since it is sold', 409, 'VALIDE', false, 'trop_tard'],
  ['is not heard', 504, 'VALIDE', false, 'non_annulee'],
  ['is done, and its answer lost', 504, 'ANNULE', true, ''],
])('the request is gone, and the cancellation of its withdrawal %s', async (_, status, statut, isAnnule, suite) => {
  const echec = () => throwError(() => new HttpErrorResponse({ status }));
  const operations = {
    getOperationsEnCours: () => of({ operations: [{ ...RETRAIT, statut: 'VALIDE' }], isIncomplet: false }),
    getOperation: () => of({ ...RETRAIT, statut }),
    cancelOp: echec,
  };
  const annulation = () => ({ envoyer: echec, chercher: siFait(() => of(true)), refus: [409] });
  const store = {
    selectSignal: (selecteur: unknown) => signal(selecteur === DemandesState.getDemandes ? [DEMANDE] : []),
    dispatch: () => of(undefined),
  };
  TestBed.configureTestingModule({
    providers: [
      JustificatifsProvider,
      provideRouter([]),
      { provide: Store, useValue: store },
      { provide: DemandesService, useValue: { annulation } },
      { provide: OperationService, useValue: operations },
      { provide: HttpCancelService, useValue: { onSessionEnded: () => NEVER } },
      { provide: RachatService, useValue: { getProgrammes: () => of([]) } },
      ...[ApresChangement, ToastService, UploadService, CoordonneesService, TemplateService, SuitesService].map(
        (provide) => ({
          provide,
          useValue: { reload: () => undefined, oublierEchec: () => undefined },
        }),
      ),
    ],
  });
  const provider = TestBed.inject(JustificatifsProvider);
  await firstValueFrom(provider.load('D'));
  expect(provider.isAnnulable()).toBe(true);
  expect(!!(await provider.annuler())).toBe(isAnnule);
  expect(provider.suite()).toBe(suite);
});
