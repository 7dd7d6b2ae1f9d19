import { CdkMenu } from '@angular/cdk/menu';
import { Component, inject } from '@angular/core';

import { ClipboardContextItemsComponent } from '@client/ui-kit/context-menu/clipboard-context-items.component';
import { LinkImageContextItemsComponent } from '@client/ui-kit/context-menu/link-image-context-items.component';
import { LinkImageService } from '@client/ui-kit/context-menu/link-image.service';
import { SpellcheckContextItemsComponent } from '@client/ui-kit/context-menu/spellcheck-context-items.component';

/** The composer's menu in the desktop app; browsers have their own. */
@Component({
  selector: 'halvio-composer-menu',
  imports: [
    CdkMenu,
    ClipboardContextItemsComponent,
    LinkImageContextItemsComponent,
    SpellcheckContextItemsComponent,
  ],
  template: `
    <menu cdkMenu class="vyn-menu" aria-label="Edit">
      <halvio-link-image-context-items />
      @if (linkOrImage()) {
        <hr />
      }
      <halvio-spellcheck-context-items />
      <halvio-clipboard-context-items />
    </menu>
  `,
})
export class ComposerMenuComponent {
  protected readonly linkOrImage = inject(LinkImageService).data;
}
