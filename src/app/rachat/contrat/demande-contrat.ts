import { computed, inject } from '@angular/core';
import { type Demande, DemandesService, DemandesState, isPourRente, isSortieContrat } from '@app/core/demandes';
import { type Chercher } from '@app/core/envoi';
import { type Flux } from '@app/core/flux';
import { RachatService } from '@app/core/rachat';
import { Store } from '@ngxs/store';
import { type Observable } from 'rxjs';
import { type Deblocages } from '../deblocages';
import { type ReponsesRachat } from '../reponses';
import { toDateQuery } from '@app/core/utils/dates';

/** The release of a retirement contract: a request with papers. Made by the provider, which has the answers. */
export class DemandeContrat {
  private readonly demandes = inject(DemandesService);
  private readonly service = inject(RachatService);
  private readonly ouvertes = inject(Store).selectSignal(DemandesState.getDemandes);

  constructor(
    private readonly flux: Flux<ReponsesRachat>,
    private readonly deblocages: Deblocages,
  ) {}

  private readonly depart = computed(() => {
    const { depart } = this.flux.reponses();
    return depart?.parcours === 'CONTRAT' ? depart : undefined;
  });

  readonly contrat = computed(
    () => this.deblocages.contrats().find(({ contrat }) => contrat.idContrat === this.depart()?.idContrat)?.contrat,
  );
  /** A request does not tell its contract: it may be about another one. */
  readonly isSeul = computed(() => this.deblocages.contrats().filter(({ contrat }) => !contrat.art82).length === 1);

  /** About the chosen event. */
  private readonly isConcernee = ({ activites }: Demande) =>
    activites.some(({ rachat }) => !!rachat && String(rachat.idSsMotif) === this.depart()?.idSousMotif);

  /** An annuity that is asked for: its contract can't be released early. */
  readonly rente = computed(() => this.ouvertes()?.filter(isPourRente).at(-1));
  /** What takes the money out of a contract already, for whatever event. The home has told of an annuity. */
  readonly dejaOuverte = computed(
    () =>
      this.ouvertes()
        ?.filter((demande) => isSortieContrat(demande) && !isPourRente(demande))
        .at(-1) ?? this.rente(),
  );

  envoyer(idLotUpload?: string): Observable<unknown> {
    const { idContrat, idSousMotif, date } = this.depart()!;
    const demande = { idCasDeblocage: idSousMotif, dateMotif: toDateQuery(date), idLotUpload };
    return this.service.postRachatContrat(idContrat, this.contrat()!.numeroAffilieRetraite, demande);
  }

  readonly chercher: Chercher = () => this.demandes.chercher(this.isConcernee);
  /** The request that this flow has made. */
  readonly trouver = () => this.demandes.trouver(this.isConcernee, this.flux.connues());
}
