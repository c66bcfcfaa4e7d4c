import { Component, computed, inject, signal } from '@angular/core';
import { getCompte } from '@app/core/individu/comptes';
import { rxResource, toSignal } from '@angular/core/rxjs-interop';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { AppProvider } from '@app/core/app/app.provider';
import { StatutCoord } from '@app/core/config';
import { Envois } from '@app/core/envoi';
import { DispositifsState } from '@app/core/dispositifs';
import { EntrepriseState, GetALLEntrepriseRequest } from '@app/core/entreprise';
import { isEntreprisePayeuse } from '@app/core/entreprise/entreprise.model';
import { IndividuState, type Mandat } from '@app/core/individu';
import { ANALYSE, getAbonnement } from '@app/core/individu/abonnements';
import { AbonnementsService } from '@app/core/individu/abonnements.service';
import { IndividuProvider } from '@app/core/individu/individu.provider';
import { PcoService } from '@app/core/individu/pco.service';
import { AuthState, hasDroit } from '@app/core/security';
import { optionnel } from '@app/core/utils/optionnel';
import { type MandatContrat } from '@app/core/versement/per.service';
import { getEmployeurVerse, VersementService } from '@app/core/versement/versement.service';
import { Store } from '@ngxs/store';
import { forkJoin, map, type Observable, throwIfEmpty } from 'rxjs';
import { InconnusComponent } from '../../messages/inconnus.component';
import { CloneurPermDirective } from '../../page/cloneur-perm.directive';
import { LexivoDirective, TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';
import { isEnVigueur } from '@app/core/individu/mandat-signe';

/** A signed direct-debit mandate: the saver's own, which can be revoked here, or that of a retirement contract. */
@Component({
  selector: 'app-mandat',
  imports: [CloneurPermDirective, FormatPipe, InconnusComponent, LexivoDirective, MatDialogModule, TradComponent],
  template: `<ng-container *lexivo="'profil'">
    <h2 mat-dialog-title><trad key="profil#ui.page.profil.donnees_bancaires.mandat.titre" /></h2>
    <mat-dialog-content>
      <ul class="lignes">
        <li>
          <trad key="profil#ui.page.profil.donnees_bancaires.mandat.statut" />
          @if (isEnVigueur(mandat())) {
            <trad key="profil#ui.page.profil.donnees_bancaires.mandat.en_vigueur" />
          } @else {
            <span>{{ mandat()?.statut }}</span>
          }
        </li>
        @if (mandat()?.dtSignature ?? debite()?.updated; as date) {
          <li>
            <trad key="profil#ui.page.profil.donnees_bancaires.mandat.date" />
            <span>{{ date | format: 'date' }}</span>
          </li>
        }
        <li>
          <trad key="profil#ui.page.profil.donnees_bancaires.mandat.rum" />
          <span>{{ mandat()?.rum }}</span>
        </li>
        <li>
          <trad key="profil#ui.page.profil.donnees_bancaires.mandat.ics" />
          <span>{{ mandat()?.ics }}</span>
        </li>
      </ul>
      <app-inconnus
        [textes]="!contrat && changements.error() ? ['profil#ui.page.profil.donnees_bancaires.mandat.inconnu'] : []"
        (reessayer)="changements.reload()"
      />
      @if (hasProgrammes()) {
        <p class="message message--attention" role="alert">
          <trad key="profil#ui.page.profil.donnees_bancaires.mandat.avertissement" />
        </p>
      } @else if (!contrat && idPco() && isPermis) {
        <p><trad key="profil#ui.page.profil.donnees_bancaires.mandat.deja_demande" /></p>
        @if (isAbonne()) {
          <p><trad key="profil#ui.page.profil.donnees_bancaires.mandat.abonnement" /></p>
        }
      }
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--clair" mat-dialog-close><trad key="ui.button.close" /></button>
      @if (!contrat && idPco(); as idPco) {
        <button
          type="button"
          class="bouton bouton--clair"
          [appCloneurPerm]="['mandat.annuler']"
          [disabled]="hasProgrammes() || pending()"
          (click)="revoquer(idPco)"
        >
          @if (pending()) {
            <span class="roue" aria-hidden="true"></span>
          }
          <trad key="profil#ui.page.profil.donnees_bancaires.mandat.revoquer" />
        </button>
      }
    </mat-dialog-actions>
  </ng-container>`,
})
export class MandatComponent {
  private readonly app = inject(AppProvider);
  private readonly envois = inject(Envois);
  private readonly provider = inject(IndividuProvider);
  private readonly versements = inject(VersementService);
  private readonly dialog = inject(MatDialogRef);
  protected readonly contrat = inject<MandatContrat | null>(MAT_DIALOG_DATA);
  private readonly store = inject(Store);
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  protected readonly isPermis = hasDroit(this.store.selectSnapshot(AuthState.authentication), 'mandat.annuler');

  protected readonly isEnVigueur = isEnVigueur;
  protected readonly debite = computed(() => (this.contrat ? undefined : getCompte(this.individu(), 'PREL')));
  protected readonly mandat = computed(() => (this.contrat ? toMandat(this.contrat) : this.debite()?.mandatDto));
  /** The change of bank details through which the mandate is revoked. */
  private readonly pcos = inject(PcoService);
  protected readonly changements = rxResource({ stream: () => this.pcos.getPco('ibanPrelevement') });
  protected readonly idPco = computed(() =>
    this.changements.hasValue()
      ? this.changements.value().find(({ statut }) => statut === StatutCoord.INTEG)?.id
      : undefined,
  );
  /** To the retirement analysis, for which the account is debited each year. Nothing waits for the answer. */
  protected readonly isAbonne = toSignal(
    optionnel(inject(AbonnementsService).getAbonnements()).pipe(
      map((abonnements = []) => getAbonnement(abonnements, ANALYSE)?.libelleStatut === 'ABONNE'),
    ),
  );
  protected readonly pending = signal(false);
  /** Payments are still planned on it, which the employer does not make. */
  protected readonly hasProgrammes = signal(false);

  /** Not while payments are planned on it. */
  protected async revoquer(idPco: string) {
    if (this.pending()) return;
    this.app.tag.click({ name: 'revoquer_mandat', type: 'action', level2: '3', chapter1: 'modifier' });
    this.pending.set(true);
    try {
      const issue = await this.envois.envoyer({ ...this.provider.revoqueMandat(idPco), avant: () => this.verifier() });
      if (issue?.etat === 'accepte') this.dialog.close();
      else if (issue?.etat === 'inconnu')
        this.app.showSnackBar({ message: 'ui.component.envoi.sans_reponse', opts: { isSort: true } });
      else if (issue) this.app.showSnackBar({});
    } catch {
      if (!this.hasProgrammes()) this.app.showSnackBar({});
    } finally {
      this.pending.set(false);
    }
  }

  private verifier(): Observable<void> {
    const entreprises$ = optionnel(this.store.dispatch(new GetALLEntrepriseRequest()));
    return forkJoin([this.versements.getVVP(), entreprises$]).pipe(
      // The saver has left.
      throwIfEmpty(),
      map(([programmes]) => {
        const payeuses = this.store.selectSnapshot(EntrepriseState.getAllEntreprises).filter(isEntreprisePayeuse);
        const plans = this.store.selectSnapshot(DispositifsState.allDispositifs);
        const isDebite = programmes.some(
          (programme) => !payeuses.some(({ idEntreprise }) => idEntreprise === getEmployeurVerse(programme, plans)),
        );
        this.hasProgrammes.set(isDebite);
        if (isDebite) throw new Error('Payments are planned on this mandate');
      }),
    );
  }
}

const toMandat = ({ rum, dateSignature, infoCreancier, libelleStatutMandat }: MandatContrat): Mandat => ({
  rum,
  ics: infoCreancier?.ics ?? '',
  statut: libelleStatutMandat,
  dtSignature: dateSignature,
});
