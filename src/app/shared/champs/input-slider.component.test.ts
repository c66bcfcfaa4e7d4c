import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { InputSliderComponent } from './input-slider.component';

test('the scale follows its bounds, and tells what is picked', async () => {
  const fixture = TestBed.createComponent(InputSliderComponent);
  fixture.componentRef.setInput('min', 200);
  fixture.componentRef.setInput('max', 1000);
  fixture.componentRef.setInput('value', 450);
  fixture.componentRef.setInput('valeur', "J'épargne 450,00");
  await fixture.whenStable();
  const range: HTMLInputElement = fixture.nativeElement.querySelector('input');
  expect(range.valueAsNumber).toBe(450);
  expect(range.getAttribute('aria-valuetext')).toBe("J'épargne 450,00");
  range.value = '700';
  range.dispatchEvent(new Event('input'));
  expect(fixture.componentInstance.value()).toBe(700);
});
