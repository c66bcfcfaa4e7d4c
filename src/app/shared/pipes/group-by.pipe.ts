import { Injectable, Pipe, type PipeTransform } from '@angular/core';
import { groupBy } from '@app/core/utils/lists';

/** The groups of a list by the value of a field; nothing while the list is not there. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'groupBy' })
export class GroupByPipe implements PipeTransform {
  transform<T>(list: readonly T[] | null | undefined, field: keyof T): { key: string; value: T[] }[] | null {
    return list ? Object.entries(groupBy(list, field)).map(([key, value]) => ({ key, value })) : null;
  }
}
