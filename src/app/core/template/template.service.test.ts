import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { SecurityContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DomSanitizer } from '@angular/platform-browser';
import { provideStore } from '@ngxs/store';
import { LexivoState, LexivoProvider } from '@vek/texts';
import { API_CONFIG } from '@vek/calls';
import { firstValueFrom } from 'rxjs';
import { beforeEach, expect, test } from 'vitest';
import { TemplateService } from './template.service';

let service: TemplateService;

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [
      provideStore([LexivoState]),
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: API_CONFIG, useValue: { url: '', web: true } },
      { provide: LexivoProvider, useValue: { translateKey: (key: string) => `[${key}]` } },
    ],
  });
  service = TestBed.inject(TemplateService);
});

test.each([
  ['{{amount "1234.5"}} {{amount 1.005}} {{amount absent}}{{percent 12.345}}', '1\u202f234,50 1,01 12,35'],
  ['{{nb_parts 10}} {{nb_parts "1.2345678"}}', '10,0 1,234568'],
  ['{{date "2021-03-04T23:30:00.000Z"}} {{date "Invalid Date"}}{{date absent}}', '4 mars 2021 -'],
  ['{{trad "base." "per"}} {{trad "base." absent}}', '[base.per] [base.]'],
  ['{{#ifeq age 62}}a{{else}}b{{/ifeq}}{{#ifeq age "62"}}a{{else}}b{{/ifeq}}', 'ab'],
  ['{{#ifCond age ">=" 62}}a{{/ifCond}}{{#ifCond age "!" 62}}b{{else}}c{{/ifCond}}', 'ac'],
  // As the content system writes them: signs and quotes escaped.
  ['{{#ifCond age &quot;&lt;&quot; 70}}a{{/ifCond}}{{#ifCond age &#39;&amp;&amp;&#39; oui}}b{{/ifCond}}', 'ab'],
])('%s', async (template, text) => {
  expect(await service.compileHtml(template, { age: 62, oui: true })).toBe(text);
});

test('a text that opens marks and ends none takes no longer than another', async () => {
  const begun = process.cpuUsage();
  await service.compileHtml('{{ '.repeat(100_000)).catch(() => undefined);
  // What a busy machine does meanwhile does not count.
  expect(process.cpuUsage(begun).user).toBeLessThan(2_000_000);
});

test('a page shows its values as text and runs nothing', async () => {
  const page = firstValueFrom(service.loadPage('guide/tarifaire', { nom: '<img src=x onerror=attack()>' }));
  TestBed.inject(HttpTestingController)
    .expectOne('/public/external/guide%2Ftarifaire?locale=fr-FR')
    .flush('<h1 id="titre" style="color: red">{{nom}}</h1>{{{nom}}}');
  const html = TestBed.inject(DomSanitizer).sanitize(SecurityContext.HTML, await page);
  expect(html).toBe(
    '<div class="texte"><h1 id="titre" style="color: red">&lt;img src=x onerror=attack()&gt;</h1><img src="x"></div>',
  );
});
