import {
  DOCUMENT,
  DestroyRef,
  Directive,
  OnInit,
  TemplateRef,
  ViewContainerRef,
  effect,
  inject,
} from '@angular/core';

import { VynEmojiService } from './vyn-emoji.service';

/** Renders its template above everything else on the page, also above dialogs that opened later. */
@Directive({ selector: '[vynEmojiPortalHost]' })
export class EmojiPortalHostDirective implements OnInit {
  private readonly document = inject(DOCUMENT);
  private readonly template = inject<TemplateRef<unknown>>(TemplateRef);
  private readonly viewContainer = inject(ViewContainerRef);
  private readonly container = this.document.createElement('div');

  constructor() {
    this.document.querySelectorAll('.emoji-portal-container').forEach((left) => left.remove());
    this.container.className = 'emoji-portal-container';
    this.container.popover = 'manual';
    this.document.body.append(this.container);
    this.container.showPopover();

    const emojiPanel = inject(VynEmojiService);
    effect(() => {
      if (emojiPanel.openings()) {
        // The popover that was shown last lies on top.
        this.container.hidePopover();
        this.container.showPopover();
      }
    });
    // The view goes with its container of views.
    inject(DestroyRef).onDestroy(() => this.container.remove());
  }

  /** Not earlier: as long as the host itself is being put into the page, its views go where it goes. */
  ngOnInit(): void {
    const { rootNodes } = this.viewContainer.createEmbeddedView(this.template);
    this.container.append(...(rootNodes as Node[]));
  }
}
