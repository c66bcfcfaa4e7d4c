import {
  Component,
  computed,
  inject,
  input,
  type OnDestroy,
  type OnInit,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { type Params } from '@angular/router';
import { FormulaireASignerComponent } from '../formulaire-a-signer.component';
import { AppProvider } from '@app/core/app/app.provider';
import { ToastService } from '@app/core/app/toast.service';
import {
  DemandesState,
  getDroitAnnulation,
  getTexteAnnulation,
  isChangement,
  isRachatContrat,
} from '@app/core/demandes';
import { toFichiersJoints } from '@app/core/documents/upload.service';
import { nomEmployeur } from '@app/core/entreprise/nom-employeur';
import { getDemande, getMontantConnu, getStatutRachat, type Operation } from '@app/core/operation';
import { AuthState, hasDroit } from '@app/core/security';
import { ASignerDirective, isFormulaireAOuvrir } from '@app/shared/champs/documents/a-signer.directive';
import {
  type Choisis,
  type EnvoiJustif,
  UploadListePieceComponent,
} from '@app/shared/champs/documents/upload-liste-piece.component';
import { ProgressionEnvoiComponent } from '@app/shared/champs/upload/progression-envoi.component';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '@app/shared/dialog/validation-dialog.component';
import { OrdreAFinirComponent } from '@app/shared/flux/ordre-a-finir.component';
import { RetourSyntheseComponent } from '@app/shared/flux/retour-synthese.component';
import { DossierService } from '@app/shared/identite/dossier.service';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { AnnulationService } from '@app/shared/operation/annulation.service';
import { apresOrdre } from '@app/shared/operation/apres-ordre';
import { ContexteOperationService } from '@app/shared/operation/detail/contexte-operation.service';
import { OrdresEnRouteComponent } from '@app/shared/operation/ordres-en-route.component';
import { TelechargementService } from '@app/shared/operation/telechargement.service';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { LexivoDirective, TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { Store } from '@ngxs/store';
import { EMPTY, type Observable, tap } from 'rxjs';
import { type PapiersActivite, TRANSFERT } from './activites';
import { JustificatifsProvider } from './justificatifs.provider';
import { PiecesDuesComponent } from './pieces-dues.component';
import { ResumeActiviteComponent } from './resume-activite.component';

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
  RETENTION_DISPO: { titre: 'RETENTION_DISPO', tag: 'rachat' },
};

const UPLOAD = 'upload#ui.page.upload.';
/** How it is given up. Who has just given an order would take "my request" for that. */
const ANNULATIONS = {
  demande: {
    title: 'ui.component.annulation_operation.titre',
    text: 'ui.component.annulation_operation.texte',
    confirm: `${UPLOAD}annuler`,
    fait: `${UPLOAD}annulee`,
  },
  changement: {
    title: 'ui.component.annulation_changement.titre',
    confirm: 'profil#ui.page.profil.button_annuler_demande',
    fait: 'profil#ui.page.profil.suite.annule',
  },
};

interface Saisie {
  /** The documents of each list. */
  choisis: readonly Choisis[];
  /** In place of one certificate. */
  isListe: boolean;
  isCourrier: boolean;
  dateValidite: string;
  /** Says that the documents have not left. */
  avis?: ReturnType<ToastService['showLink']>;
}

/** What was filled in when the page was left, by the id of its request. */
const gardes = new Map<string, Saisie>();

/** Completes a request that waits for papers: online, by one certificate, or by post. It can also be given up here. */
@Component({
  selector: 'app-justificatifs',
  imports: [
    ASignerDirective,
    ChargeComponent,
    FormulaireASignerComponent,
    InconnusComponent,
    LexivoDirective,
    OrdreAFinirComponent,
    OrdresEnRouteComponent,
    PiecesDuesComponent,
    ProgressionEnvoiComponent,
    ResumeActiviteComponent,
    RetourSyntheseComponent,
    SubnavComponent,
    TelephoneComponent,
    TradComponent,
    TranslatePipe,
    UploadListePieceComponent,
  ],
  providers: [JustificatifsProvider],
  templateUrl: './justificatifs.component.html',
})
export class JustificatifsComponent implements OnInit, OnDestroy {
  private readonly app = inject(AppProvider);
  private readonly dialogs = inject(Dialogs);
  private readonly toast = inject(ToastService);
  private readonly annulation = inject(AnnulationService);
  private readonly dossier = inject(DossierService);
  private readonly contexte = inject(ContexteOperationService);
  private readonly format = inject(FormatPipe);
  private readonly translate = inject(TranslatePipe);
  private readonly nomEmployeur = inject(Store).selectSignal(nomEmployeur);
  private readonly telechargement = inject(TelechargementService);
  protected readonly provider = inject(JustificatifsProvider);
  protected readonly isFormulaireAOuvrir = isFormulaireAOuvrir;

  /** The id of the request. */
  readonly reference = input.required<string>();
  private readonly session = inject(Store).selectSnapshot(AuthState.authentication);
  /** An advisor attaches the papers of an annuity or a transfer with this right, and no others. */
  protected isReserve = ({ genre }: PapiersActivite) =>
    ['GED_PER_RENTE', TRANSFERT].includes(genre)
      ? !hasDroit(this.session, 'individuOperation.valider')
      : !!this.session?.agentCloneur;
  protected readonly isCourrier = signal(false);
  /** Of several transfers each is named as on the home. */
  protected getTitre({ activite, genre }: PapiersActivite, type?: string) {
    if (genre === TRANSFERT) return `suivi#demande.${type}`;
    return `${UPLOAD}header.${isRachatContrat(activite) ? 'rachat_contrat' : (TITRES[genre]?.titre ?? 'autre')}`;
  }

  protected readonly load = (): Observable<unknown> =>
    this.provider.load(this.reference()).pipe(
      tap(() => {
        const tag = TITRES[this.provider.activites().at(0)?.genre ?? '']?.tag;
        this.app.setTc_vars({ name: tag ?? 'justificatifs', chapter1: 'envoyer_justificatifs', level2: 3 });
      }),
    );

  private readonly demandes = inject(Store).selectSignal(DemandesState.getDemandes);
  protected readonly mots = computed(() => {
    const demande = this.provider.demande();
    if (!demande || !isChangement(demande)) return ANNULATIONS.demande;
    return { ...ANNULATIONS.changement, text: getTexteAnnulation(demande, this.demandes() ?? []) };
  });

  private readonly enRoute = viewChild(OrdresEnRouteComponent);
  /**
   * Once its papers are there, nothing else may hold the money back, its day is not told below, no employer was lent it, and it
   * goes to an account.
   */
  protected readonly isSansAttente = computed(() => {
    const demande = this.provider.demande();
    const enCours = this.enRoute()?.enCours();
    if (!demande || !enCours) return false;
    const statuts = enCours.ordres
      .filter((ordre) => getDemande(ordre, [demande]))
      .map((ordre) => getStatutRachat(ordre, this.contexte.getContexteRachat(ordre, enCours.contexte)));
    const isLibre = ({ paiements, raisons }: (typeof statuts)[number]) =>
      !raisons.length && !paiements.some((paiement) => paiement.isPrete || paiement.jour || paiement.paye);
    return statuts.length > 0 && statuts.every(isLibre);
  });

  private readonly listes = viewChildren(UploadListePieceComponent);
  /** Why they can't all be sent yet. */
  protected readonly manque = computed(
    () =>
      this.listes()
        .map((liste) => liste.raison())
        .find(Boolean) ?? '',
  );
  protected readonly AUCUN: Choisis = {};
  protected readonly choisis = signal<readonly Choisis[]>([]);
  /** One list alone asks for it. */
  protected readonly dateValidite = signal('');
  private recueillis: { papiers: PapiersActivite; envoi: EnvoiJustif }[] = [];

  constructor() {
    // The withdrawal can be taken back below. Who gives the request up leaves the page.
    apresOrdre(() => (this.provider.pending() ? EMPTY : this.provider.load(this.reference())));
  }

  ngOnInit() {
    const saisie = gardes.get(this.reference());
    if (!saisie) return;
    void saisie.avis?.then((avis) => avis.dismiss());
    this.choisis.set(saisie.choisis);
    this.provider.isListe.set(saisie.isListe);
    this.isCourrier.set(saisie.isCourrier);
    this.dateValidite.set(saisie.dateValidite);
  }

  /** Who comes back finds them, and who does not is told that they have not left. */
  ngOnDestroy() {
    gardes.delete(this.reference());
    if (!this.provider.demande() || this.provider.isRecue()) return;
    const choisis = this.choisis();
    const hasFichiers = choisis.some((liste) => Object.values(liste).some(({ length }) => length));
    gardes.set(this.reference(), {
      choisis,
      isListe: this.provider.isListe(),
      isCourrier: this.isCourrier(),
      dateValidite: this.dateValidite(),
      // Those on their way tell their end, and those that may have arrived are not sent again.
      avis: hasFichiers && !this.provider.pending() && !this.provider.lot() ? this.direNonPartis() : undefined,
    });
  }

  private direNonPartis() {
    const message = this.translate.transform('ui.component.envoi.tard.papiers_choisis');
    return this.montrer(message, 'ui.component.envoi.tard.voir', '/upload', { reference: this.reference() });
  }

  protected choisir(i: number, choisis: Choisis) {
    this.choisis.update((tous) => Object.assign([...tous], { [i]: choisis }));
  }

  protected ouvrirBordereau() {
    const { id, codeProduit } = this.provider.demande()!;
    this.telechargement.ouvrirDemande(id, codeProduit || 'bordereau.pdf');
  }

  /** A list leaves by itself where it is the only one. */
  protected recueillir(papiers: PapiersActivite, envoi: EnvoiJustif) {
    this.recueillis.push({ papiers, envoi });
    if (this.provider.isSeule()) this.envoyerListes();
  }

  protected toutEnvoyer() {
    if (this.manque() || this.provider.pending()) return;
    for (const liste of this.listes()) liste.envoi();
    this.envoyerListes();
  }

  private envoyerListes() {
    const envois = this.recueillis;
    this.recueillis = [];
    const date = envois.find(({ envoi }) => envoi.dateValidite);
    this.provider.envoyer(
      envois.flatMap(({ papiers, envoi }) => toFichiersJoints(envoi.pieces, papiers.base!)),
      date && { dateValidite: date.envoi.dateValidite!, idPco: date.papiers.activite.fiscalIndividu!.idPco },
    );
  }

  protected async annuler() {
    const { fait, ...question } = this.mots();
    const retrait = this.provider.retrait();
    const hasAutres = this.provider.hasAutres();
    const suite = retrait && this.annulation.direSuite(retrait, null, this.provider.suites());
    const demande = this.provider.demande()!;
    this.provider.pending.set(true);
    const suites = await this.dossier.loadSuites(demande);
    this.provider.pending.set(false);
    const reference = !isChangement(demande) && demande.referenceDS;
    const data: Validation = {
      ...question,
      ...(reference && { text: `${UPLOAD}annuler_texte`, interpolation: { reference } }),
      ...(retrait && { text: `${UPLOAD}retrait`, interpolation: { retrait: this.nommer(retrait), suite } }),
      suites,
      droit: getDroitAnnulation(demande),
    };
    if (!(await this.dialogs.open<boolean, Validation>(ValidationDialogComponent, { data }))) return;
    if (!(await this.provider.annuler())) return;
    this.choisis.set([]);
    const dites = [
      ...(suite ? [suite] : []),
      ...suites.map(({ key, interpolation }) => this.translate.transform(key, interpolation)),
    ];
    const message = [this.translate.transform(fait), ...dites].join(' ');
    // Each of them can be cancelled there.
    if (hasAutres) void this.montrer(message, `${UPLOAD}autres`, '/operation-en-cours/remboursement');
    else this.app.showSnackBar({ message, opts: { duration: dites.length ? 0 : 5000, isFait: true } });
    this.app.back();
  }

  /** Its amount, and who had it saved. */
  private nommer(retrait: Operation): string {
    const { montant, isEstime } = getMontantConnu(retrait);
    const euros = montant && `${this.format.transform(montant, 'amount')}\u00a0€`;
    const environ = { montant: this.format.transform(montant, 'amount') };
    return [
      euros && isEstime ? this.translate.transform('ui.component.effet.environ', environ) : euros,
      this.nomEmployeur()(retrait.idEnt),
    ]
      .filter(Boolean)
      .join(', ');
  }

  private montrer(message: string, lien: string, page: string, queryParams?: Params) {
    return this.toast.showLink(
      message,
      { texte: this.translate.transform(lien), open: () => this.app.navigate([page], queryParams) },
      this.translate.transform('ui.button.close'),
    );
  }
}
