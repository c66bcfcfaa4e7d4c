import { afterRenderEffect, Directive, ElementRef, inject, input } from '@angular/core';
import { ConfigState } from '@app/core/config';
import { getScript } from '@app/core/utils/scripts';
import { Store } from '@ngxs/store';

/**
 * On an element with videos of the account keeper (`<video data-video-id>`): the player sets them up, whenever `appVideos`
 * changes. Without a player they go.
 */
@Directive({ selector: '[appVideos]' })
export class VideosDirective {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly config = inject(Store).selectSignal(ConfigState.config);

  /** The content of the element. */
  readonly appVideos = input<unknown>();

  constructor() {
    afterRenderEffect(() => {
      if (!this.appVideos()) return;
      const lecteur = this.config()?.lecteurVideo;
      for (const video of this.element.querySelectorAll('video[data-video-id]')) {
        video.id = `video${video.getAttribute('data-video-id')}`;
        if (lecteur) getScript(lecteur, video);
        else video.remove();
      }
    });
  }
}
