import { Component, computed, inject, viewChild } from '@angular/core';
import { IndividuState } from '@app/core/individu';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { NonNullableFormBuilder, ReactiveFormsModule } from '@angular/forms';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { PaysState } from '@app/core/parametre/pays.state';
import { getAujourdhui, getJour, transformDateToIso } from '@app/core/utils/dates';
import { transformInputToUpperCase } from '@app/shared/champs/capitales';
import { ChampDateDirective } from '@app/shared/champs/champ-date.directive';
import { ChampPaysComponent } from '@app/shared/champs/champ-pays.component';
import { JourLuComponent } from '@app/shared/champs/jour-lu.component';
import { dateValiditePiece, ValidateDateNaissance } from '@app/shared/champs/date-validators';
import { TradComponent } from '@app/shared/texte';
import { type Reprise } from '@app/shared/identite/dossier.service';
import { type PapiersChoisis } from '../dossier/changements.service';
import { Store } from '@ngxs/store';
import { FormulairePapiersComponent } from '../dossier/formulaire-papiers.component';

export interface SaisieNaissance {
  /** As typed: days are yyyy-MM-dd. */
  naissance: {
    dateNaissance: string;
    villeNaissance: string;
    codePaysNaissance: string;
    nationalite: string;
    dateValidite: string;
  };
  papiers: PapiersChoisis;
}

/** Where and when the saver was born, with an identity document if the saver has it at hand. */
@Component({
  selector: 'app-ofac-form',
  imports: [
    ChampDateDirective,
    ChampPaysComponent,
    FormulairePapiersComponent,
    JourLuComponent,
    ReactiveFormsModule,
    TradComponent,
  ],
  templateUrl: './naissance-form.component.html',
})
export class NaissanceFormComponent {
  private readonly dialog = inject<MatDialogRef<NaissanceFormComponent, SaisieNaissance>>(MatDialogRef);
  protected readonly reprise = inject<Reprise<SaisieNaissance>>(MAT_DIALOG_DATA);
  private readonly store = inject(Store);
  private readonly pays = this.store.selectSignal(PaysState.listPays);
  private readonly individu = this.store.selectSignal(IndividuState.individu);
  protected readonly papiers = viewChild(FormulairePapiersComponent);
  protected readonly minDate = '1800-01-31';
  protected readonly maxDate = getJour(getAujourdhui());
  protected readonly listes = ['codePaysNaissance', 'nationalite'] as const;

  protected readonly form = inject(NonNullableFormBuilder).group({
    dateNaissance: '',
    villeNaissance: '',
    codePaysNaissance: 'FRA',
    nationalite: 'FRA',
    dateValidite: '',
  });
  private readonly value = toSignal(this.form.valueChanges, { initialValue: this.form.value });
  /** Errors, by field. An identity document comes with the day until which it is valid. */
  protected readonly erreurs = computed(() => {
    const { dateNaissance = '', villeNaissance, dateValidite = '' } = this.value();
    return {
      dateNaissance: dateNaissance < this.minDate || !!ValidateDateNaissance({ value: dateNaissance }),
      villeNaissance: !villeNaissance?.trim(),
      // Nobody has chosen from a list that is not there.
      pays: !this.pays().length,
      dateValidite: !!this.papiers()?.hasFichiers() && !!dateValiditePiece({ value: dateValidite }),
    };
  });
  protected readonly isValide = computed(() => !Object.values(this.erreurs()).includes(true));

  constructor() {
    this.form.valueChanges.pipe(takeUntilDestroyed()).subscribe((value) => transformInputToUpperCase(value, this.form));
    this.form.patchValue(this.reprise.saisie?.naissance ?? this.getNaissance());
  }

  /** As the record has it. */
  private getNaissance() {
    const { dtNaissance, villeNaissance, codePaysNaissance, nationalite } = this.individu() ?? {};
    return {
      ...(dtNaissance && { dateNaissance: getJour(dtNaissance) }),
      ...(villeNaissance && { villeNaissance }),
      ...(codePaysNaissance && { codePaysNaissance }),
      ...(nationalite && { nationalite }),
    };
  }

  protected fermer(papiers: PapiersChoisis) {
    this.dialog.close({ naissance: this.form.getRawValue(), papiers });
  }
}

/** A document that was taken away leaves without its date. */
export const toDonneesFiscales = ({ naissance, papiers: { idLotUpload } }: SaisieNaissance) => ({
  ...naissance,
  villeNaissance: naissance.villeNaissance.trim(),
  dateNaissance: transformDateToIso(naissance.dateNaissance),
  dateValidite: idLotUpload && naissance.dateValidite ? transformDateToIso(naissance.dateValidite) : null,
  idLotUpload,
});
