/*
 * Sets up a local HTTP server, once for the test run, that lets tests borrow a real browser. A
 * request brings HTML as its body, the name of a check as its path and the viewport as its query.
 * The reply is empty when the check passes, and a 500 with the reason when it throws. Tests learn
 * the address through `provide`, and the function returned at the end closes server and browser.
 */
import { createServer } from 'node:http';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { type Browser, chromium, type Page } from '@playwright/test';
import type { TestProject } from 'vitest/node';
import { browserPath } from '../../tools/browser.ts';
import * as regards from '../readable.ts';

declare module 'vitest' {
  interface ProvidedContext {
    dessinateur: string;
  }
}

const SRC = join(import.meta.dirname, '../../src');

/** One browser draws what journeys have before them that run without one, and says what is wrong with it. */
export default async function ({ provide }: TestProject) {
  let browser: Promise<Browser> | undefined;
  // A page is taken out while in use, so requests that overlap do not share one.
  const libres: Page[] = [];
  const ouvrir = async () => {
    // The promise is kept, not the browser, so requests that come during the launch wait for the
    // same one.
    browser ??= browserPath().then((executablePath) => chromium.launch({ executablePath }));
    const options = { locale: 'fr-FR', reducedMotion: 'reduce' } as const;
    const page = await (await browser).newPage({ ...options, baseURL: 'http://localhost' });
    await page.route('**', async (route) => {
      const { pathname } = new URL(route.request().url());
      const reponse = pathname === '/' ? { body: '' } : { path: join(SRC, pathname) };
      await route.fulfill(reponse).catch(() => route.abort());
    });
    // Content set later resolves its relative addresses against this one, and so reaches the route
    // above.
    await page.goto('/');
    return page;
  };
  const server = createServer(async (request, response) => {
    const { pathname, searchParams } = new URL(request.url!, 'http://localhost');
    const [width, height] = ['width', 'height'].map((nom) => Number(searchParams.get(nom)));
    response.setHeader('Connection', 'close');
    try {
      const page = libres.pop() ?? (await ouvrir());
      await page.setViewportSize({ width, height });
      await page.setContent(await text(request));
      await regards[pathname.slice(1) as keyof typeof regards](page);
      response.end();
      // One that has failed may not be what it was.
      libres.push(page);
    } catch (raison) {
      response.writeHead(500).end(`${raison}`);
    }
  });
  // Port 0 asks the system for a free port, which is known only once the server listens.
  await new Promise<void>((suite) => server.listen(0, '127.0.0.1', suite));
  provide('dessinateur', `http://127.0.0.1:${(server.address() as { port: number }).port}`);
  return async () => {
    server.close();
    await (await browser)?.close();
  };
}
