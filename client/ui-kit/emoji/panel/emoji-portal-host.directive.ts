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
        // A popover that is shown again lies on top of all others.
        this.container.hidePopover();
        this.container.showPopover();
      }
    });
    // The container is removed with its host; Angular destroys the view itself.
    inject(DestroyRef).onDestroy(() => this.container.remove());
  }

  /** Moved only now, because a view that is created earlier is put beside the host when that is inserted. */
  ngOnInit(): void {
    const { rootNodes } = this.viewContainer.createEmbeddedView(this.template);
    this.container.append(...(rootNodes as Node[]));
  }
}
