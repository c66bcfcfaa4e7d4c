import { Pipe, type PipeTransform } from '@angular/core';

/** A list without repeats. */
@Pipe({ name: 'filterUnique' })
export class UniquePipe implements PipeTransform {
  transform<T>(list: readonly T[]): T[] {
    return [...new Set(list)];
  }
}
