import { HttpClient, HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { ToastService } from '../app/toast.service';
import { LexivoProvider } from '@vek/texts';
import { API_CONFIG } from '@vek/calls';
import { TagService } from '../atinternet/tag.service';
import { EMPTY, firstValueFrom, of, Subject, throwError } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import {
  alleger,
  type FichierJoint,
  getRefus,
  isAccepte,
  REFUSE,
  toFichiersJoints,
  UploadService,
} from './upload.service';

const PDF = 'application/pdf';

const dire = vi.fn();
beforeEach(() => {
  dire.mockClear();
  const toast = { dire, oublierEchec: () => undefined };
  TestBed.configureTestingModule({ providers: [{ provide: ToastService, useValue: toast }] });
});

test.each([
  ['exactly the largest size', 5_000_000, PDF, []],
  ['one byte more', 5_000_001, PDF, ['file_size']],
  ['nothing in it', 0, PDF, ['file_empty']],
  ['a photograph', 10, 'image/jpg', []],
  ['a type that the browser does not know', 10, '', ['file_format']],
  ['too large, and not a document', 5_000_001, 'video/mp4', ['file_size', 'file_format']],
])('%s', (_, size, type, refus) => {
  const file = { name: 'acte.v2.PDF', size, type } as File;
  const texte = 'ui.component.file_upload.error.';
  expect(getRefus([file])).toEqual(refus.map((key) => ({ key: texte + key, filename: file.name, ext: '.PDF' })));
});

test.each([
  ['can not be read', () => Promise.reject(new Error('No picture'))],
  ['a phone has no memory for', () => Promise.resolve()],
])('a heavy photo that %s is refused, and does not leave', async (_, decode) => {
  vi.stubGlobal(
    'Image',
    class extends Image {
      override decode = decode;
    },
  );
  vi.spyOn(URL, 'createObjectURL').mockReturnValue('blob:photo');
  vi.spyOn(URL, 'revokeObjectURL').mockReturnValue();
  const dessin = { fillRect: () => undefined, drawImage: () => undefined } as unknown as CanvasRenderingContext2D;
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(dessin as never);
  vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementation((done) => done(null));
  const photo = { name: 'IMG.JPG', size: 8_000_000, type: 'image/jpeg' } as File;
  expect(getRefus([photo])).toEqual([]);
  await expect(alleger(photo)).rejects.toThrow();
  expect(getRefus([photo]).map(({ key }) => key)).toEqual(['ui.component.file_upload.error.photo_size']);
});

test('each file answers the first piece of its own pack', () => {
  const pack = (id: string, ...codes: string[]) => ({
    id,
    listePiecesJointes: codes.map((code) => ({ id: `${id}-${code}`, code })),
  });
  const [rib, recto, verso] = ['rib', 'recto', 'verso'].map((name) => new File([name], name, { type: PDF }));
  const fichiers = toFichiersJoints(
    [
      { pack: pack('1', 'RIB'), file: [rib] },
      { pack: pack('2', 'PASSEPORT', 'CARTE'), file: [recto, verso] },
      { pack: pack('3'), file: [] },
    ],
    { idSousMotif: '9', codeSousMotif: 'IBAN', nomSousMotif: '', listePacks: [] },
  );
  expect(fichiers.map(({ file, packId, pieceId, pieceCode }) => [file.name, packId, pieceId, pieceCode])).toEqual([
    ['rib', '1', '1-RIB', 'RIB'],
    ['recto', '2', '2-PASSEPORT', 'PASSEPORT'],
    ['verso', '2', '2-PASSEPORT', 'PASSEPORT'],
  ]);
});

test.each([
  ['a reason', { errors: [['upload#protege', 'a']] }, ['upload#protege']],
  ['reasons with holes', { errors: [null, [], ['', 'a'], ['upload#protege']] }, ['upload#protege']],
  ['no reason', { errors: [null] }, [REFUSE]],
  ['a word', { errors: 'refus' }, [REFUSE]],
  ['nothing', null, [REFUSE]],
])('a file refused with %s says the same under it and in the message', async (_, error, raisons) => {
  const post = (_url: string, body: FormData | object) =>
    body instanceof FormData
      ? throwError(() => new HttpErrorResponse({ status: 412, error }))
      : of({ idLotUpload: 'L' });
  TestBed.configureTestingModule({
    providers: [
      { provide: HttpClient, useValue: { post } },
      { provide: Store, useValue: {} },
      { provide: API_CONFIG, useValue: { url: '' } },
      { provide: LexivoProvider, useValue: { translateText: ([key]: string[]) => key } },
    ],
  });
  const file = new File(['a'], 'a', { type: PDF });
  await expect(firstValueFrom(TestBed.inject(UploadService).send([{ file } as FichierJoint]))).rejects.toThrow();
  expect(getRefus([file]).map(({ key }) => key)).toEqual(raisons);
  expect(dire).toHaveBeenCalledWith(expect.objectContaining({ message: raisons[0] }));
});

test('files are on their way until they have left, or were given up', () => {
  const lot$ = new Subject();
  TestBed.configureTestingModule({
    providers: [
      { provide: HttpClient, useValue: { post: () => lot$ } },
      { provide: Store, useValue: {} },
      { provide: API_CONFIG, useValue: { url: '' } },
      { provide: LexivoProvider, useValue: { translateText: String } },
    ],
  });
  const file = new File(['a'], 'a.pdf', { type: PDF });
  const uploads = TestBed.inject(UploadService);
  const sending = uploads.send([{ file } as FichierJoint]).subscribe();
  expect(uploads.enCours$.value).toBe(1);
  sending.unsubscribe();
  expect(uploads.enCours$.value).toBe(0);
});

test('a file that the back end refuses is asked for again, and that one alone; the measuring learns no name', async () => {
  const [bon, refuse] = ['bon', 'refuse'].map((name) => new File([name], name, { type: PDF }));
  const errors = [
    ['upload#protege', 'refuse'],
    ['upload#illisible', 'refuse'],
  ];
  const post = (_url: string, body: FormData | object) => {
    if (!(body instanceof FormData)) return of({ idLotUpload: 'L' });
    return (body.get('file') as File).name === 'refuse'
      ? throwError(() => new HttpErrorResponse({ status: 412, error: { errors } }))
      : EMPTY;
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: HttpClient, useValue: { post } },
      { provide: Store, useValue: {} },
      { provide: API_CONFIG, useValue: { url: '' } },
      { provide: LexivoProvider, useValue: { translateText: String } },
    ],
  });
  const publish = vi.spyOn(TestBed.inject(TagService), 'publish');
  const fichiers = [bon, refuse].map((file) => ({ file }) as FichierJoint);
  await expect(firstValueFrom(TestBed.inject(UploadService).send(fichiers))).rejects.toThrow();
  expect([bon, refuse].map(isAccepte)).toEqual([true, false]);
  expect(getRefus([bon, refuse]).map(({ key }) => key)).toEqual(['upload#protege', 'upload#illisible']);
  expect(publish).toHaveBeenCalledWith(expect.objectContaining({ detailedPlacement: '[pdf]' }));
  expect(JSON.stringify(publish.mock.calls)).not.toMatch(/bon|refuse/);
});

test.each([
  ['was changed since it was chosen is asked for again', () => Promise.reject(new Error()), ['file_changed']],
  ['is still there can be sent again', () => Promise.resolve(new ArrayBuffer()), []],
])('after a lost answer a file that %s', async (_, arrayBuffer, raisons) => {
  const perdu = () => throwError(() => new HttpErrorResponse({ status: 0 }));
  const post = (_url: string, body: FormData | object) =>
    body instanceof FormData ? perdu() : of({ idLotUpload: 'L' });
  TestBed.configureTestingModule({
    providers: [
      { provide: HttpClient, useValue: { post } },
      { provide: Store, useValue: {} },
      { provide: API_CONFIG, useValue: { url: '' } },
      { provide: LexivoProvider, useValue: { translateText: String } },
    ],
  });
  const file = Object.assign(new File(['a'], 'a.pdf', { type: PDF }), { slice: () => ({ arrayBuffer }) });
  const envoi$ = TestBed.inject(UploadService).send([{ file } as FichierJoint], '', { isMuet: true });
  await expect(firstValueFrom(envoi$)).rejects.toMatchObject({ status: 0 });
  expect(getRefus([file]).map(({ key }) => key.split('.').at(-1))).toEqual(raisons);
});
