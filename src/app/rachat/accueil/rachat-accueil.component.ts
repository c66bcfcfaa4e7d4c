import { Component, computed, inject, linkedSignal, signal, viewChildren } from '@angular/core';
import { type DonneesImmobilise } from './liste-immobilise.component';
import { VersRetraiteComponent } from '@app/shared/fonds/vers-retraite.component';
import { ActivatedRoute, RouterLink } from '@angular/router';
import { type Plan, getDisponibilites, isBloqueFerme } from '@app/core/dispositifs';
import { type ContratPer } from '@app/core/individu';
import { type BaseJuridique, isAchatLogement } from '@app/core/juridique';
import { getMontantNonEligible, getToutImmobilise } from '../immobilise';
import { getMontantEnCours, getMontantEnRoute } from '@app/core/operation/parts-demandees';
import { getAujourdhui } from '@app/core/utils/dates';
import { groupBy } from '@app/core/utils/lists';
import { getReste, getSomme } from '@app/core/utils/money';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { ReposComponent } from '@app/shared/flux/repos.component';
import { DisponibilitesComponent } from '@app/shared/fonds/disponibilites.component';
import { AnnoncesComponent } from '@app/shared/messages/annonces.component';
import { DemandesInconnuesComponent } from '@app/shared/messages/demandes-inconnues.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { HelpTabsComponent } from '@app/shared/messages/help-tabs.component';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { DejaVenduComponent } from '@app/shared/operation/deja-vendu.component';
import { EmpechementComponent } from '@app/shared/operation/empechement.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { PriceDirective } from '@app/shared/texte/price.directive';
import { type DepartRachat } from '../reponses';
import { EnMouvementComponent } from '../en-mouvement.component';
import { CasRachatComponent } from './cas-rachat.component';
import { apresOrdre } from '@app/shared/operation/apres-ordre';
import { OrdresEnRouteComponent } from '@app/shared/operation/ordres-en-route.component';
import { SortieDemandeeComponent } from '@app/shared/operation/sortie-demandee.component';
import { AppProvider } from '@app/core/app/app.provider';
import { RachatProvider } from '../rachat.provider';
import { tap } from 'rxjs';

/** Cases that the saver knows as one event. */
interface GroupeCas {
  code: string;
  cas: BaseJuridique[];
}

/** Where money that is taken out comes from: what is available, or what an event of the saver's life frees. */
@Component({
  selector: 'app-rachat-accueil',
  imports: [
    AnnoncesComponent,
    EmpechementComponent,
    CasRachatComponent,
    DemandesInconnuesComponent,
    DejaVenduComponent,
    DisponibilitesComponent,
    EnMouvementComponent,
    FormatPipe,
    InconnusComponent,
    OrdresEnRouteComponent,
    PriceDirective,
    RouterLink,
    ReposComponent,
    SortieDemandeeComponent,
    HelpTabsComponent,
    SubnavComponent,
    TelephoneComponent,
    TradComponent,
    VersRetraiteComponent,
  ],
  templateUrl: './rachat-accueil.component.html',
  styles: `
    .montant--total {
      margin: var(--e1) 0;
    }
  `,
})
export class RachatAccueilComponent {
  private readonly dialogs = inject(Dialogs);
  protected readonly provider = inject(RachatProvider);

  protected readonly titre = { text: { key: 'rachat#ui.page.rachats.titre' } };
  protected readonly pending = this.provider.isAttendu;
  private readonly depart = this.provider.reponses().depart;
  /** The saver has come for regular withdrawals. */
  protected readonly isRegulier = inject(ActivatedRoute).snapshot.queryParamMap.has('regulier') || undefined;
  /** The event that the saver has opened; at first the one that was chosen before. */
  protected readonly ouvert = signal<string | undefined>(undefined);
  private readonly evenements = viewChildren(CasRachatComponent);
  /** The event that was chosen last, where it frees nothing. */
  protected readonly vide = linkedSignal<string | undefined, DepartRachat | undefined>({
    source: this.ouvert,
    computation: () => undefined,
  });
  /** Its own button leads to what it frees: what is available anyway is no answer to it, unless it frees nothing more. */
  protected readonly isEvenementOuvert = computed(
    () => !this.vide() && this.evenements().some((evenement) => evenement.ouvert()),
  );
  /** What was asked for last, where nobody could tell. */
  protected readonly echec = linkedSignal<string | undefined, DepartRachat['parcours'] | undefined>({
    source: this.ouvert,
    computation: () => undefined,
  });

  private readonly plans = computed(() => this.provider.situation.plans() ?? []);
  /** All that there is has been asked for, or is on its way to other funds. */
  protected readonly toutPris = computed(() => {
    const { empechement, isEnRoute, isToutDemande } = this.provider.situation;
    if (isEnRoute()) return 'en_route';
    return ['', 'rien'].includes(empechement()) && isToutDemande() ? 'tout_demande' : undefined;
  });
  /** Employers under which savings are held, or may be on their way: contracts have events of their own. */
  protected readonly entreprises = computed(() => {
    const vers = this.provider.situation.enRoute().map(({ idDispositif }) => idDispositif);
    const ids = this.epargne()
      .filter(({ mtBrut, idDispositif }) => mtBrut > 0 || this.isInconnu() || vers.includes(idDispositif))
      .map(({ idEntreprise }) => idEntreprise);
    const nomEmployeur = this.provider.situation.nomEmployeur();
    return [...new Set(ids)].map((id) => ({ idEntreprise: id, nomEntreprise: nomEmployeur(id) ?? '' }));
  });
  protected readonly disponible = computed(() => this.provider.eligibles.dispo().mtBrutDispoTot);
  /** What a contract pays then only has to be asked for. */
  protected readonly isRetraite = computed(() => !!this.provider.situation.individu()?.flagRetraiteJustifiee);
  private readonly epargne = computed(() => this.plans().filter(({ isContrat }) => !isContrat));
  /** Available money that can't be had. */
  protected readonly nonEligible = computed(() =>
    getMontantNonEligible(this.epargne(), this.provider.eligibles.dispo().dispositifs, true),
  );
  protected readonly changements = computed(() => this.provider.getEnMouvement({ parcours: 'DISPO' }));
  /** Some of it is not held back by a change of funds alone, which is told beside the amount. */
  protected readonly isRetenu = computed(
    () =>
      getReste(
        this.nonEligible(),
        this.changements().map(({ tenu }) => tenu),
      ) >= 1,
  );
  protected readonly echeances = computed(() =>
    getDisponibilites([{ listeDispositifsDto: this.plans() }]).filter(({ quand }) => quand !== 'maintenant'),
  );

  /** Locked money that is sold, and in no plan yet. */
  protected readonly enRoute = computed(() =>
    this.provider.situation
      .enRoute()
      .map((un) => ({ ...un, montant: getReste(un.montant, [un.disponible]) }))
      .filter(({ montant }) => montant > 0),
  );
  protected readonly bloque = computed(() => getSomme([getBloque(this.epargne()), getMontantEnRoute(this.enRoute())]));
  /** Without the orders, nobody knows what is on its way. */
  protected readonly isInconnu = computed(() => !this.provider.situation.mouvements());
  /** The amount held by early releases that are on their way. */
  protected readonly demande = computed(() => {
    const anticipes = this.provider.situation.operations().filter(({ typeAvoirs }) => typeAvoirs === 'INDISPO');
    return getMontantEnCours(anticipes, this.plans());
  });
  /** All that is locked is closed to withdrawals, and none is on its way to other funds. */
  private readonly isToutFerme = computed(
    () =>
      !this.isInconnu() &&
      !this.enRoute().length &&
      isBloqueFerme(getDisponibilites([{ listeDispositifsDto: this.epargne() }])),
  );
  /** Why no event frees locked money online. */
  protected readonly fermes = computed(() => {
    const { rachatAnticipe } = this.provider.eligibles.dispo();
    if (!this.bloque()) return '';
    if (rachatAnticipe?.flagPossible === false)
      return rachatAnticipe.flagTamponRequis ? 'tampon_requis' : 'rachat_indispo';
    return this.isToutFerme() ? 'bloque_ferme' : '';
  });
  protected readonly groupes = computed(() =>
    this.bloque() || this.isInconnu()
      ? grouper(this.provider.deblocages.epargne(), 'codeMotifPrincWebVek', 'ordreMotifPrincWebVek')
      : [],
  );
  protected readonly contrats = computed(() =>
    this.provider.deblocages
      .contrats()
      .map(({ contrat, cas }) => ({
        contrat,
        montant: getBloque(this.plans().filter(({ idContratPER }) => idContratPER === contrat.idContrat)),
        groupes: grouper(cas ?? [], 'codeMotifPrincWebArt83', 'ordreMotifPrincWebArt83'),
        isConnu: !!cas,
        isSansAchat: !!cas?.length && !cas.some(({ codeSousMotif }) => isAchatLogement(codeSousMotif)),
      }))
      .filter(({ contrat, montant }) => montant || this.isEnRoute(contrat)),
  );
  protected readonly faq = computed(() => {
    const { estIndividuVEK, estIndividuPER } = this.provider.situation.individu() ?? {};
    return `ZARV_REMB_${[estIndividuVEK !== false && 'VEK', estIndividuPER && 'RC'].filter(Boolean).join('_')}`;
  });

  constructor() {
    inject(AppProvider).setTc_vars({ name: 'accueil_retrait', chapter1: 'retrait', level2: 2 });
    apresOrdre(() => this.provider.actualiser().pipe(tap(() => this.vide.set(undefined))));
  }

  /** What was chosen before, where it is one of these events. */
  protected getAvant(cas: readonly BaseJuridique[], idContrat?: string) {
    const { depart } = this;
    if (!depart || depart.parcours === 'DISPO') return undefined;
    const isIci = idContrat === (depart.parcours === 'CONTRAT' ? depart.idContrat : undefined);
    return isIci && cas.some(({ idSousMotif }) => idSousMotif === depart.idSousMotif) ? depart : undefined;
  }
  protected isOuvert = (code: string, avant?: DepartRachat) => (this.ouvert() ?? (avant ? code : '')) === code;

  protected isEnRoute = ({ idContrat }: ContratPer) => !!this.provider.situation.contratsEnRoute()?.includes(idContrat);

  protected async partir(depart: DepartRachat) {
    if (this.pending()) return;
    this.vide.set(undefined);
    this.echec.set(undefined);
    try {
      if (!(await this.provider.partir(depart))) this.vide.set(depart);
    } catch {
      this.echec.set(depart.parcours);
    }
  }

  protected async openDettes() {
    this.dialogs.open(
      import('./liste-dettes.component').then((m) => m.ListeDettesComponent),
      { data: this.provider.situation.dettes() },
    );
  }

  protected async openImmobilise() {
    const { dispositifs } = this.provider.eligibles.dispo();
    const data = getToutImmobilise(
      dispositifs,
      this.plans(),
      this.provider.situation.mouvements() ?? [],
      true,
      getAujourdhui(),
    );
    this.dialogs.open(
      import('./liste-immobilise.component').then((m) => m.ListeImmobiliseComponent),
      { data: { groupes: data, montant: this.nonEligible() } satisfies DonneesImmobilise },
    );
  }
}

const getBloque = (plans: readonly Plan[]) =>
  getSomme(plans.map(({ mtBrut, mtBrutDispo }) => Math.max(0, getReste(mtBrut, [mtBrutDispo]))));

/** The events in the account keeper's order. */
const grouper = (
  cas: BaseJuridique[],
  code: 'codeMotifPrincWebVek' | 'codeMotifPrincWebArt83',
  ordre: 'ordreMotifPrincWebVek' | 'ordreMotifPrincWebArt83',
): GroupeCas[] =>
  Object.entries(
    groupBy(
      cas.map((un) => ({ ...un, [code]: un[code] ?? 'AUTRES' })),
      code,
    ),
  )
    .map(([nom, siens]) => ({ code: nom, cas: siens }))
    .sort((a, b) => (a.cas[0][ordre] ?? 0) - (b.cas[0][ordre] ?? 0));
