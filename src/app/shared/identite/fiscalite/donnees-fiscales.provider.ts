import { isDeduite } from '@app/core/dispositifs/poches';
import { getTypePlan } from '@app/core/dispositifs/types';
import { inject, Injectable } from '@angular/core';
import { type Instruction, type Operation, OperationService } from '@app/core/operation';
import { getSomme } from '@app/core/utils/money';
import { type Observable } from 'rxjs';

/** Days of leave or rest that were turned into savings. */
const CADRES_CONGES = ['CET', 'CONGES_PAYES', 'RTT'];

/** The saver's payments into collective retirement plans, by year. */
@Injectable({ providedIn: 'root' })
export class DonneesFiscalesProvider {
  private readonly operations = inject(OperationService);

  /** The payments booked in a year. */
  getOperationByYear(year: number): Observable<Operation[]> {
    return this.operations.getToutesOperations({
      limit: 1000,
      statut: 'CPTA',
      dtDebut: `01/01/${year}`,
      dtFin: `31/12/${year}`,
      typeOI: 'SOUS',
    });
  }

  /** The saver's own deductible payments. */
  getAmountVVDF(operations: readonly Operation[]): number {
    return getMontant(operations, (ligne) => ligne.origineAvoirs === 'VV' && isDeduite(ligne));
  }

  getDonneesFiscales(operations: readonly Operation[]) {
    const conges = operations.filter(({ operationCollective }) =>
      CADRES_CONGES.includes(operationCollective?.cadre ?? ''),
    );
    return {
      montantAbdNetPerco: getMontant(operations, ({ origineAvoirs }) => origineAvoirs === 'ABD'),
      congeCetVersPerco: getMontant(conges, ({ origineAvoirs }) => origineAvoirs === 'VV'),
      vvPersonnelDed: this.getAmountVVDF(operations),
    };
  }
}

const getMontant = (operations: readonly Operation[], counts: (instruction: Instruction) => boolean) =>
  getSomme(
    operations
      .flatMap(({ instructions }) => instructions ?? [])
      .filter(({ typeDispositif, statut }) => getTypePlan(typeDispositif).isCollectif && statut !== 'ANNULE')
      .filter(counts)
      .map(({ montantNet }) => montantNet ?? 0),
  );
