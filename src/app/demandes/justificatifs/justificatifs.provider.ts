import { computed, inject, Injectable, signal } from '@angular/core';
import { Presence } from '@app/core/app/presence.service';
import { attendPapiers } from '@app/core/demandes/demandes.model';
import {
  type Demande,
  DemandesRequest,
  DemandesService,
  DemandesState,
  getRefusAnnulation,
  isPourCompte,
  isPourOperation,
  hasPapiers,
} from '@app/core/demandes';
import { type FichierJoint, isAccepte, UploadService } from '@app/core/documents/upload.service';
import { Envois, getEchec, getRaison, siFait } from '@app/core/envoi';
import { NewDispositifRequest } from '@app/core/dispositifs';
import { IndividuRequest, IndividuState } from '@app/core/individu';
import { getCompte } from '@app/core/individu/comptes';
import { CoordonneesService } from '@app/core/individu/coordonnees.service';
import {
  getPackAttestation,
  JuridiqueState,
  ReferentielDeblocagesRequest,
  ReferentielRequest,
} from '@app/core/juridique';
import {
  getDemande,
  getDossier,
  isRepris,
  type Operation,
  OperationService,
  sansAnnulations,
} from '@app/core/operation';
import { OrganisationEnum, OrganisationRequest, OrganisationState } from '@app/core/organisation';
import { getAutresOrdres } from '@app/core/operation/suite-annulation';
import { type RachatProgramme, RachatService } from '@app/core/rachat';
import { TemplateService } from '@app/core/template';
import { seul } from '@app/core/utils/seul';
import { optionnel } from '@app/core/utils/optionnel';
import { SuitesService } from '@app/shared/operation/suites.service';
import { Store } from '@ngxs/store';
import { catchError, firstValueFrom, forkJoin, map, type Observable, of, switchMap, tap } from 'rxjs';
import { getPacksOfferts, getPapiers, type PapiersActivite } from './activites';

const { ACTIVATION_ATTESTATION_SIMPLIFIEE: ATTESTATION, ACTIVATION_MAJ_NOM_PRENOM_2_PIECES_JUSTIF: DEUX_PAPIERS } =
  OrganisationEnum;

const FORMULAIRES = ['FORMULAIRE_TRANSFERT', 'FORMULAIRE_DEBLOCAGE'];
const A_SIGNER = /^FORMULAIRE_|simplifiee/i;
const MAL_PHOTOGRAPHIE = ['ILLISIBLE', 'INCOMPLET'];

/** The request for which they are is recorded already. */
const NON_PARTIS = { key: 'ui.component.envoi.tard.papiers_non_partis' };
const EN_DOUTE = { key: 'ui.component.envoi.tard.inconnu' };

/**
 * The bundles that have arrived while nobody knows whether their request has got them, by its id. No other leaves then, also
 * for who has left the page and comes back.
 */
const lots = signal<ReadonlyMap<string, string | undefined>>(new Map());

/** A request that waits for papers: what it still needs, how that can be given, and what became of it. */
@Injectable()
export class JustificatifsProvider {
  private readonly store = inject(Store);
  private readonly upload = inject(UploadService);
  private readonly demandes = inject(DemandesService);
  private readonly rachats = inject(RachatService);
  private readonly operations = inject(OperationService);
  private readonly coordonnees = inject(CoordonneesService);
  private readonly envois = inject(Envois);
  private readonly presence = inject(Presence);
  private readonly template = inject(TemplateService);
  private readonly autresOrdres = inject(SuitesService);

  /** The id of the request. */
  private readonly reference = signal('');
  private readonly tenues = this.store.selectSignal(DemandesState.getDemandes);
  private readonly referentiels = this.store.selectSignal(JuridiqueState.referentiels);
  private readonly casDeblocages = this.store.selectSignal(JuridiqueState.casDeblocages);
  private readonly deuxPapiers = this.store.selectSignal(OrganisationState.getParamOrga(DEUX_PAPIERS));
  private readonly activation = this.store.selectSignal(OrganisationState.getParamOrga(ATTESTATION));
  readonly individu = this.store.selectSignal(IndividuState.individu);
  /** Reading the request again does not change it, so that the files chosen meanwhile stay. */
  readonly demande = computed(() => this.tenues()?.find(({ id }) => String(id) === this.reference()), {
    equal: (a, b) => JSON.stringify(a) === JSON.stringify(b),
  });
  private readonly bases = computed(() => ({
    referentiels: this.referentiels(),
    casDeblocages: this.casDeblocages(),
    isNomDeuxPieces: this.deuxPapiers()?.valeur === 'Y',
  }));
  readonly activites = computed(() => {
    const demande = this.demande();
    return demande ? getPapiers(demande, this.bases()) : [];
  });
  readonly isSeule = computed(() => this.activites().length === 1);
  private readonly isEnvoyee = signal(false);
  /** The papers are there: it is the account keeper's turn. */
  readonly isRecue = computed(() => {
    const demande = this.demande();
    return this.isEnvoyee() || (!!demande && hasPapiers(demande));
  });

  readonly pending = signal(false);
  readonly lot = computed(() => (this.isRecue() ? undefined : lots().get(this.reference())));
  private readonly echec = signal<'' | 'echec' | 'refuses' | 'refus' | 'trop_tard' | 'preleve' | 'non_annulee'>('');
  /** The failure, as the end of a key. The back end's reason stands beside it. */
  readonly suite = computed(() => (this.lot() && !this.pending() ? 'inconnu' : this.echec()));
  readonly raison = signal('');

  // A simplified certificate takes the place of the documents of a withdrawal

  /** Absent where that could not be asked for: the papers themselves can be sent all the same. */
  private readonly hasModele = signal<boolean | undefined>(false);
  readonly isModeleInconnu = computed(
    () => this.hasModele() === undefined && this.activites().some(({ packs }) => getPackAttestation(packs)),
  );
  readonly isActivation = computed(() => this.activation()?.valeur === 'Y');
  readonly isAttestationOfferte = computed(
    () =>
      this.isSeule() &&
      !!this.hasModele() &&
      !attendPapiers(this.demande() ?? {}) &&
      !!getPackAttestation(this.activites()[0].packs),
  );
  readonly isListe = signal(false);
  readonly isAttestation = computed(() => this.isAttestationOfferte() && !this.isListe());
  readonly codeAttestation = computed(() => {
    const modele = this.activites().at(0)?.base?.attestationSimplifiee;
    return modele && `${modele.toLowerCase()}_pdf`;
  });
  readonly attestation = computed(() => {
    const code = this.codeAttestation();
    return code && this.template.getAddress(code);
  });

  private readonly packsOfferts = computed(() => {
    const { statut = 'INIT' } = this.demande() ?? {};
    const choix = { isAttestation: this.isAttestation(), isActivation: this.isActivation() };
    return new Map(this.activites().map((papiers) => [papiers, getPacksOfferts(papiers, statut, choix)]));
  });
  getPacks = (papiers: PapiersActivite) => this.packsOfferts().get(papiers) ?? [];
  /** The form of ours that is among them. */
  getFormulaire = (papiers: PapiersActivite) =>
    this.getPacks(papiers)
      .flatMap(({ listePiecesJointes }) => listePiecesJointes.map(({ code }) => code))
      .find((code) => FORMULAIRES.includes(code));
  /** The papers that a certificate takes along where it is asked for: in place of others, or because it came back. */
  getPacksAttestation = (papiers: PapiersActivite) =>
    this.hasModele() ? this.getPacks(papiers).filter(({ flagAttestationSimplifiee }) => flagAttestationSimplifiee) : [];
  /** One of ours still has to be signed. Where it could not be read, a better photo is enough. */
  isASigner = (papiers: PapiersActivite) => {
    const photos = papiers.dues.filter(({ motifRejet = '' }) => MAL_PHOTOGRAPHIE.includes(motifRejet));
    return this.getPacks(papiers)
      .flatMap(({ listePiecesJointes }) => listePiecesJointes)
      .some(({ code }) => A_SIGNER.test(code) && !photos.some(({ codePiece }) => codePiece === code));
  };
  /** An annuity is asked for online only. */
  canPoster = ({ genre }: PapiersActivite) =>
    this.isSeule() && !!this.demande()?.affichageBordereau && genre !== 'GED_PER_RENTE';

  // Papers may be for a withdrawal, which is taken back with its request

  /** Absent as long as nobody knows them. */
  private readonly retraits = signal<readonly Operation[] | undefined>(undefined);
  /** Some of them could not be asked for. */
  private readonly isIncomplet = signal(false);
  readonly isPourRetrait = computed(() => {
    const demande = this.demande();
    return !!demande && (demande.type === 'RETENTION_DISPO' || isPourOperation(demande));
  });
  readonly retrait = computed(() => {
    const demande = this.demande();
    return this.retraits()?.find((retrait) => !!demande && !!getDemande(retrait, [demande]));
  });
  readonly isAnnulable = computed(() => !this.isPourRetrait() || !!this.retrait()?.operationAnnulable);
  /** Nobody knows whether a withdrawal goes with it. */
  readonly isRetraitInconnu = computed(() => this.isPourRetrait() && !this.retraits());
  private readonly programmes = signal<readonly RachatProgramme[] | undefined>(undefined);
  private readonly autres = computed(() => {
    const retrait = this.retrait();
    return retrait ? getAutresOrdres(retrait, this.retraits() ?? [], this.tenues() ?? []) : [];
  });
  readonly hasAutres = computed(() => this.autres().length > 0);
  /** What the cancellation of the withdrawal leaves. */
  readonly suites = computed(() => {
    const [retrait, programmes] = [this.retrait(), this.programmes()];
    const retraits = this.isIncomplet() ? undefined : this.retraits();
    return (
      retrait &&
      this.autresOrdres.getSuites(retrait, {
        retraits,
        programmes,
        demandes: this.tenues() ?? [],
        deblocages: this.casDeblocages(),
      })
    );
  });

  /** They name the employers besides. */
  loadRetraits(): Observable<unknown> {
    return forkJoin([
      optionnel(this.operations.getOperationsEnCours('retrait')),
      optionnel(this.rachats.getProgrammes()),
      optionnel(this.store.dispatch(new NewDispositifRequest())),
    ]).pipe(
      tap(([retraits, programmes]) => {
        this.retraits.set(retraits?.operations.map(sansAnnulations));
        this.isIncomplet.set(!!retraits?.isIncomplet);
        this.programmes.set(programmes);
      }),
    );
  }

  load(reference: string): Observable<unknown> {
    this.reference.set(reference);
    return this.store.dispatch(new DemandesRequest()).pipe(
      switchMap(() => {
        const activites = this.demande()?.activites ?? [];
        // They decide which papers it takes.
        const bases = [
          ...(activites.some(({ rachat }) => !rachat) ? [new ReferentielRequest()] : []),
          ...(activites.some(({ rachat }) => rachat) ? [new ReferentielDeblocagesRequest()] : []),
          ...(activites.some(({ etatCivil }) => etatCivil) ? [new OrganisationRequest(DEUX_PAPIERS)] : []),
        ];
        return forkJoin([
          this.isPourRetrait() ? this.loadRetraits() : of(undefined),
          this.store.dispatch(bases),
          this.loadModele(),
        ]);
      }),
      tap(() => {
        // Without them no paper would be asked for.
        if (!this.referentiels().length && this.activites().some(({ base }) => !base))
          throw new Error('No legal basis');
      }),
    );
  }

  private loadModele(): Observable<unknown> {
    const rachat = this.demande()?.activites.find((activite) => activite.rachat)?.rachat;
    if (!rachat) return of(undefined);
    const idEnt = this.individu()?.idEntreprise ?? '';
    return forkJoin([
      optionnel(this.rachats.hasAttestationSimplifiee({ idSousMotif: rachat.idSsMotif, idEnt })),
      // It decides which papers the certificate takes along.
      optionnel(this.store.dispatch(new OrganisationRequest(ATTESTATION)).pipe(map(() => true))),
    ]).pipe(tap(([hasModele, isLu]) => this.hasModele.set(isLu || !hasModele ? hasModele : undefined)));
  }
  /** The papers that are asked for stay, with the files chosen for them. */
  reessayerModele() {
    this.isListe.set(true);
    this.loadModele().subscribe();
  }

  /**
   * Sends all files in one bundle, which the request gets once it is complete. A saver who leaves the page is told the
   * end.
   */
  envoyer(fichiers: FichierJoint[], piece?: { dateValidite: string; idPco: string }) {
    const idDs = this.reference();
    const date$ = () => (piece ? this.coordonnees.updateDateValidite({ ...piece, idDs }) : of(undefined));
    return this.joindre(
      () => date$().pipe(switchMap(() => this.upload.send(fichiers, '[a_posteriori]', { isMuet: true }))),
      fichiers,
    );
  }

  /** Gives the same bundle again: the request gets it once, however often it is given. */
  reprendre() {
    return this.joindre(() => of(this.lot()));
  }

  /** From one tab after the other: the next one finds the papers there. */
  private async joindre(papiers: () => Observable<string | undefined>, fichiers: readonly FichierJoint[] = []) {
    if (this.pending()) return;
    this.pending.set(true);
    this.echec.set('');
    this.raison.set('');
    const page = this.presence.page();
    const lieu = this.getLieu();
    const enDoute = this.lot();
    try {
      await seul(`papiers/${this.reference()}`, () => this.joindreSeul(papiers, page, enDoute));
    } catch {
      // Nothing is sent from the next page.
      if (await this.presence.isQuittee(page)) await this.envois.quitter(lieu, enDoute ? EN_DOUTE : NON_PARTIS);
      else if (!enDoute) this.echec.set(fichiers.every(({ file }) => isAccepte(file)) ? 'echec' : 'refuses');
    } finally {
      this.pending.set(false);
    }
  }

  /** An account that serves for both uses has a request for each: the other one, where the same papers are all that it misses. */
  private async loadJumelle(demande: Demande): Promise<string | undefined> {
    // The accounts may have changed in another tab. Where they don't answer, each request asks for its papers.
    const isLu = await firstValueFrom(optionnel(this.store.dispatch(new IndividuRequest(true)).pipe(map(() => true))));
    const [virement, prelevement] = (['VIR', 'PREL'] as const).map((flux) => getCompte(this.individu(), flux)?.iban);
    if (!isLu || !virement || virement !== prelevement) return undefined;
    const getPacks = (une: Demande) => getPapiers(une, this.bases()).flatMap(({ packs }) => packs.map(({ id }) => id));
    const envoyes = getPacks(demande);
    return (this.tenues() ?? [])
      .filter((autre) => autre.id !== demande.id && isPourCompte(autre) && !hasPapiers(autre))
      .find((autre) => {
        const dus = getPacks(autre);
        return dus.length > 0 && dus.every((id) => envoyes.includes(id));
      })?.id;
  }

  private readonly getLieu = () => `/upload?reference=${encodeURIComponent(this.reference())}`;

  private async joindreSeul(papiers: () => Observable<string | undefined>, page: number, enDoute?: string) {
    const idDs = this.reference();
    const idOi = this.activites().at(0)?.activite.rachat?.idOi;
    const hasAnciennes = !!idOi && this.isAttestationOfferte() && this.isActivation();
    const isListe = this.isListe();
    let lot: string | undefined;
    const refus = [404];
    let isRefusee = false;
    // The documents may have come from another tab.
    await firstValueFrom(this.store.dispatch(new DemandesRequest()));
    const demande = this.demande();
    // Or from this page, which was left before it was told their end.
    if (!demande || this.isRecue() || this.lot() !== enDoute) return;
    const jumelle = isPourCompte(demande) ? await this.loadJumelle(demande) : undefined;
    if (await this.presence.isQuittee(page)) throw new Error('The page was left');
    const attacher = (id: string) => this.demandes.attachLotUpload({ idDs: id, idLotUpload: lot! });
    const issue = await this.envois.envoyer({
      avant: () => papiers().pipe(tap((idLotUpload) => (lot = idLotUpload))),
      // The old documents go only once the new ones have arrived.
      envoyer: () =>
        (hasAnciennes ? this.demandes.deletePjInDs(idOi, isListe) : of(undefined)).pipe(
          // Before its own, whose fate is told.
          switchMap(() => (jumelle ? optionnel(attacher(jumelle)) : of(undefined))),
          switchMap(() => attacher(idDs)),
          // Also for who is leaving: no notice then says that they have not left.
          tap({
            next: () => this.isEnvoyee.set(true),
            error: (failure) => (isRefusee = ['preuve', 'refus'].includes(getEchec(failure, refus))),
          }),
        ),
      chercher: siFait(() =>
        this.demandes
          .getDemandes()
          .pipe(map((demandes) => demandes.some((demande) => String(demande.id) === idDs && hasPapiers(demande)))),
      ),
      refus,
      change: 'dossier',
      nonParti: NON_PARTIS,
      lieu: this.getLieu(),
    });
    if (issue?.etat === 'accepte') this.isEnvoyee.set(true);
    lots.update((tous) => new Map(tous).set(idDs, this.isEnvoyee() || isRefusee ? undefined : lot));
    if (issue?.etat === 'refuse') {
      this.echec.set('refus');
      this.raison.set(getRaison(issue.refus));
    }
  }

  /**
   * Gives the request up; a withdrawal is taken back with it. The request stays where another one needs it too. Answers whether
   * that is done.
   */
  async annuler(): Promise<boolean> {
    this.pending.set(true);
    this.echec.set('');
    const retrait = this.retrait();
    const demande = this.demande()!;
    const isRequise = this.autres().some((autre) => getDossier(autre, [demande]));
    const annulation = {
      ...this.demandes.annulation(demande),
      ...(isRequise && { envoyer: () => of(undefined), chercher: siFait(() => of(true)) }),
    };
    // In one go, or who leaves the page meanwhile keeps half of it.
    const issue = await this.envois.envoyer({
      ...annulation,
      envoyer: () =>
        (retrait ? this.annulerRetrait(retrait.idOpeInd) : of(undefined)).pipe(switchMap(() => annulation.envoyer())),
      // The request is gone too once its papers were accepted, and the withdrawal goes on.
      chercher: siFait(() =>
        forkJoin([
          annulation.chercher!(),
          retrait ? this.operations.getOperation(retrait.idOpeInd).pipe(map(isRepris)) : of(true),
        ]).pipe(map(([traces, isAnnule]) => traces.length > 0 && isAnnule)),
      ),
      change: 'operation',
    });
    this.pending.set(false);
    if (issue?.etat === 'refuse') this.echec.set(getRefusAnnulation(issue.refus));
    if (issue?.etat === 'inconnu') this.echec.set('non_annulee');
    return issue?.etat === 'accepte';
  }

  /** Takes the withdrawal back, also where an earlier try has done so. */
  private annulerRetrait(idOi: string): Observable<unknown> {
    return this.operations.cancelOp(idOi).pipe(
      catchError((failure) =>
        this.operations.getOperation(idOi).pipe(
          tap(({ statut }) => {
            if (statut !== 'ANNULE') throw failure;
          }),
        ),
      ),
    );
  }
}
