import { Component, inject, type Injector, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialog, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/texts';
import { firstValueFrom } from 'rxjs';

interface EditedText {
  key: string;
  ns: string;
  translation: string;
}

/** Previews another text in place of a translation; nothing is saved. */
@Component({
  selector: 'app-modal-lexivo',
  imports: [MatDialogModule],
  template: `
    <header class="dialogue__tete">
      <h2 mat-dialog-title>Lexivo</h2>
      <button type="button" class="bouton bouton--lien" aria-label="Fermer" (click)="dialog.close()">x</button>
    </header>
    <mat-dialog-content>
      <div class="champ"><label for="lexivo-key">Clé</label><input id="lexivo-key" disabled [value]="data.key" /></div>
      <div class="champ">
        <label for="lexivo-ns">Namespace</label><input id="lexivo-ns" disabled [value]="data.ns" />
      </div>
      <div class="champ">
        <label for="lexivo-value">Valeur</label>
        <textarea
          id="lexivo-value"
          name="translation"
          rows="3"
          [value]="translation()"
          (input)="translation.set($any($event.target).value)"
        ></textarea>
      </div>
      <div class="champ">
        <label for="lexivo-lang">Langue</label><input id="lexivo-lang" disabled [value]="language()" />
      </div>
    </mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--clair" (click)="dialog.close()">Fermer</button>
      <button type="button" class="bouton bouton--fort" (click)="dialog.close(translation())">
        Aperçu des changements
      </button>
    </mat-dialog-actions>
  `,
})
class ModalLexivoComponent {
  protected readonly data = inject<EditedText>(MAT_DIALOG_DATA);
  protected readonly dialog = inject<MatDialogRef<ModalLexivoComponent, string>>(MatDialogRef);
  private readonly store = inject(Store);

  protected readonly translation = signal(this.data.translation);
  protected readonly language = () => {
    const active = this.store.selectSnapshot(LexivoState.activeLng);
    return this.store.selectSnapshot(LexivoState.available).find(({ id }) => id === active)?.name;
  };
}

export function editTranslation(injector: Injector, data: EditedText): Promise<string | undefined> {
  const dialog = injector.get(MatDialog).open<ModalLexivoComponent, EditedText, string>(ModalLexivoComponent, { data });
  return firstValueFrom(dialog.afterClosed());
}
