import { Component, computed, DestroyRef, inject, signal, type TemplateRef, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type ChangementIban } from '@app/core/individu/iban.service';
import { filterIbanNotairePack } from '@app/core/juridique';
import { type ModeReglement } from '@app/core/rachat';
import { AuthState } from '@app/core/security';
import { type PiecesDePack, toFichiersJoints, UploadService } from '@app/core/documents/upload.service';
import { CartesChoixComponent } from '@app/shared/champs/cartes-choix.component';
import { UploadListePieceComponent } from '@app/shared/champs/documents/upload-liste-piece.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { SecurisationService } from '@app/shared/flux/securisation/securisation.service';
import { AddressComponent } from '@app/shared/identite/address.component';
import { EnvoiDossier } from '@app/shared/identite/envoi-dossier';
import { ChangementIbanService } from '@app/shared/identite/iban/changement-iban.service';
import { IbanComponent } from '@app/shared/identite/iban/iban.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { finalize } from 'rxjs';
import { tagRachat } from '../tag';
import { IndividuProvider } from '@app/core/individu/individu.provider';
import { RachatProvider } from '../rachat.provider';

/** On which account does the money arrive? */
@Component({
  selector: 'app-rachat-coordonnees',
  imports: [
    AddressComponent,
    CartesChoixComponent,
    CloneurPermDirective,
    EtapeComponent,
    IbanComponent,
    TradComponent,
    UploadListePieceComponent,
  ],
  templateUrl: './coordonnees.component.html',
})
export class RachatCoordonneesComponent {
  private readonly upload = inject(UploadService);
  private readonly changement = inject(ChangementIbanService);
  private readonly store = inject(Store);
  private readonly individu = inject(IndividuProvider);
  private readonly securisation = inject(SecurisationService);
  private readonly destroyRef = inject(DestroyRef);
  protected readonly provider = inject(RachatProvider);
  protected readonly isCloneur = this.store.selectSnapshot(AuthState.isAgentCloneur);
  protected readonly tag = tagRachat('vos_coordonnees_bancaires');

  private readonly dossier = new EnvoiDossier('compte-rachat');

  private readonly liste = viewChild(UploadListePieceComponent);
  private readonly apercu = viewChild.required<TemplateRef<unknown>>('apercu');

  private readonly reglement = this.provider.reponses().reglement;
  protected readonly mode = signal<ModeReglement>(this.provider.isNotaire() ? 'NOTAIRE' : 'PRELEV');
  /** The notary's bank details are there. */
  protected readonly isRibEnvoye = signal(this.provider.ordre().hasRibNotaire);
  protected readonly pending = signal(false);
  /** How the last change of account, or upload, ended. */
  protected readonly issue = signal<'' | 'compte_refuse' | 'compte_inconnu' | 'echec' | 'rib_echec'>('');
  protected readonly change = signal<ChangementIban | undefined>(undefined);

  protected readonly modes = (['PRELEV', 'NOTAIRE'] as const).map((valeur) => ({
    valeur,
    text: `rachat#ui.page.rachat.${valeur === 'PRELEV' ? 'reg_votre_compte' : 'reg_notaire_compte'}`,
  }));
  protected readonly isProgramme = computed(() => !!this.provider.programme.frequence());
  protected readonly packs = computed(() => filterIbanNotairePack(this.provider.deblocages.base()?.listePacks ?? []));
  protected readonly isCheque = computed(() => !this.isProgramme() && this.provider.options()?.cheque !== false);
  protected readonly raison = computed(() => {
    const cle = (raison: string) => `rachat#ui.page.rachat.raison.${raison}`;
    if (this.mode() === 'PRELEV') return this.provider.compte() || this.isCheque() ? '' : cle('compte');
    // The notary's paper goes with those of the event: some of them alone would be taken for all.
    return this.liste()?.isValid() === false ? cle('rib_notaire') : '';
  });

  protected next() {
    if (this.raison() || this.pending()) return;
    if (this.mode() === 'NOTAIRE' && !this.isRibEnvoye() && this.liste()?.hasFiles()) return this.liste()!.envoi();
    this.continuer(this.isRibEnvoye() ? this.reglement?.idLotUpload : undefined);
  }

  protected envoyerRib(pieces: readonly PiecesDePack[]) {
    this.pending.set(true);
    this.issue.set('');
    const idLotUpload = this.provider.reponses().documents?.idLotUpload;
    this.upload
      .send(toFichiersJoints(pieces, this.provider.deblocages.base()!), '[a_priori]', { isDiscret: true, idLotUpload })
      .pipe(
        finalize(() => this.pending.set(false)),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe({ next: (lot) => this.continuer(lot), error: () => this.issue.set('rib_echec') });
  }

  private continuer(idLotUpload?: string) {
    this.provider.flux.repondre({ reglement: { mode: this.mode(), ...(idLotUpload && { idLotUpload }) } });
    this.provider.chemin.avancer();
  }

  protected changerCompte() {
    return this.changement.changer({ type: 'VIR', isGeneralizationAllowed: false }, (change) => this.prouver(change));
  }

  private async prouver(change: ChangementIban) {
    this.change.set(change);
    this.pending.set(true);
    this.issue.set('');
    const { chercher, change: perime } = this.dossier.preparer('ibanVirement', '/rachat/coordonnees');
    try {
      const issue = await this.securisation.securiser(
        'MAJ_COORD_BANCAIRE',
        (proof) => this.individu.updateIban({ ...change, ...proof }),
        this.apercu(),
        { chercher, change: perime },
      );
      if (issue?.etat === 'refuse') this.issue.set('compte_refuse');
      if (issue?.etat === 'inconnu') this.issue.set('compte_inconnu');
      return issue;
    } catch {
      this.issue.set('echec');
      return 'echec' as const;
    } finally {
      this.pending.set(false);
    }
  }
}
