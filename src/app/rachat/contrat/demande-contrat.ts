import { computed, inject, type Signal } from '@angular/core';
import { type Demande, DemandesService, DemandesState } from '@app/core/demandes';
import { RachatService } from '@app/core/rachat';
import { type Trace } from '@app/shared/flux/sort-inconnu.component';
import { Store } from '@ngxs/store';
import { map, type Observable, throwError } from 'rxjs';
import { type Deblocages } from '../deblocages';
import { type ReponsesRachat } from '../reponses';
import { toDateQuery } from '@app/core/utils/dates';

/** The release of a retirement contract: a request with papers. Made by the provider, which has the answers. */
export class DemandeContrat {
  private readonly demandes = inject(DemandesService);
  private readonly service = inject(RachatService);
  private readonly ouvertes = inject(Store).selectSignal(DemandesState.getDemandes);

  constructor(
    private readonly reponses: Signal<ReponsesRachat>,
    private readonly deblocages: Deblocages,
  ) {}

  private readonly depart = computed(() => {
    const { depart } = this.reponses();
    return depart?.parcours === 'CONTRAT' ? depart : undefined;
  });

  /** About the chosen event. */
  private readonly isConcernee = ({ activites }: Demande) =>
    activites.some(({ rachat }) => !!rachat && String(rachat.idSsMotif) === this.depart()?.idSousMotif);

  /** One that the saver has made before and that is still open. */
  readonly dejaOuverte = computed(() => this.ouvertes().filter(this.isConcernee).at(-1));

  envoyer(idLotUpload?: string): Observable<unknown> {
    const { idContrat, idSousMotif, date } = this.depart()!;
    const { contrat } = this.deblocages.contrats().find((un) => un.contrat.idContrat === idContrat)!;
    const demande = { idCasDeblocage: idSousMotif, dateMotif: toDateQuery(date), idLotUpload };
    return this.service.postRachatContrat(idContrat, contrat.numeroAffilieRetraite, demande);
  }

  /** The request that this flow has made. */
  trouver(): Observable<Demande | undefined> {
    const { anciennes } = this.reponses();
    // One of them could be taken for this one.
    if (!anciennes) return throwError(() => new Error('Earlier requests are not known'));
    return this.demandes
      .getDemandes()
      .pipe(map((demandes) => demandes.filter(({ id }) => !anciennes.includes(id)).find(this.isConcernee)));
  }

  readonly chercher = (): Observable<Trace[]> =>
    this.trouver().pipe(
      map((demande) =>
        demande ? [{ idOpeInd: demande.referenceDS ?? demande.id, dateDeLaDemande: new Date().toISOString() }] : [],
      ),
    );
}
