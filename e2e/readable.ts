import { globSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import type Axe from 'axe-core';
import { expect as soon, type Page } from '@playwright/test';

/** As the journeys expect it, also where none of them runs. */
const expect = soon.configure({ timeout: 20_000 });

/** The screen has an answer: no wait without end, no way sideways, also with letters twice as large, nobody kept out. */
export async function expectReadable(page: Page) {
  await expect(page.getByRole('progressbar')).toHaveCount(0);
  const sentences = () => page.locator('body').innerText();
  await expect.poll(sentences, 'a space after each sentence').not.toMatch(/[a-zà-ÿ][.!?][A-ZÀ-Ý]/);
  const size = page.viewportSize()!;
  await page.setViewportSize({ ...size, width: 320 });
  for (const lettres of ['200%', '']) {
    const overflow = () =>
      page.evaluate((lettres) => {
        document.documentElement.style.fontSize = lettres;
        return document.documentElement.scrollWidth - innerWidth;
      }, lettres);
    await expect.poll(overflow, `px to scroll sideways, with letters of ${lettres || '100%'}`).toBeLessThanOrEqual(0);
  }
  await page.setViewportSize(size);
  await expectAccessible(page);
}

const TEXTS = join(import.meta.dirname, '../demo-backend/textes/fr-FR');
const firstWords = globSync('*.json', { cwd: TEXTS }).flatMap((file) =>
  Object.keys(JSON.parse(readFileSync(join(TEXTS, file), 'utf8'))),
);
/** What the page shows for a text that does not exist. */
const TEXT_NAME = new RegExp(`\\b(${[...new Set(firstWords)].join('|')})\\.\\w`);

const AXE = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');

/** A bar that stands fast covers a part of the control, until the page is scrolled. */
const isUnderBar = ({ data }: { data: { messageKey?: string } | null }) => data?.messageKey === 'partiallyObscured';

/** No screen keeps anyone out, once what comes late has its words. */
export async function expectAccessible(page: Page) {
  await expect(page.locator('body')).not.toContainText(TEXT_NAME, { useInnerText: true });
  const findObstacles = async () => {
    // Read once for each page: that takes ten times as long as the search.
    for (const frame of page.frames()) if (!(await frame.evaluate(() => 'axe' in window))) await frame.evaluate(AXE);
    const violations = await page.evaluate(async () => {
      const runOnly = ['wcag2a', 'wcag2aa', 'wcag21aa', 'wcag22aa'];
      const { axe } = window as unknown as { axe: typeof Axe };
      // Who listens goes from heading to heading.
      const rules = { 'heading-order': { enabled: true } };
      return (await axe.run({ runOnly, rules, resultTypes: ['violations'] })).violations;
    });
    return violations
      .map(({ id, nodes }) => ({ id, nodes: nodes.filter(({ any }) => !any.some(isUnderBar)) }))
      .filter(({ nodes }) => nodes.length)
      .map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join(' ')}`);
  };
  await expect.poll(findObstacles).toEqual([]);
}
