import { Pipe, type PipeTransform } from '@angular/core';

/** What a function makes of a value, worked out again only when one of them changes. */
@Pipe({ name: 'funct' })
export class FunctionPipe implements PipeTransform {
  transform<T, A extends unknown[], R>(value: T, work: (value: T, ...others: A) => R, ...others: A): R {
    return work(value, ...others);
  }
}
