import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';

import { ChatReference } from '@client/core/api/chat/chat-paths';
import { IconComponent } from '@client/ui-kit/icons';
import { InViewportDirective } from '@client/ui-kit/scroll/in-viewport.directive';

import { HalvioFilesFacade } from '../halvio-files.facade';
import { ChannelFileActions } from './channel-file-actions';
import { ChannelFileRow } from './channel-file-row';

/** Shows the thumbnail of a file, or the icon of its type. The thumbnail is loaded when the row scrolls into view. */
@Component({
  selector: 'halvio-channel-file-icon',
  imports: [IconComponent],
  hostDirectives: [{ directive: InViewportDirective, outputs: ['viewportEntered'] }],
  template: `
    @if (picture(); as picture) {
      <img alt="" draggable="false" [src]="picture" (error)="failedSrc.set(picture)" />
    } @else {
      <vyn-icon aria-hidden="true" [icon]="row().icon" />
    }
  `,
  styles: `
    :host {
      --vyn-icon-size: 24px;

      display: block;
      flex: none;
      width: 24px;
      height: 24px;
    }

    img {
      display: block;
      width: 100%;
      height: 100%;
      border-radius: var(--radius-050);
      outline: 1px solid var(--color-border-muted);
      outline-offset: -1px;
      background: var(--color-background-muted);
      object-fit: cover;
    }
  `,
  host: { '(viewportEntered)': 'isSeen.set(true)' },
})
export class ChannelFileIconComponent {
  readonly channel = input.required<ChatReference>();
  readonly row = input.required<ChannelFileRow>();

  private readonly files = inject(HalvioFilesFacade).fileMap;
  private readonly actions = inject(ChannelFileActions);

  protected readonly isSeen = signal(typeof IntersectionObserver === 'undefined');
  /** The thumbnail that the browser couldn't show. A new one is tried again. */
  protected readonly failedSrc = signal('');
  protected readonly picture = computed(() => {
    const src = this.files().get(this.row().file?.id ?? '')?.thumbnailSrc;
    return src === this.failedSrc() ? undefined : src;
  });

  constructor() {
    effect(() => {
      const [channel, row] = [this.channel(), this.row()];
      if (this.isSeen()) {
        untracked(() => void this.actions.loadThumbnail(channel, row));
      }
    });
  }
}
