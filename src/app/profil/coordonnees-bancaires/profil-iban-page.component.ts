import { Component, computed, inject, signal, type TemplateRef, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MatDialogModule } from '@angular/material/dialog';
import { Envois } from '@app/core/envoi';
import { IndividuContratsPerRequest, IndividuState, type Mandat } from '@app/core/individu';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { CompteBancaireComponent } from '@app/shared/identite/iban/compte-bancaire.component';
import { IbanComponent } from '@app/shared/identite/iban/iban.component';
import { TradComponent } from '@app/shared/texte';
import { isMandatSigne } from '@app/shared/identite/mandat/mandat-signe';
import { MandatComponent } from '@app/shared/identite/mandat/mandat.component';
import { SpinnerComponent } from '@app/shared/page/spinner.component';
import { Store } from '@ngxs/store';
import { PerServices } from '@app/core/versement/per.service';
import { VersementService } from '@app/core/versement/versement.service';
import { catchError, EMPTY, filter, firstValueFrom, map, mergeMap, type Observable } from 'rxjs';
import { AppProvider } from '@app/core/app/app.provider';
import { IndividuProvider } from '@app/core/individu/individu.provider';

/** The accounts that the saver's money goes to and comes from, their mandates, and every change of them. */
@Component({
  selector: 'app-profil-iban-page',
  imports: [CompteBancaireComponent, IbanComponent, MandatComponent, MatDialogModule, SpinnerComponent, TradComponent],
  templateUrl: './profil-iban-page.component.html',
  host: { class: 'colonne' },
})
export class ProfilIbanPageComponent {
  private readonly app = inject(AppProvider);
  private readonly store = inject(Store);
  private readonly dialogs = inject(Dialogs);
  private readonly provider = inject(IndividuProvider);
  private readonly envois = inject(Envois);
  private readonly versements = inject(VersementService);
  private readonly per = inject(PerServices);

  protected readonly individu = this.store.selectSignal(IndividuState.individu);
  protected readonly isMandatSigne = computed(() =>
    isMandatSigne(this.individu()?.ibanDto?.find(({ flux }) => flux === 'PREL')),
  );
  protected readonly mandatPer = toSignal(this.getMandatPer().pipe(catchError(() => EMPTY)));

  protected readonly pending = signal(false);
  /** Payments are still planned on the mandate that the saver wants to revoke. */
  protected readonly displayAvertiss = signal(false);

  private readonly mandatBilanModal = viewChild.required<TemplateRef<unknown>>('mandatBilanModal');
  private readonly mandatPerModal = viewChild.required<TemplateRef<unknown>>('mandatPerModal');

  constructor() {
    this.tag('mes_coordonnees_bancaires', 'consulter');
  }

  /** The direct debit of the first retirement contract. */
  private getMandatPer(): Observable<Mandat & { iban: string; codeBic: string }> {
    return this.store.dispatch(new IndividuContratsPerRequest()).pipe(
      map(() => this.store.selectSnapshot(IndividuState.contratsPer)?.contrats.at(0)),
      filter((contrat) => contrat !== undefined),
      mergeMap(({ idContrat, numeroAffilieRetraite }) => this.per.getInitVersement(idContrat, numeroAffilieRetraite)),
      map(({ mandat }) => mandat),
      filter((mandat) => mandat !== undefined),
      map(({ iban, bic, rum, dateSignature, infoCreancier, libelleStatutMandat }) => ({
        iban,
        codeBic: bic,
        rum,
        ics: infoCreancier?.ics ?? '',
        statut: libelleStatutMandat,
        dtSignature: dateSignature,
      })),
    );
  }

  // Mandates

  protected seeMandat() {
    this.tag('mandat', 'consulter');
    this.dialogs.open(this.mandatBilanModal());
  }

  protected seeMandatPer() {
    this.tag('mandatPer', 'consulter');
    this.dialogs.open(this.mandatPerModal());
  }

  /** Not while payments are planned on it. */
  protected async revokeMandat(idPco: string) {
    if (this.pending()) return;
    this.app.tag.click({ name: 'revoquer_mandat', type: 'action', level2: '3', chapter1: 'modifier' });
    this.pending.set(true);
    const programmes = await firstValueFrom(this.versements.getVVP()).catch(() => undefined);
    this.displayAvertiss.set(!!programmes?.length);
    const issue = programmes?.length === 0 && (await this.envois.envoyer(this.provider.revoqueMandat(idPco)));
    this.pending.set(false);
    if (issue && issue.etat === 'accepte') this.dialogs.closeAll();
    else if (issue || !programmes) this.app.showSnackBar({});
  }

  private tag(name: string, chapter1: string, chapter2?: string) {
    this.app.setTc_vars({ name, chapter1, chapter2, level2: 3 });
  }
}
