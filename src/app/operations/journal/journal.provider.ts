import { computed, inject, Injectable, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { IndividuState } from '@app/core/individu';
import {
  type Evenement,
  type Operation,
  type OperationPerResume,
  OperationPerService,
  OperationService,
} from '@app/core/operation';
import { ParametreService } from '@app/core/parametre/parametre.service';
import { optionnel } from '@app/core/utils/optionnel';
import { loadNoms } from '@app/shared/operation/en-cours.provider';
import { Store } from '@ngxs/store';
import { LexivoProvider } from '@vek/texts';
import { map, type Observable, of, switchMap, tap } from 'rxjs';
import { getIdBulletin, isEvenementVisible, isOperationVisible } from './evenements';
import { type Filtre, getQuery } from './filtre';
import { ListePaginee } from './liste-paginee';

const PAR_PAGE = 20;

/** The journal's lists: one for each kind of row. */
@Injectable()
export class JournalProvider {
  private readonly store = inject(Store);
  private readonly lexivo = inject(LexivoProvider);
  private readonly operationService = inject(OperationService);
  private readonly operationPerService = inject(OperationPerService);
  private readonly parametres = inject(ParametreService);

  readonly individu = this.store.selectSnapshot(IndividuState.individu);
  readonly isMono83 = this.store.selectSnapshot(IndividuState.isMono83);

  readonly evenements = new ListePaginee<Evenement>();
  readonly operations = new ListePaginee<Operation>();
  readonly operationsPer = new ListePaginee<OperationPerResume>();
  /** The forms that can still be answered anew, by id. Absent where they could not be loaded. */
  readonly bulletins = signal<Record<string, Operation | undefined>>({});
  readonly isBulletinInconnu = computed(() => Object.values(this.bulletins()).includes(undefined));

  ouvrir(filtre: Filtre) {
    this.fermer();
    if (filtre.categorie !== 'OPERATION') this.ouvrirEvenements(filtre);
    else if (filtre.famille === 'per') this.ouvrirOperationsPer(filtre);
    else this.ouvrirOperations(filtre);
  }

  fermer() {
    for (const liste of [this.evenements, this.operations, this.operationsPer]) liste.fermer();
  }

  private ouvrirEvenements(filtre: Filtre) {
    const query = getQuery(filtre);
    this.evenements.ouvrir({
      load: (offset) =>
        this.operationService
          .getEvenements({ offset, ...query })
          .pipe(tap((evenements) => this.loadBulletins(evenements))),
      idOf: ({ id }) => id,
      dateOf: ({ creDate }) => creDate,
      isVisible: isEvenementVisible,
    });
  }

  private ouvrirOperations({ typeOp }: Filtre) {
    this.operations.ouvrir({
      load: (page) =>
        this.operationService
          .getOperations({ typeOI: typeOp || undefined, offset: page * PAR_PAGE, limit: PAR_PAGE })
          .pipe(switchMap((operations) => loadNoms(this.lexivo, operations))),
      idOf: ({ idOpeInd }) => idOpeInd,
      // What nobody has asked for has the day on which it was booked.
      dateOf: ({ dateDeLaDemande, dateComptabilisation }) => dateDeLaDemande ?? dateComptabilisation,
      isVisible: isOperationVisible,
    });
  }

  private ouvrirOperationsPer({ typeOp }: Filtre) {
    this.operationsPer.ouvrir({
      load: (page) => this.operationPerService.getOperations(this.individu?.id ?? '', page, typeOp || undefined),
      idOf: ({ idContrat, referenceOperation }) => `${idContrat}/${referenceOperation}`,
      dateOf: ({ dateOperation }) => dateOperation,
    });
  }

  /** Asks for each form once. */
  private loadBulletins(evenements: Evenement[]) {
    const ids = new Set(evenements.flatMap((evenement) => getIdBulletin(evenement) ?? []));
    for (const id of ids) if (!Object.hasOwn(this.bulletins(), id)) this.loadBulletin(id);
  }

  private loadBulletin(id: string) {
    optionnel(this.operationService.getOperation(id)).subscribe((bulletin) =>
      this.bulletins.update((bulletins) => ({ ...bulletins, [id]: bulletin })),
    );
  }

  reloadBulletins() {
    for (const [id, bulletin] of Object.entries(this.bulletins())) if (!bulletin) this.loadBulletin(id);
  }

  /** The kinds of operations, by family. */
  readonly types = {
    vek: rxResource({ stream: () => this.getTypesVek() }),
    per: rxResource({ stream: () => this.getTypesPer() }),
  };

  private getTypesVek(): Observable<string[]> {
    if (!this.individu?.estIndividuVEK) return of([]);
    return this.parametres
      .getListByType({ type: 'CRMS16_LIBOP_WEB', limit: 300 })
      .pipe(map((valeurs) => (valeurs ?? []).map(({ nom }) => nom)));
  }

  private getTypesPer(): Observable<string[]> {
    return this.individu?.estIndividuPER ? this.operationPerService.getTypes() : of([]);
  }
}
