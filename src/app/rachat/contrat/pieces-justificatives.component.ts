import { HttpErrorResponse } from '@angular/common/http';
import { Component, computed, DestroyRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router, RouterLink } from '@angular/router';
import { RachatService } from '@app/core/rachat';
import { AuthState } from '@app/core/security';
import { Store } from '@ngxs/store';
import { type PiecesDePack, toFichiersJoints, UploadService } from '@app/core/upload/upload.service';
import { UploadListePieceComponent } from '@app/shared/champs/documents/upload-liste-piece.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { TradComponent } from '@app/shared/texte';
import { firstValueFrom, map } from 'rxjs';
import { RACHAT_PROVIDER, toDateQuery } from '../rachat.provider';
import { tagRachat } from '../tag';

/** Only these say that nothing was recorded. */
const REFUS = [400, 403, 404, 412, 422];

/** The papers of a retirement contract, then the request itself: it takes no proof. */
@Component({
  selector: 'app-pieces-justificatives',
  imports: [EtapeComponent, RouterLink, TradComponent, UploadListePieceComponent],
  template: `@if (isInconnu()) {
      <main class="page page--etroite">
        <h1><trad key="ui.component.envoi.inconnu.titre" /></h1>
        <p class="message message--attention" role="alert"><trad key="rachat#ui.page.art83.inconnu" /></p>
        <a class="bouton bouton--fort" routerLink="/dashboard"><trad key="ui.button.back_dashboard" /></a>
      </main>
    } @else {
      <app-etape
        [numero]="2"
        [total]="provider.chemin().length"
        titre="rachat#ui.page.art83.liste_pieces.titre"
        retour="/rachat/article83/documents-requis"
        [tag]="tag"
        [raison]="raison()"
        [pending]="pending()"
        action="rachat#ui.page.art83.liste_pieces.envoyer"
        (suivant)="nextButton()"
      >
        <p sousTitre class="doux">
          <trad [key]="'quor-core:base-juridique#casdeblocage.name.' + provider.base()?.codeSousMotif" />
        </p>
        <section class="carte">
          <app-upload-liste-piece
            [packs]="provider.base()?.listePacks ?? []"
            [uploadPending]="pending()"
            [displayBoutonEnvoi]="false"
            [isCloneur]="isCloneur"
            (envoiJustif)="envoyer($event.pieces)"
          />
        </section>
        <p class="doux petit"><trad key="rachat#ui.page.rachat.doc_requis.plus_tard" /></p>
        @if (failed()) {
          <p class="message message--erreur" role="alert"><trad key="rachat#ui.page.art83.echec" /></p>
        }
      </app-etape>
    }`,
})
export class PiecesJustificativesComponent {
  private readonly store = inject(Store);
  private readonly upload = inject(UploadService);
  private readonly service = inject(RachatService);
  private readonly router = inject(Router);
  private readonly destroyRef = inject(DestroyRef);
  protected readonly provider = inject(RACHAT_PROVIDER);
  protected readonly isCloneur = this.store.selectSnapshot(AuthState.isAgentCloneur);
  protected readonly tag = tagRachat('contrat_pieces');

  private readonly liste = viewChild(UploadListePieceComponent);
  protected readonly pending = signal(false);
  protected readonly failed = signal(false);
  /** The request left, here or in another tab, and nobody knows whether it arrived. */
  protected readonly isInconnu = computed(() => this.provider.flux.isEnvoye() && !this.pending());

  protected readonly raison = computed(() => {
    if (this.isCloneur) return 'rachat#ui.page.rachat.raison.conseiller';
    const liste = this.liste();
    return liste?.hasFiles() && !liste.isValid() ? 'rachat#ui.page.rachat.raison.documents' : '';
  });

  protected nextButton() {
    if (!this.raison() && !this.pending()) this.liste()?.envoi();
  }

  protected async envoyer(pieces: readonly PiecesDePack[]) {
    const { depart } = this.provider.reponses();
    const contrat = this.provider.contrat();
    if (depart?.parcours !== 'CONTRAT' || !contrat || this.pending()) return;
    this.pending.set(true);
    this.failed.set(false);
    const { flux } = this.provider;
    try {
      const fichiers = toFichiersJoints(pieces, this.provider.base()!);
      const envoi$ = this.upload.send(fichiers, '[a_priori]', { isDiscret: true });
      const lot = await firstValueFrom(
        envoi$.pipe(
          map((idLotUpload) => ({ idLotUpload })),
          takeUntilDestroyed(this.destroyRef),
        ),
        { defaultValue: undefined },
      );
      // Who has left the page has sent no request.
      if (!lot || !flux.envoyer()) return;
      const { idLotUpload } = lot;
      const demande = { idCasDeblocage: depart.idSousMotif, dateMotif: toDateQuery(depart.date), idLotUpload };
      await firstValueFrom(this.service.postRachatContrat(contrat.idContrat, contrat.numeroAffilieRetraite, demande), {
        defaultValue: undefined,
      });
      flux.accepter({
        statut: 'FIN_SAISIE',
        references: [],
        idEnts: [contrat.idEntreprise],
        montantNet: 0,
        isComplet: !!idLotUpload,
      });
      if (this.router.url.endsWith('pieces-justificatives'))
        await this.router.navigateByUrl('/rachat/article83/demande-enregistree', { replaceUrl: true });
    } catch (failure) {
      // Before it left, or when it was refused, the saver can try again.
      if (failure instanceof HttpErrorResponse && REFUS.includes(failure.status)) flux.rouvrir();
      this.failed.set(!flux.isEnvoye());
    } finally {
      this.pending.set(false);
    }
  }
}
