import { computed, inject, Injectable, signal } from '@angular/core';
import {
  ANALYSE,
  getAbonnement,
  getAcces,
  getAccesAnalyse,
  getPrix,
  VERIFICATION,
} from '@app/core/individu/abonnements';
import { getCompte } from '@app/core/individu/comptes';
import { NavigationService } from '@app/core/app/navigation.service';
import { Presence } from '@app/core/app/presence.service';
import { DispositifsState, NewDispositifRequest } from '@app/core/dispositifs';
import { EntrepriseState } from '@app/core/entreprise';
import { type Chercher, Envois, getEchec } from '@app/core/envoi';
import { Chemin, Flux, type OrdreSigne, type Prevision, type Trace } from '@app/core/flux';
import { IndividuConsentementsRequest, IndividuRequest, IndividuState } from '@app/core/individu';
import { OperationService } from '@app/core/operation';
import { getEnRoute, getMontantEnRoute, getVersPlans } from '@app/core/operation/parts-demandees';
import { AuthState, type CredentialOrSMSCode, type Droit, hasDroit } from '@app/core/security';
import { addDaysToDate, getAujourdhui } from '@app/core/utils/dates';
import { masquerIban } from '@app/core/utils/iban';
import { getSomme } from '@app/core/utils/money';
import { optionnel } from '@app/core/utils/optionnel';
import { isMandatSigne } from '@app/core/individu/mandat-signe';
import { partage } from '@app/core/utils/partage';
import { seul } from '@app/core/utils/seul';
import { Store } from '@ngxs/store';
import { type Abonnement, type AbonnementParams, AbonnementsService } from '@app/core/individu/abonnements.service';
import { type Parcours } from '@app/shared/flux/parcours';
import { type SimulateurParams, SimulateurRetraiteService } from './simulateur-retraite.service';
import { defer, firstValueFrom, forkJoin, map, type Observable, of, switchMap, tap } from 'rxjs';
import { getCleFacture } from './cle-facture';
import { FactureAnalyse } from './facture-analyse';
import { CONSENTEMENTS, getAvoirs, getCotisation, getGdpr, getNiveau, type Service } from './regles';
import { IndividuProvider } from '@app/core/individu/individu.provider';

const DROIT: Droit = 'indSimulRetraite.creer';
const ACCUEIL = '/simuler-retraite';
const ABONNEMENT: AbonnementParams = { produitAbonnement: ANALYSE, valeur: true, statut: 'ABONNE' };

const EVENEMENTS: Record<Service, string> = {
  NIVEAU_1: 'EVT-BRI-SIMULATEUR_45S',
  NIVEAU_2: 'EVT-BRI-ANALYSE',
  SIMULATIONS: 'EVT-BRI-SIMULATIONS',
};

/** Parameters of the partner's link to a verification. */
export type LienVerification = Record<'service' | 'returnUrl' | 'token', string>;

/** A verification that the saver pays by card, until the bank has answered. */
interface PaiementVerification {
  lien: LienVerification;
  /** The saver has left for the gateway. */
  isParti: boolean;
  /** What is paid there. */
  prix: number;
}

/** The way to the partner that works out the saver's retirement. */
@Injectable()
export class SimulateurProvider {
  private readonly presence = inject(Presence);
  private readonly store = inject(Store);
  private readonly individuProvider = inject(IndividuProvider);
  private readonly envois = inject(Envois);
  private readonly individuService = inject(AbonnementsService);
  private readonly simulateur = inject(SimulateurRetraiteService);
  private readonly navigation = inject(NavigationService);
  private readonly facture = inject(FactureAnalyse);
  private readonly operations = inject(OperationService);

  readonly individu = this.store.selectSignal(IndividuState.individu);
  private readonly consentements = this.store.selectSignal(IndividuState.consentements);
  private readonly abonnements = signal<Abonnement[]>([]);
  readonly analyse = computed(() => getAbonnement(this.abonnements(), ANALYSE));
  readonly acces = computed(() => getAccesAnalyse(this.abonnements(), this.individu()));
  /** The day after which the saver can subscribe again, where only the end of the paid period is waited for. */
  readonly reprise = computed(() => {
    const fin = this.analyse()?.dateFinPeriode;
    const isOuverte = fin && getAccesAnalyse(this.abonnements(), this.individu(), addDaysToDate(fin, 1));
    return isOuverte && !this.acces() ? fin : undefined;
  });
  readonly prix = computed(() => getPrix(this.abonnements(), ANALYSE));

  readonly accesVerification = computed(() =>
    getAcces(this.abonnements(), VERIFICATION, this.individu()?.priseEnChargeNiv3),
  );
  readonly prixVerification = computed(() => getPrix(this.abonnements(), VERIFICATION));
  readonly isCarteRefusee = computed(() => getAbonnement(this.abonnements(), VERIFICATION)?.libelleStatut === 'REJETE');
  /** A new link to the verification leads to the payment that waits. */
  readonly paiement = new Flux<PaiementVerification>('verification', { lien: false, isParti: true, prix: true });
  /** The subscriptions could not be read when they were last asked for: nobody knows whether the card has paid. */
  readonly isIllisible = signal(false);

  /** The partner's window is being prepared. */
  readonly pending = signal(false);
  readonly failed = signal(false);

  /**
   * Loads the data for the partner, and the subscriptions that decide on the analysis: nothing can be asked for before.
   */
  readonly load = () =>
    forkJoin([
      this.store.dispatch([new IndividuConsentementsRequest(), new NewDispositifRequest()]),
      this.loadAbonnements(),
    ]);

  readonly droit = () => DROIT;
  /** Only who may ask the partner for something: an advisor needs the right to it. */
  readonly raison = hasDroit(this.store.selectSnapshot(AuthState.authentication), DROIT)
    ? ''
    : 'ui.component.envoi.conseiller';

  isConsenti(service: Service): boolean {
    const nom = CONSENTEMENTS[getNiveau(service)];
    return this.consentements().some(({ nomProduit, statut }) => nomProduit === nom && !!statut);
  }

  consentir(service: Service): Observable<unknown> {
    if (this.isConsenti(service)) return of(undefined);
    const nomProduit = CONSENTEMENTS[getNiveau(service)];
    const accord = this.individuProvider.updateConsentements({ codeProduit: nomProduit, nomProduit, statut: true });
    return defer(() => this.envois.envoyer(accord)).pipe(
      tap((issue) => {
        if (issue?.etat !== 'accepte') throw new Error('The consent is not known to be recorded');
      }),
    );
  }

  /**
   * Answers whether the partner's window opened. Called in the click itself, which alone may open one; `avant$` runs
   * first. What was done of it is not done again by a retry.
   */
  async ouvrir(service: Service, avant$: Observable<unknown> = of(undefined)): Promise<boolean> {
    const page$ = avant$.pipe(
      switchMap(() => (service === 'NIVEAU_2' ? this.commencerOffert() : of(undefined))),
      switchMap(() => this.simulateur.createEventSimulation(EVENEMENTS[service])),
      switchMap(({ message }) => this.getRemise(service, message)),
      switchMap((remise) => this.simulateur.redirectSimulateurRetraite(remise)),
    );
    return this.montrer(page$);
  }

  /** Opens a verification, whose event is part of the call. */
  async verifier({ service, returnUrl, token }: LienVerification): Promise<boolean> {
    const remise$ = this.getRemise('NIVEAU_3', '');
    return this.montrer(
      remise$.pipe(switchMap((remise) => this.simulateur.upgrade(service, returnUrl, token, remise))),
    );
  }

  private montrer(page$: Observable<{ urlRedirection: string }>): Promise<boolean> {
    const adresse$ = page$.pipe(map(({ urlRedirection }) => urlRedirection));
    return this.suivre(() => this.navigation.navigateExternalLater(adresse$));
  }

  /** Runs one thing at a time, and answers whether it succeeded. */
  async suivre(run: () => Observable<unknown>): Promise<boolean> {
    if (this.pending()) return false;
    this.pending.set(true);
    this.failed.set(false);
    const fin = firstValueFrom(run()).then(
      () => true,
      () => {
        this.failed.set(true);
        return false;
      },
    );
    return this.presence.attendre(fin.finally(() => this.pending.set(false)));
  }

  /** Begins an analysis that the employer pays, without another question. */
  private commencerOffert(): Observable<unknown> {
    if (this.acces() !== 'offert') return of(undefined);
    // The answer to an earlier try may have been lost.
    return this.loadAbonnements().pipe(
      switchMap(() =>
        this.acces() === 'offert'
          ? this.individuService.updateAbonnement(ABONNEMENT).pipe(switchMap(() => this.loadAbonnements()))
          : of(undefined),
      ),
    );
  }

  // The analysis that the saver pays

  readonly flux = new Flux<object, OrdreSigne>('analyse', {});
  readonly chemin = new Chemin(
    () => [
      this.isConsenti('NIVEAU_2') ? [] : [`${ACCUEIL}/consentements?service=NIVEAU_2`],
      [`${ACCUEIL}/abonnement-er`],
    ],
    () => ACCUEIL,
  );
  /** The account that pays the analysis. */
  readonly compteDebite = computed(() => getCompte(this.individu(), 'PREL'));
  /** The price and the debited account as they are now. */
  prevoir(): Observable<Prevision> {
    return forkJoin([this.loadAbonnements(), this.store.dispatch(new IndividuRequest(true))]).pipe(
      map(() => {
        const [montant, compte] = [this.prix() ?? 0, this.compteDebite()];
        const manque = !compte?.iban ? 'compte' : isMandatSigne(compte) ? '' : 'mandat';
        return {
          montant,
          effet: { depart: { type: 'prelevement', montant, libelle: masquerIban(compte?.iban ?? '') } },
          raison: manque && `simulateur#ui.page.simulateur_retraite.subscribe_page.raison_${manque}`,
        };
      }),
    );
  }

  /** The saver has just subscribed, and the analysis opens by itself. */
  isAOuvrir = false;

  /** Each subscription by the end of its paid period. */
  readonly chercher: Chercher = () =>
    this.loadAbonnements().pipe(
      map(() => (this.analyse()?.statut ? [{ idOpeInd: `${ANALYSE} ${this.analyse()?.dateFinPeriode}` }] : [])),
    );

  /** Orders nothing when another tab has subscribed while this one asked for the proof. */
  readonly souscrire = (_: Prevision, preuve: CredentialOrSMSCode): Observable<Trace[]> =>
    defer(() => (this.acces() === 'ouvert' ? of(undefined) : this.commander(preuve))).pipe(
      map(() => {
        this.isAOuvrir = true;
        return [];
      }),
    );

  /**
   * Orders the subscription. Its bill is due from now on: only a refusal or a wrong proof is known to have ordered
   * nothing.
   */
  private commander(preuve: CredentialOrSMSCode): Observable<unknown> {
    return defer(() => this.facture.noter(true)).pipe(
      switchMap(() => this.individuService.updateAbonnement(ABONNEMENT, preuve)),
      tap({
        error: (failure) => ['preuve', 'refus'].includes(getEchec(failure)) && this.facture.noter(false),
      }),
      switchMap(() => this.relire()),
    );
  }

  // The verification that the saver pays by card

  readonly cheminVerification = new Chemin(
    () => [
      [`${ACCUEIL}/upgrade?${new URLSearchParams(this.paiement.reponses().lien)}`],
      [`${ACCUEIL}/optimisation-er`],
    ],
    () => ACCUEIL,
  );
  readonly verification: Parcours = {
    flux: this.flux,
    chemin: this.cheminVerification,
    droit: this.droit,
    // What became of a card that has left is told, whatever else fails.
    load: () =>
      this.paiement.reponses().isParti
        ? defer(() => this.relire())
        : this.loadAbonnements().pipe(switchMap(() => this.retrouverCarte())),
  };

  /**
   * The gateway's form; none when the verification is paid meanwhile, or has another price than `prixLu`. All tabs of the
   * device pay the same bill, so that it is paid once.
   */
  async getFormulaireCarte(prixLu?: number): Promise<string | undefined> {
    const cle = await this.getCleCarte();
    const facture = await seul(cle, () => this.getFactureCarte(cle, prixLu));
    if (!facture) return undefined;
    const [commission, transaction] = facture.split(' ');
    const formulaire$ = this.simulateur.callPrestaCBSapiendo(
      commission,
      transaction,
      this.prixVerification()!,
      'FRA',
      this.individu()!.individuProfilDto.email ?? '',
    );
    try {
      const formulaire = await firstValueFrom(formulaire$);
      await partage.garder(cle, `${commission} ${transaction} ${prixLu}`).catch(() => undefined);
      return formulaire;
    } catch (failure) {
      // Nobody waits for this payment any more: the next try has a bill of its own.
      if (getEchec(failure, [404, 409]) === 'refus') await this.oublierCarte();
      throw failure;
    }
  }

  private getCleCarte = () => getCleFacture('verification', this.individu()!.id);
  private oublierCarte = async () => partage.oter(await this.getCleCarte()).catch(() => undefined);

  /** A bill with its price has left for the gateway, from a tab that may be gone: what became of it is asked there first. */
  private async retrouverCarte(): Promise<void> {
    const facture = await partage.lire(await this.getCleCarte()).catch(() => undefined);
    const prix = Number(facture?.split(' ')[2]);
    // The bank's answer gives the subscription a status.
    if (prix && !getAbonnement(this.abonnements(), VERIFICATION)) this.paiement.repondre({ isParti: true, prix });
  }

  private async getFactureCarte(cle: string, prixLu?: number): Promise<string | undefined> {
    await firstValueFrom(this.loadAbonnements());
    if (this.accesVerification() !== 'payant') return undefined;
    // The saver pays the price that the page shows.
    if (this.prixVerification() !== prixLu) return undefined;
    // Where nothing can be shared this tab decides.
    const connue = await partage.lire(cle).catch(() => undefined);
    if (connue && !this.isCarteRefusee()) return connue;
    const { idCommission, idTransaction } = await firstValueFrom(
      this.simulateur.postFacturationAbonnement(VERIFICATION, 'CB'),
    );
    const facture = `${idCommission} ${idTransaction}`;
    await partage.garder(cle, facture).catch(() => undefined);
    this.paiement.repondre({ isParti: false });
    return facture;
  }

  /** Reads the subscriptions anew. `isIllisible` tells where they could not be. */
  relire(): Promise<unknown> {
    return firstValueFrom(this.loadAbonnements(), { defaultValue: undefined }).catch(() => undefined);
  }

  /** The saver's data for the partner. */
  private getRemise(service: Service | 'NIVEAU_3', eventId: string | null): Observable<SimulateurParams> {
    return forkJoin([this.individuService.getInfoCotisations(), optionnel(this.operations.getEnCours())]).pipe(
      map(([cotisations, ordres = []]) => {
        const { flagAccesNiv2, flagAccesNiv3 } = this.individu()!;
        const entreprise = this.store.selectSnapshot(EntrepriseState.getEntrepriseIndividu);
        const plans = this.store.selectSnapshot(DispositifsState.allDispositifs) ?? [];
        const enRoute = getEnRoute(ordres, plans, getAujourdhui());
        // What only changes funds is still there.
        const avoirs = plans.map((plan) => ({
          ...plan,
          mtBrut: getSomme([plan.mtBrut, getMontantEnRoute(getVersPlans(enRoute, [plan]))]),
        }));
        return {
          niveau: service === 'NIVEAU_2' || service === 'SIMULATIONS' ? 2 : 1,
          ...getAvoirs(avoirs),
          eventId: eventId ?? '',
          gdpr: getGdpr(this.consentements()),
          montantCotisation: getCotisation(cotisations),
          flagSimulateurBri: !!entreprise?.habilitationEntreprise.flagSimulateurBri,
          flagAccesNiv2: !!flagAccesNiv2,
          flagAccesNiv3: !!flagAccesNiv3,
          abonnements: this.abonnements(),
          serviceRequested: service,
        };
      }),
    );
  }

  private loadAbonnements() {
    return this.individuService.getAbonnements().pipe(
      tap({
        next: (liste) => {
          this.isIllisible.set(false);
          this.abonnements.set(liste);
          this.facture.regler(this.acces() === 'ouvert');
          if (this.accesVerification() === 'ouvert') this.oublierCarte();
        },
        error: () => this.isIllisible.set(true),
      }),
    );
  }
}
