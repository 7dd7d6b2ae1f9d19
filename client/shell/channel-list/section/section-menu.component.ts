import { CdkMenu, CdkMenuItem } from '@angular/cdk/menu';
import { Component, computed, inject, input } from '@angular/core';

import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { Delete_Outline, Edit_Outline, Plus } from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { ConversationKind } from '@common/protocol/chat-enums';
import { ChatSection } from '@common/protocol/chat-records';

import { ShellDialogs } from '../../dialogs/shell-dialogs';
import { SpaceSections } from './space-sections';

/** The menu of a section. Built-in sections can't be changed. */
@Component({
  selector: 'halvio-section-menu',
  imports: [CdkMenu, CdkMenuItem, ListItemComponent],
  template: `
    <menu cdkMenu class="vyn-menu" [attr.aria-label]="section().name">
      @if (sections().canCreate()) {
        <li cdkMenuItem [icon]="icons.Plus" (cdkMenuItemTriggered)="create()">
          {{ isChannels() ? 'New channel' : 'New message' }}
        </li>
      }
      @if (!section().isDefault) {
        <li cdkMenuItem [icon]="icons.Edit_Outline" (cdkMenuItemTriggered)="rename()">Rename section</li>
        <li cdkMenuItem [icon]="icons.Delete_Outline" (cdkMenuItemTriggered)="delete()">Delete section</li>
      }
    </menu>
  `,
})
export class SectionMenuComponent {
  readonly section = input.required<ChatSection>();
  readonly sections = input.required<SpaceSections>();

  private readonly store = inject(HalvioFacade);
  private readonly dialogs = inject(DialogService);
  private readonly shellDialogs = inject(ShellDialogs);
  protected readonly icons = { Delete_Outline, Edit_Outline, Plus };

  protected readonly isChannels = computed(() => this.section().type === ConversationKind.Channel);

  protected create(): void {
    const { createChannel, createDirectMessage } = this.shellDialogs;
    const open = this.isChannels() ? createChannel : createDirectMessage;
    open({ selectedSection: this.section() });
  }

  protected rename(): void {
    const sectionToEdit = this.section();
    this.shellDialogs.nameSection({
      sectionToEdit,
      existingSections: this.sections().all(),
      type: sectionToEdit.type,
    });
  }

  protected delete(): void {
    const { id, name } = this.section();
    void this.dialogs.confirm(
      {
        title: `Delete ${name}`,
        message:
          'Deleting this section will move all the conversations back to the default section. You won’t be removed from any channels.',
        dangerButton: 'Delete',
      },
      // A toast tells of a failure.
      () => void this.store.deleteSection(id).catch(() => undefined),
    );
  }
}
