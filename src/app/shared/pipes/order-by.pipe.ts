import { Pipe, type PipeTransform } from '@angular/core';

/** A sorted copy of a list: numbers as numbers, anything else as text. */
@Pipe({ name: 'orderBy' })
export class OrderByPipe implements PipeTransform {
  transform<T>(list: readonly T[], field: keyof T | '', ascending = true): readonly T[] {
    if (!field) return list;
    const direction = ascending ? 1 : -1;
    return [...list].sort((a, b) => direction * compare(String(a[field] ?? ''), String(b[field] ?? '')));
  }
}

function compare(a: string, b: string): number {
  if (isNumber(a) && isNumber(b)) return Number(a) - Number(b);
  const [left, right] = [a.toLowerCase(), b.toLowerCase()];
  if (left === right) return 0;
  return left < right ? -1 : 1;
}

const isNumber = (text: string) => text.trim() !== '' && isFinite(Number(text));
