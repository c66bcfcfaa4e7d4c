import { Component, inject } from '@angular/core';
import { UploadService } from '@app/core/documents/upload.service';
import { TradComponent } from '../../texte';

/** How far the documents under way are. */
@Component({
  selector: 'app-progression-envoi',
  imports: [TradComponent],
  template: `
    @let p = progress();
    @if (p.filesCount) {
      <p id="progression">
        <trad
          key="ui.progress_bar.upload"
          [interpolation]="{ currentFileIndex: p.currentFileIndex, FilesCount: p.filesCount }"
        />
      </p>
      <div class="jauge" role="progressbar" aria-labelledby="progression" [attr.aria-valuenow]="p.progressPercentage">
        <i [style.width.%]="p.progressPercentage"></i>
      </div>
    }
  `,
})
export class ProgressionEnvoiComponent {
  protected readonly progress = inject(UploadService).progress;
}
