/*
 * Decides which commands the menu of a file row offers and connects them to `ChannelFileActions`.
 * The inputs and the library signal feed one computed list of command groups, so labels and
 * available commands follow the state of the row. The commands hold no logic of their own, except
 * that going to a message may first close the panel.
 */
import { Component, computed, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ChannelContext } from '@client/chat/screen-state/conversation/channel-context';
import { ChatReference } from '@client/core/api/chat/chat-paths';
import { WindowToken } from '@client/core/environment/window-token';
import {
  Chat_Outline,
  Delete_Outline,
  FolderAdd_Outline,
  Folder_Outline,
  IconComponent,
  Pin_Fill,
  Pin_Outline,
  Save,
  Send_Outline,
  Thread,
  View_Outline,
} from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { FileUploadStatus } from '@common/protocol/chat-enums';

import { LINKED_COPY_ACTION_LABELS, LinkedCopyActions } from '../library-store/linked-copy-actions';
import { ChannelFileActions } from './channel-file-actions';
import { ChannelFileIconComponent } from './channel-file-icon.component';
import { ChannelFileRow, ChatCopy, nounOf } from './channel-file-row';
import { FileCommand, FileRowComponent } from './file-row.component';

/** In windows that are narrower than this, the panel covers the whole conversation. */
const PANEL_COVERS_CHAT = 640;

/** A file in the files panel, with its menu. */
@Component({
  selector: 'halvio-channel-file-row',
  imports: [ChannelFileIconComponent, FileRowComponent, IconComponent, MatTooltip, TooltipIfClippedDirective],
  templateUrl: './channel-file-row.component.html',
  styleUrl: './channel-file-row.component.scss',
})
export class ChannelFileRowComponent {
  readonly row = input.required<ChannelFileRow>();
  readonly channel = input.required<ChatReference>();
  readonly chat = input.required<ChatCopy>();
  readonly canPin = input(false);
  /**
   * Affects just saving to the library here. Whether the file can be deleted was already decided
   * in `row.canDelete`.
   */
  readonly isArchived = input(false);

  private readonly window = inject(WindowToken);
  private readonly context = inject(ChannelContext);
  private readonly actions = inject(ChannelFileActions);
  /**
   * May hold nothing. Sharing and opening in the library need it to be there, and saving also asks
   * it for permission.
   */
  private readonly library = inject(LinkedCopyActions).actions;

  protected readonly icons = { Pin_Fill, Thread };
  private readonly noun = computed(() => nounOf(this.chat()));

  /**
   * The outer array separates the ordinary commands from the dangerous one. Entries that don't
   * apply become false, null or undefined and are filtered out; null needs its own test there,
   * since `typeof null` is 'object'. Example: a linked copy with status Deleted has no file, so it
   * keeps "Go to message", the pin command if `canPin` is set, and "Remove from channel" if it may
   * be deleted.
   */
  protected readonly commands = computed((): readonly (readonly FileCommand[])[] => {
    const [row, channel, chat] = [this.row(), this.channel(), this.chat()];
    const { file, item, linkedStatus } = row;
    // False without a file. While it is true, Download stays visible but disabled, whereas saving
    // to the library disappears.
    const isArriving = file?.uploadStatus === FileUploadStatus.InProgress;
    // Linked copies are in the library already, so they and announcement files aren't offered for
    // saving.
    const isOwnFile = !linkedStatus && !file?.isAnnouncementFile;
    const canSave = isOwnFile && !this.isArchived() && this.library()?.canSaveToLibrary() && !isArriving;
    const commands = [
      file && { name: 'View info', icon: View_Outline, run: () => this.actions.viewInfo(row, chat) },
      file && {
        name: 'Download',
        icon: Save,
        isDisabled: isArriving,
        run: () => this.actions.download(channel, row),
      },
      {
        name: item.threadId ? 'Open in thread' : 'Go to message',
        icon: item.threadId ? Thread : Chat_Outline,
        run: () => this.goToMessage(),
      },
      ...(linkedStatus === 'Available' && this.library()
        ? [
            {
              name: LINKED_COPY_ACTION_LABELS.Share,
              icon: Send_Outline,
              run: () => this.actions.share(row),
            },
            {
              name: LINKED_COPY_ACTION_LABELS.OpenInLibrary,
              icon: Folder_Outline,
              run: () => this.actions.openInLibrary(row),
            },
          ]
        : []),
      canSave && {
        name: LINKED_COPY_ACTION_LABELS.SaveToLibrary,
        icon: FolderAdd_Outline,
        run: () => this.actions.saveToLibrary(channel, row),
      },
      this.canPin() && {
        name: row.isPinned ? `Unpin from ${this.noun()}` : `Pin to ${this.noun()}`,
        icon: Pin_Outline,
        run: () => this.actions.togglePin(channel, row, chat),
      },
    ].filter((command) => typeof command === 'object' && command !== null);
    // Removing a linked copy is worded differently from deleting a file of the chat, but both run
    // the same action.
    const removal = {
      name: linkedStatus ? `Remove from ${this.noun()}` : 'Delete',
      icon: Delete_Outline,
      isDangerous: true,
      run: () => this.actions.confirmDelete(channel, row, chat),
    };
    // Without the right to delete there is one group, not an empty second one.
    return [commands, ...(row.canDelete ? [[removal]] : [])];
  });

  protected open(): void {
    this.actions.openPreview(this.channel(), this.row());
  }

  private async goToMessage(): Promise<void> {
    // At 639 pixels the panel is closed first, at 640 it stays open beside the conversation.
    if (this.window.innerWidth < PANEL_COVERS_CHAT) {
      this.context.closeSidebar();
    }
    // Comes after closing, since in a narrow window the panel would cover the message.
    await this.actions.goToMessage(this.context, this.channel(), this.row().item);
  }
}
