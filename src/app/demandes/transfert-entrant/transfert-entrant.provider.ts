import { computed, inject, Injectable, signal } from '@angular/core';
import { type TransfertEntrant, TransfertEntrantService } from './transfert-entrant.service';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { Flux, type Trace } from '@app/core/flux';
import { IndividuContratsPerRequest, IndividuState } from '@app/core/individu';
import { JuridiqueState, ReferentielRequest } from '@app/core/juridique';
import { ActivationsService, OrganisationEnum } from '@app/core/organisation';
import { filterContratsPer } from '@app/core/individu/contrats-per';
import { Store } from '@ngxs/store';
import { catchError, forkJoin, map, type Observable, of, tap, throwError } from 'rxjs';
import { getMotifsOfferts, MOTIFS, VERS_CONTRAT } from './motifs';

export interface ReponsesTransfert {
  /** Why, and into which retirement contract. */
  choix: { code: string; idContrat?: string };
  /** The steps share one address: where the saver is. */
  etape: 'choix' | 'documents';
  /** The transfers asked for before this one. */
  anciens: string[];
}

export interface TransfertEnregistre {
  /** The papers came with it. */
  isComplet: boolean;
}

@Injectable()
export class TransfertEntrantProvider {
  private readonly store = inject(Store);
  private readonly service = inject(TransfertEntrantService);
  private readonly activations = inject(ActivationsService);

  readonly flux = new Flux<ReponsesTransfert, TransfertEnregistre>('transfert-entrant', ['choix', 'etape']);
  readonly reponses = this.flux.reponses;

  readonly individu = this.store.selectSignal(IndividuState.individu);
  /** Nothing but a retirement contract: savings can only go there. */
  readonly isMono83 = this.store.selectSignal(IndividuState.isMono83);
  private readonly entreprise = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly contratsPer = this.store.selectSignal(IndividuState.contratsPer);
  private readonly referentiels = this.store.selectSignal(JuridiqueState.referentiels);
  private readonly isContratOuvert = signal(false);

  /** Those that take savings from elsewhere. */
  readonly contrats = computed(() =>
    this.isMono83() || this.isContratOuvert() ? filterContratsPer(false, this.contratsPer() ?? { contrats: [] }) : [],
  );
  readonly motifs = computed(() =>
    this.isMono83()
      ? []
      : getMotifsOfferts({
          plans: this.plans() ?? [],
          idEntreprise: this.individu()!.idEntreprise,
          isGroupeTova: !!this.entreprise()?.flagGroupeTova,
        }),
  );
  readonly motif = computed(() => MOTIFS.find(({ code }) => code === this.reponses().choix?.code));
  readonly contrat = computed(() =>
    this.contrats().find(({ idContrat }) => String(idContrat) === String(this.reponses().choix?.idContrat)),
  );
  readonly base = computed(() =>
    this.referentiels().find(({ codeSousMotif }) => codeSousMotif === this.reponses().choix?.code),
  );

  load(): Observable<unknown> {
    return forkJoin([
      this.store.dispatch(new NewDispositifRequest()),
      this.store.dispatch(new IndividuContratsPerRequest()),
      this.store.dispatch(new GetEntrepriseRequest(this.individu()!.idEntreprise)),
      this.store.dispatch(new ReferentielRequest()),
      this.activations.forRetraite(OrganisationEnum.ACTIVATION_TRANSFERT_PER).pipe(
        catchError(() => of(false)),
        tap((isOuvert) => this.isContratOuvert.set(isOuvert)),
      ),
    ]);
  }

  getTransferts(): Observable<TransfertEntrant[]> {
    return this.service.getTransferts();
  }

  readonly chercher = (): Observable<Trace[]> => {
    const { choix, anciens } = this.reponses();
    // One of them could be taken for this one.
    if (!anciens) return throwError(() => new Error('Earlier transfers are not known'));
    return this.service
      .getTransferts()
      .pipe(
        map((transferts) =>
          transferts
            .filter(({ idDs, nature }) => nature === choix?.code && !anciens.includes(idDs))
            .map(({ idDs, dateCreation }) => ({ idOpeInd: idDs, dateDeLaDemande: dateCreation })),
        ),
      );
  };

  readonly envoyer = (idLotUpload?: string): Observable<TransfertEnregistre> => {
    const envoi$ =
      this.reponses().choix?.code === VERS_CONTRAT
        ? this.service.postTransfertContrat(this.contrat()!, idLotUpload)
        : this.service.postTransfert(this.base()!.idSousMotif, idLotUpload);
    return envoi$.pipe(map(() => ({ isComplet: !!idLotUpload })));
  };
}
