import { Component, computed, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { getAujourdhui, getJour } from '@app/core/utils/dates';
import { ChampDateDirective } from '@app/shared/champs/champ-date.directive';
import { JourLuComponent } from '@app/shared/champs/jour-lu.component';
import { ValidateDateRetraite } from '@app/shared/champs/date-validators';
import { TradComponent } from '@app/shared/texte';
import { type Reprise } from '@app/shared/identite/dossier.service';
import { type PapiersChoisis } from '../dossier/changements.service';
import { FormulairePapiersComponent } from '../dossier/formulaire-papiers.component';

export interface SaisieRetraite {
  /** yyyy-MM-dd. */
  dateRetraite: string;
  papiers: PapiersChoisis;
}

/** The day from which the saver is retired. */
@Component({
  selector: 'app-maj-retraite-form',
  imports: [ChampDateDirective, FormulairePapiersComponent, JourLuComponent, TradComponent],
  template: `
    <app-formulaire-papiers
      #papiers
      titre="profil#ui.page.profil.statut_professionnel.maj_situation.title"
      codeSousMotif="RET_GED_MAJ_DATE_RETRAITE"
      [packsCaches]="1"
      [permissions]="['dateRetraite.modifier']"
      [avecPreuve]="false"
      [reprise]="reprise"
      [isSaisieValide]="isValide()"
      (valide)="fermer($event)"
    >
      <p><trad key="profil#ui.page.profil.statut_professionnel.maj_situation.info" /></p>
      <div class="champ">
        <label for="dateRetraite"><trad key="profil#ui.page.profil.statut_professionnel.date_retraite" /></label>
        @let isFausse = isFutur() || (papiers.isTente() && !isValide());
        <input
          id="dateRetraite"
          type="date"
          aria-describedby="dateRetraite-erreur"
          [min]="minDate"
          [max]="maxDate"
          [attr.aria-invalid]="isFausse"
          [(appDate)]="date"
        />
        @if (isFausse) {
          <span id="dateRetraite-erreur" class="petit erreur" role="alert">
            <app-jour-lu [jour]="date()" /><trad
              [key]="'profil#ui.page.profil.statut_professionnel.date_' + (date() ? 'invalide' : 'manque')"
            />
          </span>
        }
      </div>
    </app-formulaire-papiers>
  `,
})
export class DateRetraiteFormComponent {
  private readonly dialog = inject<MatDialogRef<DateRetraiteFormComponent, SaisieRetraite>>(MatDialogRef);
  protected readonly reprise = inject<Reprise<SaisieRetraite>>(MAT_DIALOG_DATA);
  protected readonly minDate = '1800-01-31';
  protected readonly maxDate = getJour(getAujourdhui());

  protected readonly date = signal(this.reprise.saisie?.dateRetraite ?? '');
  protected readonly isFutur = computed(() => !!ValidateDateRetraite({ value: this.date() }));
  protected readonly isValide = computed(() => this.date() >= this.minDate && !this.isFutur());

  protected fermer(papiers: PapiersChoisis) {
    this.dialog.close({ dateRetraite: this.date(), papiers });
  }
}
