import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { Router, type UrlTree } from '@angular/router';
import { NewDispositifRequest } from '@app/core/dispositifs';
import { ToastService } from '@app/core/app/toast.service';
import { Envois, getRaison, siFait } from '@app/core/envoi';
import { type Texte } from '@app/core/flux';
import { DROITS_EFFACER, getLimite, getPageBulletin, isLimitePassee } from '@app/core/operation/lettres';
import { attendReponse, getGenre, type Operation, OperationService } from '@app/core/operation';
import { optionnel } from '@app/core/utils/optionnel';
import { Store } from '@ngxs/store';
import { LexivoProvider } from '@vek/texts';
import { forkJoin, map } from 'rxjs';
import { Dialogs } from '../dialog/dialogs';
import { AttenteComponent } from '../page/attente.component';
import { CloneurPermDirective } from '../page/cloneur-perm.directive';
import { LexivoDirective, TradComponent } from '../texte';
import { JusquePipe } from '../texte/jusque.pipe';
import { InconnusComponent } from '../messages/inconnus.component';
import { TelephoneComponent } from '../messages/telephone.component';
import { ChoixEffaces } from './choix-effaces';
import { RappelChoixComponent } from './rappel-choix.component';
import { SuitesService } from './suites.service';

/** The operation, or only its id. */
export interface BulletinAModifier {
  idOp?: string;
  currentDetail?: Operation;
}

/** Opens an answered option form again, once the saver knows what that means. */
@Component({
  selector: 'app-bo-modifier',
  imports: [
    AttenteComponent,
    CloneurPermDirective,
    InconnusComponent,
    LexivoDirective,
    MatDialogModule,
    RappelChoixComponent,
    TelephoneComponent,
    TradComponent,
  ],
  templateUrl: './bo-modifier.component.html',
})
export class BoModifierComponent {
  private readonly data = inject<BulletinAModifier>(MAT_DIALOG_DATA);
  private readonly dialogs = inject(Dialogs);
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly operationService = inject(OperationService);
  private readonly envois = inject(Envois);
  private readonly autres = inject(SuitesService);
  private readonly effaces = inject(ChoixEffaces);
  private readonly jusque = inject(JusquePipe);
  private readonly lexivo = inject(LexivoProvider);
  private readonly toast = inject(ToastService);

  protected readonly droits = DROITS_EFFACER;
  protected readonly charge = rxResource({
    params: () => (this.data.currentDetail ? undefined : this.data.idOp),
    stream: ({ params }) => this.operationService.getOperation(params),
    defaultValue: this.data.currentDetail,
  });
  protected readonly detail = computed(() => (this.charge.hasValue() ? this.charge.value() : undefined));
  /** The orders that depend on this one. Absent where they could not be loaded. */
  protected readonly concomitantes = signal<Operation[] | undefined>([]);
  private readonly lettre = computed(() => {
    const detail = this.detail();
    return detail && getGenre(detail).lettre;
  });
  protected readonly isPrime = computed(() => this.lettre() === 'prime');
  private readonly page = computed(() => {
    const detail = this.detail();
    return detail && getPageBulletin(detail);
  });
  protected readonly limite = computed(() => {
    const detail = this.detail();
    return detail && getLimite(detail);
  });
  protected readonly isTropTard = computed(() => {
    const detail = this.detail();
    return !!detail && isLimitePassee(detail);
  });
  /** A letter that still waits has no choice to lose. */
  protected readonly isRepondu = computed(() => {
    const detail = this.detail();
    return !!detail && !attendReponse(detail);
  });
  /** What the former answer leaves to others. */
  protected readonly suites = signal<readonly Texte[]>([]);
  /** A choice is never deleted where no other can be made. */
  protected readonly canModify = computed(() => !!this.page() && !this.isTropTard());
  protected readonly pending = signal(false);
  protected readonly error = signal<'inconnu' | 'refus' | undefined>(undefined);
  protected readonly raison = signal('');

  constructor() {
    effect(() => {
      const detail = this.detail();
      if (detail) untracked(() => this.load(detail));
    });
  }

  /** Loads what depends on it, and the default choice. The form can be opened without them. */
  protected load(detail: Operation) {
    if (this.isRepondu())
      this.autres.load(detail).subscribe((autres) => this.suites.set(this.autres.getSuites(detail, autres, true)));
    if (!this.isPrime()) return;
    const concomitantes = this.operationService.getOperationsConcomitantes(detail.idOpeInd);
    const plans = this.store.dispatch(new NewDispositifRequest());
    forkJoin([optionnel(concomitantes), optionnel(plans)]).subscribe(([operations]) =>
      this.concomitantes.set(operations),
    );
  }

  protected async confirm() {
    const detail = this.detail();
    const page = this.page();
    if (!detail || !page || !this.canModify() || this.pending()) return;
    const adresse = this.router.createUrlTree(page);
    if (!this.isRepondu()) return this.ouvrirLettre(adresse);
    const cas = this.lettre() === 'echeance' ? 'echeanceLegale' : undefined;
    const fait: Texte = {
      key: 'ui.component.envoi.tard.efface',
      interpolation: { jusque: this.jusque.transform(this.limite()) },
    };
    this.pending.set(true);
    this.error.set(undefined);
    this.effaces.noter(detail);
    const issue = await this.envois.envoyer({
      envoyer: () => this.operationService.putRemiseEnCours(detail.idOpeInd, cas),
      chercher: siFait(() => this.operationService.getOperation(detail.idOpeInd).pipe(map(attendReponse))),
      refus: [409],
      change: 'operation',
      fait,
      lieu: this.router.serializeUrl(adresse),
    });
    this.pending.set(false);
    if (issue?.etat === 'accepte') {
      await this.ouvrirLettre(adresse);
      const message = this.lexivo.translateText(fait.key, fait.interpolation);
      void this.toast.showSnackBar(message, undefined, { duration: 10_000, isFait: true });
    } else if (issue) {
      this.raison.set(issue.etat === 'refuse' ? getRaison(issue.refus) : '');
      this.error.set(issue.etat === 'refuse' ? 'refus' : 'inconnu');
    }
  }

  private async ouvrirLettre(adresse: UrlTree) {
    // The letter's pages that told of the choice have nothing to tell any more.
    const replaceUrl = this.router.isActive(adresse, {
      paths: 'subset',
      queryParams: 'ignored',
      matrixParams: 'ignored',
      fragment: 'ignored',
    });
    await this.dialogs.closeAll();
    await this.router.navigateByUrl(adresse, { replaceUrl });
  }
}
