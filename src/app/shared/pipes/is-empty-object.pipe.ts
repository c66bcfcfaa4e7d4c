import { Pipe, type PipeTransform } from '@angular/core';
import { isEmptyObject } from '@app/core/utils/lists';

@Pipe({ name: 'isEmptyObject' })
export class IsEmptyObjectPipe implements PipeTransform {
  readonly transform = isEmptyObject;
}
