import { computed, effect, inject, signal, untracked } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { AnnouncementRequest, AnnouncementsApi } from '@client/core/api/chat/announcements-api';
import { withEntities, withMerged, withoutIds } from '@client/core/facade/collection-state';
import { Loader } from '@client/core/facade/loader';
import { LoggerService } from '@client/core/logging/logger.service';
import { ServerEventHandlers } from '@client/core/socket/server-events';
import { FileUploadStatus, MessageBlockType } from '@common/protocol/chat-enums';
import { Announcement, ChatFile, ChatMessage } from '@common/protocol/chat-records';

import { ChatStore } from '../chat-store';
import { StoreCommands } from '../store-commands';
import { mergeAttachment } from '../messages/files/attachments';
import { OpenConversations } from '../open-conversations';
import { UnreadCounts } from '../reading/unread-counts';
import { shows, showsDeleted, withFileNews } from './announcement-copies';

/** Announcements, and the messages that show them. */
export class Announcements {
  private readonly api = inject(AnnouncementsApi);
  private readonly logger = inject(LoggerService);
  private readonly commands: StoreCommands;
  private readonly all: Loader<''>;
  private readonly single: Loader<string>;
  /** Chats on screen whose messages still show a deleted announcement. */
  private readonly outdatedChatIds = signal<readonly string[]>([]);

  constructor(
    private readonly store: ChatStore,
    private readonly views: OpenConversations,
    private readonly unreadCounts: UnreadCounts,
  ) {
    this.commands = new StoreCommands(store);
    this.all = store.loader({
      read: () => this.api.getAnnouncements(),
      write: (list) =>
        patchState(store.state, ({ announcements }) => ({
          announcements: withEntities(announcements, list),
        })),
      failure: 'Failed to load announcements',
    });
    this.single = store.loader({
      read: (ids) => this.api.searchAnnouncements(ids),
      held: (id) => store.state.announcements().entityMap.get(id),
      write: (announcements, ids) => this.hold(announcements.filter(({ id }) => ids.includes(id))),
    });
    effect(() => {
      const shown = views.chatIds;
      const left = this.outdatedChatIds().filter((chatId) => !shown.has(chatId));
      if (left.length > 0) {
        untracked(() => this.clearUp(left));
      }
    });
  }

  /** Says 'there' also while a list that has been read before is read again. */
  readonly status = computed(() => this.all.firstStatus());

  readonly socketHandlers: ServerEventHandlers = {
    AnnouncementCreated: ({ announcement }) => this.follow(announcement),
    AnnouncementUpdated: ({ announcement }) => this.follow(announcement),
    AnnouncementFileUploadCompleted: ({ announcementFileId, announcementFile }) =>
      this.followFile(announcementFileId, {
        ...announcementFile,
        uploadStatus: FileUploadStatus.Completed,
      }),
    AnnouncementFileUploadError: ({ announcementFileId }) =>
      this.followFile(announcementFileId, { uploadStatus: FileUploadStatus.InError }),
    AnnouncementFilePreviewStatusUpdated: ({ announcementFileId, previewStatus }) =>
      this.followFile(announcementFileId, { previewStatus }),
  };

  readonly loadAllAnnouncements = (): Promise<void> => this.all.refresh();

  readonly loadAnnouncementsIfNeeded = async (ids: readonly string[]): Promise<void> => {
    if (ids.length > 0) {
      await this.single.load(...ids);
    }
  };

  /**
   * Loads the announcements of messages on screen: events about a file name only the file, so its
   * announcement must be known.
   */
  loadShownBy(messages: readonly ChatMessage[]): void {
    const ids = messages.flatMap(({ body }) =>
      body.flatMap(({ type, announcementId }) =>
        type === MessageBlockType.AnnouncementMessageBlock && announcementId ? [announcementId] : [],
      ),
    );
    void this.loadAnnouncementsIfNeeded([...new Set(ids)]);
  }

  /** Resolves to the new announcement's id. */
  readonly createAnnouncement = (announcement: AnnouncementRequest): Promise<string> =>
    this.save('creating', 'Created', async () => (await this.api.createAnnouncement(announcement)) ?? '');

  readonly updateAnnouncement = async (id: string, announcement: AnnouncementRequest): Promise<void> => {
    await this.save('updating', 'Updated', async () => {
      await this.api.updateAnnouncement(id, announcement);
      return id;
    });
  };

  readonly publishAnnouncement = async (id: string): Promise<void> => {
    await this.save('publishing', 'Published', async () => {
      await this.api.publishAnnouncement(id);
      return id;
    });
  };

  readonly deleteAnnouncement = async (id: string): Promise<void> => {
    await this.commands.run({
      send: () => this.api.deleteAnnouncement(id),
      failure: 'There was an error deleting the announcement.',
      success: 'Announcement deleted successfully.',
      done: () => this.drop(id),
    });
  };

  /** The service fills in what the author didn't write, so each saved announcement is read back. */
  private async save(doing: string, done: string, write: () => Promise<string>): Promise<string> {
    const { id } = await this.commands.run({
      send: async () => {
        const id = await this.commands.run({
          send: write,
          failure: `There was an error ${doing} the announcement.`,
        });
        const announcement = await this.api.getAnnouncement(id);
        if (!announcement) {
          const message = `${done} announcement could not be retrieved.`;
          this.logger.error(`[HalvioFacade] ${message}`);
          throw new Error(message);
        }
        return announcement;
      },
      success: `Announcement ${done.toLowerCase()} successfully.`,
      done: (announcement) => this.follow(announcement),
    });
    return id;
  }

  private follow(announcement: Announcement): void {
    if (announcement.status === 'Deleted') {
      this.drop(announcement.id);
      this.store.knownChatIds.forEach((chatId) => this.followDeletion(chatId, announcement));
    } else {
      this.hold([announcement]);
      this.changeCopies(announcement);
    }
  }

  /**
   * Messages on screen show the announcement as deleted and disappear when the person leaves the chat. Others
   * disappear at once.
   */
  private followDeletion(chatId: string, announcement: Announcement): void {
    const isShown = this.store.channelState(chatId)().messages.entities.some(shows(announcement.id));
    if (this.views.chatIds.has(chatId)) {
      this.store.applyToMessages(chatId, { type: 'announcement-changed', announcement });
      this.outdatedChatIds.update((chatIds) => [...chatIds, chatId]);
    } else {
      this.store.applyToMessages(chatId, { type: 'announcement-gone', announcementId: announcement.id });
      if (isShown) {
        void this.unreadCounts.getChannelUnreadCount(chatId);
      }
    }
  }

  private clearUp(chatIds: readonly string[]): void {
    this.outdatedChatIds.update((outdated) => outdated.filter((chatId) => !chatIds.includes(chatId)));
    for (const chatId of new Set(chatIds)) {
      const deleted = this.store.channelState(chatId)().messages.entities.filter(showsDeleted);
      deleted.forEach(({ id }) => this.store.applyToMessages(chatId, { type: 'deleted', messageId: id }));
      if (deleted.length > 0) {
        void this.unreadCounts.getChannelUnreadCount(chatId);
      }
    }
  }

  private followFile(fileId: string, news: Partial<ChatFile>): void {
    const held = this.store.state
      .announcements()
      .entities.find(({ attachments }) => attachments?.some(({ chatFileId }) => chatFileId === fileId));
    if (held) {
      const announcement = withFileNews(held, fileId, (file) => mergeAttachment(file, news));
      this.hold([announcement]);
      this.changeCopies(announcement);
    }
  }

  private changeCopies(announcement: Announcement): void {
    this.store.knownChatIds.forEach((chatId) =>
      this.store.applyToMessages(chatId, { type: 'announcement-changed', announcement }),
    );
  }

  private hold(received: readonly Announcement[]): void {
    this.all.changed();
    patchState(this.store.state, ({ announcements }) => ({
      announcements: withMerged(announcements, received),
    }));
  }

  private drop(id: string): void {
    this.all.changed();
    patchState(this.store.state, ({ announcements }) => ({ announcements: withoutIds(announcements, [id]) }));
  }
}
