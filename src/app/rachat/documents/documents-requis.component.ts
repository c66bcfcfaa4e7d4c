import { Component, computed, DestroyRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { Presence } from '@app/core/app/presence.service';
import { AuthState } from '@app/core/security';
import { TemplateService } from '@app/core/template';
import { Store } from '@ngxs/store';
import { type PiecesDePack, toFichiersJoints, UploadService } from '@app/core/documents/upload.service';
import { ASignerDirective } from '@app/shared/champs/documents/a-signer.directive';
import { AttestationSimplifieeComponent } from '@app/shared/champs/documents/attestation-simplifiee.component';
import { type Choisis, UploadListePieceComponent } from '@app/shared/champs/documents/upload-liste-piece.component';
import { ProgressionEnvoiComponent } from '@app/shared/champs/upload/progression-envoi.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { TradComponent } from '@app/shared/texte';
import { tagRachat } from '../tag';
import { NomCasPipe } from '@app/shared/texte/nom-cas.pipe';
import { ReglagesInconnusComponent } from './reglages-inconnus.component';
import { RachatProvider } from '../rachat.provider';

/**
 * The papers that prove an event: one certificate where there is one, or each of them. They can also come later: with
 * `edition` the page leads back to the recap.
 */
@Component({
  selector: 'app-rachat-documents-requis',
  imports: [
    ASignerDirective,
    AttestationSimplifieeComponent,
    EtapeComponent,
    InconnusComponent,
    NomCasPipe,
    ProgressionEnvoiComponent,
    ReglagesInconnusComponent,
    TradComponent,
    UploadListePieceComponent,
  ],
  template: `<app-etape
    titre="rachat#ui.page.rachat.titre_sous_page.documents_requis"
    [retour]="isEdition ? '/rachat/recap' : undefined"
    [tag]="tag"
    [raison]="raison()"
    [pending]="pending()"
    [isDiscret]="!isEnvoye() && !hasFiles() && !isCloneur"
    [action]="isEnvoye() || hasFiles() ? 'ui.button.continuer' : 'rachat#ui.page.rachat.doc_requis.continuer_sans'"
    (suivant)="envoi()"
  >
    <p sousTitre class="doux">
      {{ provider.deblocages.base() | nomCas }}
    </p>
    @if (pending()) {
      <app-progression-envoi pied />
    }
    <app-reglages-inconnus />
    <app-inconnus
      [textes]="
        !isEnvoye() && provider.deblocages.isModeleInconnu() ? ['rachat#ui.page.rachat.doc_requis.modele_inconnu'] : []
      "
      (reessayer)="reessayerModele()"
    />
    @if (isEnvoye()) {
      <p class="message message--info" role="status"><trad key="rachat#ui.page.rachat.doc_requis.prets" /></p>
      <button type="button" class="bouton bouton--lien" (click)="provider.joindre({})">
        <trad key="rachat#ui.page.rachat.doc_requis.remplacer" />
      </button>
    } @else if (!provider.deblocages.isSansReglages()) {
      <p><trad key="rachat#ui.page.rachat.doc_requis.apres" /></p>
      <section class="carte formulaire">
        @if (isAttestation() && isActivation()) {
          <p>
            <trad
              [key]="provider.deblocages.texteAttestation()"
              fallback="rachat#ui.page.rachat.doc_requis.attestEtPj.autre"
            />
          </p>
          @if (lien(); as lien) {
            <a class="bouton" target="_blank" rel="noopener" [appASigner]="lien" [href]="lien">
              <trad key="rachat#ui.page.rachat.doc_requis.attestation_simpl_download" />
            </a>
          }
        }
        @if (provider.deblocages.isAttestationOfferte()) {
          <button type="button" class="bouton bouton--lien" [disabled]="pending()" (click)="isListe.set(!isListe())">
            <trad [key]="'rachat#ui.page.rachat.doc_requis.' + (isListe() ? 'une_attestation' : 'tous_les_papiers')" />
          </button>
        }
        @if (isAttestation() && !isActivation()) {
          <app-attestation-simplifiee
            [attestationCode]="code()"
            [uploadPending]="pending()"
            [isCloneur]="isCloneur"
            [(fichiers)]="attestation"
            (uploadFileEvent)="envoyerAttestation($event)"
          />
        } @else {
          <app-upload-liste-piece
            [packs]="packs()"
            [uploadPending]="pending()"
            [displayBoutonEnvoi]="false"
            [isCloneur]="isCloneur"
            [(choisis)]="choisis"
            (envoiJustif)="envoyer($event.pieces, isAttestation())"
          />
        }
      </section>
      @if (!provider.eligibles.isToutPrete()) {
        <p class="doux petit"><trad key="rachat#ui.page.rachat.doc_requis.plus_tard" /></p>
      }
    }
    @if (provider.deblocages.isNotairePossible()) {
      <p class="doux petit"><trad key="rachat#ui.page.rachat.doc_requis.notaire" /></p>
    }
    @if (failed() && hasFiles()) {
      <div class="message message--erreur formulaire" role="alert">
        <p><trad key="rachat#ui.page.rachat.doc_requis.echec" /></p>
        <button type="button" class="bouton bouton--clair" (click)="continuer({})">
          <trad key="rachat#ui.page.rachat.doc_requis.continuer_sans" />
        </button>
      </div>
    }
  </app-etape>`,
})
export class RachatDocumentRequisComponent {
  private readonly store = inject(Store);
  private readonly upload = inject(UploadService);
  private readonly template = inject(TemplateService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly presence = inject(Presence);
  protected readonly provider = inject(RachatProvider);
  protected readonly tag = tagRachat('documents_justificatifs');
  protected readonly isEdition = !!inject(ActivatedRoute).snapshot.queryParamMap.get('edition');

  private readonly liste = viewChild(UploadListePieceComponent);
  private readonly certificat = viewChild(AttestationSimplifieeComponent);
  protected readonly attestation = signal<readonly File[]>([]);
  protected readonly choisis = signal<Choisis>({});
  protected readonly isCloneur = this.store.selectSnapshot(AuthState.isAgentCloneur);

  protected readonly pending = signal(false);
  protected readonly failed = signal(false);
  protected readonly isEnvoye = computed(() => !!this.provider.preuve().documents?.idLotUpload);
  /** The certificate comes with the other papers that it does not replace. */
  protected readonly isActivation = this.provider.deblocages.isAttestationActive;
  protected readonly isListe = signal(false);
  protected readonly isAttestation = computed(() => this.provider.deblocages.isAttestationOfferte() && !this.isListe());

  protected readonly packs = computed(() => this.provider.deblocages.getPacks(this.isAttestation()));
  protected readonly code = computed(() => {
    const modele = this.provider.deblocages.base()?.attestationSimplifiee;
    return modele && `${modele.toLowerCase()}_pdf`;
  });
  protected readonly lien = computed(() => {
    const code = this.code();
    return code && this.template.getAddress(code);
  });

  protected readonly hasFiles = computed(() => !!this.liste()?.hasFiles() || !!this.certificat()?.fichiers().length);
  protected readonly raison = computed(() => {
    if (this.provider.deblocages.isSansReglages()) return 'ui.component.inconnus.raison';
    if (this.isEnvoye() || !this.hasFiles()) return '';
    const liste = this.liste();
    if (liste) return liste.raison();
    return this.certificat()?.isValid() ? '' : 'ui.component.envoi_papiers.refuses';
  });

  constructor() {
    // Dropped by another event, not by another amount.
    this.provider.flux.retenir('frequence', this.isListe, this.attestation, this.choisis);
  }

  /** The papers that are asked for stay, with the files chosen for them. */
  protected reessayerModele() {
    this.isListe.set(true);
    this.provider.deblocages.loadModele().subscribe();
  }

  protected envoi() {
    if (this.pending()) return;
    if (this.isEnvoye() || !this.hasFiles()) return this.continuer({});
    if (this.liste()) this.liste()!.envoi();
    else this.certificat()!.emitValidationForm();
  }

  protected envoyerAttestation(file: readonly File[]) {
    this.envoyer([{ pack: this.provider.deblocages.packAttestation()!, file }], true);
  }

  protected async envoyer(pieces: readonly PiecesDePack[], flagAttestationSimplifiee: boolean) {
    this.pending.set(true);
    this.failed.set(false);
    const fichiers = toFichiersJoints(pieces, this.provider.deblocages.base()!);
    const envoi$ = this.upload.send(fichiers, '[a_priori]', { isMuet: true });
    try {
      const idLotUpload = await this.presence.attendre(envoi$.pipe(takeUntilDestroyed(this.destroyRef)));
      this.attestation.set([]);
      this.choisis.set({});
      this.continuer({ idLotUpload, flagAttestationSimplifiee });
    } catch {
      this.failed.set(!this.raison());
    } finally {
      this.pending.set(false);
    }
  }

  protected continuer(documents: { idLotUpload?: string; flagAttestationSimplifiee?: boolean }) {
    if (!this.isEnvoye()) this.provider.joindre(documents);
    if (this.isEdition) this.provider.revenir();
    else this.provider.chemin.avancer();
  }
}
