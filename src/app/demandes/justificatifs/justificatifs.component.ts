import { Component, computed, inject, input, signal, viewChildren } from '@angular/core';
import {
  type Demande,
  DemandesRequest,
  DemandesService,
  DemandesState,
  getDroitAnnulation,
  toDemandeObj,
} from '@app/core/demandes';
import { Envois, getRaison, siFait } from '@app/core/envoi';
import { IndividuState } from '@app/core/individu';
import { CoordonneesService } from '@app/core/individu/coordonnees.service';
import { JuridiqueState, ReferentielDeblocagesRequest, ReferentielRequest } from '@app/core/juridique';
import { OperationService } from '@app/core/operation';
import { isActif, OrganisationEnum, OrganisationRequest, OrganisationState } from '@app/core/organisation';
import { RachatService } from '@app/core/rachat';
import { AuthState } from '@app/core/security';
import { TemplateService } from '@app/core/template';
import { seul } from '@app/core/utils/seul';
import { type FichierJoint, isAccepte, toFichiersJoints, UploadService } from '@app/core/documents/upload.service';
import { AttestationSimplifieeComponent } from '@app/shared/champs/documents/attestation-simplifiee.component';
import { type EnvoiJustif, UploadListePieceComponent } from '@app/shared/champs/documents/upload-liste-piece.component';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '@app/shared/dialog/validation-dialog.component';
import { RetourSyntheseComponent } from '@app/shared/flux/retour-synthese.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { TelechargementService } from '@app/shared/operation/telechargement.service';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { LexivoComponent, TradComponent, TranslatePipe } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { catchError, firstValueFrom, forkJoin, map, type Observable, of, switchMap, tap } from 'rxjs';
import { getPacksOfferts, getPapiers, type PapiersActivite, TRANSFERT } from './activites';
import { PiecesDuesComponent } from './pieces-dues.component';
import { ResumeActiviteComponent } from './resume-activite.component';
import { AppProvider } from '@app/core/app/app.provider';

const { ACTIVATION_ATTESTATION_SIMPLIFIEE: ATTESTATION, ACTIVATION_MAJ_NOM_PRENOM_2_PIECES_JUSTIF: DEUX_PAPIERS } =
  OrganisationEnum;

/** The title of each kind, and its name in the figures of use. */
const TITRES: Record<string, { titre: string; tag?: string }> = {
  adresseIndividu: { titre: 'adresse', tag: 'adresse_postale' },
  etatCivil: { titre: 'etat_civil', tag: 'mon_etat_civil' },
  dateRetraite: { titre: 'date_retraite', tag: 'mise_a_jour_statut' },
  fiscalIndividu: { titre: 'donnees_perso', tag: 'donnees_personnelles' },
  ibanVirement: { titre: 'iban', tag: 'compte_de_virement' },
  ibanPrelevement: { titre: 'iban', tag: 'compte_de_prelevement' },
  rachat: { titre: 'rachat', tag: 'rachat' },
  GED_PER_RENTE: { titre: 'GED_PER_RENTE' },
  [TRANSFERT]: { titre: TRANSFERT },
  RETENTION_DISPO: { titre: 'RETENTION_DISPO', tag: 'rachat' },
};

const ANNULATION: Validation = {
  title: 'ui.component.annulation_operation.titre',
  text: 'ui.component.annulation_operation.texte',
  confirm: 'upload#ui.page.upload.annuler',
};

const hasPapiers = (demande: Demande) => toDemandeObj(demande).state === 2;

/** Completes a request that waits for papers: online, by one certificate, or by post. It can also be given up here. */
@Component({
  selector: 'app-justificatifs',
  imports: [
    AttestationSimplifieeComponent,
    ChargeComponent,
    LexivoComponent,
    PiecesDuesComponent,
    ResumeActiviteComponent,
    RetourSyntheseComponent,
    SubnavComponent,
    TelephoneComponent,
    TradComponent,
    TranslatePipe,
    UploadListePieceComponent,
  ],
  templateUrl: './justificatifs.component.html',
})
export class JustificatifsComponent {
  private readonly store = inject(Store);
  private readonly app = inject(AppProvider);
  private readonly dialogs = inject(Dialogs);
  private readonly upload = inject(UploadService);
  private readonly demandes = inject(DemandesService);
  private readonly rachats = inject(RachatService);
  private readonly operations = inject(OperationService);
  private readonly coordonnees = inject(CoordonneesService);
  private readonly envois = inject(Envois);
  private readonly telechargement = inject(TelechargementService);
  private readonly template = inject(TemplateService);

  /** The id of the request. */
  readonly reference = input.required<string>();
  private readonly tenues = this.store.selectSignal(DemandesState.getDemandes);
  private readonly referentiels = this.store.selectSignal(JuridiqueState.referentiels);
  private readonly casDeblocages = this.store.selectSignal(JuridiqueState.casDeblocages);
  private readonly deuxPapiers = this.store.selectSignal(OrganisationState.getParamOrga(DEUX_PAPIERS));
  private readonly activation = this.store.selectSignal(OrganisationState.getParamOrga(ATTESTATION));
  protected readonly individu = this.store.selectSignal(IndividuState.individu);
  protected readonly isCloneur = this.store.selectSnapshot(AuthState.isAgentCloneur);

  /** Reading the request again does not change it, so that the files chosen meanwhile stay. */
  protected readonly demande = computed(() => this.tenues().find(({ id }) => String(id) === this.reference()), {
    equal: (a, b) => JSON.stringify(a) === JSON.stringify(b),
  });
  protected readonly activites = computed(() => {
    const demande = this.demande();
    const isNomDeuxPieces = isActif(this.deuxPapiers());
    const bases = { referentiels: this.referentiels(), casDeblocages: this.casDeblocages(), isNomDeuxPieces };
    return demande ? getPapiers(demande, bases) : [];
  });
  protected readonly isSeule = computed(() => this.activites().length === 1);
  private readonly isEnvoyee = signal(false);
  /** The papers are there: it is the account keeper's turn. */
  protected readonly isRecue = computed(() => {
    const demande = this.demande();
    return this.isEnvoyee() || (!!demande && hasPapiers(demande));
  });

  protected readonly isCourrier = signal(false);
  protected readonly pending = signal(false);
  /** The failure, as the end of a key. The back end's reason stands beside it. */
  protected readonly suite = signal<'' | 'echec' | 'refuses' | 'refus' | 'inconnu' | 'trop_tard' | 'non_annulee'>('');
  protected readonly raison = signal('');
  /** The bundle that has arrived, while nobody knows whether the request has got it. No other leaves then. */
  protected readonly lot = signal<string | undefined>(undefined);

  // A simplified certificate takes the place of the documents of a withdrawal

  private readonly hasModele = signal(false);
  protected readonly isActivation = computed(() => isActif(this.activation()));
  private readonly base = computed(() => this.activites().at(0)?.base);
  protected readonly isAttestationOfferte = computed(
    () =>
      this.isSeule() &&
      this.hasModele() &&
      this.demande()?.statut !== 'ATT_PJ' &&
      !!this.base()?.listePacks.some(({ flagAttestationSimplifiee }) => flagAttestationSimplifiee),
  );
  protected readonly isListe = signal(false);
  protected readonly isAttestation = computed(() => this.isAttestationOfferte() && !this.isListe());
  protected readonly codeAttestation = computed(() => {
    const modele = this.base()?.attestationSimplifiee;
    return modele && `${modele.toLowerCase()}_pdf`;
  });
  protected readonly attestation = computed(() => {
    const code = this.codeAttestation();
    return code && this.template.getAddress(code);
  });

  private readonly packsOfferts = computed(() => {
    const { statut = 'INIT' } = this.demande() ?? {};
    const choix = { isAttestation: this.isAttestation(), isActivation: this.isActivation() };
    return new Map(this.activites().map((papiers) => [papiers, getPacksOfferts(papiers, statut, choix)]));
  });
  protected getPacks = (papiers: PapiersActivite) => this.packsOfferts().get(papiers) ?? [];
  protected getTitre = (genre: string) => TITRES[genre]?.titre ?? 'autre';
  /** An annuity is asked for online only. */
  protected canPoster = ({ genre }: PapiersActivite) =>
    this.isSeule() && !!this.demande()?.affichageBordereau && genre !== 'GED_PER_RENTE';

  private readonly listes = viewChildren(UploadListePieceComponent);
  /** Why they can't all be sent yet. */
  protected readonly manque = computed(
    () =>
      this.listes()
        .map((liste) => liste.raison())
        .find(Boolean) ?? '',
  );
  private recueillis: { papiers: PapiersActivite; envoi: EnvoiJustif }[] = [];

  protected readonly load = (): Observable<unknown> =>
    this.store.dispatch(new DemandesRequest()).pipe(
      switchMap(() => {
        const activites = this.demande()?.activites ?? [];
        const rachat = activites.find((activite) => activite.rachat)?.rachat;
        return forkJoin([
          this.store.dispatch(new ReferentielRequest()),
          this.store.dispatch(new OrganisationRequest(DEUX_PAPIERS, ATTESTATION)).pipe(catchError(() => of(undefined))),
          rachat ? this.store.dispatch(new ReferentielDeblocagesRequest()) : of(undefined),
          rachat ? this.loadModele(rachat.idSsMotif) : of(undefined),
        ]);
      }),
      tap(() => {
        // Without them no paper would be asked for.
        if (!this.referentiels().length && this.activites().some(({ base }) => !base))
          throw new Error('No legal basis');
        const tag = TITRES[this.activites().at(0)?.genre ?? '']?.tag;
        this.app.setTc_vars({ name: tag ?? 'justificatifs', chapter1: 'envoyer_justificatifs', level2: 3 });
      }),
    );

  private loadModele(idSousMotif: string) {
    return this.rachats
      .hasAttestationSimplifiee({ idSousMotif, idEnt: this.individu()?.idEntreprise ?? '' })
      .pipe(tap((hasModele) => this.hasModele.set(hasModele)));
  }

  protected ouvrirBordereau() {
    const { id, codeProduit } = this.demande()!;
    this.telechargement.ouvrirDemande(id, codeProduit || 'bordereau.pdf');
  }

  /** A list leaves by itself where it is the only one. */
  protected recueillir(papiers: PapiersActivite, envoi: EnvoiJustif) {
    this.recueillis.push({ papiers, envoi });
    if (this.isSeule()) this.envoyerListes();
  }

  protected toutEnvoyer() {
    if (this.manque() || this.pending()) return;
    for (const liste of this.listes()) liste.envoi();
    this.envoyerListes();
  }

  private envoyerListes() {
    const envois = this.recueillis;
    this.recueillis = [];
    const date = envois.find(({ envoi }) => envoi.dateValidite);
    this.envoyer(
      envois.flatMap(({ papiers, envoi }) => toFichiersJoints(envoi.pieces, papiers.base!)),
      date && { dateValidite: date.envoi.dateValidite!, idPco: date.papiers.activite.fiscalIndividu!.idPco },
    );
  }

  protected envoyerAttestation({ base, packs }: PapiersActivite, file: readonly File[]) {
    const [pack] = packs.filter(({ flagAttestationSimplifiee }) => flagAttestationSimplifiee);
    this.envoyer(toFichiersJoints([{ pack, file }], base!));
  }

  /**
   * Sends all files in one bundle, which the request gets once it is complete. A saver who leaves the page is told the
   * end.
   */
  private envoyer(fichiers: FichierJoint[], piece?: { dateValidite: string; idPco: string }) {
    const idDs = this.reference();
    const date$ = () => (piece ? this.coordonnees.updateDateValidite({ ...piece, idDs }) : of(undefined));
    return this.joindre(
      () => date$().pipe(switchMap(() => this.upload.send(fichiers, '[a_posteriori]', { isMuet: true }))),
      () => (fichiers.every(({ file }) => isAccepte(file)) ? 'echec' : 'refuses'),
    );
  }

  /** Gives the same bundle again: the request gets it once, however often it is given. */
  protected reprendre() {
    return this.joindre(
      () => of(this.lot()),
      () => 'inconnu',
    );
  }

  /** From one tab after the other: the next one finds the papers there. */
  private async joindre(
    papiers: () => Observable<string | undefined>,
    getEchec: () => 'echec' | 'refuses' | 'inconnu',
  ) {
    if (this.pending()) return;
    this.pending.set(true);
    this.suite.set('');
    this.raison.set('');
    try {
      await seul(`papiers/${this.reference()}`, () => this.joindreSeul(papiers));
    } catch {
      this.suite.set(getEchec());
    } finally {
      this.pending.set(false);
    }
  }

  private async joindreSeul(papiers: () => Observable<string | undefined>) {
    const idDs = this.reference();
    const idOi = this.activites().at(0)?.activite.rachat?.idOi;
    const hasAnciennes = !!idOi && this.isAttestationOfferte() && this.isActivation();
    const isListe = this.isListe();
    let lot: string | undefined;
    // The documents may have come from another tab.
    await firstValueFrom(this.store.dispatch(new DemandesRequest()), { defaultValue: undefined });
    if (!this.demande() || this.isRecue()) return this.lot.set(undefined);
    const issue = await this.envois.envoyer({
      avant: () => papiers().pipe(tap((idLotUpload) => (lot = idLotUpload))),
      // The old documents go only once the new ones have arrived.
      envoyer: () =>
        (hasAnciennes ? this.demandes.deletePjInDs(idOi, isListe) : of(undefined)).pipe(
          switchMap(() => this.demandes.attachLotUpload({ idDs, idLotUpload: lot! })),
        ),
      chercher: siFait(() =>
        this.demandes
          .getDemandes()
          .pipe(map((demandes) => demandes.some((demande) => String(demande.id) === idDs && hasPapiers(demande)))),
      ),
      refus: [404],
      change: 'dossier',
      lieu: `/upload?reference=${encodeURIComponent(idDs)}`,
    });
    this.lot.set(issue?.etat === 'inconnu' ? lot : undefined);
    if (issue?.etat === 'accepte') this.isEnvoyee.set(true);
    if (issue?.etat === 'inconnu') this.suite.set('inconnu');
    if (issue?.etat === 'refuse') {
      this.suite.set('refus');
      this.raison.set(getRaison(issue.refus));
    }
  }

  /** A withdrawal is taken back with its request. */
  protected async annuler() {
    const data = { ...ANNULATION, droit: getDroitAnnulation(this.demande()) };
    if (!(await this.dialogs.open<boolean, Validation>(ValidationDialogComponent, { data }))) return;
    this.pending.set(true);
    this.suite.set('');
    const idOi = this.activites().at(0)?.activite.rachat?.idOi;
    const annulation = this.demandes.annulation(this.reference());
    // In one go, or who leaves the page meanwhile keeps half of it.
    const issue = await this.envois.envoyer({
      ...annulation,
      envoyer: () => (idOi ? this.annulerRetrait(idOi) : of(undefined)).pipe(switchMap(() => annulation.envoyer())),
      change: 'operation',
    });
    this.pending.set(false);
    if (issue?.etat === 'refuse') this.suite.set('trop_tard');
    if (issue?.etat === 'inconnu') this.suite.set('non_annulee');
    if (issue?.etat !== 'accepte') return;
    this.app.showSnackBar({ message: 'upload#ui.page.upload.annulee', opts: { duration: 5000 } });
    this.app.back();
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
