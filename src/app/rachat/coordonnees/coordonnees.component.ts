import { Component, computed, DestroyRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Presence } from '@app/core/app/presence.service';
import { filterIbanNotairePack } from '@app/core/juridique';
import { type CompteRachat } from '@app/core/rachat';
import { AuthState } from '@app/core/security';
import { type PiecesDePack, toFichiersJoints, UploadService } from '@app/core/documents/upload.service';
import { CartesChoixComponent, type Choix } from '@app/shared/champs/cartes-choix.component';
import { type Choisis, UploadListePieceComponent } from '@app/shared/champs/documents/upload-liste-piece.component';
import { ProgressionEnvoiComponent } from '@app/shared/champs/upload/progression-envoi.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { CompteOuChequeComponent } from '@app/shared/identite/iban/compte-ou-cheque.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { ReglagesInconnusComponent } from '../documents/reglages-inconnus.component';
import { tagRachat } from '../tag';
import { RachatProvider } from '../rachat.provider';

/** On which account does the money arrive? */
@Component({
  selector: 'app-rachat-coordonnees',
  imports: [
    CartesChoixComponent,
    CompteOuChequeComponent,
    EtapeComponent,
    InconnusComponent,
    ProgressionEnvoiComponent,
    ReglagesInconnusComponent,
    TradComponent,
    UploadListePieceComponent,
  ],
  templateUrl: './coordonnees.component.html',
})
export class RachatCoordonneesComponent {
  private readonly upload = inject(UploadService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly presence = inject(Presence);
  protected readonly provider = inject(RachatProvider);
  protected readonly isCloneur = inject(Store).selectSnapshot(AuthState.isAgentCloneur);
  protected readonly tag = tagRachat('vos_coordonnees_bancaires');

  private readonly liste = viewChild(UploadListePieceComponent);

  private readonly reglement = this.provider.preuve().reglement;
  protected readonly mode = signal(this.provider.mode());
  protected readonly choisis = signal<Choisis>({});
  /** The notary's bank details are there. */
  protected readonly isRibEnvoye = signal(this.provider.ordre().hasRibNotaire);
  protected readonly pending = signal(false);
  protected readonly failed = signal(false);

  protected readonly modes = computed(() => {
    const isCompte = this.provider.paiement.compte() || !this.provider.isCheque();
    const modes: Record<CompteRachat, Omit<Choix, 'valeur'>> = {
      PRELEV: isCompte
        ? { text: 'rachat#ui.page.rachat.reg_votre_compte', imageLink: 'rib_grey.svg' }
        : { text: 'rachat#ui.page.rachat.reg_votre_cheque', imageLink: 'check_grey.svg' },
      NOTAIRE: { text: 'rachat#ui.page.rachat.reg_notaire_compte', imageLink: 'rib_notaire.svg' },
    };
    return Object.entries(modes).map(([valeur, mode]) => ({ valeur, ...mode }));
  });
  protected readonly packs = computed(() => filterIbanNotairePack(this.provider.deblocages.base()?.listePacks ?? []));
  protected readonly raison = computed((): string => {
    if (this.provider.deblocages.isSansReglages()) return 'ui.component.inconnus.raison';
    const liste = this.liste();
    switch (this.mode()) {
      case 'PRELEV':
        return this.provider.manque();
      case 'NOTAIRE':
        // The notary's paper goes with those of the event: some of them alone would be taken for all.
        return liste?.isAccepte() && !liste.isValid()
          ? 'rachat#ui.page.rachat.raison.rib_notaire'
          : (liste?.raison() ?? '');
    }
  });

  constructor() {
    // Dropped by another event, not by another amount.
    this.provider.flux.retenir('frequence', this.mode, this.choisis);
  }

  protected next() {
    if (this.raison() || this.pending()) return;
    if (this.mode() === 'NOTAIRE' && !this.isRibEnvoye() && this.liste()?.hasFiles()) return this.liste()!.envoi();
    this.continuer(this.isRibEnvoye() ? this.reglement?.idLotUpload : undefined);
  }

  protected async envoyerRib(pieces: readonly PiecesDePack[]) {
    this.pending.set(true);
    this.failed.set(false);
    const fichiers = toFichiersJoints(pieces, this.provider.deblocages.base()!);
    const idLotUpload = this.provider.preuve().documents?.idLotUpload;
    const envoi$ = this.upload.send(fichiers, '[a_priori]', { idLotUpload, isMuet: true });
    try {
      const lot = await this.presence.attendre(envoi$.pipe(takeUntilDestroyed(this.destroyRef)));
      this.choisis.set({});
      this.continuer(lot);
    } catch {
      this.failed.set(!this.raison());
    } finally {
      this.pending.set(false);
    }
  }

  private continuer(idLotUpload?: string) {
    this.provider.prouver({ reglement: { mode: this.mode(), ...(idLotUpload && { idLotUpload }) } });
    this.provider.chemin.avancer();
  }
}
