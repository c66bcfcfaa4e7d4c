import { computed, inject, Injectable, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { type Alerte, Categorie } from '@app/core/alerte';
import { getParFonds } from '@app/core/envoi';
import { type EffetOrdre, Flux, type OrdreSigne, type Texte } from '@app/core/flux';
import { DECLARATION_US, isDeclarationUsDemandee } from '@app/core/individu';
import { OperationService } from '@app/core/operation';
import { type ChoixPrime, getPrime } from '@app/core/operation/lettres';
import { getParametresPlans } from '@app/core/operation/sans-choix';
import { direSuite, isPrimeAReplacer } from '@app/core/operation/suite-annulation';
import { AuthState, type CredentialOrSMSCode } from '@app/core/security';
import { getReste, getSomme } from '@app/core/utils/money';
import { type SimulationAbondement, type VersementPropose } from '@app/core/versement/abondement.model';
import { MessagesService } from '@app/shared/messages/messages.service';
import { SuitesService } from '@app/shared/operation/suites.service';
import { Store } from '@ngxs/store';
import { type Interpolation } from '@vek/texts';
import { first, forkJoin, map, merge, type Observable, of, switchMap } from 'rxjs';
import { type Destination, getMinimumOffert, getOffres } from '../destinations';
import { getImpotEstime } from '../impot';
import { Lettre } from '../lettre';
import { type Conseil, type LettreProvider } from '../lettre.provider';
import { LettreService } from '../lettre.service';
import { PaiementLettre } from '../paiement';
import { ParcoursLettre } from '../parcours';
import { getArrivees, getPhraseLettre, getFondsPlaces, getRisques, type PrevisionLettre } from '../prevision';
import { type PlacementLettre, ReponseLettre, type ReponsesLettre } from '../reponse';
import { TextesLettre } from '../textes-lettre';
import { AbondementPrime, getAjoutPropose } from './abondement-prime';
import { isExclusif } from './dispositifs/plans-prime';
import { getEnjeuPrime, getMinimumInvesti, getOrdrePrime, getPartage, type Partage } from './prime';

export interface ReponsesPrime extends ReponsesLettre {
  partage?: Partage;
}

const PLACES = {
  bandeau: Categorie.PRIME_RED,
  haut: Categorie.PRIME_TOP,
  popin: Categorie.PRIME_POPIN,
  recap: Categorie.PRIME_RECAP,
};

/** What the account keeper says of a type of plan, on the page of its funds: its title and its body. */
export const NOTICE = 'prime#ui.page.prime.supports.dispos.alerte-';

/** Profit-sharing or participation: paid out, invested, or both. */
@Injectable()
export class PrimeProvider implements LettreProvider<ChoixPrime> {
  private readonly store = inject(Store);
  private readonly operations = inject(OperationService);
  private readonly service = inject(LettreService);
  private readonly messagesService = inject(MessagesService);
  private readonly textes = inject(TextesLettre);
  private readonly suites = inject(SuitesService);

  readonly lettre: Lettre = new Lettre({
    page: 'prime',
    hasMots: true,
    getEnjeu: getEnjeuPrime,
    getParametresPlans,
  });
  readonly reponse: ReponseLettre<ReponsesPrime> = new ReponseLettre<ReponsesPrime>(this.lettre, {
    flux: (nom) =>
      new Flux<ReponsesPrime, OrdreSigne>(nom, { partage: true, plans: true, proposee: false, fonds: true }),
    notices: Categorie.PRIME_FONDS_POPIN,
    destinations: () => this.destinations(),
    aPlacer: () => getReste(this.montant(), [this.partage().recu]),
    parDefaut: () => this.parDefaut(),
    hasNotice: (plan) => this.hasNotice(plan) || plan.fonds.some(({ isAbonde }) => isAbonde),
  });
  readonly parcours: ParcoursLettre = new ParcoursLettre(this.lettre, this.reponse, {
    questions: () => this.questions(),
    pagePlans: 'dispositifs',
    getPageFonds: ({ cle }) => this.lettre.adresse(`supports/${cle}`),
    isPossible: () => {
      const { recu, investi } = this.partage();
      const possible = getPartage(recu, this.lettre.operation() ?? {});
      return possible.recu === recu && possible.investi === investi;
    },
    // The part that must be placed has no plan then.
    canRecevoir: () => !this.minimum(),
    getCommande: ({ instructions = [], reglements = [] }) => {
      const propres = instructions.filter(({ origineAvoirs }) => origineAvoirs !== 'ABD');
      const fonds = propres.map(({ montantNet: montant, ...ligne }) => ({ ...ligne, montant }));
      return this.getCommande(getSomme(reglements.map(({ montant }) => montant)), fonds);
    },
  });
  readonly paiement = new PaiementLettre(this.lettre, () => this.partage().recu > 0 && !this.isPayeParEmployeur());
  readonly abondement = new AbondementPrime(this.lettre);

  readonly messages = signal<Record<keyof typeof PLACES, Alerte[]> | undefined>(undefined);
  readonly isSansAccord = true;
  private readonly prime = computed(() => getPrime(this.lettre.operation()));
  readonly faq = computed(() => `ZARV_${this.prime()}`);

  load() {
    return forkJoin([this.parcours.load(), this.messagesService.loadPour(PLACES, this.messages)]);
  }

  async commencer() {
    // An advisor who looks at it has not begun for the saver.
    if (!this.store.selectSnapshot(AuthState.isAgentCloneur)) {
      this.operations.putDebutSaisie(this.lettre.id()).subscribe({ error: () => undefined });
    }
    if (!this.destinations().length) this.partager(this.montant());
    else if (!this.isPartageDemande()) this.partager(0);
    await this.parcours.commencer();
  }

  // The two parts

  readonly montant = computed(() => this.lettre.operation()?.montantNet ?? 0);
  readonly minimum = computed(() => getMinimumInvesti(this.lettre.operation() ?? {}));
  /** Some employers have all of it placed. */
  private readonly isPartageDemande = computed(() => this.minimum() < this.montant());
  readonly contrainte = () => (this.isPartageDemande() ? undefined : 'prime#prime.plans.tout');
  readonly moindres = computed(() => ({ garde: Math.min(...this.destinations().map(getMinimumOffert)) }));
  /** Before it is answered, as in the answer that was erased. */
  readonly partage = computed(
    () => this.reponse.reponses().partage ?? getPartage(this.reponse.efface().recu, this.lettre.operation() ?? {}),
  );
  partager(recu: number) {
    this.reponse.flux.repondre({ partage: getPartage(recu, this.lettre.operation() ?? {}) });
  }
  private readonly isPayeParEmployeur = computed(() => !!this.lettre.options()?.entreprisePayeuse);

  getImpot(recu: number): Interpolation {
    return { montant: this.textes.format(getImpotEstime(recu, this.lettre.operation() ?? {}), 'amount') };
  }

  // Where it can go

  private readonly destinations = computed(() => {
    const offres = getOffres(this.lettre.dispositifs(), this.prime()).map(({ fonds, ...plan }) => ({
      ...plan,
      fonds: fonds.map((fond) => ({
        ...fond,
        typeParcours: 'prime' as const,
        isAbonde: this.abondement.isAbonde(fond),
      })),
    }));
    return this.lettre.getDestinations(offres).filter((plan) => getMinimumOffert(plan) <= this.montant());
  });
  /** The account keeper has something to say of this type of plan: how long its money is locked. */
  hasNotice({ typeDispositif: type, blocage }: Destination): boolean {
    return blocage !== 'disponible' && !this.textes.dire(`${NOTICE}body.${type}`).endsWith(`body.${type}`);
  }
  private readonly parDefaut = () => `pourcentageDefaut${this.prime()}` as const;
  /**
   * Where all goes before the saver has shared it out: as in the answer that was erased, else to the plan that gets a bonus
   * without a choice, else the first.
   */
  planParDefaut(): Record<string, number> {
    const avant = this.reponse.getPlansAvant();
    if (getSomme(Object.values(avant))) return avant;
    const plans = this.destinations().filter((plan) => getMinimumOffert(plan) <= this.reponse.aPlacer());
    const plan = plans.find(({ fonds }) => fonds.some((fond) => fond[this.parDefaut()])) ?? plans.at(0);
    return plan ? { [plan.cle]: this.reponse.aPlacer() } : {};
  }

  /** Why these plans can't take the bonus together, as a text's key. Where nobody knows the rule, it may hold. */
  getExclusion(plans: Record<string, number> = {}): string {
    if (!isExclusif(plans, this.destinations())) return '';
    const entreprise = this.lettre.entreprise();
    if (!entreprise) return 'ui.component.inconnus.raison';
    return entreprise.habilitationEntreprise.flagExclusiviteCcbPerco ? 'prime#prime.plans.exclusif' : '';
  }

  private readonly questions = computed(() => {
    const reglement = this.paiement.pages();
    const recap = [this.lettre.adresse('recapitulatif')];
    const [seul, autre] = this.destinations();
    if (!seul) return [...(reglement.length ? [reglement] : []), recap];
    return [
      ...(this.isPartageDemande() ? [[this.lettre.adresse('repartition'), ...reglement]] : []),
      ...(autre ? [this.reponse.aPlacer() ? [this.lettre.adresse('dispositifs')] : []] : []),
      this.parcours.pagesFonds(),
      recap,
    ];
  });

  /** The top-up that is lost where nothing is placed. */
  getPerdu(place: number): Texte | undefined {
    const perdu = this.destinations().length && !place ? this.abondement.maximum() : 0;
    const interpolation = { montant: this.textes.format(perdu, 'amount') };
    return perdu ? { key: 'prime#prime.partage.ajout_perdu', interpolation } : undefined;
  }
  /** The most that plans earn: as proposed, where they get as much, else in a fund of each that the employer tops up. */
  getGagnable(plans: Record<string, number>, proposes: readonly VersementPropose[]): Observable<number> {
    const isPropose = proposes.every((un) => (plans[un.codeDispositifMetier] ?? 0) >= un.mtVersement);
    if (isPropose) return of(getAjoutPropose(proposes));
    const lignes = this.destinations().flatMap(({ cle, fonds }) => {
      const abonde = fonds.find(({ isAbonde }) => isAbonde);
      const valeur = plans[cle] ?? 0;
      return abonde && valeur ? [{ idDispositif: abonde.idDispositif, idFonds: abonde.idFonds, valeur }] : [];
    });
    if (!lignes.length) return of(0);
    return this.abondement.simuler(this.reponse.aPlacer(), lignes).pipe(map((ajout) => ajout.mtAbondementNet));
  }
  /** The chosen plans earn less than others would. */
  direAilleurs(gagnable: number, possible: number): Conseil | undefined {
    if (possible <= gagnable || this.destinations().length < 2) return undefined;
    const interpolation = { montant: this.textes.format(possible, 'amount') };
    return { key: 'prime#prime.abondement.ailleurs', interpolation, page: this.lettre.adresse('dispositifs') };
  }
  /** The most that the chosen plans earn, and that any would. */
  readonly gagnables = rxResource({
    params: () => (this.abondement.isChiffre() && this.lettre.isOuverte() ? this.reponse.reponses().plans : undefined),
    stream: ({ params }) =>
      this.abondement
        .getVersementsProposes(this.reponse.aPlacer())
        .pipe(
          switchMap((proposes = []) =>
            this.getGagnable(params, proposes).pipe(map((gagnable) => [gagnable, getAjoutPropose(proposes)] as const)),
          ),
        ),
  });

  readonly conseils = computed((): Conseil[] => {
    const place = this.reponse.aPlacer();
    const isInconnu = this.destinations().length && !place && this.abondement.isInconnu();
    if (isInconnu) return [{ key: 'prime#prime.partage.ajout_inconnu' }];
    const laisses = this.ajoutLaisse.hasValue() ? this.ajoutLaisse.value() : [];
    if (laisses.length) return laisses;
    if (this.gagnables.error() && this.destinations().length > 1) {
      return [{ key: 'prime#prime.abondement.ailleurs_inconnu', page: this.lettre.adresse('dispositifs') }];
    }
    const ailleurs = this.gagnables.hasValue() ? this.direAilleurs(...this.gagnables.value()) : undefined;
    return [this.getPerdu(place) ?? ailleurs ?? []].flat();
  });
  /** Once this bonus has its answer: what was placed or paid already, and can earn more of the top-up now. */
  private readonly ajoutLaisse = rxResource({
    params: () => (this.reponse.flux.isAccepte() ? this.lettre.operation() : undefined),
    stream: ({ params: prime }) => {
      const primes = this.lettre
        .ouvertes()
        .filter((autre) => autre.idOpeInd !== prime.idOpeInd && isPrimeAReplacer(autre, prime));
      return forkJoin([
        merge(...primes.map((autre) => this.abondement.isPlusPossible(autre))).pipe(first(Boolean, false)),
        this.abondement.isChiffre() ? this.suites.isVersementLaisse(prime) : of(false),
      ]).pipe(
        map(([isPrime, isVersement]) => [
          ...(isPrime ? [direSuite('prime_lettre')] : []),
          ...(isVersement ? [direSuite('versement_lettre')] : []),
        ]),
      );
    },
  });

  // The order

  prevoir() {
    if (this.gagnables.error()) this.gagnables.reload();
    const prevoirAjout = () => this.abondement.prevoir(this.reponse.aPlacer(), getLignes(this.reponse.placements()));
    const relire$ = this.parcours.relire();
    // Whether the employer adds something may have to be loaded first.
    const ajout$ = this.lettre.entreprise()
      ? forkJoin([prevoirAjout(), relire$]).pipe(map(([ajout]) => ajout))
      : relire$.pipe(switchMap(prevoirAjout));
    return ajout$.pipe(map((ajout) => this.getPrevision(ajout)));
  }

  private getPrevision(simulation?: SimulationAbondement | 'inconnu'): PrevisionLettre<ChoixPrime> {
    const isAjoutInconnu = simulation === 'inconnu';
    const ajout = isAjoutInconnu ? undefined : simulation;
    const placements = this.reponse.placements();
    const { recu } = this.partage();
    const effet = this.getEffet(placements, ajout);
    const mode = this.isPayeParEmployeur() ? 'ENTPAY' : this.paiement.mode();
    const fonds = placements.flatMap((placement) => placement.fonds);
    return {
      montant: this.montant(),
      effet: { ...effet, phrase: getPhraseLettre(effet, this.textes) },
      raison: this.getExclusion(this.reponse.reponses().plans) || this.paiement.raison(),
      ordre: getOrdrePrime(this.partage(), mode, fonds),
      commande: [this.getCommande(recu, fonds)],
      placements,
      inconnus: {
        ajout: isAjoutInconnu,
        jours: placements.length > 0 && !this.lettre.jours(),
        paiement: this.paiement.isInconnu(),
        arrivee: this.paiement.isArriveeInconnue(),
      },
      consentements: placements.length && isDeclarationUsDemandee(this.lettre.entreprise()) ? [DECLARATION_US] : [],
    };
  }

  private getEffet(placements: readonly PlacementLettre[], ajout?: SimulationAbondement): EffetOrdre {
    const { recu } = this.partage();
    const details = ajout?.listeAbondementSimulationDetails ?? [];
    const arrivees = getArrivees(this.abondement.ajouterPlacements(placements, details), {
      getAjout: (fonds) =>
        getSomme(details.filter(this.abondement.isPour(fonds)).map(({ mtAbondementNet }) => mtAbondementNet)),
    });
    const versement = this.isPayeParEmployeur()
      ? { type: 'employeur' as const, libelle: this.lettre.nomEntreprise() }
      : this.paiement.arrivee();
    return {
      depart: {
        type: 'origine',
        montant: this.montant(),
        libelle: this.textes.dire(this.lettre.nom(), { defaultValue: this.textes.dire(this.lettre.genre()) }),
      },
      ajout: ajout?.mtAbondementBrut ? { montant: ajout.mtAbondementBrut, net: ajout.mtAbondementNet } : undefined,
      // A cheque may cost something: its page says so.
      frais: recu && versement.type !== 'employeur' && this.paiement.mode() === 'CHQOUT' ? undefined : 0,
      arrivees: [...(recu ? [{ ...versement, montant: recu }] : []), ...arrivees],
      risque: getRisques(getFondsPlaces(arrivees)),
      impots: recu
        ? `prime#prime.${this.lettre.isImpotMontre() ? 'partage' : 'recap'}.impot`
        : 'prime#prime.recap.sans_impot',
      impotsValeurs: this.getImpot(recu),
      annulable: this.lettre.limite(),
    };
  }

  private getCommande(recu: number, fonds: Parameters<typeof getParFonds>[0]) {
    return [recu, ...getParFonds(fonds, this.reponse.pilotes())].join();
  }
  envoyer(ordre: ChoixPrime, proof: CredentialOrSMSCode) {
    return this.service.repondre(this.lettre.id(), ordre, proof);
  }
}

/** The funds as the employer's top-up is worked out from them. */
export const getLignes = (placements: readonly PlacementLettre[]) =>
  placements.flatMap(({ fonds }) =>
    fonds.map(({ idDispositif, idFonds, montant: valeur }) => ({ idDispositif, idFonds, valeur })),
  );
