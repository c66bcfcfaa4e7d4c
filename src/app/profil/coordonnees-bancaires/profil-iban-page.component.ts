import { Component, computed, inject, signal, type TemplateRef, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MatDialogModule } from '@angular/material/dialog';
import { APP_PROVIDER } from '@app/core/app/app.model';
import { DemandesRequest, DemandesService, DemandesState, getDemandesParActivite } from '@app/core/demandes-service';
import { type ChangementIban, type CompteBancaire } from '@app/core/individu/iban.service';
import {
  type IbanFlux,
  INDIVIDU_PROVIDER,
  IndividuContratsPerRequest,
  IndividuRequest,
  IndividuState,
  type Mandat,
} from '@app/core/individu';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '@app/shared/dialog/validation-dialog.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { ChangementIbanComponent, type DemandeChangement } from '@app/shared/identite/iban/changement-iban.component';
import { isGeneralizationAllowed } from '@app/shared/identite/iban/generalisation';
import { IbanPrelevementComponent } from '@app/shared/identite/iban/iban-prelevement.component';
import { IbanComponent } from '@app/shared/identite/iban/iban.component';
import { LexivoComponent, TradComponent } from '@app/shared/texte';
import { MandatComponent } from '@app/shared/identite/mandat/mandat.component';
import { SignMandatComponent } from '@app/shared/identite/mandat/sign-mandat.component';
import { SecurisationService } from '@app/shared/flux/securisation/securisation.service';
import { SpinnerComponent } from '@app/shared/page/spinner.component';
import { SubnavComponent } from '@app/shared/page/subnav.component';
import { Store } from '@ngxs/store';
import { PerServices, VersementRachatService } from '@vek/services';
import { catchError, EMPTY, filter, finalize, map, mergeMap, type Observable, tap } from 'rxjs';

type Flux = `${IbanFlux}`;

const MANDAT_SIGNE = ['VALIDE', 'ACTIF'];

/** The accounts that the saver's money goes to and comes from, their mandates, and every change of them. */
@Component({
  selector: 'app-profil-iban-page',
  imports: [
    CloneurPermDirective,
    IbanComponent,
    IbanPrelevementComponent,
    LexivoComponent,
    MandatComponent,
    MatDialogModule,
    SignMandatComponent,
    SpinnerComponent,
    SubnavComponent,
    TradComponent,
  ],
  templateUrl: './profil-iban-page.component.html',
})
export class ProfilIbanPageComponent {
  private readonly app = inject(APP_PROVIDER);
  private readonly store = inject(Store);
  private readonly dialogs = inject(Dialogs);
  private readonly securisation = inject(SecurisationService);
  private readonly provider = inject(INDIVIDU_PROVIDER);
  private readonly demandesService = inject(DemandesService);
  private readonly versements = inject(VersementRachatService);
  private readonly per = inject(PerServices);

  protected readonly individu = this.store.selectSignal(IndividuState.individu);
  protected readonly isLoaded = this.store.selectSignal(DemandesState.demandesLoaded);
  private readonly demandes = this.store.selectSignal(DemandesState.getDemandes);
  protected readonly dsIban = computed(() => getDemandesParActivite(this.demandes()));
  protected readonly prelevement = computed(() => this.individu()?.ibanDto?.find(({ flux }) => flux === 'PREL'));
  protected readonly isMandatSigne = computed(() => MANDAT_SIGNE.includes(this.prelevement()?.mandatDto?.statut ?? ''));
  protected readonly mandatPer = toSignal(this.getMandatPer().pipe(catchError(() => EMPTY)));

  protected readonly isLoadFailed = signal(false);
  protected readonly pending = signal(false);
  /** A change that could not even be proved, to be tried again. */
  protected readonly aReprendre = signal<ChangementIban | undefined>(undefined);
  /** A change left, and nobody knows whether it arrived. */
  protected readonly isUnknown = signal(false);
  /** Payments are still planned on the mandate that the saver wants to revoke. */
  protected readonly displayAvertiss = signal(false);

  private readonly mandatModal = viewChild.required<TemplateRef<unknown>>('mandatModal');
  private readonly mandatBilanModal = viewChild.required<TemplateRef<unknown>>('mandatBilanModal');
  private readonly mandatPerModal = viewChild.required<TemplateRef<unknown>>('mandatPerModal');

  constructor() {
    this.tag('mes_coordonnees_bancaires', 'consulter');
    this.load();
  }

  protected load() {
    this.isLoadFailed.set(false);
    this.store.dispatch(new DemandesRequest()).subscribe({ error: () => this.isLoadFailed.set(true) });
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

  // Accounts

  protected change(type: Flux) {
    this.tagChange(type, 'formulaire_modification');
    return this.openChange(type);
  }

  /** An account that the saver has already needs its mandate only. */
  private async openChange(type: Flux, compte?: CompteBancaire) {
    const data: DemandeChangement = {
      type,
      isGeneralizationAllowed: isGeneralizationAllowed(this.individu()?.ibanDto, this.dsIban()),
      compte,
    };
    const change = await this.dialogs.open<ChangementIban, DemandeChangement>(ChangementIbanComponent, { data });
    if (change) await this.submit(change);
  }

  protected async copy({ type, ...compte }: CompteBancaire & { type: Flux }) {
    const source = type === 'PREL' ? 'vir' : 'prel';
    const data: Validation = {
      title: `profil#ui.page.profil.donnees_bancaires.modal.copie_iban_titre_${source}`,
      text: `profil#ui.page.profil.donnees_bancaires.modal.copie_iban_${source}`,
      confirm: 'ui.button.confirm',
    };
    if (!(await this.dialogs.open<boolean, Validation>(ValidationDialogComponent, { data }))) return;
    if (type === 'VIR') return this.submit({ ...compte, type });
    this.tag('mandat', 'modifier', 'formulaire_modification');
    return this.openChange(type, compte);
  }

  protected async submit(change: ChangementIban) {
    this.pending.set(true);
    this.aReprendre.set(undefined);
    this.isUnknown.set(false);
    this.tag('signer_mandat', 'modifier');
    this.tagChange(change.type, 'formulaire_confirmation');
    try {
      const issue = await this.securisation.securiser('MAJ_COORD_BANCAIRE', (proof) =>
        this.provider.updateIban({ ...change, ...proof }),
      );
      if (!issue) return;
      if (issue.etat === 'accepte') this.tagChange(change.type, 'validation_demande');
      if (issue.etat === 'refuse') this.aReprendre.set(change);
      if (issue.etat === 'inconnu') this.reloadUnknown();
      this.load();
    } catch {
      this.aReprendre.set(change);
    } finally {
      this.pending.set(false);
    }
  }

  private reloadUnknown() {
    this.isUnknown.set(true);
    this.store.dispatch(new IndividuRequest(true)).subscribe({ error: () => undefined });
  }

  protected async cancelDemande(id: string) {
    const data: Validation = {
      title: 'ui.component.annulation_operation.titre',
      text: 'ui.component.annulation_operation.texte',
      confirm: 'ui.button.confirm',
    };
    if (!(await this.dialogs.open<boolean, Validation>(ValidationDialogComponent, { data }))) return;
    this.run(this.demandesService.cancelDemande(id)).subscribe(() => {
      this.load();
      this.store.dispatch(new IndividuRequest(true)).subscribe({ error: () => undefined });
    });
  }

  // Mandates

  protected openMandat() {
    this.tag('mandat', 'modifier', 'formulaire_modification');
    this.dialogs.open(this.mandatModal());
  }

  protected seeMandat() {
    this.tag('mandat', 'consulter');
    this.dialogs.open(this.mandatBilanModal());
  }

  protected seeMandatPer() {
    this.tag('mandatPer', 'consulter');
    this.dialogs.open(this.mandatPerModal());
  }

  protected signMandat() {
    this.tag('signer_mandat', 'modifier');
    this.run(this.provider.createMandat()).subscribe(() => {
      this.tag('mandat', 'modifier', 'validation_demande');
      this.dialogs.closeAll();
    });
  }

  /** Not while payments are planned on it. */
  protected revokeMandat(idPco: string) {
    this.app.tag.click({ name: 'revoquer_mandat', type: 'action', level2: '3', chapter1: 'modifier' });
    const revocation$ = this.versements.getVVP().pipe(
      tap((programmes) => this.displayAvertiss.set(programmes.length > 0)),
      mergeMap((programmes) => (programmes.length ? EMPTY : this.provider.revoqueMandat(idPco))),
    );
    this.run(revocation$).subscribe(() => this.dialogs.closeAll());
  }

  /** Shows the wait, and the failure. */
  private run<T>(call$: Observable<T>): Observable<T> {
    this.pending.set(true);
    return call$.pipe(
      finalize(() => this.pending.set(false)),
      catchError(() => {
        this.app.showSnackBar({});
        return EMPTY;
      }),
    );
  }

  private tag(name: string, chapter1: string, chapter2?: string) {
    this.app.setTc_vars({ name, chapter1, chapter2, level2: 3 });
  }

  private tagChange(type: ChangementIban['type'], chapter2: string) {
    this.tag(type === 'VIR' ? 'compte_de_virement' : 'compte_de_prelevement', 'modifier', chapter2);
  }
}
