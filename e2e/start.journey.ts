import { expect, test } from './support.ts';

test('the application starts', async ({ page }) => {
  await page.goto('/');
  await expect(page.locator('app-root')).toBeAttached();
});
