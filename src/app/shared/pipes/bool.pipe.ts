import { Pipe, type PipeTransform } from '@angular/core';

/** "true" for a value that is absent, empty or zero. */
@Pipe({ name: 'bool' })
export class BoolPipe implements PipeTransform {
  transform(value: unknown): string {
    return String(!value);
  }
}
