import { computed, inject, Injectable, linkedSignal, signal } from '@angular/core';
import { Router } from '@angular/router';
import { type Alerte, Categorie } from '@app/core/alerte';
import { AppProvider } from '@app/core/app/app.provider';
import { Presence } from '@app/core/app/presence.service';
import { CONDUIT } from '@app/core/envoi';
import { Chemin, Flux, type Trace } from '@app/core/flux';
import { IndividuRequest } from '@app/core/individu';
import { type CompteRachat, RachatService } from '@app/core/rachat';
import { type CredentialOrSMSCode } from '@app/core/security';
import { getAujourdhui } from '@app/core/utils/dates';
import { getSomme } from '@app/core/utils/money';
import { optionnel, optionnels } from '@app/core/utils/optionnel';
import { AvertissementsFondsService } from '@app/shared/fonds/avertissements-fonds.service';
import { ComptePaiementService } from '@app/shared/identite/iban/compte-paiement.service';
import { MessagesService } from '@app/shared/messages/messages.service';
import { EffetProgrammesService } from '@app/shared/operation/effet-programmes.service';
import { Store } from '@ngxs/store';
import { forkJoin, map, NEVER, type Observable, of, switchMap, tap } from 'rxjs';
import { getLignesAvoirs, reprendre } from './avoirs';
import { DemandeContrat } from './contrat/demande-contrat';
import { Deblocages } from './deblocages';
import { Eligibles } from './eligibles';
import { type RachatSigne } from './enregistre';
import { getEnMouvement } from './en-mouvement';
import { getMouvement, getOrdre, isPeutEtrePayeParEmployeur, type OrdreRachat, toSeuilRachat } from './ordre';
import { getDestination, getDettes, getRecu, type PrevisionRachat } from './prevision';
import { PrevisionRachatService } from './prevision.service';
import { ProgrammeRachat } from './programme-rachat';
import { getQuestionsRachat } from './questions';
import { type DepartRachat, getPreuve, type Preuve, type ReponsesRachat, type Retrait } from './reponses';
import { SituationRachat } from './situation';

const PLACES = {
  bandeau: Categorie.RACHAT_ACCUEIL_ALERTE,
  haut: Categorie.RACHAT_ACCUEIL_SLIDER_TOP,
  popin: Categorie.RACHAT_ACCUEIL_POPIN,
  recap: Categorie.RACHAT_RECAP_SLIDER_BOTTOM,
};

/** Taking money out, as its steps see it. */
@Injectable()
export class RachatProvider {
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly app = inject(AppProvider);
  private readonly service = inject(RachatService);
  private readonly prevision = inject(PrevisionRachatService);
  private readonly avertissements = inject(AvertissementsFondsService);
  private readonly messagesService = inject(MessagesService);
  private readonly reguliers = inject(EffetProgrammesService);
  private readonly presence = inject(Presence);

  readonly flux = new Flux<ReponsesRachat, RachatSigne>('rachat', {
    preuves: false,
    depart: true,
    frequence: true,
    source: true,
    cadre: true,
    montant: true,
    retrait: true,
  });
  readonly reponses = this.flux.reponses;
  readonly preuve = computed(() => getPreuve(this.reponses()));
  readonly situation = new SituationRachat();
  readonly eligibles = new Eligibles(this.reponses);
  readonly programme = new ProgrammeRachat(this.reponses, this.situation.enCours);
  readonly deblocages = new Deblocages(this.reponses, this.flux.resultat);
  readonly demandeContrat = new DemandeContrat(this.flux, this.deblocages);
  readonly paiement = inject(ComptePaiementService);
  /** A cheque is sent to who has no account, but neither month by month nor for every employer. */
  readonly isCheque = computed(() => {
    const options = this.situation.options();
    return !this.programme.frequence() && !!options && options.cheque !== false;
  });
  /** Who has no account has to know whether a cheque can be sent. */
  readonly isChequeInconnu = computed(
    () => !this.paiement.compte() && !this.programme.frequence() && !this.situation.options(),
  );
  /** Why the money has nowhere to go, as a text's key. */
  readonly manque = computed(() => {
    if (this.paiement.compte() || this.isCheque()) return this.paiement.manque();
    return this.isChequeInconnu() ? 'ui.component.inconnus.raison' : 'rachat#ui.page.rachat.raison.compte';
  });
  /** The page where it is chosen has something to change. */
  readonly isReglementModifiable = computed(() => this.paiement.isModifiable() || this.deblocages.isNotairePossible());

  /** A withdrawal begins anew: until its money is known, the page where that was pressed rests. */
  readonly isAttendu = linkedSignal({ source: this.presence.page, computation: () => false });
  readonly messages = signal<Record<keyof typeof PLACES, Alerte[]> | undefined>(undefined);
  /** The employer pays all of it itself. */
  private readonly isPayeParEmployeur = signal(false);
  /** The saver's choice, where there is one. */
  readonly mode = computed<CompteRachat>(
    () => (this.deblocages.isNotairePossible() && this.preuve().reglement?.mode) || 'PRELEV',
  );

  readonly chemin = new Chemin(
    () =>
      getQuestionsRachat({
        reponses: this.reponses(),
        isProgrammeOuvert: this.programme.isOuvert(),
        nbSources: this.programme.nbSources(),
        isReglementConnu:
          this.isPayeParEmployeur() ||
          (!!this.paiement.compte() && !this.deblocages.isNotairePossible() && !this.deblocages.isNotaireInconnu()),
      }),
    () => `/rachat${this.programme.isVoulu() ? '?regulier=true' : ''}`,
  );

  /** Only the saver asks for the early release of a contract. */
  readonly droit = () => (this.reponses().depart?.parcours === 'CONTRAT' ? undefined : 'individuOperation.valider');
  /** A case that is gone, savings that are, or an account that is blocked by now, start anew. */
  readonly isOffert = () => {
    const { depart } = this.reponses();
    if (!depart) return true;
    if (this.situation.empechement()) return false;
    return depart.parcours === 'CONTRAT' ? !!this.deblocages.base() : this.eligibles.cartes().length > 0;
  };

  load(): Observable<unknown> {
    const calls = [
      this.messagesService.loadPour(PLACES, this.messages),
      this.situation.load(),
      this.deblocages.load(),
      this.eligibles.loadDispo(),
    ];
    // What is recorded is told without them.
    if (this.flux.isAccepte()) return optionnels(calls);
    return forkJoin(calls).pipe(
      switchMap(() => {
        const { depart } = this.reponses();
        if (!depart || this.flux.isEnvoye()) return of(undefined);
        return this.loadDepart(depart).pipe(switchMap(() => optionnel(this.chercherPayeur())));
      }),
    );
  }

  /** What is under way, and what is available beside it. */
  actualiser(): Observable<unknown> {
    return forkJoin([this.situation.load(), this.eligibles.loadDispo()]);
  }

  private loadDepart(depart: DepartRachat): Observable<unknown> {
    if (depart.parcours === 'CONTRAT') return of(undefined);
    return forkJoin([
      this.loadAvoirs(depart),
      this.deblocages.loadModele({ depart }),
      depart.parcours === 'DISPO' ? this.programme.load() : this.programme.loadExistants(),
    ]);
  }

  private loadAvoirs(depart: DepartRachat): Observable<unknown> {
    const dispo$ = this.eligibles.loadDispo();
    return depart.parcours === 'TOTAL' ? forkJoin([this.eligibles.loadCas(depart), optionnel(dispo$)]) : dispo$;
  }

  /** Starts from what is available, or from an event. False when there is nothing to take there. */
  async partir(depart: DepartRachat): Promise<boolean> {
    return this.commencer(depart, () => this.chemin.questions().flat()[0]);
  }

  /** The same amount of what is available anyway, and with the prices that it waits for. */
  async partirSansEvenement({ blocs, seuils }: Pick<OrdreRachat, 'blocs' | 'seuils'>): Promise<boolean> {
    return this.commencer({ parcours: 'DISPO' }, () => {
      const ventes = blocs.flatMap(({ lignes }) => lignes);
      const montants = reprendre(ventes, getLignesAvoirs(this.eligibles.plans(), this.eligibles.avoirs()));
      this.garder({
        choix: 'PARTIEL',
        montants,
        seuils: Object.fromEntries(seuils.map(({ cle, seuil }) => [cle, toSeuilRachat(seuil)])),
        voulu: getSomme(Object.values(montants)),
      });
      return '/rachat/saisie';
    });
  }

  private async commencer(depart: DepartRachat, getPage: () => string): Promise<boolean> {
    this.isPayeParEmployeur.set(false);
    this.isAttendu.set(true);
    try {
      await this.presence.attendre(this.loadDepart(depart));
      if (depart.parcours !== 'CONTRAT' && !this.eligibles.isOffert(depart)) return false;
      this.flux.repondre({ depart });
      await this.router.navigateByUrl(getPage());
      return true;
    } finally {
      this.isAttendu.set(false);
    }
  }

  /** Money that is available needs no proof, and goes to the account. */
  prouver(preuve: Preuve) {
    const { depart, preuves } = this.reponses();
    if (depart?.parcours !== 'TOTAL') return;
    this.flux.repondre({ preuves: { ...preuves, [depart.idSousMotif]: { ...this.preuve(), ...preuve } } });
  }

  /** What other orders keep out of this withdrawal. */
  getEnMouvement(depart = this.reponses().depart) {
    const plans = this.situation.plans() ?? [];
    const evenement = this.deblocages.getEvenement(depart, plans);
    return getEnMouvement(this.situation.enCours(), plans, getAujourdhui(), this.situation.individu(), evenement);
  }

  /** It has a notice that the saver has not accepted yet. */
  isALire(fonds: Parameters<AvertissementsFondsService['isFerme']>[0]) {
    return this.avertissements.isFerme(fonds, Categorie.RACHAT_FONDS_POPIN, this.flux);
  }
  /** True when nothing stands against the fund, or the saver has accepted it in this withdrawal; false when refused. */
  async accepter(fonds: Parameters<AvertissementsFondsService['accepter']>[0]) {
    return this.avertissements.accepter(fonds, Categorie.RACHAT_FONDS_POPIN, this.flux);
  }

  // The order

  /** As it would leave now. */
  readonly ordre = computed(() => this.getOrdre(this.reponses().retrait));
  getOrdre(retrait: Partial<Retrait> = {}) {
    return getOrdre({
      reponses: this.reponses(),
      cartes: this.eligibles.cartes(),
      retrait: { choix: 'PARTIEL', montants: {}, seuils: {}, ...retrait, avoirs: this.eligibles.avoirs() },
      cas: this.deblocages.base()?.codeSousMotif,
      mode: this.mode(),
      compte: this.paiement.masque(),
      disponible: this.eligibles.dispo().mtBrutDispoTot,
    });
  }

  /** Keeps what is taken, once. */
  garder(retrait: Omit<NonNullable<ReponsesRachat['retrait']>, 'isDebloque'>) {
    const { isDebloque } = this.getOrdre(retrait);
    this.flux.repondre({ frequence: { isProgramme: false }, retrait: { ...retrait, isDebloque } });
  }

  /** An employer that pays all of it asks for no account. */
  async retirer(retrait: Parameters<RachatProvider['garder']>[0]) {
    this.garder(retrait);
    await this.presence.attendre(this.chercherPayeur());
  }

  /** New papers keep the choice of the account; the notary's bank details lay among the old ones. */
  joindre(documents: NonNullable<Preuve['documents']>) {
    const { documents: avant, reglement } = this.preuve();
    const isMeme = avant?.idLotUpload === documents.idLotUpload;
    this.prouver({ documents, reglement: isMeme ? reglement : reglement && { mode: reglement.mode } });
  }

  /** From a page that was opened again: to the last one, unless the notary's bank details are asked for by now. */
  revenir(): Promise<boolean> {
    return this.router.navigateByUrl(this.ordre().isRibManquant ? '/rachat/coordonnees' : '/rachat/recap');
  }

  private chercherPayeur(): Observable<unknown> {
    const ordre = this.ordre();
    this.isPayeParEmployeur.set(false);
    if (!isPeutEtrePayeParEmployeur(ordre)) return of(undefined);
    return this.prevision
      .simuler(ordre)
      .pipe(tap((simulation) => this.isPayeParEmployeur.set(getDestination(ordre, simulation) === 'employeur')));
  }

  /** From what is held now, to the account of now: what is signed, sent and confirmed. */
  prevoir(): Observable<PrevisionRachat> {
    const { depart } = this.reponses();
    return forkJoin([
      this.loadAvoirs(depart!),
      this.store.dispatch(new IndividuRequest(true)),
      this.reguliers.load(),
    ]).pipe(
      switchMap(() => {
        const ordre = this.ordre();
        if (!ordre.blocs.length) return this.choisirDeNouveau();
        const mouvement = getMouvement(ordre);
        const [reguliers, courriers] = [this.reguliers.getEffet(mouvement), this.reguliers.getCourriers(mouvement)];
        return this.prevision.prevoir({ ...ordre, reguliers, courriers });
      }),
      tap(({ destination }) => this.isPayeParEmployeur.set(destination === 'employeur')),
      map((prevision) => {
        const manque = prevision.destination === 'cheque' && this.manque();
        return {
          ...prevision,
          raison: prevision.raison || manque || '',
          inconnus: { ...prevision.inconnus, reguliers: this.reguliers.isInconnu() },
        };
      }),
    );
  }

  /** Nothing is left of what was chosen. */
  private choisirDeNouveau(): Observable<never> {
    this.app.showSnackBar({ message: 'rachat#ui.page.rachat.epargne_changee', opts: { duration: 10_000 } });
    this.router.navigateByUrl(this.eligibles.cartes().length ? '/rachat/saisie' : '/rachat', CONDUIT);
    return NEVER;
  }

  /** The net amount of a withdrawal of all, and what creditors get of it. */
  estimerNet(): Observable<{ montant: number; dettes: number }> {
    return this.prevision
      .simuler(this.getOrdre({ choix: 'TOTAL' }))
      .pipe(map((simulation) => ({ montant: getRecu(simulation), dettes: getDettes(simulation) })));
  }

  readonly envoyer = ({ demande }: PrevisionRachat, proof: CredentialOrSMSCode): Observable<readonly Trace[]> =>
    this.service.postRachat(demande, proof);
}
