import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MatSnackBar } from '@angular/material/snack-bar';
import { provideRouter, Router } from '@angular/router';
import { NEVER } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ToastService } from './toast.service';

@Component({ template: '' })
class PageComponent {}

const dismiss = vi.fn();

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  dismiss.mockReset();
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: '**', component: PageComponent }]),
      { provide: MatSnackBar, useValue: { open: () => ({ dismiss, afterDismissed: () => NEVER }) } },
    ],
  });
});
afterEach(() => vi.useRealTimers());

const aller = (url: string) => TestBed.inject(Router).navigateByUrl(url);
const montrer = (isFait: boolean, isSort = false) =>
  TestBed.inject(ToastService).showSnackBar('Fait.', undefined, { isFait, isSort });

test('what is done stays on the page that it leads to, and leaves with it', async () => {
  await aller('/operations');
  await montrer(true);
  await aller('/dashboard');
  vi.advanceTimersByTime(5_000);
  await aller('/dashboard?onglet=2');
  expect(dismiss).not.toHaveBeenCalled();
  await aller('/versement');
  expect(dismiss).toHaveBeenCalled();
});

test('a page that was long in coming keeps what was said on the way there', async () => {
  const arrivee = aller('/dashboard');
  await montrer(true);
  vi.advanceTimersByTime(5_000);
  await arrivee;
  expect(dismiss).not.toHaveBeenCalled();
});

test('a failure stays wherever the saver goes', async () => {
  await montrer(false);
  vi.advanceTimersByTime(5_000);
  await aller('/dashboard');
  expect(dismiss).not.toHaveBeenCalled();
});

test('a failure is over once the saver tries again, what is done is not', async () => {
  await montrer(true);
  TestBed.inject(ToastService).oublierEchec();
  expect(dismiss).not.toHaveBeenCalled();
  await montrer(false);
  TestBed.inject(ToastService).oublierEchec();
  expect(dismiss).toHaveBeenCalled();
});

test('what became of an order stays while something is read, until something is sent', async () => {
  await montrer(false, true);
  TestBed.inject(ToastService).oublierEchec();
  expect(dismiss).not.toHaveBeenCalled();
  TestBed.inject(ToastService).oublierEchec(true);
  expect(dismiss).toHaveBeenCalled();
});
