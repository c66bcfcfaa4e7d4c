import { Component, inject, input, type OnInit, output, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { Envois } from '@app/core/envoi';
import { BasesJuridiquesService, getPacksEnLigne } from '@app/core/juridique';
import { type OperationPerResume } from '@app/core/operation';
import { AuthState } from '@app/core/security';
import { PerServices } from '@app/core/versement/per.service';
import { Store } from '@ngxs/store';
import { type EnvoiJustif, UploadListePieceComponent } from '../champs/documents/upload-liste-piece.component';
import { type PieceJointePer, toPieceJointe } from '../identite/iban/iban-change-pel.component';
import { AttenteComponent } from '../page/attente.component';
import { LexivoDirective, TradComponent } from '../texte';

/** The proof of a new account follows its first payment into a contract, until that is booked. Only the proof leaves here. */
@Component({
  selector: 'app-justificatif-compte',
  imports: [AttenteComponent, LexivoDirective, TradComponent, UploadListePieceComponent],
  template: `<ng-container *lexivo="'versement'">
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
          @if (etat() === 'echec') {
            <button type="button" class="bouton bouton--clair" (click)="envoyer()">
              <trad key="versement#ui.page.versement.synthese.justificatif.envoyer" />
            </button>
          } @else if (base.hasValue()) {
            <app-upload-liste-piece
              [packs]="getPacksEnLigne(base.value().listePacks)"
              [isCloneur]="isCloneur"
              (envoiJustif)="joindre($event)"
            />
          } @else {
            <app-attente [de]="base" />
          }
        </section>
      }
    }
  </ng-container>`,
})
export class JustificatifCompteComponent implements OnInit {
  private readonly per = inject(PerServices);
  private readonly envois = inject(Envois);
  private readonly bases = inject(BasesJuridiquesService);

  /** The payment that the account pays. */
  readonly operation = input.required<Pick<OperationPerResume, 'idContrat' | 'numAffilie' | 'referenceOperation'>>();
  /** Chosen already: they leave by themselves. */
  readonly pieces = input<readonly PieceJointePer[]>([]);
  readonly envoye = output();

  protected readonly isCloneur = inject(Store).selectSnapshot(AuthState.isAgentCloneur);
  protected readonly etat = signal<'envoi' | 'envoye' | 'echec' | 'perdu'>('perdu');
  /** What has to be chosen again. */
  protected readonly base = rxResource({
    params: () => this.etat() === 'perdu' || undefined,
    stream: () => this.bases.trouver('MIV_GED_MAJREF_IBAN'),
  });
  protected readonly getPacksEnLigne = getPacksEnLigne;
  private fichiers: readonly File[] = [];

  ngOnInit() {
    if (this.pieces().length) this.envoyer();
  }

  protected joindre({ pieces }: EnvoiJustif) {
    this.fichiers = pieces.flatMap(({ file }) => file);
    this.envoyer();
  }

  /** Nothing tells whether it has arrived: it can always be sent again. */
  protected async envoyer() {
    const { idContrat, numAffilie, referenceOperation } = this.operation();
    this.etat.set('envoi');
    try {
      const choisies = this.fichiers.length ? await Promise.all(this.fichiers.map(toPieceJointe)) : this.pieces();
      const issue = await this.envois.envoyer({
        envoyer: () => this.per.postUploadRib([...choisies], idContrat, numAffilie, referenceOperation),
        lieu: '/operations?filtreOp=per',
      });
      this.etat.set(issue?.etat === 'accepte' ? 'envoye' : 'echec');
      if (issue?.etat === 'accepte') this.envoye.emit();
    } catch {
      this.etat.set('perdu');
    }
  }
}
