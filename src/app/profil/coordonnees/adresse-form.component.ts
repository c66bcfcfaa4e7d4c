import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { NonNullableFormBuilder, ReactiveFormsModule } from '@angular/forms';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { type AdressePostale } from '@app/core/individu';
import { PaysState } from '@app/core/parametre/pays.state';
import { lireChiffres } from '@app/core/utils/chiffres';
import { ChampPaysComponent } from '@app/shared/champs/champ-pays.component';
import { transformInputToUpperCase } from '@app/shared/champs/capitales';
import { TradComponent } from '@app/shared/texte';
import { type Reprise } from '@app/shared/identite/dossier.service';
import { Store } from '@ngxs/store';
import { type PapiersChoisis } from '../dossier/changements.service';
import { FormulairePapiersComponent } from '../dossier/formulaire-papiers.component';
import { getManques, getTropLongues, isEtranger } from './adresse';

export interface SaisieAdresse {
  /** As it was typed. */
  adresse: AdressePostale;
  papiers: PapiersChoisis;
}

/** Where does the saver live now? */
@Component({
  selector: 'app-adresse-postal-form',
  imports: [ChampPaysComponent, FormulairePapiersComponent, NgTemplateOutlet, ReactiveFormsModule, TradComponent],
  templateUrl: './adresse-form.component.html',
  styles: `
    summary {
      color: var(--marque-sombre);
    }
  `,
})
export class AdresseFormComponent {
  private readonly dialog = inject<MatDialogRef<AdresseFormComponent, SaisieAdresse>>(MatDialogRef);
  protected readonly reprise = inject<Reprise<SaisieAdresse>>(MAT_DIALOG_DATA);
  protected readonly pays = inject(Store).selectSignal(PaysState.listPays);

  protected readonly form = inject(NonNullableFormBuilder).group({
    voie: '',
    complementDestinataire: '',
    complementGeographique: '',
    lieuDit: '',
    codePostal: '',
    ville: '',
    pays: 'FRANCE',
  });
  /** Lines that few addresses have. */
  protected readonly complements = ['complementGeographique', 'lieuDit'] as const;
  protected readonly hasComplement = this.complements.some((ligne) => this.reprise.saisie?.adresse[ligne]);
  private readonly value = toSignal(this.form.valueChanges, { initialValue: this.form.value });
  protected readonly isEtranger = computed(() => isEtranger(this.value().pays ?? ''));
  protected readonly manques = computed(() => getManques(this.value()));
  protected readonly tropLongues = computed((): readonly string[] => getTropLongues(this.value()));

  constructor() {
    this.form.patchValue(this.reprise.saisie?.adresse ?? {});
    this.form.valueChanges.pipe(takeUntilDestroyed()).subscribe((value) => transformInputToUpperCase(value, this.form));
  }

  protected lireCode(champ: HTMLInputElement) {
    if (!this.isEtranger() && champ.value !== lireChiffres(champ.value))
      this.form.patchValue({ codePostal: lireChiffres(champ.value) });
  }

  protected fermer(papiers: PapiersChoisis) {
    this.dialog.close({ adresse: this.form.getRawValue(), papiers });
  }
}
