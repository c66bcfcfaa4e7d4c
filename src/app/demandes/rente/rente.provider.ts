import { computed, inject, Injectable, signal } from '@angular/core';
import { type Demande, DemandesRequest, DemandesService, DemandesState } from '@app/core/demandes';
import { RenteService } from './rente.service';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { Flux, type Trace } from '@app/core/flux';
import { IndividuContratsPerRequest, IndividuState } from '@app/core/individu';
import { type BaseJuridique, JuridiqueState, ReferentielRequest } from '@app/core/juridique';
import { ParametreService, type Valeur } from '@app/core/parametre/parametre.service';
import { filterContratsPer } from '@app/core/individu/contrats-per';
import { getSomme } from '@app/core/utils/money';
import { Store } from '@ngxs/store';
import { catchError, forkJoin, map, type Observable, of, shareReplay, tap } from 'rxjs';
import { CHOIX, FISCALITE, type ReponsesRente, SANS_SOUS_TYPE, trierPeriodicites } from './reponses';

export interface RenteEnregistree {
  /** The papers came with it. */
  isComplet: boolean;
}

/** Tells an annuity's request from the others. */
const RENTE = 'GED_PER_RENTE';

@Injectable()
export class RenteProvider {
  private readonly store = inject(Store);
  private readonly service = inject(RenteService);
  private readonly demandes = inject(DemandesService);
  private readonly parametres = inject(ParametreService);

  /** The tax answers hold for any contract. */
  readonly flux = new Flux<ReponsesRente, RenteEnregistree>('rente', ['idContrat', 'choix', 'isChoisi']);
  readonly reponses = this.flux.reponses;
  readonly fiscalite = computed(() => this.reponses().fiscalite ?? FISCALITE);
  readonly choix = computed(() => this.reponses().choix ?? CHOIX);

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
  /** What the contract holds, where that is known. */
  readonly epargne = computed(() => {
    const id = this.contrat()?.idContrat;
    const plans = (this.plans() ?? []).filter(({ idContratPER }) => id && String(idContratPER) === String(id));
    return plans.length ? getSomme(plans.map(({ mtBrut }) => mtBrut)) : undefined;
  });
  private readonly ouvertes = this.store.selectSignal(DemandesState.getDemandes);
  /** An annuity that was asked for before and is still open. */
  readonly enCours = computed(() =>
    this.ouvertes()
      .filter(({ type }) => type === RENTE)
      .at(-1),
  );
  private readonly referentiels = this.store.selectSignal(JuridiqueState.referentiels);

  load(): Observable<unknown> {
    return forkJoin([
      this.store.dispatch(new IndividuContratsPerRequest()),
      this.store.dispatch(new GetEntrepriseRequest(this.individu()!.idEntreprise)),
      this.store.dispatch(new ReferentielRequest()),
      this.store.dispatch(new DemandesRequest()),
      this.store.dispatch(new NewDispositifRequest()).pipe(catchError(() => of(undefined))),
    ]);
  }

  /** How often the income can be paid; nothing where the contract says it. */
  getPeriodicites(): Observable<Valeur[]> {
    if (this.formulaire() !== 'STANDARD') return of([]);
    return this.parametres
      .getListByType({ type: 'CRMS19_PERIODICITE_RENTE', limit: 300 })
      .pipe(map((periodicites) => trierPeriodicites(periodicites ?? [])));
  }

  // The papers follow from the answers

  private demande?: { cle: string; code$: Observable<string> };
  readonly base = signal<BaseJuridique | undefined>(undefined);

  /** Asked for while the saver reads on. The page of the papers waits for the same answer. */
  loadBase(): Observable<BaseJuridique | undefined> {
    const reponses = { ...this.fiscalite(), flagReversion: this.choix().flagReversion };
    const cle = JSON.stringify([this.contrat()?.idContrat, reponses]);
    if (this.demande?.cle !== cle) {
      const code$ = this.service.getSousType(this.contrat()!, reponses).pipe(shareReplay(1));
      this.demande = { cle, code$ };
    }
    return this.demande.code$.pipe(
      catchError(() => {
        this.demande = undefined;
        return of(SANS_SOUS_TYPE);
      }),
      map((code) => this.getBase(code) ?? this.getBase(SANS_SOUS_TYPE)),
      tap((base) => this.base.set(base)),
    );
  }
  private getBase = (code: string) => this.referentiels().find(({ codeSousMotif }) => codeSousMotif === code);

  // The request

  /** Those that are open already are not mistaken for this one, if its answer is lost. */
  noterAnciennes() {
    if (this.flux.isEnvoye()) return;
    const anciennes = this.store.selectSnapshot(DemandesState.getDemandes).filter(({ type }) => type === RENTE);
    this.flux.repondre({ anciennes: anciennes.map(({ id }) => id) });
  }

  /** The request that this flow has opened. */
  chercherDemande(): Observable<Demande | undefined> {
    const { anciennes = [] } = this.reponses();
    return this.demandes
      .getDemandes()
      .pipe(map((demandes) => demandes.filter(({ id, type }) => type === RENTE && !anciennes.includes(id)).at(-1)));
  }

  readonly chercher = (): Observable<Trace[]> =>
    this.chercherDemande().pipe(
      map((demande) =>
        demande ? [{ idOpeInd: demande.referenceDS ?? demande.id, dateDeLaDemande: new Date().toISOString() }] : [],
      ),
    );

  readonly envoyer = (idLotUpload?: string): Observable<RenteEnregistree> =>
    this.service
      .postRente(this.contrat()!, {
        ...this.choix(),
        ...this.fiscalite(),
        canal: 'INTERNET',
        idLotUpload: idLotUpload ?? null,
      })
      .pipe(map(() => ({ isComplet: !!idLotUpload })));
}
