import { Component, computed, inject, input, type OnInit, signal, type TemplateRef, viewChild } from '@angular/core';
import { MatDialogModule } from '@angular/material/dialog';
import { DemandesRequest, DemandesService, DemandesState, getDemandesParActivite } from '@app/core/demandes';
import { Envois } from '@app/core/envoi';
import { type ChangementIban, type CompteBancaire } from '@app/core/individu/iban.service';
import { type IbanFlux, IndividuState } from '@app/core/individu';
import { Store } from '@ngxs/store';
import { Dialogs } from '../../dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '../../dialog/validation-dialog.component';
import { SecurisationService } from '../../flux/securisation/securisation.service';
import { SortEnvoiComponent } from '../../flux/sort-envoi.component';
import { CloneurPermDirective } from '../../page/cloneur-perm.directive';
import { SpinnerComponent } from '../../page/spinner.component';
import { LexivoComponent, TradComponent } from '../../texte';
import { EnvoiDossier } from '../envoi-dossier';
import { isMandatSigne } from '../mandat/mandat-signe';
import { SignMandatComponent } from '../mandat/sign-mandat.component';
import { ChangementIbanService } from './changement-iban.service';
import { isGeneralizationAllowed } from './generalisation';
import { IbanComponent } from './iban.component';
import { IbanPrelevementComponent } from './iban-prelevement.component';
import { AppProvider } from '@app/core/app/app.provider';
import { IndividuProvider } from '@app/core/individu/individu.provider';

type Flux = `${IbanFlux}`;

const LIEU = '/profil/coordonnees-bancaires';

/**
 * An account of the saver, with all that can be done about it: enter, change, copy, sign, cancel a change that is
 * running. `<app-compte-bancaire flux="PREL" />`; the route binds `DemandesState` and `JuridiqueState`.
 */
@Component({
  selector: 'app-compte-bancaire',
  imports: [
    CloneurPermDirective,
    IbanComponent,
    IbanPrelevementComponent,
    LexivoComponent,
    MatDialogModule,
    SignMandatComponent,
    SortEnvoiComponent,
    SpinnerComponent,
    TradComponent,
  ],
  templateUrl: './compte-bancaire.component.html',
})
export class CompteBancaireComponent implements OnInit {
  private readonly app = inject(AppProvider);
  private readonly store = inject(Store);
  private readonly dialogs = inject(Dialogs);
  private readonly securisation = inject(SecurisationService);
  private readonly changement = inject(ChangementIbanService);
  private readonly provider = inject(IndividuProvider);
  private readonly demandesService = inject(DemandesService);
  private readonly envois = inject(Envois);

  readonly flux = input.required<Flux>();

  protected readonly individu = this.store.selectSignal(IndividuState.individu);
  protected readonly isLoaded = this.store.selectSignal(DemandesState.demandesLoaded);
  private readonly demandes = this.store.selectSignal(DemandesState.getDemandes);
  protected readonly dsIban = computed(() => getDemandesParActivite(this.demandes()));
  protected readonly compte = computed(() => this.individu()?.ibanDto?.find(({ flux }) => flux === this.flux()));

  protected readonly isASigner = computed(
    () => this.flux() === 'PREL' && !!this.compte()?.iban && !isMandatSigne(this.compte()),
  );

  protected readonly isLoadFailed = signal(false);
  protected readonly pending = signal(false);
  /** A change that could not even be proved, to be tried again. */
  protected readonly aReprendre = signal<ChangementIban | undefined>(undefined);
  protected readonly isRefuse = signal(false);
  /** A change has left, of either account, and nobody knows what became of it. */
  protected readonly envoi = new EnvoiDossier('iban');
  protected readonly isEnvoye = computed(() => this.envoi.flux.isEnvoye() && !this.pending());
  protected readonly isConcerne = computed(
    () => (this.envoi.flux.reponses().objet === 'ibanPrelevement') === (this.flux() === 'PREL'),
  );
  /** What is being confirmed. */
  protected readonly propose = signal<ChangementIban | undefined>(undefined);
  private readonly apercu = viewChild.required<TemplateRef<unknown>>('apercu');
  private readonly mandatModal = viewChild.required<TemplateRef<unknown>>('mandatModal');

  ngOnInit() {
    this.load();
  }

  protected load() {
    this.isLoadFailed.set(false);
    this.store.dispatch(new DemandesRequest()).subscribe({ error: () => this.isLoadFailed.set(true) });
  }

  protected change(type: Flux) {
    this.tagChange(type, 'formulaire_modification');
    return this.openChange(type);
  }

  /** An account that the saver has already needs its mandate only. */
  private openChange(type: Flux, compte?: CompteBancaire) {
    const isAllowed = isGeneralizationAllowed(this.individu()?.ibanDto, this.dsIban());
    return this.changement.changer({ type, isGeneralizationAllowed: isAllowed, compte }, (change) =>
      this.submit(change),
    );
  }

  protected async copy({ type, ...compte }: CompteBancaire & { type: Flux }) {
    const source = type === 'PREL' ? 'vir' : 'prel';
    const isConfirmed = await this.confirm({
      title: `profil#ui.page.profil.donnees_bancaires.modal.copie_iban_titre_${source}`,
      text: `profil#ui.page.profil.donnees_bancaires.modal.copie_iban_${source}`,
      confirm: 'ui.button.confirm',
    });
    if (!isConfirmed) return;
    if (type === 'VIR') {
      await this.submit({ ...compte, type });
      return;
    }
    this.tag('mandat', 'formulaire_modification');
    return this.openChange(type, compte);
  }

  /** Who comes back from the proof can still try again. */
  protected async reprendre(change: ChangementIban) {
    if (!(await this.submit(change))) this.aReprendre.set(change);
  }

  private async submit(change: ChangementIban) {
    this.pending.set(true);
    this.aReprendre.set(undefined);
    this.isRefuse.set(false);
    this.propose.set(change);
    this.tag('signer_mandat');
    this.tagChange(change.type, 'formulaire_confirmation');
    try {
      const issue = await this.securisation.securiser(
        'MAJ_COORD_BANCAIRE',
        (proof) => this.provider.updateIban({ ...change, ...proof }),
        this.apercu(),
        this.envoi.preparer(change.type === 'PREL' ? 'ibanPrelevement' : 'ibanVirement', LIEU),
      );
      this.isRefuse.set(issue?.etat === 'refuse');
      if (issue?.etat === 'accepte') {
        this.envoi.flux.recommencer();
        this.tagChange(change.type, 'validation_demande');
      }
      return issue;
    } catch {
      this.aReprendre.set(change);
      return 'echec' as const;
    } finally {
      this.pending.set(false);
    }
  }

  protected async cancelDemande(id: string) {
    const isConfirmed = await this.confirm({
      title: 'ui.component.annulation_operation.titre',
      text: 'ui.component.annulation_operation.texte',
      confirm: 'ui.button.confirm',
    });
    if (!isConfirmed) return;
    this.pending.set(true);
    const issue = await this.envois.envoyer({
      ...this.demandesService.annulation(id),
      lieu: LIEU,
    });
    this.pending.set(false);
    // What was found before is not there any more.
    if (issue?.etat === 'accepte') this.envoi.flux.recommencer();
    if (issue?.etat === 'refuse') this.app.showSnackBar({ message: 'profil#ui.page.profil.suite.trop_tard' });
    if (issue?.etat === 'inconnu') this.app.showSnackBar({ message: 'profil#ui.page.profil.suite.inconnu' });
  }

  protected openMandat() {
    this.tag('mandat', 'formulaire_modification');
    this.dialogs.open(this.mandatModal());
  }

  protected async signMandat() {
    if (this.pending()) return;
    this.tag('signer_mandat');
    this.pending.set(true);
    const issue = await this.envois.envoyer({ ...this.provider.createMandat(), lieu: LIEU });
    this.pending.set(false);
    if (issue?.etat === 'accepte') {
      this.tag('mandat', 'validation_demande');
      this.dialogs.closeAll();
    } else if (issue) this.app.showSnackBar({});
  }

  private confirm(data: Validation) {
    return this.dialogs.open<boolean, Validation>(ValidationDialogComponent, { data });
  }

  private tag(name: string, chapter2?: string) {
    this.app.setTc_vars({ name, chapter1: 'modifier', chapter2, level2: 3 });
  }

  private tagChange(type: ChangementIban['type'], chapter2: string) {
    this.tag(type === 'VIR' ? 'compte_de_virement' : 'compte_de_prelevement', chapter2);
  }
}
