import { Component, computed, inject, input, model, output } from '@angular/core';
import { isAccepte } from '@app/core/documents/upload.service';
import { LexivoState } from '@vek/texts';
import { API_CONFIG, path } from '@vek/calls';
import { Store } from '@ngxs/store';
import { TradComponent } from '../../texte';
import { FileUploadComponent } from '../upload/file-upload.component';
import { ASignerDirective } from './a-signer.directive';

/** A certificate to print, sign and give back, in place of all the supporting documents. The screen sends it. */
@Component({
  selector: 'app-attestation-simplifiee',
  imports: [ASignerDirective, FileUploadComponent, TradComponent],
  template: `<form class="formulaire" (submit)="validate($event)">
    @if (lien(); as lien) {
      <a class="bouton" target="_blank" rel="noopener" [appASigner]="lien" [href]="lien">
        <trad key="ui.component.upload.attestation_telecharger" />
      </a>
    }
    <p><trad key="ui.component.upload.attestation_intro" /></p>
    <app-file-upload
      [isAttendu]="!fichiers().length"
      [isCloneur]="isCloneur()"
      [pending]="uploadPending()"
      [(fichiers)]="fichiers"
    />
  </form>`,
})
export class AttestationSimplifieeComponent {
  private readonly api = inject(API_CONFIG);
  private readonly langue = inject(Store).selectSignal(LexivoState.activeLng);

  /** Name of the page that holds the certificate; without one there is nothing to download. */
  readonly attestationCode = input<string>();
  readonly isCloneur = input(false);
  readonly uploadPending = input(false);
  readonly uploadFileEvent = output<readonly File[]>();

  readonly fichiers = model<readonly File[]>([]);
  readonly isValid = computed(() => this.fichiers().every(isAccepte));
  protected readonly lien = computed(() => {
    const code = this.attestationCode();
    return code && `${this.api.url}${path`/public/external/${code}`}?locale=${this.langue()}`;
  });

  protected validate(event: Event) {
    event.preventDefault();
    this.emitValidationForm();
  }

  emitValidationForm() {
    if (this.isValid() && !this.uploadPending()) this.uploadFileEvent.emit(this.fichiers());
  }
}
