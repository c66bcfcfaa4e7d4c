import { inject, Pipe, type PipeTransform } from '@angular/core';
import { getSuivi, getSuiviPer, type Operation, type OperationPerResume, type Suivi } from '@app/core/operation';
import { ContexteOperationService } from '@app/shared/operation/detail/contexte-operation.service';
import { type EnCours } from '@app/shared/operation/en-cours.provider';
import { getSujet } from './evenements';

/** An operation as one line. */
@Pipe({ name: 'suivi' })
export class SuiviPipe implements PipeTransform {
  private readonly contexte = inject(ContexteOperationService);

  transform(operation: Operation | OperationPerResume, enCours?: EnCours): Suivi {
    return 'idOpeInd' in operation ? this.getSuivi(operation, enCours) : getSuiviPer(operation);
  }

  private getSuivi(operation: Operation, enCours?: EnCours): Suivi {
    const contexte = this.contexte.getContexteRachat(operation, enCours?.contexte ?? {});
    return { ...getSuivi(operation, contexte), lieu: getSujet(operation) };
  }
}
