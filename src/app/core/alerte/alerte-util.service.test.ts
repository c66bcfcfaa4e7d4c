/*
 * Checks that transformAlertes still shows alerts whose template or data is broken, as long as
 * they have words, and that a very long one costs little CPU time.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { provideStore } from '@ngxs/store';
import { LexivoState, LexivoProvider } from '@vek/texts';
import { API_CONFIG } from '@vek/calls';
import { expect, test, vi } from 'vitest';
import { type Alerte } from './alerte.model';
import { AlerteUtilService } from './alerte-util.service';
import { ConfigProvider } from '../config/config.provider';

test('an alert that can not be filled in is shown by its words, one without words is none, and the others stay', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // The stub has to call done, or transformAlertes would wait forever. Since loadKey finds no
  // template, the alert's own body serves as one.
  TestBed.configureTestingModule({
    providers: [
      provideStore([LexivoState]),
      provideHttpClient(),
      {
        provide: LexivoProvider,
        useValue: { loadNamespaces: (_: string[], done: () => void) => done(), loadKey: () => undefined },
      },
      { provide: API_CONFIG, useValue: { url: '' } },
      { provide: ConfigProvider, useValue: {} },
    ],
  });
  // A never closes its if, so compiling throws and only the bare words remain. In C,
  // JSON.parse(null) gives null, which becomes an empty object, so nom is blank.
  const alertes = [
    { title: 'A', body: 'Bonjour {{#if nom}}{{nom}}', data: '{"nom":"Camille"}' },
    { title: 'B', body: 'Bonjour {{nom}}', data: '{"nom":"Camille"}' },
    { title: 'C', body: 'Bonjour {{nom}}', data: null },
    { title: 'D', body: null },
    { code: 'E' },
    { title: 'F', body: '{{{nom}}}' + '{{'.repeat(100_000) },
  ] as unknown as Alerte[];
  // cpuUsage counts in microseconds: the limit below is 4 s of user CPU time.
  const begun = process.cpuUsage();
  const shown = await TestBed.inject(AlerteUtilService).transformAlertes(alertes);
  // F is last, so pop removes it before the short ones are compared. Its closed {{{nom}}} is
  // stripped, the unclosed braces stay.
  expect(shown.pop()!.body).toBe('{{'.repeat(100_000));
  expect(shown.map(({ title, body }) => `${title}: ${body}`.trim())).toEqual([
    'A: Bonjour',
    'B: Bonjour Camille',
    'C: Bonjour',
    'D:',
  ]);
  // However long one is, the home does not stand still, also on a busy machine.
  expect(process.cpuUsage(begun).user).toBeLessThan(4_000_000);
});
