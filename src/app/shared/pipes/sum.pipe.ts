import { Pipe, type PipeTransform } from '@angular/core';
import { getSomme } from '@app/core/utils/money';

/** Finer than any amount or number of parts. */
const DECIMALS = 6;

/** The sum of a list, or of a field of its items; what is not a number counts nothing. */
@Pipe({ name: 'sum' })
export class SumPipe implements PipeTransform {
  transform<T>(list: readonly T[], field?: keyof T): number {
    return getSomme(
      list.map((item) => Number(field ? item[field] : item) || 0),
      DECIMALS,
    );
  }
}
