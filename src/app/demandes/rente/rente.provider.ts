import { computed, inject, Injectable, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { type Chercher } from '@app/core/envoi';
import { DemandesRequest, DemandesService, DemandesState, isPourRente, isSortieContrat } from '@app/core/demandes';
import { RenteService } from './rente.service';
import { DispositifsState, NewDispositifRequest, type Plan } from '@app/core/dispositifs';
import { EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { Chemin, Flux } from '@app/core/flux';
import { type ContratPer, IndividuContratsPerRequest, IndividuState } from '@app/core/individu';
import { type BaseJuridique, BasesJuridiquesService } from '@app/core/juridique';
import { OperationPerService } from '@app/core/operation';
import { ParametreService, type Valeur } from '@app/core/parametre/parametre.service';
import { filterContratsPer } from '@app/core/individu/contrats-per';
import { getSomme } from '@app/core/utils/money';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { forkJoin, map, type Observable, of, shareReplay, switchMap, tap } from 'rxjs';
import { type DemandeEnregistree } from '@app/shared/flux/confirmation-papiers.component';
import { VERS_CONTRAT } from '../transfert-entrant/motifs';
import { CHOIX_RENTE, FISCALITE, type ReponsesRente, SANS_SOUS_TYPE, trierPeriodicites } from './reponses';

@Injectable()
export class RenteProvider {
  private readonly store = inject(Store);
  private readonly service = inject(RenteService);
  private readonly demandes = inject(DemandesService);
  private readonly operationsPer = inject(OperationPerService);
  private readonly parametres = inject(ParametreService);
  private readonly bases = inject(BasesJuridiquesService);

  /** The tax answers hold for any contract. */
  readonly flux = new Flux<ReponsesRente, DemandeEnregistree>('rente', {
    idContrat: true,
    fiscalite: false,
    choix: true,
    isChoisi: true,
  });
  readonly reponses = this.flux.reponses;
  readonly fiscalite = computed(() => this.reponses().fiscalite ?? FISCALITE);
  readonly choix = computed(() => this.reponses().choix ?? CHOIX_RENTE);

  readonly individu = this.store.selectSignal(IndividuState.individu);
  readonly entreprise = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);
  /** The questions that the employer's savers are asked. */
  readonly formulaire = computed(() => this.entreprise()?.codeFormulaireRente || 'STANDARD');
  private readonly contratsPer = this.store.selectSignal(IndividuState.contratsPer);
  readonly contrats = computed(() => filterContratsPer(false, this.contratsPer() ?? { contrats: [] }));
  readonly contrat = computed(() =>
    this.contrats().find(({ idContrat }) => String(idContrat) === String(this.reponses().idContrat)),
  );
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  /** The compartments of a contract, where they are known. */
  getPlans(contrat?: ContratPer): Plan[] {
    return (this.plans() ?? []).filter(
      ({ idContratPER }) => !!contrat && String(idContratPER) === String(contrat.idContrat),
    );
  }
  /** Absent where they could not be asked for. */
  private readonly enRoute = signal<readonly string[] | undefined>([]);
  /** Some of its money is between two funds, and in no plan. */
  isEnRoute(contrat?: ContratPer) {
    return !!this.enRoute()?.some((id) => id === contrat?.idContrat);
  }
  /** The savings in it, unless nobody knows them. */
  getEpargne(contrat?: ContratPer): number | undefined {
    const plans = this.getPlans(contrat);
    return plans.length && this.enRoute() && !this.isEnRoute(contrat)
      ? getSomme(plans.map(({ mtBrut }) => mtBrut))
      : undefined;
  }
  private readonly ouvertes = this.store.selectSignal(DemandesState.getDemandes);
  /** An annuity or an early release that was asked for before, and is still open. */
  readonly enCours = computed(() => this.ouvertes()?.filter(isSortieContrat).at(-1));
  /** Savings that a contract was to get: one that becomes an annuity takes none. */
  readonly isTransfertDemande = computed(() => !!this.ouvertes()?.some(({ type }) => type === VERS_CONTRAT));

  load(): Observable<unknown> {
    return forkJoin([
      this.store.dispatch(new IndividuContratsPerRequest()),
      // It decides what is asked.
      this.store.dispatch(new GetEntrepriseRequest(this.individu()!.idEntreprise)),
      optionnel(this.store.dispatch(new DemandesRequest())),
      this.loadEpargne(),
    ]);
  }

  /** What the contracts hold: a request goes on without. */
  loadEpargne(): Observable<unknown> {
    return forkJoin([
      optionnel(this.store.dispatch(new NewDispositifRequest())),
      optionnel(this.operationsPer.getContratsEnRoute(this.individu()!.id)).pipe(
        tap((contrats) => this.enRoute.set(contrats)),
      ),
    ]);
  }
  readonly isEpargneInconnue = computed(() => !this.plans() || !this.enRoute());

  /**
   * Regular payments that will stop, asked for while the saver reads on: the last page stands still. Those that have been debited
   * before may have been stopped by phone.
   */
  readonly reguliers = rxResource({
    params: () => this.contrat()?.idContrat,
    stream: ({ params: idContrat }) =>
      optionnel(this.operationsPer.getReguliersAVenir(this.individu()!.id, idContrat)).pipe(
        map((connus = []) => connus),
      ),
  });

  /** How often the income can be paid; nothing where the contract says it. */
  getPeriodicites(): Observable<Valeur[]> {
    if (this.formulaire() !== 'STANDARD') return of([]);
    return this.parametres
      .getListByType({ type: 'CRMS19_PERIODICITE_RENTE', limit: 300 })
      .pipe(map((periodicites) => trierPeriodicites(periodicites ?? [])));
  }

  readonly isOffert = () => !this.reponses().idContrat || !!this.contrat();
  readonly chemin = new Chemin(() => [
    ['/demande-rente'],
    ['/demande-rente/infos'],
    ['/demande-rente/infos-fiscales'],
    ['/demande-rente/choix-rente'],
    ['/demande-rente/donnees-personnelles'],
    ['/demande-rente/documents'],
  ]);

  // The papers follow from the answers

  private sousType?: { cle: string; code$: Observable<string> };

  /** Asked for while the saver reads on. The page of the papers waits for the same answer. */
  loadBase(): Observable<BaseJuridique> {
    const reponses = { ...this.fiscalite(), flagReversion: this.choix().flagReversion };
    const cle = JSON.stringify([this.contrat()?.idContrat, reponses]);
    if (this.sousType?.cle !== cle) {
      this.sousType = { cle, code$: this.service.getSousType(this.contrat()!, reponses).pipe(shareReplay(1)) };
    }
    return this.sousType.code$.pipe(
      // Without it a paper could be missing.
      tap({ error: () => (this.sousType = undefined) }),
      switchMap((code) => this.bases.trouver(code, SANS_SOUS_TYPE)),
    );
  }

  // The request

  readonly chercher: Chercher = () => this.demandes.chercher(isPourRente);
  readonly trouver = () => this.demandes.trouver(isPourRente, this.flux.connues());

  readonly envoyer = (idLotUpload?: string): Observable<unknown> =>
    this.service.postRente(this.contrat()!, {
      ...this.choix(),
      ...this.fiscalite(),
      canal: 'INTERNET',
      idLotUpload: idLotUpload ?? null,
    });
}
