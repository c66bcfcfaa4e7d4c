import { HttpClient, type HttpContext } from '@angular/common/http';
import { getStatuts, STATUTS_EN_COURS, isComptabilisee } from './etat';
import { inject, Injectable, signal } from '@angular/core';
import { API_CONFIG, needed, path, query, runsOn, toList, withLists } from '@vek/calls';
import { addDaysToDate, getAujourdhui } from '../utils/dates';
import { optionnel } from '../utils/optionnel';
import { Actions, ofActionDispatched } from '@ngxs/store';
import { catchError, filter, forkJoin, map, type Observable, of, switchMap } from 'rxjs';
import { DerniereReponse } from '../utils/derniere-reponse';
import { getToutesPages } from '../utils/pages';
import { getLimite, isLimitePassee } from './lettres';
import { hasPaiement, isRembourse } from './reglements';
import { sansIllisibles } from './lecture';
import { auxPrixConnus } from './prix-connus';
import { type GenreOrdre, getGenre, getTypes } from './genres';
import { OperationsChangees } from './operation.actions';
import { type Evenement, type EvenementQuery, type Operation, type OperationQuery } from './operation.model';

const PAR_PAGE = 20;

/** A record with a hole is shown as far as it tells. */
const lire = (operation: Operation): Operation =>
  auxPrixConnus(withLists({ ...sansIllisibles(operation), type: operation.type || 'autre' }, 'instructions'));

@Injectable({ providedIn: 'root' })
export class OperationService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getOperations(wanted: OperationQuery, context?: HttpContext) {
    return this.list(`${this.api.url}/api/individu/operations`, query({ ...wanted }), context);
  }

  /** All of a query, however many pages it fills. */
  getToutesOperations(wanted: OperationQuery & { limit: number }, context?: HttpContext): Observable<Operation[]> {
    return getToutesPages(
      (page) => this.getOperations({ ...wanted, offset: page * wanted.limit }, context),
      ({ length }) => length === wanted.limit,
    );
  }

  private readonly derniere = new DerniereReponse();
  private readonly connus = signal<readonly Operation[] | undefined>(undefined);
  /** All that was under way when it was last asked for. */
  readonly enCours = this.connus.asReadonly();

  constructor() {
    // An order has changed it.
    inject(Actions)
      .pipe(
        ofActionDispatched(OperationsChangees),
        filter(() => !!this.connus()),
        switchMap(() => this.getEnCours().pipe(catchError(() => of(this.connus.set(undefined))))),
      )
      .subscribe();
  }

  /** All that is under way. `start.js` asks ahead for the same. */
  getEnCours() {
    return this.getToutesOperations({ statut: STATUTS_EN_COURS, limit: 100 }, runsOn()).pipe(
      this.derniere.garder((ordres) => this.connus.set(ordres)),
    );
  }

  /**
   * All orders of a kind that are under way, however many pages they fill. A withdrawal is booked before its money arrives:
   * among the last ones `isEnCours` tells those that are over apart, and `isIncomplet` that they could not be asked for.
   */
  getOperationsEnCours(ordre: GenreOrdre): Observable<{ operations: Operation[]; isIncomplet: boolean }> {
    const statut = getStatuts('enregistree', 'acceptee');
    return forkJoin([
      this.getToutesOperations({ typeOI: getTypes(ordre), statut, limit: PAR_PAGE }),
      ordre === 'retrait' ? optionnel(this.getDerniersPaiements()) : of([]),
    ]).pipe(
      map(([ordres, payes]) => ({
        operations: [...ordres, ...(payes ?? []).filter((operation) => getGenre(operation).ordre === 'retrait')],
        isIncomplet: !payes,
      })),
    );
  }

  /**
   * What was booked last and pays something out, withdrawals, letters and interest, and cancelled payments that are paid back:
   * some of it has still to arrive.
   */
  getDerniersPaiements(): Observable<Operation[]> {
    const typeOI = `${getTypes('retrait')},SOUS,ECHLEG,OST`;
    return this.getOperations({ typeOI, statut: 'CPTA,ANNULE', offset: 0, limit: 50 }).pipe(
      map((operations) => operations.filter((une) => (isComptabilisee(une) ? hasPaiement(une) : isRembourse(une)))),
    );
  }

  /** Events, newest first, a page at a time. */
  getEvenements(wanted: EvenementQuery): Observable<Evenement[]> {
    const params = query({ flagFiltrageWebSalarie: true, niveauAffichagePortail: 0, ...wanted });
    return this.http
      .get<{ evenementsDto?: Evenement[] }>(`${this.api.url}/api/individu/evenements`, { params })
      .pipe(toList('evenementsDto'));
  }

  getOperation(idOp: string): Observable<Operation> {
    return this.http
      .get<Operation>(this.api.url + path`/api/operation/${idOp}`)
      .pipe(switchMap((operation) => this.verifierLimite(lire(needed(operation)))));
  }
  /** A letter that has just closed by the clock of this device may still be open. */
  private verifierLimite(operation: Operation): Observable<Operation> {
    const limite = getLimite(operation);
    if (!limite || !isLimitePassee(operation) || addDaysToDate(limite, 2) < getAujourdhui()) return of(operation);
    return optionnel(this.getBulletinOptions()).pipe(
      map((ouvertes) => ouvertes?.find(({ idOpeInd }) => idOpeInd === operation.idOpeInd) ?? operation),
    );
  }

  /** The saver's option forms that are open; "AMED" for legal maturity, "CET" for a time-savings account. */
  getBulletinOptions(type?: 'AMED' | 'CET') {
    return this.list(`${this.api.url}/api/individu/bulletinsOptions`, query({ type }), runsOn()).pipe(
      map((operations) => operations.map((operation) => ({ ...operation, isOuverte: true }))),
    );
  }

  /** Operations that run at the same time as another. */
  getOperationsConcomitantes(idOp: string) {
    return this.list(this.api.url + path`/api/operation/${idOp}/concomitantes`);
  }

  /** Answers the id of the option form's document. */
  postOperationOI(idBo: string): Observable<string> {
    return this.http
      .post<{ data: { text: string } }>(this.api.url + path`/api/operation/bulletinOptions/${idBo}/document`, {})
      .pipe(map(({ data }) => data.text));
  }

  putDebutSaisie(idOp: string): Observable<unknown> {
    return this.http.put(this.api.url + path`/api/operation/${idOp}/debutSaisie`, null);
  }

  /** Opens an answered option form again. */
  putRemiseEnCours(idOp: string, cas?: string): Observable<unknown> {
    return this.http.put(this.api.url + path`/api/operation/${idOp}/remiseEnCours`, null, { params: query({ cas }) });
  }

  cancelOp(idOpeInd: string): Observable<unknown> {
    return this.http.delete(this.api.url + path`/api/operation/${idOpeInd}`);
  }

  private list(address: string, params = {}, context?: HttpContext) {
    return this.http.get<{ operationsIndividuelles?: Operation[] }>(address, { params, context }).pipe(
      toList('operationsIndividuelles'),
      map((operations) => operations.map(lire)),
    );
  }
}
