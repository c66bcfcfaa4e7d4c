import { computed, inject, Injectable, signal } from '@angular/core';
import { type TransfertEntrant, TransfertEntrantService } from './transfert-entrant.service';
import { type Demande, DemandesService, hasPapiers, isPourRente, isPourTransfertIci } from '@app/core/demandes';
import { getAnciens, getPlansLaisses } from '@app/core/demandes/plans-transferables';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { EntrepriseState, GetEntrepriseRequest } from '@app/core/entreprise';
import { SalarieContributionRequest, SalarieState } from '@app/core/entreprise/salaries.state';
import { type Chercher } from '@app/core/envoi';
import { Chemin, Flux, type Texte } from '@app/core/flux';
import { AvoirsEligiblesService } from '@app/core/fonds/avoirs-eligibles.service';
import { type ContratPer, IndividuContratsPerRequest, IndividuState } from '@app/core/individu';
import { type BaseJuridique, BasesJuridiquesService } from '@app/core/juridique';
import { ActivationsService, OrganisationEnum } from '@app/core/organisation';
import { filterContratsPer } from '@app/core/individu/contrats-per';
import { optionnel, PATIENCE } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { defaultIfEmpty, forkJoin, map, type Observable, switchMap, tap, timeout } from 'rxjs';
import { type DemandeEnregistree } from '@app/shared/flux/confirmation-papiers.component';
import { getMotifsOfferts, getQuittes, isPlanChez, isVersPer, MOTIFS, type PlanQuitte, VERS_CONTRAT } from './motifs';

const ACCUEIL = 'demande-transfert-entrant#ui.page.first_page.';

export interface ReponsesTransfert {
  /** Why, and into which retirement contract. */
  choix: { code: string; idContrat?: string };
}

/** One that was asked for before, with the reference that tells it from another one of its kind. */
type TransfertSuivi = TransfertEntrant & { reference?: string };

@Injectable()
export class TransfertEntrantProvider {
  private readonly store = inject(Store);
  private readonly service = inject(TransfertEntrantService);
  private readonly activations = inject(ActivationsService);
  private readonly demandes = inject(DemandesService);
  private readonly bases = inject(BasesJuridiquesService);
  private readonly avoirs = inject(AvoirsEligiblesService);

  readonly flux = new Flux<ReponsesTransfert, DemandeEnregistree>('transfert-entrant', { choix: true });
  readonly reponses = this.flux.reponses;

  readonly individu = this.store.selectSignal(IndividuState.individu);
  /** Nothing but a retirement contract: savings can only go there. */
  readonly isMono83 = this.store.selectSignal(IndividuState.isMono83);
  private readonly entreprise = this.store.selectSignal(EntrepriseState.getEntrepriseIndividu);
  private readonly plans = this.store.selectSignal(DispositifsState.allDispositifs);
  private readonly contratsPer = this.store.selectSignal(IndividuState.contratsPer);
  private readonly isContratOuvert = signal(false);
  /** What former employers still keep here; absent where that could not be read. */
  private readonly anciens = signal<PlanQuitte[] | undefined>(undefined);

  /** Contracts that take savings from elsewhere. */
  readonly contrats = computed(() =>
    this.isMono83() || this.isContratOuvert() ? filterContratsPer(false, this.contratsPer() ?? { contrats: [] }) : [],
  );
  readonly motifs = computed(() =>
    this.isMono83()
      ? []
      : getMotifsOfferts({
          plans: this.plans() ?? [],
          isGroupeTova: !!this.entreprise()?.flagGroupeTova,
          hasAnciens: !!this.anciens()?.some(({ montant }) => montant),
        }),
  );
  readonly motif = computed(() => MOTIFS.find(({ code }) => code === this.reponses().choix?.code));
  /** The plans here from which the transfer takes what can move. */
  readonly quittes = computed(() => (this.motif()?.aide === 'intra_tc' ? (this.anciens() ?? []) : []));
  readonly plansQuittes = computed(() => this.quittes().flatMap(({ plan, montant }) => (montant ? plan : [])));
  readonly contrat = computed(() =>
    this.contrats().find(({ idContrat }) => String(idContrat) === String(this.reponses().choix?.idContrat)),
  );
  /** Where the savings go: into a retirement contract, or into the saver's plans, be they with the main employer or not. */
  direDestination(texte: 'first_page.notice' | 'synthese.texte', contrat?: ContratPer, motif = this.motif()): Texte {
    const key = `demande-transfert-entrant#ui.page.${texte}_`;
    if (contrat) {
      const { nomEntreprise, numeroContrat } = contrat;
      return { key: `${key}contrat`, interpolation: { nomEntreprise, numeroContrat } };
    }
    const { idEntreprise, nomEntreprise } = this.individu()!;
    const vers = isVersPer(motif) ? 'per' : 'plans';
    return isPlanChez(idEntreprise, this.plans() ?? [], motif)
      ? { key: key + vers, interpolation: { nomEntreprise } }
      : { key: `${key}${vers}_ailleurs` };
  }
  readonly isOffert = () => {
    const { code } = this.reponses().choix ?? {};
    return !code || (code === VERS_CONTRAT ? !!this.contrat() : this.motifs().some((motif) => motif.code === code));
  };

  readonly chemin = new Chemin(() => [['/demande-transfert-entrant'], ['/demande-transfert-entrant/documents']]);

  load(): Observable<unknown> {
    return forkJoin([
      this.store.dispatch(new NewDispositifRequest()).pipe(switchMap(() => this.loadAnciens())),
      this.loadContrats(),
      this.loadEntreprise(),
      this.activations
        .forRetraite(OrganisationEnum.ACTIVATION_TRANSFERT_PER)
        .pipe(tap((isOuvert) => this.isContratOuvert.set(isOuvert))),
    ]);
  }

  /** Says whether savings can come from another company of its group, which counts for who has chosen that. */
  private loadEntreprise(): Observable<unknown> {
    const entreprise$ = this.store.dispatch(new GetEntrepriseRequest(this.individu()!.idEntreprise));
    return this.motif()?.aide === 'groupe_tova' ? entreprise$ : optionnel(entreprise$);
  }
  readonly inconnus = computed(() => [
    ...(this.isSansContrats() ? [`${ACCUEIL}contrats_inconnus`] : []),
    ...(this.entreprise() || this.isMono83() ? [] : [`${ACCUEIL}groupe_inconnu`]),
    ...(this.anciens() || this.isMono83() ? [] : [`${ACCUEIL}anciens_inconnus`]),
  ]);
  reessayer(): Observable<unknown> {
    return forkJoin([this.loadContrats(), this.loadEntreprise(), this.loadAnciens()]);
  }

  /** Savings can come from elsewhere without them, but not for who has chosen to bring them. */
  private loadAnciens(): Observable<unknown> {
    const anciens$ = this.store.dispatch(new SalarieContributionRequest()).pipe(
      switchMap(() => {
        const emplois = this.store.selectSnapshot(SalarieState.salarieDto) ?? [];
        const tenus = [this.plans() ?? [], emplois, this.individu()!.idEntreprise] as const;
        return forkJoin(getAnciens(...tenus).map(({ idDispositif }) => this.avoirs.load(idDispositif))).pipe(
          defaultIfEmpty([]),
          map((avoirs) => getQuittes(getPlansLaisses(...tenus), avoirs)),
        );
      }),
    );
    return (this.motif()?.aide === 'intra_tc' ? anciens$ : optionnel(anciens$)).pipe(
      tap((anciens) => this.anciens.set(anciens)),
    );
  }

  /** Savings can go into plans without them, but not for who has nothing else, or has chosen one. */
  private loadContrats(): Observable<unknown> {
    const contrats$ = this.store.dispatch(new IndividuContratsPerRequest());
    return this.isMono83() || this.reponses().choix?.idContrat ? contrats$ : optionnel(contrats$);
  }
  readonly isSansContrats = computed(() => this.isContratOuvert() && !this.contratsPer());

  /** The transfers already asked for, and an annuity. Only a request itself tells that it is open, and has its papers. */
  getDemandes(): Observable<{ transferts: TransfertSuivi[]; isIciDemande: boolean; rente?: Demande }> {
    return forkJoin([this.service.getTransferts(), this.demandes.getDemandes()]).pipe(
      timeout(PATIENCE),
      map(([transferts, demandes]) => {
        return {
          transferts: transferts.map((transfert) => {
            const demande = demandes.find(({ id }) => String(id) === String(transfert.idDs));
            const isTraitee = !!demande && hasPapiers(demande);
            return { ...transfert, ...(isTraitee && { statut: 'EN_COURS' }), reference: demande?.referenceDS };
          }),
          isIciDemande: demandes.some(isPourTransfertIci),
          rente: demandes.filter(isPourRente).at(-1),
        };
      }),
    );
  }

  loadBase(): Observable<BaseJuridique> {
    return this.bases.trouver(this.reponses().choix?.code ?? '');
  }

  readonly chercher: Chercher = () =>
    this.service
      .getTransferts()
      .pipe(map((transferts) => transferts.filter(this.isChoisi).map(({ idDs }) => ({ idOpeInd: idDs }))));
  readonly trouver = () => this.demandes.trouver(({ type }) => this.isChoisi({ nature: type }), this.flux.connues());
  private readonly isChoisi = ({ nature }: Partial<TransfertEntrant>) => nature === this.reponses().choix?.code;

  envoyer({ codeSousMotif, idSousMotif }: BaseJuridique, idLotUpload?: string): Observable<unknown> {
    return codeSousMotif === VERS_CONTRAT
      ? this.service.postTransfertContrat(this.contrat()!, idLotUpload)
      : this.service.postTransfert(idSousMotif, idLotUpload);
  }
}
