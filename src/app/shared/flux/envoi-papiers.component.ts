import {
  Component,
  computed,
  DestroyRef,
  inject,
  Injector,
  input,
  type OnInit,
  type ResourceRef,
  runInInjectionContext,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { type PageTag } from '@app/core/atinternet';
import { type Chercher, Envois, getRaison } from '@app/core/envoi';
import { type Flux } from '@app/core/flux';
import { type BaseJuridique, getPacksEnLigne } from '@app/core/juridique';
import { AuthState, hasDroit } from '@app/core/security';
import { type PiecesDePack, toFichiersJoints, UploadService } from '@app/core/documents/upload.service';
import { Store } from '@ngxs/store';
import { type Observable } from 'rxjs';
import { ProgressionEnvoiComponent } from '../champs/upload/progression-envoi.component';
import { type Choisis, UploadListePieceComponent } from '../champs/documents/upload-liste-piece.component';
import { AttenteComponent } from '../page/attente.component';
import { PourEpargnantComponent } from '../page/pour-epargnant.component';
import { TradComponent } from '../texte';
import { type DemandeEnregistree } from './confirmation-papiers.component';
import { type Avis, EnvoiAvisComponent } from './envoi-avis.component';
import { EtapeComponent } from './etape.component';
import { IssueEnvoiComponent } from './issue-envoi.component';
import { getDroit, PARCOURS } from './parcours';

/**
 * The step that sends a request with its papers, which takes no proof: `<app-envoi>` for what is only asked for. What the
 * saver should know stands inside. The papers, or some of them, can follow later.
 */
@Component({
  selector: 'app-envoi-papiers',
  imports: [
    AttenteComponent,
    EnvoiAvisComponent,
    EtapeComponent,
    IssueEnvoiComponent,
    PourEpargnantComponent,
    ProgressionEnvoiComponent,
    TradComponent,
    UploadListePieceComponent,
  ],
  template: `@if (flux().isEnvoye() && !pending()) {
      <app-issue-envoi [flux]="flux()" [suite]="suite()" [chercher]="chercher()" />
    } @else {
      <app-etape
        [titre]="titre()"
        [tag]="tag()"
        [raison]="obstacle()"
        [pending]="pending()"
        [isDiscret]="isSansPapiers()"
        [action]="action() || 'ui.component.envoi_papiers.' + (isSansPapiers() ? 'sans_papiers' : 'envoyer')"
        (suivant)="liste()?.envoi()"
      >
        <ng-content select="[sousTitre]" ngProjectAs="[sousTitre]" />
        @if (pending() && hasFichiers()) {
          <app-progression-envoi pied />
        }
        <app-pour-epargnant pied class="petit" />
        <app-envoi-avis [avis]="avis()" />
        <ng-content />
        @if (base()) {
          <p class="doux petit"><trad [key]="plusTard()" /></p>
          <section class="carte">
            <app-upload-liste-piece
              [packs]="packs()"
              [uploadPending]="pending()"
              [displayBoutonEnvoi]="false"
              [isCloneur]="!isPermis"
              [(choisis)]="choisis"
              (envoiJustif)="envoyerDemande($event.pieces)"
            />
          </section>
        } @else if (attente(); as attente) {
          <app-attente [de]="attente" erreur="ui.component.envoi_papiers.inconnus" />
        }
      </app-etape>
    }`,
})
export class EnvoiPapiersComponent implements OnInit {
  private readonly store = inject(Store);
  private readonly upload = inject(UploadService);
  private readonly router = inject(Router);
  private readonly destroyRef = inject(DestroyRef);
  private readonly envois = inject(Envois);
  private readonly injector = inject(Injector);

  readonly titre = input('ui.component.envoi.titre');
  readonly tag = input.required<PageTag>();

  /** The consent that is still missing. */
  readonly raison = input('');
  /** What the button does, where sending is more than asking. */
  readonly action = input('');

  readonly flux = input.required<Flux<object, DemandeEnregistree>>();
  /** Says which papers prove the request. */
  readonly base = input<BaseJuridique>();
  /** Where that has still to be found out. */
  readonly attente = input<ResourceRef<unknown>>();
  /** The consequence of sending the papers later. */
  readonly plusTard = input('ui.component.envoi_papiers.plus_tard');
  readonly envoyer = input.required<(idLotUpload?: string) => Observable<unknown>>();
  /** The address of the confirmation. */
  readonly suite = input.required<string>();
  /** Where the request shows, when its answer was lost. */
  readonly chercher = input<Chercher>();

  /** An advisor sends the papers with the right to send the request. */
  protected readonly isPermis = hasDroit(
    this.store.selectSnapshot(AuthState.authentication),
    getDroit(inject(PARCOURS).provider),
  );
  protected readonly packs = computed(() => getPacksEnLigne(this.base()?.listePacks));
  protected readonly liste = viewChild(UploadListePieceComponent);
  protected readonly choisis = signal<Choisis>({});
  protected readonly hasFichiers = computed(() => !!this.liste()?.hasFiles());
  /** The saver knows which papers it takes, and has chosen none. */
  protected readonly isSansPapiers = computed(() => !!this.base() && !this.hasFichiers());
  protected readonly pending = signal(false);
  protected readonly avis = signal<Avis | undefined>(undefined);

  protected readonly obstacle = computed(() => {
    if (!this.isPermis) return 'ui.component.envoi.conseiller';
    if (this.raison()) return this.raison();
    if (!this.base()) return 'ui.component.envoi_papiers.attente';
    const liste = this.liste();
    if (!liste?.hasFiles()) return '';
    return liste.isAccepte() ? '' : 'ui.component.envoi_papiers.refuses';
  });

  ngOnInit() {
    runInInjectionContext(this.injector, () => this.flux().retenir('envoi', this.choisis));
  }

  protected async envoyerDemande(pieces: readonly PiecesDePack[]) {
    if (this.obstacle() || this.pending()) return;
    this.pending.set(true);
    this.avis.set(undefined);
    const fichiers = toFichiersJoints(pieces, this.base()!);
    const isComplet = !!this.liste()?.isValid();
    try {
      const issue = await this.envois.envoyer({
        avant: () =>
          this.upload.send(fichiers, '[a_priori]', { isMuet: true }).pipe(takeUntilDestroyed(this.destroyRef)),
        envoyer: (idLotUpload) => this.envoyer()(idLotUpload),
        chercher: this.chercher(),
        refus: [400, 404],
        flux: this.flux(),
        signe: { isComplet },
        change: 'dossier',
      });
      if (issue?.etat === 'refuse') {
        this.avis.set({ key: 'ui.component.envoi.refus', raison: getRaison(issue.refus) });
      }
      if (issue && this.flux().isAccepte()) {
        await this.router.navigateByUrl(this.suite(), { replaceUrl: true }).catch(() => 0);
      }
    } catch {
      this.avis.set({ key: `ui.component.envoi_papiers.${this.liste()?.isAccepte() ? 'echec' : 'a_remplacer'}` });
    } finally {
      this.pending.set(false);
    }
  }
}
