import { Component, computed, inject, signal, type TemplateRef, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MatDialogModule } from '@angular/material/dialog';
import { StatutCoord } from '@app/core/config';
import { INDIVIDU_PROVIDER } from '@app/core/individu';
import { finalize } from 'rxjs';
import { Dialogs } from '../../dialog/dialogs';
import { CloneurPermDirective } from '../../page/cloneur-perm.directive';
import { LexivoComponent, TradComponent } from '../../texte';
import { EmailValidateComponent } from './email-validate.component';
import { EmailComponent } from './email.component';

/** Where the acknowledgement of an operation is sent; the saver can change it there and then. */
@Component({
  selector: 'app-accuse-reception-mail',
  imports: [
    CloneurPermDirective,
    EmailComponent,
    EmailValidateComponent,
    LexivoComponent,
    MatDialogModule,
    TradComponent,
  ],
  templateUrl: './accuse-reception-mail.component.html',
})
export class AccuseReceptionMailComponent {
  private readonly provider = inject(INDIVIDU_PROVIDER);
  private readonly dialogs = inject(Dialogs);
  private readonly individu = toSignal(this.provider.getIndividu());

  protected readonly email = computed(() => this.individu()?.individuProfilDto.email);
  protected readonly pending = signal(false);
  protected readonly failed = signal(false);
  private readonly emailModal = viewChild.required<TemplateRef<unknown>>('emailModal');
  private readonly emailValidationModal = viewChild.required<TemplateRef<unknown>>('emailValidationModal');

  protected openEmail() {
    this.dialogs.open(this.emailModal());
  }

  protected async openValidationModal() {
    await this.closeModal();
    if (this.individu()?.individuProfilDto.statutEmail !== StatutCoord.A_INTEG) return;
    this.failed.set(false);
    this.dialogs.open(this.emailValidationModal());
  }

  protected closeModal() {
    return this.dialogs.closeAll();
  }

  /** The saver gives up the new address. */
  protected cancelMail() {
    this.pending.set(true);
    this.failed.set(false);
    this.provider
      .cancelOperation(this.individu()!.individuProfilDto.idPcoEmail!)
      .pipe(finalize(() => this.pending.set(false)))
      .subscribe({ next: () => this.closeModal(), error: () => this.failed.set(true) });
  }
}
