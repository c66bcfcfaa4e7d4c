import { afterEach, expect, test, vi } from 'vitest';
import { posterFormulaire } from './formulaire-carte';

afterEach(() => void (document.body.innerHTML = ''));

test('of a form from outside, only its address and hidden fields are posted, and a page that stays says so', async () => {
  vi.useFakeTimers();
  const submit = vi.spyOn(HTMLFormElement.prototype, 'submit').mockImplementation(() => undefined);
  const depart =
    posterFormulaire(`<script>alert(1)</script><form name="PAYBOX" action="https://cb.example/pay" onsubmit="alert(1)">
    <img src="x" onerror="alert(1)"><input type="hidden" name="PBX_TOTAL" value="1000"><input type="hidden" name="submit" value="Go"><input name="autre" value="1">
  </form>`);
  expect(submit).toHaveBeenCalledOnce();
  const { action, method, innerHTML, target } = document.forms[0];
  expect([action, method, target]).toEqual(['https://cb.example/pay', 'post', '']);
  expect(innerHTML).toBe(
    '<input type="hidden" name="PBX_TOTAL" value="1000"><input type="hidden" name="submit" value="Go">',
  );
  expect(document.body.querySelector('script, img')).toBeNull();
  vi.advanceTimersByTime(10_000);
  await expect(depart).rejects.toThrow();
  vi.useRealTimers();
});

test.each([
  '',
  '<form></form>',
  '<form action="http://cb.example"></form>',
  '<form action="javascript:alert(1)"></form>',
])('nothing is posted for %s', (html) => {
  expect(() => posterFormulaire(html)).toThrow();
  expect(document.forms).toHaveLength(0);
});
