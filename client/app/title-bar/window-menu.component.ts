import { CdkContextMenuTrigger, CdkMenu } from '@angular/cdk/menu';
import { Component, ElementRef, inject, viewChild } from '@angular/core';

import { EditTarget } from '@client/core/desktop-bridge/edit-target';
import { ClipboardContextItemsComponent } from '@client/ui-kit/context-menu/clipboard-context-items.component';
import { LinkImageService } from '@client/ui-kit/context-menu/link-image.service';
import { SpellcheckContextService } from '@client/ui-kit/context-menu/spellcheck-context.service';

/**
 * The menu for right clicks, which the desktop runtime doesn't have. It opens wherever no element has a menu
 * of its own.
 */
@Component({
  selector: 'halvio-window-menu',
  imports: [CdkContextMenuTrigger, CdkMenu, ClipboardContextItemsComponent],
  template: `
    <span
      hidden
      #anchor
      [cdkContextMenuTriggerFor]="menu"
      (cdkContextMenuClosed)="editTarget.takeFocusBack()"
    ></span>
    <ng-template #menu>
      <menu cdkMenu class="vyn-menu" aria-label="Edit"><halvio-clipboard-context-items /></menu>
    </ng-template>
  `,
  host: { '(document:contextmenu)': 'open($event)' },
})
export class WindowMenuComponent {
  protected readonly editTarget = inject(EditTarget);
  private readonly anchor = viewChild.required<ElementRef<HTMLElement>>('anchor');

  constructor() {
    // Created here, because both have to see each right click before a menu opens.
    inject(SpellcheckContextService);
    inject(LinkImageService);
  }

  protected open(event: MouseEvent): void {
    if (event.target instanceof Element && !event.target.closest('menu')) {
      event.preventDefault();
      this.anchor().nativeElement.dispatchEvent(new MouseEvent(event.type, event));
    }
  }
}
