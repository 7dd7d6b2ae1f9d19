/*
 * Draws a card from its inputs alone: it loads nothing, holds no state of its own and emits no
 * events. The image appears once the parent passes a source, and the name and size get a tooltip
 * with their full text. A small loader fades in while the file is being uploaded or its preview is
 * being made.
 */
import { Component, computed, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { Icon, IconComponent } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { FadeComponent } from '@client/ui-kit/motion/fade.component';
import { PreviewStatus } from '@common/protocol/chat-enums';

/**
 * Shows a document as a card: a thumbnail of its first page, if there is one, with name and size below. The
 * parent handles clicks.
 */
@Component({
  selector: 'halvio-file-card',
  imports: [FadeComponent, IconComponent, LoaderComponent, MatTooltip, TooltipIfClippedDirective],
  template: `
    @if (thumbnailSrc(); as src) {
      <img alt="" [src]="src" />
    }
    <div class="info">
      <vyn-icon [icon]="fileIcon()" />
      <div class="texts">
        <span class="name" matTooltip vynTooltipIfClipped [tooltip]="fileName()">{{ fileName() }}</span>
        <span class="detail" matTooltip vynTooltipIfClipped [tooltip]="fileSize()">{{ fileSize() }}</span>
      </div>
      <vyn-fade [isVisible]="isArriving() || isProcessing()">
        <vyn-loader
          class="small-loader"
          role="status"
          [attr.aria-label]="isArriving() ? 'Uploading' : 'Preparing preview'"
        />
      </vyn-fade>
    </div>
  `,
  styleUrls: ['./file-texts.scss', './file-card.component.scss'],
})
export class FileCardComponent {
  /**
   * Required, yet it may be undefined: the parent has to bind it, and without a source the image
   * is left out of the card.
   */
  readonly thumbnailSrc = input.required<string | undefined>();
  readonly fileName = input.required<string>();
  readonly fileIcon = input.required<Icon>();
  /** Formatted, such as "1.2 MB". */
  readonly fileSize = input.required<string>();
  readonly previewStatus = input.required<PreviewStatus>();
  /** Somebody else is still uploading the file. */
  readonly isArriving = input(false);

  /**
   * Either this or `isArriving` shows the loader. When both hold, its label says "Uploading",
   * because the template asks for `isArriving` first.
   */
  protected readonly isProcessing = computed(() => this.previewStatus() === PreviewStatus.Processing);
}
