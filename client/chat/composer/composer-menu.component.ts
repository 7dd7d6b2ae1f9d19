import { CdkContextMenuTrigger, CdkMenu, MenuTracker } from '@angular/cdk/menu';
import {
  Component,
  DestroyRef,
  afterNextRender,
  effect,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';

import { EditTarget } from '@client/core/desktop-bridge/edit-target';
import { attachContextMenuTrigger } from '@client/ui-kit/context-menu/attach-context-menu-trigger';
import { ClipboardContextItemsComponent } from '@client/ui-kit/context-menu/clipboard-context-items.component';
import { LinkImageContextItemsComponent } from '@client/ui-kit/context-menu/link-image-context-items.component';
import { LinkImageService } from '@client/ui-kit/context-menu/link-image.service';
import { SpellcheckContextItemsComponent } from '@client/ui-kit/context-menu/spellcheck-context-items.component';
import {
  TableCommand,
  TableContextItemsComponent,
} from '@client/ui-kit/context-menu/table-context-items.component';
import { MenuAimDirective } from '@client/ui-kit/menu/menu-aim.directive';

import type { SelectedTable } from './editor/tables';

/** The composer's menu for right clicks in the desktop app; browsers have their own. */
@Component({
  selector: 'halvio-composer-menu',
  imports: [
    CdkContextMenuTrigger,
    CdkMenu,
    ClipboardContextItemsComponent,
    LinkImageContextItemsComponent,
    MenuAimDirective,
    SpellcheckContextItemsComponent,
    TableContextItemsComponent,
  ],
  template: `
    <span hidden [cdkContextMenuTriggerFor]="menu" (cdkContextMenuClosed)="editTarget.takeFocusBack()"></span>
    <ng-template #menu>
      <menu cdkMenu vynMenuAim class="vyn-menu" aria-label="Edit">
        <halvio-link-image-context-items />
        @if (linkOrImage()) {
          <hr />
        }
        <halvio-spellcheck-context-items />
        <halvio-table-context-items
          [inTable]="!!table()"
          [columnAlignment]="table()?.columnAlignment ?? null"
          (tableCommand)="tableCommand.emit($event)"
        />
        @if (table()) {
          <hr />
        }
        <halvio-clipboard-context-items />
      </menu>
    </ng-template>
  `,
})
export class ComposerMenuComponent {
  /** Right clicks inside this element open the menu. */
  readonly region = input.required<HTMLElement>();
  readonly table = input<SelectedTable>();
  readonly tableCommand = output<TableCommand>();

  protected readonly editTarget = inject(EditTarget);
  protected readonly linkOrImage = inject(LinkImageService).data;
  private readonly trigger = viewChild.required(CdkContextMenuTrigger);

  private readonly openMenu = viewChild(CdkMenu);

  constructor() {
    const tracker = inject(MenuTracker);
    const destroyRef = inject(DestroyRef);
    afterNextRender(() =>
      destroyRef.onDestroy(attachContextMenuTrigger(this.region(), this.trigger(), tracker)),
    );
    // Puts the focus into the menu, so that the arrow keys work.
    effect(() => this.openMenu()?.focusFirstItem('mouse'));
  }
}
