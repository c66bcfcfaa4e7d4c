import { HttpErrorResponse } from '@angular/common/http';
import { AppProvider } from '@app/core/app/app.provider';
import { TestBed } from '@angular/core/testing';
import { IbanService } from '@app/core/individu/iban.service';
import { Store } from '@ngxs/store';
import { type Observable, of, throwError } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { textesParCle } from '../../texte/lexivo.testing';
import { IbanChangePelComponent } from './iban-change-pel.component';

const packs = [
  { id: '1', listePiecesJointes: [] },
  { id: '2', listePiecesJointes: [] },
];

async function open(answer: Observable<unknown>) {
  TestBed.configureTestingModule({
    providers: [
      { provide: IbanService, useValue: { postVerification: () => answer } },
      {
        provide: Store,
        useValue: {
          dispatch: () => of(undefined),
          selectSignal: () => () => ({ listePacks: packs }),
          selectSnapshot: () => 'fr-FR',
        },
      },
      { provide: AppProvider, useValue: {} },
      textesParCle,
    ],
  });
  const fixture = TestBed.createComponent(IbanChangePelComponent);
  fixture.componentRef.setInput('compte', { iban: 'FR7630006000011234567890189', bic: 'BIC' });
  const sent = vi.fn();
  fixture.componentInstance.sendIbanValues.subscribe(sent);
  await fixture.whenStable();
  const page: HTMLElement = fixture.nativeElement;
  const submit = page.querySelector<HTMLButtonElement>('.bouton--fort')!;
  return {
    sent,
    submit,
    alert: () => page.querySelector('.message--erreur, .erreur')?.textContent,
    async choose(field: number, file: File) {
      const input = page.querySelectorAll<HTMLInputElement>('input[type=file]')[field];
      Object.defineProperty(input, 'files', { value: [file], configurable: true });
      input.dispatchEvent(new Event('change'));
      await fixture.whenStable();
    },
    async send() {
      submit.click();
      await fixture.whenStable();
    },
  };
}

const pdf = (name: string, content: string) => new File([content], name, { type: 'application/pdf' });

test("the contract's account leaves with the documents of every pack", async () => {
  const form = await open(of({}));
  expect(form.submit.disabled).toBe(true);
  const [rib, identite] = [pdf('rib.pdf', 'a'), pdf('identite.pdf', 'bc')];
  await form.choose(1, identite);
  expect(form.submit.disabled).toBe(true);
  await form.choose(0, rib);
  await form.send();
  await vi.waitFor(() => expect(form.sent).toHaveBeenCalled());
  const type = 'application/pdf';
  expect(form.sent.mock.calls).toEqual([
    [
      {
        iban: 'FR7630006000011234567890189',
        bic: 'BIC',
        choisis: { 1: [rib], 2: [identite] },
        piecesJointes: [
          { name: 'rib.pdf', size: 1, type, data: `data:${type};base64,YQ==` },
          { name: 'identite.pdf', size: 2, type, data: `data:${type};base64,YmM=` },
        ],
      },
    ],
  ]);
});

test.each([
  ['a refused account', throwError(() => new HttpErrorResponse({ status: 406 })), 'erreur_iban'],
  ['a check that fails', throwError(() => new HttpErrorResponse({ status: 500 })), 'generic'],
  ['a document that is gone', of({}), 'fichier_illisible'],
])('%s: the saver reads why, and nothing leaves', async (_, answer, reason) => {
  const form = await open(answer);
  for (const pack of [0, 1]) await form.choose(pack, pdf('rib.pdf', 'a'));
  vi.spyOn(FileReader.prototype, 'readAsDataURL').mockImplementation(function (this: FileReader) {
    this.onerror?.(new ProgressEvent('error') as ProgressEvent<FileReader>);
  });
  await form.send();
  await vi.waitFor(() => expect(form.alert()).toContain(reason));
  expect(form.sent).not.toHaveBeenCalled();
  expect(form.submit.disabled).toBe(false);
  vi.restoreAllMocks();
});
