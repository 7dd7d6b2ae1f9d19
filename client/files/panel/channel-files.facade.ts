/*
 * Keeps one file list per conversation and keeps it current from three sources: loaded pages,
 * server events, and the user's own deletions and pins. The visible entries are in the `channels`
 * signal, while the loaders and the count of open panels are in plain maps beside it. A panel
 * calls `open`, which creates entry and loader and starts loading, and later `close`. Filter text
 * is stored at once, but the request follows after a typing pause, and the entry's `query` tells
 * which filter its items answer. Changes to items run through `changeItems`, which also tells the
 * loader about them.
 */
import { Injector, Service, inject, runInInjectionContext, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { patchState } from '@ngrx/signals';
import { Subject } from 'rxjs';

import { goneBy } from '@client/chat/store/chats/gone-chats';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { ChatFilesApi } from '@client/core/api/chat/chat-files-api';
import { ChatReference } from '@client/core/api/chat/chat-paths';
import { MessagesApi } from '@client/core/api/chat/messages-api';
import { BaseFacade } from '@client/core/facade/base-facade';
import { PagedLoader } from '@client/core/facade/paged-loader';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { ServerEvents } from '@client/core/socket/server-events';
import { debounceByKey } from '@client/core/utils/async/stream-operators';
import { withoutKey } from '@client/core/utils/without-key';
import { NotificationService } from '@client/ui-kit/toast/notification.service';
import { ChannelFileItem, ChannelFilesPage } from '@common/protocol/channel-file-records';
import { ChatTypes, FileUploadStatus } from '@common/protocol/chat-enums';
import { ChatMessage } from '@common/protocol/chat-records';
import { isNamed } from '@common/search/named';

import { LibraryFileStore } from '../library-store/library-file-store';
import {
  attachmentIdOf,
  chatOf,
  itemsOf,
  withLink,
  withPage,
  withPin,
  withPosted,
  withReport,
  withoutAttachment,
  withoutMessage,
} from './file-items';

/** The loaded part of the file list of one conversation. */
export interface ChannelFilesEntry {
  readonly items: readonly ChannelFileItem[];
  /** The text in the filter field. */
  readonly filterText: string;
  /** The filter that `items` were loaded with. Undefined until the first page is there. */
  readonly query: string | undefined;
}

interface ChannelFilesState {
  readonly channels: ReadonlyMap<string, ChannelFilesEntry>;
}

/**
 * Carries the filter that was sent with the request, since the text in the field may differ by the
 * time the answer arrives.
 */
interface AnsweredPage extends ChannelFilesPage {
  readonly query: string;
}

/**
 * Must return the same array if nothing changes, since `changeItems` compares by reference to
 * avoid an update.
 */
type ChangeItems = (items: readonly ChannelFileItem[]) => readonly ChannelFileItem[];

/**
 * The undefined `query` differs from an empty one: empty means that the unfiltered list was
 * loaded.
 */
const NEW_ENTRY: ChannelFilesEntry = { items: [], filterText: '', query: undefined };
const TYPING_PAUSE_MS = 250;

/** Holds the file lists of conversations, which include the files of threads. A list is kept when its panel closes. */
@Service()
export class ChannelFilesFacade extends BaseFacade<ChannelFilesState> {
  private readonly api = inject(ChatFilesApi);
  private readonly messages = inject(MessagesApi);
  private readonly chats = inject(HalvioFacade);
  private readonly library = inject(LibraryFileStore);
  private readonly toasts = inject(NotificationService);
  private readonly injector = inject(Injector);
  private readonly isEnabled = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableFileLibrary);

  readonly state = this.initState({ channels: new Map() });
  readonly channels = this.state.channels;

  /**
   * Loaders by conversation id. They outlive `forget`, and the next `open` uses them again.
   */
  private readonly pages = new Map<string, PagedLoader<AnsweredPage, string>>();
  /**
   * How many panels show each conversation. An id without an open panel has no key, which
   * `isShown` in `pagesOf` relies on.
   */
  private readonly openPanels = new Map<string, number>();
  private readonly typing = new Subject<string>();

  constructor() {
    super();
    // The pause runs separately for each conversation, so typing in one doesn't delay another. An
    // entry that was dropped during the pause is skipped.
    this.typing
      .pipe(debounceByKey(TYPING_PAUSE_MS), takeUntilDestroyed())
      .subscribe((id) => this.channels().has(id) && this.retry(id));
    inject(ServerEvents).onHere({
      MessagePostedV2: ({ message }) => this.addPosted(message),
      MessageAttachmentRemoved: ({ chatFileId, messageId }) =>
        this.changeAll(withoutAttachment(chatFileId, messageId)),
      MessageAttachmentChanged: ({ messageId, chatFileId, libraryFileId }) => {
        this.changeAll(withLink(messageId, chatFileId, libraryFileId));
        // The new link may point to a library file that isn't known yet. Until its entry is there,
        // the row shows as loading.
        void this.library.ensure([libraryFileId]);
      },
      TeamChatMessageDeleted: ({ messageId }) => this.changeAll(withoutMessage(messageId)),
      MessagePinned: ({ messageId }) => this.changeAll(withPin(messageId, true)),
      MessageUnpinned: ({ messageId }) => this.changeAll(withPin(messageId, false)),
      // The status is set after the spread, so it wins over the one in the event's file.
      FileUploadCompleted: ({ chatFileId, chatFile }) =>
        this.changeAll(withReport(chatFileId, { ...chatFile, uploadStatus: FileUploadStatus.Completed })),
      FilePreviewStatusUpdated: ({ chatFileId, chatFile, previewStatus }) =>
        this.changeAll(withReport(chatFileId, { ...chatFile, previewStatus })),
      // A file whose upload failed leaves the lists. The event names no message, so the file id
      // alone decides.
      FileUploadError: ({ chatFileId }) => this.changeAll(withoutAttachment(chatFileId)),
    });
    this.chats.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      const isGone = goneBy(event);
      // A chat that isn't in the channel map is tested by its id alone. Events for which `goneBy`
      // gives no test remove nothing.
      [...untracked(this.channels).keys()]
        .filter((id) => isGone?.(this.chats.channelMap().get(id) ?? { id }))
        .forEach((id) => this.forget(id));
    });
  }

  override initData(): void {
    // Reloads the lists of open panels now, and the others when their panel opens.
    this.generation.onReload();
  }

  /** Called by a panel when it shows a conversation. It calls `close` at the end. */
  open(conversation: ChatReference): void {
    if (!this.isEnabled()) {
      return;
    }
    const { id } = conversation;
    // The loader is stored before the entry appears, since a `computed` that uses `pagesFor` hears
    // of changes to the signal but not to the map.
    const pages = this.pagesOf(conversation);
    // Counted before loading starts, because the loader's `isShown` answers from this map.
    this.openPanels.set(id, (this.openPanels.get(id) ?? 0) + 1);
    // A list from an earlier visit is kept and shown while `load` runs. A new Map is needed for an
    // addition, as a change inside the old one wouldn't notify anybody.
    patchState(this.state, ({ channels }) => ({
      channels: channels.has(id) ? channels : new Map(channels).set(id, NEW_ENTRY),
    }));
    void pages.load();
  }

  close(id: string): void {
    // With two panels on one conversation the first `close` leaves a count of 1 and changes
    // nothing else.
    const count = (this.openPanels.get(id) ?? 0) - 1;
    if (count > 0) {
      this.openPanels.set(id, count);
      return;
    }
    this.openPanels.delete(id);
    const { filterText = '', query } = this.channels().get(id) ?? {};
    // `query` is tested too: if the field was just cleared, the items may still be those of the
    // old filter. An unfiltered list has an empty query and is kept.
    if (filterText.trim() || query) {
      // The panel starts without a filter when it opens again.
      this.forget(id);
    }
  }

  /** The loading state of a conversation's list. For templates and `computed`. */
  pagesFor(id: string): Pick<PagedLoader<unknown, string>, 'status' | 'hasMore' | 'isAtStart'> | undefined {
    // Reads the signal, since `pages` is a plain map that nobody is told about.
    return this.channels().has(id) ? this.pages.get(id) : undefined;
  }

  setFilterText(id: string, filterText: string): void {
    // The same text again, or an id without an entry, starts no request.
    const entry = this.channels().get(id);
    if (entry && entry.filterText !== filterText) {
      // `query` stays as it is, and this difference tells the panel that the items don't answer
      // the new text yet.
      this.patch(id, () => ({ ...entry, filterText }));
      this.typing.next(id);
    }
  }

  clearFilter(id: string): void {
    this.setFilterText(id, '');
  }

  /** Loads the list from its first page, unless it already answers the filter. */
  retry(id: string): void {
    const { filterText = '', query } = this.channels().get(id) ?? {};
    const pages = this.pages.get(id);
    // The first page on its way may have been requested with an older text. Example: over an
    // unfiltered list "plan" is typed, its request starts, and the field is cleared. Filter and
    // `query` are both empty again, but the answer for "plan" would still come, so the loader has
    // to restart.
    const isComing = pages?.status() === 'loading' && pages.isAtStart();
    if (filterText.trim() !== query || isComing || pages?.status() === 'failed') {
      void pages?.restart();
    }
  }

  async loadNextPage(id: string): Promise<void> {
    const { filterText = '', query } = this.channels().get(id) ?? {};
    const pages = this.pages.get(id);
    // After an outage the list begins again, and if that fails the person can try again below the old list.
    const isDue = pages && (!pages.isAtStart() || pages.status() === 'failed');
    // A page is added just to a list that answers the current text, otherwise results of two
    // filters would mix.
    if (query === filterText.trim() && isDue) {
      await pages.loadMore();
    }
  }

  /** Resolves to whether the file is gone, also if somebody else had removed it. Shows the outcome in a toast. */
  async removeFile(conversation: ChatReference, item: ChannelFileItem, name: string): Promise<boolean> {
    const { messageId, libraryFileId } = item;
    const id = attachmentIdOf(item);
    // Linked copies are removed and files of the chat deleted, so the toasts need different verb
    // forms.
    const [verb, past, doing] = libraryFileId
      ? ['remove', 'removed', 'removing']
      : ['delete', 'deleted', 'deleting'];
    try {
      await this.chats.removeMessageAttachment(chatOf(conversation, item), messageId, id);
      this.toasts.showSuccess(`${libraryFileId ? 'Removed' : 'Deleted'} ${name}`);
    } catch (error) {
      // Errors that aren't HTTP responses get 0, which has no reason below and leads to the
      // general text.
      const status = isHttpErrorResponse(error) ? error.status : 0;
      // The file is gone as wanted, so this case goes on to the removal from the lists and
      // resolves to true.
      if (status === 404) {
        this.toasts.showError(`${name} was already ${past}.`);
      } else {
        const reasons: Readonly<Record<number, string>> = {
          403: `You don't have permission to ${verb} ${name}.`,
          400: `${name} can't be ${past} because this channel is archived.`,
        };
        this.toasts.showError(
          reasons[status] ?? `There was an error ${doing} ${name}. Please try again.`,
          error,
        );
        // Leaves the lists untouched, since the file still counts as present.
        return false;
      }
    }
    // Doesn't wait for the server event. If that arrives as well, it applies the same change.
    this.changeAll(withoutAttachment(id, messageId));
    return true;
  }

  /** Pins or unpins the message of a file. Rejects if the request fails. */
  async setPinned(conversation: ChatReference, item: ChannelFileItem, isPinned: boolean): Promise<void> {
    const chat = chatOf(conversation, item);
    await (isPinned
      ? this.messages.pinMessage(chat, item.messageId)
      : this.messages.unpinMessage(chat, item.messageId));
    // Reached after the request succeeded, so a rejection leaves the old pin state. The change
    // goes by message, not by file.
    this.changeAll(withPin(item.messageId, isPinned));
  }

  /**
   * Removes the entry, so a late page or event finds nothing to change: `patch` ignores ids
   * without an entry.
   */
  private forget(id: string): void {
    this.pages.get(id)?.forget();
    patchState(this.state, ({ channels }) => ({ channels: withoutKey(channels, id) }));
  }

  private pagesOf(conversation: ChatReference): PagedLoader<AnsweredPage, string> {
    const { id } = conversation;
    let pages = this.pages.get(id);
    if (!pages) {
      // `open` is called long after construction, when there is no injection context, so the
      // loader is given one here.
      pages = runInInjectionContext(
        this.injector,
        () =>
          new PagedLoader<AnsweredPage, string>(
            {
              read: async (cursor) => {
                // Read when the request starts, so a restart takes the latest text. If "plan" is
                // shown and "planning" typed, a next page asks for "plan" and a first page for
                // "planning".
                const { filterText = '', query = '' } = this.channels().get(id) ?? {};
                // A next page uses the filter of the shown list, not the text that is being typed.
                const q = cursor ? query : filterText.trim();
                return { ...(await this.api.getChannelFiles(conversation, { q, cursor })), query: q };
              },
              // Undefined ends the paging, also if the server reports more but sends no cursor.
              nextOf: ({ hasMore, nextCursor }) => (hasMore && nextCursor) || undefined,
              write: ({ items, query }, isFirst) => {
                // Before the items are stored, so that linked copies can be resolved as soon as
                // their rows appear.
                this.library.learnFrom(items);
                // A first page replaces the items, later ones are merged into them. `query` is set
                // in the same step, so items and filter can't disagree.
                this.patch(id, (entry) => ({
                  ...entry,
                  query,
                  items: isFirst ? items : withPage(entry.items, items),
                }));
              },
              isShown: () => this.openPanels.has(id),
            },
            this.generation,
          ),
      );
      this.pages.set(id, pages);
    }
    return pages;
  }

  private addPosted(message: ChatMessage): void {
    const { attachments = [], announcements = [] } = message;
    // Messages without files and edited messages add nothing, since this handles new posts.
    if ((!attachments.length && !announcements.length) || message.editedDateTime) {
      return;
    }
    const chat = this.chats.channelMap().get(message.chatId);
    const thread = this.chats.allThreadSummaries().find(({ id }) => id === message.chatId);
    const isThread = chat?.type === ChatTypes.Thread || thread !== undefined;
    // Files of a thread belong to the list of its parent: a message in thread t1 with parent
    // channel c1 goes to the entry of c1. The thread summary helps out if the channel map has no
    // parent id.
    const conversationId = isThread ? (chat?.parentChannelId ?? thread?.channelId) : chat?.id;
    const entry = this.channels().get(conversationId ?? '');
    // If that list isn't loaded there is nothing to extend. Loading it later brings the file from
    // the server.
    if (!conversationId || !entry) {
      return;
    }
    // Comes before the filter test, because `nameOf` looks up linked files in the library.
    this.library.learnFrom(attachments);
    const items = itemsOf(
      message,
      isThread
        ? { threadId: message.chatId, threadParentMessageId: chat?.parentMessageId ?? null }
        : undefined,
    );
    // Uses `query` and not the typed text, since the new file has to fit the items that are shown.
    const found = items.filter((item) => isNamed(this.nameOf(item), entry.query ?? ''));
    this.changeItems(conversationId, withPosted(found));
  }

  /**
   * A linked copy has a name here just while it is available, so the filter can't match on the
   * name of a file that the row doesn't reveal.
   */
  private nameOf({ chatFile, libraryFileId, libraryFile }: ChannelFileItem): string {
    if (!libraryFileId) {
      return chatFile?.fileName ?? '';
    }
    const entry = this.library.fileMap().get(libraryFileId) ?? libraryFile;
    return entry?.status === 'Available' ? (entry.fileName ?? '') : '';
  }

  private changeAll(change: ChangeItems): void {
    // The ids are copied first, since each change replaces the map. `untracked` keeps a calling
    // effect from depending on the lists.
    [...untracked(this.channels).keys()].forEach((id) => this.changeItems(id, change));
  }

  private changeItems(id: string, change: ChangeItems): void {
    // A page that is being loaded may be older than this change.
    this.pages.get(id)?.changed();
    this.patch(id, (entry) => {
      const items = change(entry.items);
      // Returning the old entry makes `patch` keep the old map, so lists without the file or
      // message cause no update.
      return items === entry.items ? entry : { ...entry, items };
    });
  }

  /** Changes an entry if it still exists. */
  private patch(id: string, change: (entry: ChannelFilesEntry) => ChannelFilesEntry): void {
    // Works on the state at the moment of the change, so changes that follow each other build on
    // the latest entry.
    patchState(this.state, ({ channels }) => {
      const entry = channels.get(id);
      const next = entry && change(entry);
      return { channels: next && next !== entry ? new Map(channels).set(id, next) : channels };
    });
  }
}
