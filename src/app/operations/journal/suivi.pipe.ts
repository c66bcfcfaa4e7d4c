import { Pipe, type PipeTransform } from '@angular/core';
import { getSuivi, getSuiviPer, type Operation, type OperationPerResume, type Suivi } from '@app/core/operation';

/** An operation as one line. What is under way is known better: with the request that goes with it. */
@Pipe({ name: 'suivi' })
export class SuiviPipe implements PipeTransform {
  transform(operation: Operation | OperationPerResume, enCours: Suivi[] = []): Suivi {
    const suivi = 'idOpeInd' in operation ? getSuivi(operation) : getSuiviPer(operation);
    return enCours.find(({ id }) => id === suivi.id) ?? suivi;
  }
}
