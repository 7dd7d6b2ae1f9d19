/*
 * Puts off loading a thumbnail until its row has been in the viewport. The host directive's event
 * sets one signal, and an effect that waits for it asks `ChannelFileActions` to load. The image
 * source isn't a result of that call: it is read from the shared file map of `HalvioFilesFacade`.
 */
import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';

import { ChatReference } from '@client/core/api/chat/chat-paths';
import { InViewportDirective } from '@client/ui-kit/scroll/in-viewport.directive';

import { HalvioFilesFacade } from '../halvio-files.facade';
import { ChannelFileActions } from './channel-file-actions';
import { ChannelFileRow } from './channel-file-row';
import { FileThumbnailComponent } from './file-thumbnail.component';

/** Shows the thumbnail of a file, or the icon of its type. The thumbnail is loaded when the row scrolls into view. */
@Component({
  selector: 'halvio-channel-file-icon',
  imports: [FileThumbnailComponent],
  hostDirectives: [{ directive: InViewportDirective, outputs: ['viewportEntered'] }],
  template: `<halvio-file-thumbnail [icon]="row().icon" [src]="src()" />`,
  styles: `
    :host {
      display: block;
      flex: none;
    }
  `,
  host: { '(viewportEntered)': 'isSeen.set(true)' },
})
export class ChannelFileIconComponent {
  readonly channel = input.required<ChatReference>();
  readonly row = input.required<ChannelFileRow>();

  private readonly files = inject(HalvioFilesFacade).fileMap;
  private readonly actions = inject(ChannelFileActions);

  /**
   * Starts as true where the platform has no IntersectionObserver, so that loading there doesn't
   * wait for an event. Nothing sets it back to false.
   */
  protected readonly isSeen = signal(typeof IntersectionObserver === 'undefined');
  protected readonly src = computed(() => this.files().get(this.row().file?.id ?? '')?.thumbnailSrc);

  constructor() {
    effect(() => {
      // Read outside `untracked`, so a new row or channel loads again after the icon was seen.
      const [channel, row] = [this.channel(), this.row()];
      if (this.isSeen()) {
        // Signals that the action reads must not become dependencies of this effect, or their
        // changes would start the load again.
        untracked(() => void this.actions.loadThumbnail(channel, row));
      }
    });
  }
}
