/*
 * Carries out what a user can do with a row of the files panel, by passing the work on to the
 * facades, the previewer, the dialogs and the library actions. Files come in two kinds, uploads to
 * the chat and linked copies from the library, and `linkedStatus` mostly decides which way a
 * command takes. Before a file is previewed or its thumbnail is loaded, it has to be registered
 * with the files facade, which one private method does for all callers. Commands that don't apply
 * to a row end without a message.
 */
import { Service, computed, inject } from '@angular/core';

import { ChannelContext } from '@client/chat/screen-state/conversation/channel-context';
import { MessageJumps } from '@client/chat/screen-state/conversation/message-jumps';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { ChatReference } from '@client/core/api/chat/chat-paths';
import { Commands } from '@client/core/facade/commands';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { ChannelFileItem } from '@common/protocol/channel-file-records';
import { FileUploadStatus, PreviewStatus } from '@common/protocol/chat-enums';

import { HalvioFilesFacade } from '../halvio-files.facade';
import { lastFolderId } from '../library-store/library-entries';
import { LibraryFileStore } from '../library-store/library-file-store';
import { LinkedCopyActions } from '../library-store/linked-copy-actions';
import { PreviewSequence } from '../preview/file-preview-data';
import { FilePreviewer } from '../preview/file-previewer';
import { ChannelFileInfoDialogComponent } from './channel-file-info-dialog.component';
import {
  ChannelFileRow,
  ChatCopy,
  ResolvedItem,
  infoRows,
  nounOf,
  placeOf,
  resolveItem,
} from './channel-file-row';
import { ChannelFilesFacade } from './channel-files.facade';
import { chatOf } from './file-items';

/** The commands of the rows in the files panel. Toasts show their outcome. */
@Service()
export class ChannelFileActions {
  private readonly lists = inject(ChannelFilesFacade);
  private readonly files = inject(HalvioFilesFacade);
  private readonly library = inject(LibraryFileStore);
  private readonly linked = inject(LinkedCopyActions);
  private readonly previewer = inject(FilePreviewer);
  private readonly chats = inject(HalvioDataState);
  private readonly jumps = inject(MessageJumps);
  private readonly dialogs = inject(DialogService);
  private readonly commands = new Commands();

  openPreview(conversation: ChatReference, row: ResolvedItem): void {
    const { file, key } = row;
    if (!file) {
      return;
    }
    // Not awaited, so the preview opens at once while the file is still being registered.
    void this.register(conversation, row);
    this.previewer.open({
      startingFileId: file.id,
      startingKey: key,
      sequence: this.previewSequence(conversation),
    });
  }

  /** The panel's list for the previewer. It follows the list while more files are loaded or removed. */
  previewSequence(conversation: ChatReference): PreviewSequence {
    const { id } = conversation;
    // Recomputed when the list or the library changes, so an entry that arrives late gives its row
    // a file. A chat without a loaded list counts as empty.
    const resolved = computed(() => {
      const library = this.library.fileMap();
      return (this.lists.channels().get(id)?.items ?? []).map((item) => resolveItem(item, library));
    });
    const pages = computed(() => this.lists.pagesFor(id));
    // Rows without a file are left out of `items`: of three rows whose second has no file, the
    // previewer gets two. The key goes along with the file id, so a row can be found again by it.
    return {
      items: computed(() => resolved().flatMap(({ key, file }) => (file ? [{ key, fileId: file.id }] : []))),
      hasMore: computed(() => pages()?.hasMore() ?? false),
      isLoadingMore: computed(() => pages()?.status() === 'loading'),
      loadMore: () => this.lists.loadNextPage(id),
      prepare: async (key) => {
        // Looks in the list as it is now. A row that was removed since the sequence was made is no
        // longer found, and nothing is registered.
        const item = resolved().find((one) => one.key === key);
        if (item) {
          await this.register(conversation, item);
        }
      },
    };
  }

  async loadThumbnail(conversation: ChatReference, row: ResolvedItem): Promise<void> {
    const { hasThumbnail, previewStatus, uploadStatus } = row.file ?? {};
    // A finished preview counts as well as the thumbnail flag. For a row without a file both are
    // undefined, so nothing is loaded.
    const mayHaveOne = hasThumbnail || previewStatus === PreviewStatus.Ready;
    if (mayHaveOne && uploadStatus !== FileUploadStatus.InProgress) {
      await this.register(conversation, row);
    }
  }

  viewInfo(row: ChannelFileRow, chat: ChatCopy): void {
    const data = { fileName: row.name, rows: infoRows(row, chat), showSecondaryButton: false };
    void this.dialogs.open(ChannelFileInfoDialogComponent, { width: '440px', data });
  }

  async download(conversation: ChatReference, { file, item, linkedStatus }: ResolvedItem): Promise<void> {
    if (file) {
      const { id: channelId, spaceId, type: chatType } = chatOf(conversation, item);
      // A linked copy is marked as a library file and carries no chat, while an upload needs the
      // chat, space and type it belongs to.
      const place = linkedStatus ? { isLibraryFile: true } : { channelId, spaceId, chatType };
      const { messageId } = item;
      // The place is spread last, so its fields win over fields of the same name in the file.
      await this.files.downloadAttachment({ ...file, messageId, ...place });
    }
  }

  share({ linkedStatus, item: { libraryFileId }, name: fileName }: ChannelFileRow): void {
    // Copies that are deleted, out of reach or not yet known can't be shared. Even an available
    // one does nothing while there are no library actions.
    if (linkedStatus === 'Available' && libraryFileId) {
      this.linked.actions()?.share({ libraryFileId, fileName });
    }
  }

  openInLibrary({ linkedEntry }: ResolvedItem): void {
    this.linked.actions()?.openInLibrary(lastFolderId(linkedEntry));
  }

  saveToLibrary(conversation: ChatReference, { item }: ResolvedItem): void {
    // An item with a library id is a linked copy already, so only uploads go on. A missing size is
    // passed as 0.
    if (item.chatFile && !item.libraryFileId) {
      const { id: chatFileId, fileName, fileSize = 0 } = item.chatFile;
      this.linked.actions()?.saveToLibrary({
        chatId: chatOf(conversation, item).id,
        messageId: item.messageId,
        chatFileId,
        fileName,
        fileSize,
        senderUserId: item.sentByUserId,
      });
    }
  }

  async goToMessage(
    context: ChannelContext,
    conversation: ChatReference,
    { messageId, threadId }: ChannelFileItem,
  ): Promise<void> {
    // A message in a thread is looked up under the id of the thread, not under that of the chat
    // whose panel shows it.
    const chatId = threadId ?? conversation.id;
    if (threadId) {
      // The thread has to be loaded before the jump. If loading fails, the error goes to the
      // caller and no jump takes place.
      await this.chats.loadChannel(threadId);
    }
    // Closes the sidebar just for a primary context whose message is outside of threads and in
    // another chat than the current one. With `c` as the conversation and `d` as the current chat
    // it closes; with `c` as both it stays.
    if (context.isPrimary && !threadId && this.chats.currentChannelId() !== chatId) {
      context.closeSidebar();
    }
    await this.jumps.jump(context, { chatId, messageId });
  }

  async togglePin(conversation: ChatReference, row: ChannelFileRow, chat: ChatCopy): Promise<void> {
    // The state that is wanted, the reverse of the present one. For a pinned row it is false,
    // which sends an unpin and gives "Unpinned plan.pdf from #general".
    const isPinned = !row.item.isMessagePinned;
    await this.commands.works({
      send: () => this.lists.setPinned(conversation, row.item, isPinned),
      success: `${isPinned ? 'Pinned' : 'Unpinned'} ${row.name} ${isPinned ? 'to' : 'from'} ${placeOf(chat)}`,
      failure: `There was an error ${isPinned ? 'pinning' : 'unpinning'} ${row.name}. Please try again.`,
    });
  }

  async confirmDelete(conversation: ChatReference, row: ChannelFileRow, chat: ChatCopy): Promise<void> {
    const { name, sourceLabel, item } = row;
    const place = placeOf(chat);
    const owner = row.isMine ? 'your' : `${row.senderName}'s`;
    const remains = sourceLabel
      ? `The original stays in ${sourceLabel}.`
      : "The library file isn't affected.";
    // A linked copy is only taken out of the chat, so its text says what remains, and without a
    // source label it just says that the library file isn't affected. An upload is lost for
    // everyone, so its text names the owner of the message and warns that there is no way back.
    const data = row.linkedStatus
      ? {
          title: `Remove "${name}" from ${place}?`,
          message: `The linked copy is removed from this ${nounOf(chat)}. ${remains}`,
          dangerButton: 'Remove',
        }
      : {
          title: `Delete "${name}"?`,
          message: `The file is removed from ${owner} message in ${place} for everyone. This can't be undone.`,
          dangerButton: 'Delete',
        };
    // The removal is handed over as a callback, so asking alone deletes nothing. Its promise is
    // dropped, and the caller doesn't learn here when the removal has ended.
    await this.dialogs.confirm(data, () => void this.lists.removeFile(conversation, item, name));
  }

  /** Registers a file with the files facade, which loads its thumbnail. Does nothing for registered files. */
  private async register(conversation: ChatReference, row: ResolvedItem): Promise<void> {
    const { file, item, linkedStatus, linkedEntry } = row;
    if (!file) {
      return;
    }
    const known = this.files.fileMap().get(file.id);
    const { messageId } = item;
    // Both branches need this option, but in different places: the library call takes it together
    // with the message id, the other one as a separate argument.
    const options = { loadInline: false };
    if (linkedStatus) {
      const version = linkedEntry?.version ?? 0;
      // A linked copy is registered again when its version differs, such as 2 known and 3 in the
      // entry. A missing version counts as 0, and a file not known yet has undefined, which
      // differs from any number.
      if (known?.libraryVersion !== version) {
        await this.files.registerLibraryFile(file, version, { messageId, ...options });
      }
    } else if (!known) {
      await this.files.registerFile(file, { chat: chatOf(conversation, item), messageId }, options);
    }
  }
}
