import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { TradComponent } from '../texte';
import { VideoComponent } from './video.component';

/** Plays a video of the account keeper. The widget that opens it has loaded the texts of the title. */
@Component({
  selector: 'app-video-dialog',
  imports: [MatDialogModule, TradComponent, VideoComponent],
  template: `
    <h2 mat-dialog-title><trad [key]="data.titre" /></h2>
    <mat-dialog-content><app-video [video]="data.video" /></mat-dialog-content>
    <mat-dialog-actions>
      <button type="button" class="bouton bouton--fort" mat-dialog-close><trad key="ui.button.close" /></button>
    </mat-dialog-actions>
  `,
})
export class VideoDialogComponent {
  protected readonly data = inject<{ video: string; titre: string }>(MAT_DIALOG_DATA);
}
