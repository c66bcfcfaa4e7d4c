import { Component, inject, type OnInit, signal } from '@angular/core';
import { FileUploadComponent } from '@app/shared/champs/upload/file-upload.component';
import { toPieceJointe } from '@app/shared/identite/iban/iban-change-pel.component';
import { TradComponent } from '@app/shared/texte';
import { EnvoiVersement } from '../envoi-versement.service';

/** The proof of a new account follows the payment. Only the proof is sent again, and chosen again after a reload. */
@Component({
  selector: 'app-justificatif-versement',
  imports: [FileUploadComponent, TradComponent],
  template: `
    @switch (etat()) {
      @case ('envoi') {
        <p class="message message--info" role="status">
          <trad key="versement#ui.page.versement.synthese.justificatif.envoi" />
        </p>
      }
      @case ('envoye') {
        <p class="message message--succes" role="status">
          <trad key="versement#ui.page.versement.synthese.justificatif.envoye" />
        </p>
      }
      @default {
        <section class="carte formulaire">
          <p class="message message--attention" role="alert">
            <trad [key]="'versement#ui.page.versement.synthese.justificatif.' + etat()" />
          </p>
          @if (etat() === 'perdu') {
            <app-file-upload [(fichiers)]="fichiers" />
          }
          <button
            type="button"
            class="bouton bouton--clair"
            [disabled]="etat() === 'perdu' && !fichiers().length"
            (click)="envoyer()"
          >
            <trad key="versement#ui.page.versement.synthese.justificatif.envoyer" />
          </button>
        </section>
      }
    }
  `,
})
export class JustificatifComponent implements OnInit {
  private readonly envoi = inject(EnvoiVersement);
  protected readonly etat = signal<'envoi' | 'envoye' | 'echec' | 'perdu'>('envoi');
  protected readonly fichiers = signal<readonly File[]>([]);

  ngOnInit() {
    if (this.envoi.justificatif().length) this.envoyer();
    else this.etat.set('perdu');
  }

  protected async envoyer() {
    this.etat.set('envoi');
    try {
      if (this.fichiers().length) {
        this.envoi.justificatif.set(await Promise.all(this.fichiers().map(toPieceJointe)));
      }
    } catch {
      return this.etat.set('perdu');
    }
    this.envoi
      .envoyerJustificatif()
      .subscribe({ next: () => this.etat.set('envoye'), error: () => this.etat.set('echec') });
  }
}
