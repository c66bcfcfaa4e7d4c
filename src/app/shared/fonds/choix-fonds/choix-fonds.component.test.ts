import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Categorie } from '@app/core/alerte';
import { type FondsOffert } from '@app/core/fonds';
import { Store } from '@ngxs/store';
import { ResourceService } from '@vek/calls';
import { of, throwError } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { textesParCle } from '../../texte/lexivo.testing';
import { AvertissementsFondsService } from '../avertissements-fonds.service';
import { FichesFondsService } from '../fiche-fond/fiches-fonds.service';
import { ChoixFondsComponent } from './choix-fonds.component';

const fonds: FondsOffert[] = [
  { idFonds: '1', libelleFonds: 'Monétaire' },
  { idFonds: '2', libelleFonds: 'Actions' },
];

async function create(offerts = fonds) {
  const isAccepte = signal(false);
  const avertissements = {
    load: vi.fn(() => of(undefined) as ReturnType<AvertissementsFondsService['load']>),
    isFerme: ({ idFonds }: FondsOffert) => idFonds === '2' && !isAccepte(),
    accepter: vi.fn(async () => {
      isAccepte.set(true);
      return true;
    }),
  };
  const lng = () => 'fr-FR';
  TestBed.configureTestingModule({
    providers: [
      { provide: AvertissementsFondsService, useValue: avertissements },
      { provide: FichesFondsService, useValue: {} },
      { provide: ResourceService, useValue: {} },
      { provide: Store, useValue: { selectSignal: () => lng, selectSnapshot: lng } },
      textesParCle,
    ],
  });
  const fixture = TestBed.createComponent(ChoixFondsComponent);
  const choix = fixture.componentInstance;
  fixture.componentRef.setInput('total', 100);
  fixture.componentRef.setInput('fonds', offerts);
  fixture.componentRef.setInput('categorie', Categorie.RACHAT_FONDS_POPIN);
  fixture.componentRef.setInput('flux', {});
  const page: HTMLElement = fixture.nativeElement;
  const click = async (text: string) => {
    [...page.querySelectorAll('button')].find((button) => button.textContent.includes(text))!.click();
    await fixture.whenStable();
  };
  return { fixture, avertissements, page, click, choix };
}

test('a fund takes nothing before its notice was accepted', async () => {
  const { fixture, avertissements, page, click, choix } = await create();
  choix.repartition.set({ unite: 'euros', lignes: { '2': 100 } });
  await fixture.whenStable();
  expect(page.querySelectorAll('input')).toHaveLength(1);
  expect(choix.raison()).toContain('reste');

  avertissements.accepter.mockResolvedValueOnce(false);
  await click('repartition.ouvrir');
  expect(page.querySelectorAll('input')).toHaveLength(1);
  await click('repartition.ouvrir');
  expect(page.querySelectorAll('input')).toHaveLength(2);
  expect(choix.raison()).toBe('');
});

test('nothing goes on while the notices are not known', async () => {
  const { fixture, avertissements, page, click, choix } = await create();
  avertissements.load.mockReturnValueOnce(throwError(() => new Error('down')));
  choix.repartition.set({ unite: 'euros', lignes: { '1': 100 } });
  await fixture.whenStable();
  expect(page.querySelector('[role=alert]')).toBeTruthy();
  expect(choix.raison()).not.toBe('');
  await click('reessayer');
  expect(choix.raison()).toBe('');
});

test('the only fund takes all', async () => {
  const { fixture, page, choix } = await create(fonds.slice(0, 1));
  await fixture.whenStable();
  expect(page.querySelector('input')).toBeNull();
  expect(choix.repartition().lignes).toEqual({ '1': 100 });
  expect(choix.raison()).toBe('');
});
