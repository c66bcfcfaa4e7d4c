import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { API_CONFIG, needed, path, query, toList } from '@vek/calls';
import { forkJoin, map, type Observable, of, switchMap } from 'rxjs';
import { addMonthsToDate, addWorkingDaysToDate, getAujourdhui, getJour } from '../utils/dates';
import { getToutesPages } from '../utils/pages';
import { getEtat } from './etat';
import { isEntreDeux } from './suivi';
import { type OperationPer, type OperationPerResume } from './operation.model';

const OPERATIONS_PER_PAGE = 10;
const MOIS_CHEQUE = 13;

/** The next time that a day of the month comes, or the open day that follows it. */
function getProchain(numero: number, depuis: string): Date {
  const [annee, mois, date] = getJour(depuis).split('-').map(Number);
  return addWorkingDaysToDate(new Date(Date.UTC(annee, mois - (date < numero ? 1 : 0), numero)), 0);
}

/** The members that name an operation of a contract. */
type ReferencePer = Pick<
  OperationPerResume,
  'idContrat' | 'numAffilie' | 'referenceOperation' | 'typeReferenceOperation'
>;

/** Payments into retirement contracts, and switches inside them. */
@Injectable({ providedIn: 'root' })
export class OperationPerService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getOperations(idInd: string, page: number, nature?: string) {
    const params = query({ offset: page * OPERATIONS_PER_PAGE, limit: OPERATIONS_PER_PAGE, nature });
    return this.http
      .get<{ operations?: OperationPerResume[] }>(this.api.url + path`/api/individu/per/${idInd}/operations`, {
        params,
      })
      .pipe(toList('operations'));
  }

  /** All that may still be under way: a cheque is good for a year. */
  getRecentes(idInd: string) {
    const limite = getJour(addMonthsToDate(getAujourdhui(), -MOIS_CHEQUE));
    return getToutesPages(
      (page) => this.getOperations(idInd, page),
      (page) => page.length === OPERATIONS_PER_PAGE && page.at(-1)!.dateOperation >= limite,
    );
  }

  /** The contracts whose money is on its way to other funds: their plans hold less. */
  getContratsEnRoute(idInd: string) {
    return this.getRecentes(idInd).pipe(
      map((recentes) => recentes.filter(isEntreDeux).map(({ idContrat }) => idContrat)),
    );
  }

  /** Regular payments into a contract that are asked for, and not debited yet, each with the day that is planned for it. */
  getReguliersAVenir(idInd: string, contrat: string): Observable<{ montant: number; jour: Date }[]> {
    return this.getRecentes(idInd).pipe(
      map((recentes) =>
        recentes
          .filter(({ idContrat }) => String(idContrat) === String(contrat))
          .filter(({ codeRegroupementOperation: code }) => code === 'VVP')
          .filter(({ codeStatutOperation }) => ['enregistree', 'acceptee'].includes(getEtat(codeStatutOperation))),
      ),
      switchMap((attendus) => (attendus.length ? forkJoin(attendus.map((un) => this.getOperation(un))) : of([]))),
      map((operations) =>
        operations.flatMap(({ versement }) => {
          const { echeancier, dateDemandeVersement, montantVersementBrut: montant = 0 } = versement ?? {};
          const jour = echeancier?.jourPrelevement;
          return jour && dateDemandeVersement ? { montant, jour: getProchain(jour, dateDemandeVersement) } : [];
        }),
      ),
    );
  }

  getTypes() {
    return this.http
      .get<{ codesOperations?: string[] }>(`${this.api.url}/api/individu/per/typesOperations`)
      .pipe(toList('codesOperations'));
  }

  getOperation({ idContrat, numAffilie, referenceOperation, typeReferenceOperation }: ReferencePer) {
    return this.http
      .get<OperationPer>(
        this.api.url + path`/api/individu/per/${idContrat}/${numAffilie}/operations/${referenceOperation}`,
        { params: query({ typeRefOpe: typeReferenceOperation }) },
      )
      .pipe(map(needed));
  }

  /** The id of the form that goes with a cheque. */
  getBordereauCheque({ idContrat, numAffilie, referenceOperation, typeReferenceOperation }: ReferencePer) {
    const contrat = path`/api/individu/per/versement/${idContrat}/${numAffilie}`;
    return this.http.get<string>(this.api.url + contrat + path`/telechargementBordereauCheque/${referenceOperation}`, {
      params: query({ typeRefOpe: typeReferenceOperation }),
    });
  }
}
