import { Component, computed, inject, input, linkedSignal, output, signal } from '@angular/core';
import { GetPaysRequest, PaysState } from '@app/core/parametre/pays.state';
import { Store } from '@ngxs/store';
import { finalize } from 'rxjs';
import { Dialogs } from '../../dialog/dialogs';
import { type Validation, ValidationDialogComponent } from '../../dialog/validation-dialog.component';
import { SaisieCoordonneeComponent } from '../saisie-coordonnee.component';
import { LexivoComponent, TradComponent } from '../../texte';
import { TranslatePipe } from '../../texte/translate.pipe';
import { isFrancais, getSaisie, lireNumero } from './numero';
import { IndividuProvider } from '@app/core/individu/individu.provider';

const SANS_NUMERO: Validation = {
  title: 'onboarding#phone.modal.titre',
  text: 'onboarding#phone.modal.texte',
  confirm: 'onboarding#phone.modal.continuer',
};

/** Gives or changes the mobile number. A new one then waits for its code. */
@Component({
  selector: 'app-mobile-change',
  imports: [LexivoComponent, SaisieCoordonneeComponent, TradComponent],
  templateUrl: './mobile-change.component.html',
})
export class MobileChangeComponent {
  private readonly store = inject(Store);
  private readonly individu = inject(IndividuProvider);
  private readonly dialogs = inject(Dialogs);
  private readonly translate = inject(TranslatePipe);

  /** The number held, and its prefix with "+". */
  readonly originalNumberInfos = input.required<{ indicatifTelPortable: string; telPortable?: string }>();
  /** On the first visit the number held can be given again, to be confirmed, or none at all. */
  readonly onboarding = input(false);
  /** The number is saved, and the saver's record says whether a code has to confirm it. */
  readonly success = output();
  readonly skip = output();

  private readonly pays = this.store.selectSignal(PaysState.listPays);
  /** By name, in the language of the page: read once its texts are there. */
  protected readonly indicatifs = computed(() =>
    this.pays()
      .map(({ codeIso3, indicatifTelephone }) => ({
        codeIso3,
        value: `+${indicatifTelephone}`,
        nom: this.translate.transform(`quor-core:country#code.${codeIso3}`),
      }))
      .sort((a, b) => a.nom.localeCompare(b.nom)),
  );
  protected readonly indicatifActuel = computed(() => {
    const { indicatifTelPortable: indicatif } = this.originalNumberInfos();
    const nom = this.indicatifs().find(({ value }) => value === indicatif)?.nom;
    return nom ? `${nom} (${indicatif})` : indicatif;
  });
  protected readonly isMobileObligatoire = !!this.individu.individu?.individuProfilDto.flagTelPortableObligatoire;
  protected readonly userPrefix = linkedSignal(() => this.originalNumberInfos().indicatifTelPortable);
  protected readonly phone = linkedSignal(() => {
    const { indicatifTelPortable, telPortable } = this.originalNumberInfos();
    return getSaisie(indicatifTelPortable, telPortable);
  });
  protected readonly canSkip = computed(() => this.onboarding() && !this.isMobileObligatoire && !this.phone().trim());
  protected readonly pending = signal(false);
  protected readonly error = signal<string | undefined>(undefined);

  constructor() {
    // Without the list, the number keeps its prefix.
    this.store.dispatch(new GetPaysRequest()).subscribe({ error: () => undefined });
  }

  protected change(champ: typeof this.phone, saisie: string) {
    this.error.set(undefined);
    champ.set(saisie);
  }

  protected async validate() {
    if (this.canSkip()) {
      if (await this.dialogs.open(ValidationDialogComponent, { data: SANS_NUMERO })) this.skip.emit();
      return;
    }
    const numero = lireNumero(this.userPrefix(), this.phone());
    if (!numero) {
      const erreur = isFrancais(this.userPrefix()) ? 'mobile_fr_inco' : 'mobile_int_inco';
      return this.error.set(`onboarding#ui.page.onboarding.${erreur}`);
    }
    if (!this.onboarding() && numero === this.originalNumberInfos().telPortable) {
      return this.error.set('ui.page.error.not_modified');
    }
    this.save(numero);
  }

  private save(numero: string) {
    this.pending.set(true);
    this.error.set(undefined);
    this.individu
      .addMobile(numero)
      .pipe(finalize(() => this.pending.set(false)))
      .subscribe({ next: () => this.success.emit(), error: () => this.error.set('ui.page.error.generic') });
  }
}
