/*
 * Checks that a list is drawn in slices until it is complete, and that drawing resumes when the
 * list grows.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { parTranches } from './tranches';

test('a long list begins with its first lines, and ends with all of them, also where it has grown', async () => {
  const lignes = signal(Array.from({ length: 50 }, (_, i) => i));
  const dessinees = TestBed.runInInjectionContext(() => parTranches(lignes));
  expect(dessinees()).toEqual(lignes().slice(0, 20));
  await vi.waitFor(() => expect(dessinees()).toEqual(lignes()));
  // The count stopped at 60, past the 50 lines; 100 lines set it going again.
  lignes.update((avant) => [...avant, ...avant]);
  await vi.waitFor(() => expect(dessinees()).toHaveLength(100));
});
