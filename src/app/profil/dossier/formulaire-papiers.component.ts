import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  type OnInit,
  output,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatDialogModule } from '@angular/material/dialog';
import { direNonParti } from '@app/core/envoi/non-parti';
import { type BaseJuridique, BasesJuridiquesService, getPacksEnLigne } from '@app/core/juridique';
import { AuthState, type Droit } from '@app/core/security';
import { isAccepte, toFichiersJoints, UploadService } from '@app/core/documents/upload.service';
import { LETTRE_PAR_LETTRE } from '@app/shared/champs/capitales';
import { FileUploadComponent } from '@app/shared/champs/upload/file-upload.component';
import { ProgressionEnvoiComponent } from '@app/shared/champs/upload/progression-envoi.component';
import { type Reprise } from '@app/shared/identite/dossier.service';
import { RepriseComponent } from '@app/shared/identite/reprise.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { finalize } from 'rxjs';
import { type PapiersChoisis } from './changements.service';

/**
 * The dialog in which a change is typed and its papers are attached: the fields stand inside. The papers leave here, once:
 * who comes back with the same ones does not send them again.
 */
@Component({
  selector: 'app-formulaire-papiers',
  providers: [LETTRE_PAR_LETTRE],
  imports: [
    CloneurPermDirective,
    FileUploadComponent,
    MatDialogModule,
    ProgressionEnvoiComponent,
    RepriseComponent,
    TradComponent,
  ],
  template: `
    <h2 mat-dialog-title><trad [key]="titre()" /></h2>
    <form novalidate (submit)="valider($event)">
      <mat-dialog-content>
        @if (droit.unAuthorized() || isReserve()) {
          <p class="message message--attention"><trad key="ui.component.envoi.conseiller" /></p>
        }
        @if (!isTente()) {
          <app-reprise [reprise]="reprise()" />
        }
        <div class="champs" [attr.inert]="pending() ? '' : null"><ng-content /></div>
        @if (isBaseFailed()) {
          <p [class]="'message message--' + (obligatoires() ? 'erreur' : 'attention')" role="alert">
            <trad [key]="'profil#ui.page.profil.papiers.indisponibles' + (obligatoires() ? '' : '_facultatifs')" />
          </p>
          <button type="button" class="bouton bouton--clair" (click)="loadBase()">
            <trad key="ui.button.reessayer" />
          </button>
        } @else if (!base()) {
          <div class="attente" style="height: 120px" aria-busy="true"></div>
        } @else if (packs().length) {
          <h3><trad key="ui.component.file_upload.titre_pieces" /></h3>
          @if (!obligatoires()) {
            <p class="doux petit"><trad key="profil#ui.page.profil.papiers.facultatifs" /></p>
          }
          @for (pack of packs(); track pack.id) {
            @if (!$first) {
              <p class="centre">
                <strong><trad key="ui.component.file_upload.et" /></strong>
              </p>
            }
            <app-file-upload
              [pack]="pack"
              [isCloneur]="isCloneur"
              [pending]="pending()"
              [fichiers]="choisis()[pack.id] ?? []"
              (fichiersChange)="choisir(pack.id, $event)"
            />
          }
        }
        @if (isTente() && manque()) {
          <p class="petit erreur" role="alert"><trad [key]="'profil#ui.page.profil.papiers.' + manque()" /></p>
        }
        @if (pending() && hasFichiers()) {
          <app-progression-envoi />
        }
      </mat-dialog-content>
      <mat-dialog-actions>
        <button type="button" class="bouton bouton--clair" data-retour (click)="quitter()">
          <trad key="ui.button.cancel" />
        </button>
        <button
          #droit="cloneurPerm"
          class="bouton bouton--fort"
          [appCloneurPerm]="permissions()"
          [avecPreuve]="avecPreuve()"
          [disabled]="pending() || !isPret() || isReserve()"
        >
          @if (pending()) {
            <span class="roue" aria-hidden="true"></span>
          }
          <trad key="ui.button.continuer" />
        </button>
      </mat-dialog-actions>
    </form>
  `,
  styles: `
    .champs {
      display: contents;
    }
  `,
})
export class FormulairePapiersComponent implements OnInit {
  private readonly store = inject(Store);
  private readonly upload = inject(UploadService);
  private readonly bases = inject(BasesJuridiquesService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly injector = inject(Injector);
  private readonly elem = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected readonly isCloneur = this.store.selectSnapshot(AuthState.isAgentCloneur);

  readonly titre = input.required<string>();
  /** The legal basis of the change, which says what papers it takes. */
  readonly codeSousMotif = input.required<string>();
  /** The first packs are not asked for online. */
  readonly packsCaches = input(0);
  /** Each pack needs a paper. */
  readonly obligatoires = input(false);
  /** Only the saver attaches papers, also where an advisor has the right to all else. */
  protected readonly isReserve = computed(() => this.isCloneur && this.obligatoires());
  readonly permissions = input<readonly Droit[]>(['individuOperation.valider']);
  /** False where the change takes no code. */
  readonly avecPreuve = input(true);
  readonly reprise = input.required<Reprise<{ papiers: PapiersChoisis }>>();
  /** False while the fields wait for what they need. */
  readonly isSaisiePrete = input(true);
  readonly isSaisieValide = input.required<boolean>();
  /** The fields are right and the papers are there, or the saver leaves the form. */
  readonly valide = output<PapiersChoisis>();

  protected readonly base = signal<BaseJuridique | undefined>(undefined);
  protected readonly packs = computed(() => getPacksEnLigne(this.base()?.listePacks.slice(this.packsCaches())));
  protected readonly isBaseFailed = signal(false);
  /** A change that needs no papers does not wait for their list. */
  protected readonly isPret = computed(
    () => this.isSaisiePrete() && (!!this.base() || (this.isBaseFailed() && !this.obligatoires())),
  );
  protected readonly choisis = linkedSignal(() => this.reprise().saisie?.papiers.choisis ?? {});
  private readonly fichiers = computed(() => Object.values(this.choisis()).flat());
  readonly hasFichiers = computed(() => this.fichiers().length > 0);
  protected readonly manque = computed(() => {
    if (!this.fichiers().every(isAccepte)) return 'refuses';
    const isComplet = this.packs().every(({ id }) => this.choisis()[id]?.length);
    return this.obligatoires() && !isComplet ? 'manquants' : '';
  });
  /** The saver tried to go on: what is missing is said from then on. */
  readonly isTente = signal(false);
  protected readonly pending = signal(false);

  constructor() {
    direNonParti(this.pending);
  }

  ngOnInit() {
    this.loadBase();
  }

  protected loadBase() {
    this.isBaseFailed.set(false);
    this.bases.trouver(this.codeSousMotif()).subscribe({
      next: (base) => this.base.set(base),
      error: () => this.isBaseFailed.set(true),
    });
  }

  protected choisir(idPack: string, fichiers: readonly File[]) {
    this.choisis.update((choisis) => ({ ...choisis, [idPack]: fichiers }));
  }

  protected quitter() {
    this.valide.emit({ choisis: this.choisis(), isQuitte: true });
  }

  protected valider(event: Event) {
    event.preventDefault();
    if (this.pending() || !this.isPret()) return;
    this.isTente.set(true);
    if (!this.isSaisieValide() || this.manque()) return this.montrerErreur();
    const choisis = this.choisis();
    const avant = this.reprise().saisie?.papiers;
    if (avant?.idLotUpload && avant.choisis === choisis && !this.reprise().isParti) return this.valide.emit(avant);
    const base = this.base();
    if (!base) return this.valide.emit({ choisis });
    this.pending.set(true);
    const pieces = this.packs().map((pack) => ({ pack, file: choisis[pack.id] ?? [] }));
    this.upload
      .send(toFichiersJoints(pieces, base), '[a_priori]')
      .pipe(
        finalize(() => this.pending.set(false)),
        takeUntilDestroyed(this.destroyRef),
      )
      // The upload says itself what went wrong.
      .subscribe({ next: (idLotUpload) => this.valide.emit({ choisis, idLotUpload }), error: () => undefined });
  }

  /** An error may stand above or below the visible part of the form, or in a block that is folded. */
  private montrerErreur() {
    const montrer = () => {
      const erreurs = [...this.elem.querySelectorAll('.erreur, .message--erreur')];
      for (const erreur of erreurs) erreur.closest('details')?.setAttribute('open', '');
      erreurs[0]?.scrollIntoView({ block: 'center' });
    };
    afterNextRender(montrer, { injector: this.injector });
  }
}
