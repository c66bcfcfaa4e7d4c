import { afterRenderEffect, Component, computed, type ElementRef, inject, signal, viewChild } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { TagService } from '@app/core/atinternet';
import { type InstrumentDeclenchement, type Seuil } from '@app/core/dispositifs';
import { ChampMontantComponent } from '../champs/champ-montant.component';
import { TradComponent, TranslatePipe } from '../texte';
import { FormatPipe } from '../texte/format.pipe';

export interface SeuilDialogData {
  instruments: InstrumentDeclenchement[];
  seuil?: Seuil;
  /** The last price of a part. */
  vl?: number;
  /** Until when the order waits, where that is known. */
  fin?: Date;
  /** The flow, in the figures of use. */
  chapter1: 'retrait' | 'modifier_mes_placements';
}

/** Has an order wait until a price is reached. Closes with the threshold, "supprimer", or nothing. */
@Component({
  selector: 'app-seuil-dialog',
  imports: [ChampMontantComponent, FormatPipe, MatDialogModule, TradComponent, TranslatePipe],
  template: `
    <h2 mat-dialog-title><trad key="ui.component.seuil_fond.titre" /></h2>
    <mat-dialog-content>
      <p>
        <trad key="ui.component.seuil_fond.explication" />
        &ngsp;
        @if (data.fin; as fin) {
          <trad key="ui.component.seuil_fond.delai" [interpolation]="{ date: fin | format: 'date' }" />
        } @else {
          <trad key="ui.component.seuil_fond.sans_delai" />
        }
      </p>
      <div class="champ">
        <label for="instrument"><trad key="ui.component.seuil_fond.instrument" /></label>
        <select id="instrument" (change)="idInstrument.set($any($event.target).value)">
          @if (data.instruments.length > 1) {
            <option value=""></option>
          }
          @for (choix of data.instruments; track choix.id) {
            <option [value]="choix.id" [selected]="choix.id === idInstrument()">
              {{
                'ui.component.seuil_fond.' + (choix.type === 'VPP' ? 'prix_part_fond' : 'cours_action')
                  | translate: { libelle: choix.libelle }
              }}
              {{ 'ui.component.seuil_fond.' + (choix.sensPlancher ? 'superieur' : 'inferieur') | translate }}
            </option>
          }
        </select>
      </div>
      <div class="champ">
        <label for="seuil"><trad [key]="'ui.component.seuil_fond.' + valeur()" /></label>
        <app-champ-montant champ="seuil" decritPar="dernier-prix" [decimals]="6" [(montant)]="seuil" />
        @if (data.vl && instrument()?.type === 'VPP') {
          <span id="dernier-prix" class="doux petit">
            <trad key="ui.component.seuil_fond.dernier_prix" [interpolation]="{ vl: data.vl | format: 'vl' }" />
          </span>
        }
        @if (isAtteint()) {
          <p #atteint class="petit" role="status"><trad key="ui.component.seuil_fond.atteint" /></p>
        }
      </div>
    </mat-dialog-content>
    <mat-dialog-actions>
      @if (data.seuil) {
        <button type="button" class="bouton bouton--clair" mat-dialog-close="supprimer">
          <trad key="ui.component.seuil_fond.supprimer" />
        </button>
      } @else {
        <button type="button" class="bouton bouton--clair" mat-dialog-close><trad key="ui.button.cancel" /></button>
      }
      <button type="button" class="bouton bouton--fort" [disabled]="!instrument() || !seuil()" (click)="save()">
        <trad key="ui.button.enregistrer" />
      </button>
    </mat-dialog-actions>
  `,
})
export class SeuilDialogComponent {
  protected readonly data = inject<SeuilDialogData>(MAT_DIALOG_DATA);
  private readonly tag = inject(TagService);
  private readonly dialog = inject<MatDialogRef<SeuilDialogComponent, Seuil | 'supprimer'>>(MatDialogRef);

  /** Kept by its id: what was stored is another record of the same instrument. */
  protected readonly idInstrument = signal(
    this.data.seuil?.instrument.id ?? (this.data.instruments.length === 1 ? this.data.instruments[0].id : ''),
  );
  protected readonly instrument = computed(() => this.data.instruments.find(({ id }) => id === this.idInstrument()));
  /** Above or below: on a narrow phone the choice itself is cut before it says so. */
  protected readonly valeur = computed(() => {
    const instrument = this.instrument();
    return instrument ? `valeur_${instrument.sensPlancher ? 'superieur' : 'inferieur'}` : 'valeur';
  });
  protected readonly seuil = signal(this.data.seuil?.seuil);
  /** By the last price of the fund: that of a share is not known here. */
  protected readonly isAtteint = computed(() => {
    const [{ vl }, seuil, instrument] = [this.data, this.seuil(), this.instrument()];
    if (!vl || !seuil || instrument?.type !== 'VPP') return false;
    return instrument.sensPlancher ? vl >= seuil : vl <= seuil;
  });

  private readonly atteint = viewChild<ElementRef<HTMLElement>>('atteint');

  constructor() {
    this.compter('consulter');
    afterRenderEffect(() => this.atteint()?.nativeElement.scrollIntoView({ block: 'nearest' }));
  }

  private compter(name: string) {
    const { chapter1 } = this.data;
    this.tag.click({ name, chapter1, chapter2: 'seuil_conditionnel', level2: '2', type: 'action' });
  }

  protected save() {
    const [instrument, seuil] = [this.instrument(), this.seuil()];
    if (!instrument || !seuil) return;
    // There is nothing to wait for.
    if (this.isAtteint()) return this.dialog.close('supprimer');
    this.compter('appliquer');
    this.dialog.close({ instrument, seuil });
  }
}
