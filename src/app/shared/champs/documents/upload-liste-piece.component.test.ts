import { TestBed } from '@angular/core/testing';
import { UploadService } from '@app/core/documents/upload.service';
import { Store } from '@ngxs/store';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { textesParCle } from '../../texte/lexivo.testing';
import { UploadListePieceComponent } from './upload-liste-piece.component';

const packs = ['1', '2'].map((id) => ({ id, listePiecesJointes: [{ id, code: 'RIB' }] }));
const pdf = (name: string) => new File(['a'], name, { type: 'application/pdf' });

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-15T22:30:00Z') }));
afterEach(() => void vi.useRealTimers());

async function open(inputs: Record<string, unknown>) {
  TestBed.configureTestingModule({
    providers: [
      { provide: UploadService, useValue: { progress: () => ({}) } },
      { provide: Store, useValue: { selectSnapshot: () => 'fr-FR' } },
      textesParCle,
    ],
  });
  const fixture = TestBed.createComponent(UploadListePieceComponent);
  const sent = vi.fn();
  fixture.componentInstance.envoiJustif.subscribe(sent);
  const set = async (values: Record<string, unknown>) => {
    for (const [name, value] of Object.entries(values)) fixture.componentRef.setInput(name, value);
    await fixture.whenStable();
  };
  await set(inputs);
  const page: HTMLElement = fixture.nativeElement;
  return {
    page,
    set,
    sent,
    raison: () => fixture.componentInstance.raison(),
    submit: page.querySelector<HTMLButtonElement>('button:not([type=button])')!,
    async choose(field: number, ...files: File[]) {
      const input = page.querySelectorAll<HTMLInputElement>('input[type=file]')[field];
      Object.defineProperty(input, 'files', { value: files, configurable: true });
      input.dispatchEvent(new Event('change'));
      await fixture.whenStable();
    },
    /** Answers whether the browser opens it. */
    async drop(field: number, ...files: File[]) {
      const button = page.querySelectorAll('app-file-upload button')[field];
      const events = ['dragover', 'drop'].map((type) => new Event(type, { bubbles: true, cancelable: true }));
      for (const event of events) button.dispatchEvent(Object.assign(event, { dataTransfer: { files } }));
      await fixture.whenStable();
      return !events.every((event) => event.defaultPrevented);
    },
    async date(value: string) {
      const input = page.querySelector<HTMLInputElement>('input[type=date]')!;
      input.value = value;
      input.dispatchEvent(new Event('input'));
      await fixture.whenStable();
    },
  };
}

test('each pack leaves with its own documents, once all are answered', async () => {
  const liste = await open({ packs });
  const [rib, recto, verso] = ['rib.pdf', 'recto.pdf', 'verso.pdf'].map(pdf);
  await liste.choose(1, recto);
  await liste.choose(1, verso);
  expect(liste.submit.disabled).toBe(true);
  await liste.choose(0, rib);
  // A late answer brings the same list again.
  await liste.set({ packs: structuredClone(packs) });
  liste.submit.click();
  expect(liste.sent.mock.calls).toEqual([
    [
      {
        dateValidite: null,
        pieces: [
          { pack: packs[0], file: [rib] },
          { pack: packs[1], file: [recto, verso] },
        ],
      },
    ],
  ]);
  await liste.set({ packs: packs.map(({ id }) => ({ id, listePiecesJointes: [{ id: '3', code: 'CNI' }] })) });
  expect(liste.submit.disabled).toBe(true);
});

test.each([
  ['', 'ui.component.upload.date_manquante'],
  ['2021-03-14', 'ui.component.upload.date_refusee'],
  ['2021-03-15', ''],
  ['2030-01-01', ''],
])('an identity document valid until "%s" is kept back by: %s', async (date, raison) => {
  const liste = await open({ packs: [packs[0]], typeDS: 'DSI-DEMANDE-WEB-OFAC' });
  await liste.choose(0, pdf('passeport.pdf'));
  await liste.date(date);
  expect(liste.raison()).toBe(raison);
  liste.submit.click();
  expect(liste.sent.mock.calls.map(([{ dateValidite }]) => dateValidite)).toEqual(
    raison ? [] : [`${date}T00:00:00.000Z`],
  );
});

test('documents that go by post are only named: nothing is to be chosen or filled in', async () => {
  const liste = await open({ packs, typeDS: 'DSI-DEMANDE-WEB-OFAC', displayBoutonJustif: false });
  const { textContent } = liste.page;
  expect(textContent).toContain('piecesJustif.name.RIB');
  expect(textContent).not.toContain('ui.component.upload.');
  expect(liste.page.querySelector('input, button')).toBeNull();
});

test('a document that is dropped onto the button is added; while others are on their way it does not open either', async () => {
  const liste = await open({ packs: [packs[0]] });
  expect(await liste.drop(0, pdf('rib.pdf'))).toBe(false);
  await liste.set({ uploadPending: true });
  expect(await liste.drop(0, pdf('autre.pdf'))).toBe(false);
  const noms = [...liste.page.querySelectorAll('app-file-upload .nom')].map(({ textContent }) => textContent);
  expect(noms).toEqual(['rib.pdf']);
});
