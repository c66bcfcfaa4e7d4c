import { expect, test, vi } from 'vitest';
import { rendreFocus } from './focus';

test.each([
  ['what stands below it', "<h2>Besoin d'aide ?</h2>"],
  ['nothing else there yet', ''],
])('who asks again goes on with what comes, with %s', async (_, dessous) => {
  document.body.innerHTML = `<h1>Bonjour</h1><main><section><button>Réessayer</button></section>${dessous}</main>`;
  rendreFocus();
  const section = document.querySelector('section')!;
  document.querySelector('button')!.focus();
  section.innerHTML = '<div aria-busy="true"></div>';
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(document.activeElement).toBe(document.body);
  section.innerHTML = '<h2>Votre épargne</h2>';
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('Votre épargne'));
});
