import { Component, input, output } from '@angular/core';
import { VideosDirective } from '../texte/videos.directive';

/** A video of the account keeper, in the player. */
@Component({
  selector: 'app-video',
  imports: [VideosDirective],
  template: `<div [appVideos]="video()">
    <video controls [attr.data-video-id]="video()" (play)="lance.emit()"></video>
  </div>`,
  styles: `
    video {
      display: block;
      width: 100%;
      aspect-ratio: 16 / 9;
      border-radius: var(--rayon-petit);
      background: var(--encre);
    }
  `,
})
export class VideoComponent {
  readonly video = input.required<string>();
  /** It starts, or goes on after a pause. */
  readonly lance = output<void>();
}
