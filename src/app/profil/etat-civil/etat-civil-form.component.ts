import { Component, inject } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { NonNullableFormBuilder, ReactiveFormsModule, Validators } from '@angular/forms';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { isActif, OrganisationEnum, OrganisationState } from '@app/core/organisation';
import { transformInputToUpperCase } from '@app/shared/champs/capitales';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { map } from 'rxjs';
import { type Reprise } from '@app/shared/identite/dossier.service';
import { type PapiersChoisis } from '../dossier/changements.service';
import { FormulairePapiersComponent } from '../dossier/formulaire-papiers.component';

export interface SaisieEtatCivil {
  identite: { civilite: 'M' | 'MME'; nom: string; prenom: string };
  papiers: PapiersChoisis;
}

/** The saver's new name, with what proves it. */
@Component({
  selector: 'app-etat-civil-form',
  imports: [FormulairePapiersComponent, ReactiveFormsModule, TradComponent, TranslatePipe],
  template: `
    <app-formulaire-papiers
      #papiers
      titre="profil#ui.page.etat_civil.maj_civil"
      [codeSousMotif]="deuxPapiers ? 'MEC_GED_MAJREF_EC_2' : 'MEC_GED_MAJREF_EC'"
      [obligatoires]="deuxPapiers"
      [reprise]="reprise"
      [isSaisieValide]="!!isValide()"
      (valide)="fermer($event)"
    >
      <div class="formulaire capitales" [formGroup]="form">
        <div class="champ">
          <label for="civilite"><trad key="profil#ui.page.profil.etat_civil.civilite" /></label>
          @let sansCivilite = papiers.isTente() && !form.value.civilite;
          <select
            id="civilite"
            formControlName="civilite"
            aria-describedby="civilite-erreur"
            [attr.aria-invalid]="sansCivilite"
          >
            <option value="" disabled>{{ 'ui.component.choix.choisir' | translate }}</option>
            <option value="MME">{{ 'profil#ui.page.etat_civil.civilite.madame' | translate }}</option>
            <option value="M">{{ 'profil#ui.page.etat_civil.civilite.monsieur' | translate }}</option>
          </select>
          @if (sansCivilite) {
            <span id="civilite-erreur" class="petit erreur" role="alert">
              <trad key="profil#ui.page.profil.etat_civil.erreur_civilite" />
            </span>
          }
        </div>
        @for (champ of champs; track champ.nom) {
          <div class="champ">
            <label [for]="champ.nom"><trad [key]="'profil#ui.page.profil.etat_civil.' + champ.nom" /></label>
            @let isVide = papiers.isTente() && !form.value[champ.nom]?.trim();
            <input
              [id]="champ.nom"
              [formControlName]="champ.nom"
              [attr.autocomplete]="champ.autocomplete"
              [attr.aria-describedby]="champ.nom + '-erreur'"
              [attr.aria-invalid]="isVide"
            />
            @if (isVide) {
              <span [id]="champ.nom + '-erreur'" class="petit erreur" role="alert">
                <trad [key]="'profil#ui.page.profil.etat_civil.erreur_' + champ.nom" />
              </span>
            }
          </div>
        }
      </div>
    </app-formulaire-papiers>
  `,
})
export class EtatCivilFormComponent {
  private readonly dialog = inject<MatDialogRef<EtatCivilFormComponent, SaisieEtatCivil>>(MatDialogRef);
  protected readonly reprise = inject<Reprise<SaisieEtatCivil>>(MAT_DIALOG_DATA);
  protected readonly deuxPapiers = isActif(
    inject(Store).selectSnapshot(
      OrganisationState.getParamOrga(OrganisationEnum.ACTIVATION_MAJ_NOM_PRENOM_2_PIECES_JUSTIF),
    )!,
  );
  protected readonly champs = [
    { nom: 'nom', autocomplete: 'family-name' },
    { nom: 'prenom', autocomplete: 'given-name' },
  ] as const;

  protected readonly form = inject(NonNullableFormBuilder).group({
    civilite: ['', Validators.required],
    nom: ['', [Validators.required, Validators.pattern(/\S/)]],
    prenom: ['', [Validators.required, Validators.pattern(/\S/)]],
  });
  protected readonly isValide = toSignal(this.form.valueChanges.pipe(map(() => this.form.valid)));

  constructor() {
    this.form.valueChanges.pipe(takeUntilDestroyed()).subscribe((value) => transformInputToUpperCase(value, this.form));
    this.form.patchValue(this.reprise.saisie?.identite ?? {});
  }

  protected fermer(papiers: PapiersChoisis) {
    const { civilite, nom, prenom } = this.form.getRawValue();
    const identite = { civilite: civilite as 'M' | 'MME', nom: nom.trim(), prenom: prenom.trim() };
    this.dialog.close({ identite, papiers });
  }
}
