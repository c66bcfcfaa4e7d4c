import { NgTemplateOutlet } from '@angular/common';
import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { getGroupeVise, type GroupeFonds, type ReglesAbondement } from '@app/core/versement/regles-abondement';
import { getFamille } from '@app/core/dispositifs/types';
import { LexivoDirective, TradComponent } from '../../texte';
import { FormatPipe } from '../../texte/format.pipe';

export interface ReglesDemandees {
  regle: ReglesAbondement;
  /** The plan's name. */
  titreDispositif: string;
  /** Code of the origin that the saver asked about. */
  trigger: string;
  /** Narrows it down to the group of a fund, or of a rule. */
  idFond?: string;
  idRegle?: string;
}

/** How the employer tops up what is paid into a plan, for each group of its funds. */
@Component({
  selector: 'app-regles-abondement',
  imports: [FormatPipe, LexivoDirective, MatDialogModule, NgTemplateOutlet, TradComponent],
  templateUrl: './regles-abondement.component.html',
  styles: `
    summary {
      font-weight: 600;
    }
    section + section {
      padding-top: var(--e4);
      border-top: 1px solid var(--trait);
    }
  `,
})
export class ReglesAbondementComponent {
  protected readonly data = inject<ReglesDemandees>(MAT_DIALOG_DATA);
  private readonly groupes = this.data.regle.listeAbondementGroupeFondsDto ?? [];
  private readonly vise = this.groupes.length > 1 ? getGroupeVise(this.groupes, this.data) : undefined;

  protected readonly affiches = this.vise ? [this.vise] : this.groupes;
  protected readonly isSeul = this.groupes.length === 1;
  protected readonly isOuvert = !!this.vise;
  protected readonly isTransfertPee = this.data.trigger === 'TransfertPeeVersPerco';
  private readonly famille = getFamille(this.data.regle);
  protected readonly isRetraite = this.famille === 'er';
  protected readonly isPlafonne = this.famille !== 'hes';

  constructor() {
    // Escape leaves it open, a click beside it does not.
    const dialog = inject(MatDialogRef);
    dialog.backdropClick().subscribe(() => dialog.close());
  }

  /** Why a group has no rule to read, as the end of a text's key. */
  protected getAbsence(groupe: GroupeFonds) {
    const { flagAbondementIndefini, flagSansAbondement, abondementRegleDto } = groupe;
    if (flagAbondementIndefini === 'Y' || flagSansAbondement === 'Y') return 'pasdab';
    return this.tranches(groupe).length || abondementRegleDto?.plafondRegle ? '' : 'rgentreprise';
  }

  protected tranches({ abondementRegleDto }: GroupeFonds) {
    return (abondementRegleDto?.listeAbondementRegleTrancheDto ?? []).filter(
      ({ tauxBorneTranche = 0 }) => tauxBorneTranche > 0,
    );
  }
}
