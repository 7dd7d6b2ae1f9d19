import { HttpContext, HttpResponse } from '@angular/common/http';
import { computed, inject, signal, untracked } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { ChatsApi } from '@client/core/api/chat/chats-api';
import { NotificationSettingsApi } from '@client/core/api/chat/notification-settings-api';
import { SectionsApi } from '@client/core/api/chat/sections-api';
import { SpacesApi } from '@client/core/api/chat/spaces-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { Loader } from '@client/core/facade/loader';
import { knownAnswers } from '@client/core/http/etag.interceptor';
import { withListed } from '@client/core/utils/marked-ids';
import { ChatTypes } from '@common/protocol/chat-enums';
import { ChatSection, InternalChat, Space } from '@common/protocol/chat-records';

import { ChatStore } from '../chat-store';
import { withUntoldFields } from '../chats/chat-rules';
import { HalvioFacadeState } from '../halvio-facade-state';
import { isLiveMember } from '../members/members';
import { OpenConversations } from '../open-conversations';
import { UnreadCounts } from '../reading/unread-counts';
import { withReloadedList } from './list-reload';

interface Lists {
  /** The state before the requests. Whatever has changed since then is newer than their answers. */
  readonly before: HalvioFacadeState;
  readonly spaces: readonly Space[];
  readonly sections: readonly ChatSection[];
  readonly chats: readonly InternalChat[];
}

/** Loads what the left bar shows: spaces, sections, chats, what is muted and what is unread. */
export class LeftNavigation {
  private readonly notifications = inject(NotificationSettingsApi);
  private readonly chats = inject(ChatsApi);
  private readonly spaces = inject(SpacesApi);
  private readonly sections = inject(SectionsApi);
  private readonly auth = inject(AuthFacade);

  private readonly isInitializing = signal(true);
  /** True until the chats are there for the first time. */
  readonly initializing = this.isInitializing.asReadonly();

  private readonly lists: Loader<''>;
  private readonly mutes: Loader<''>;
  private readonly answers = new Map<string, HttpResponse<unknown>>();
  private readonly context = new HttpContext().set(knownAnswers, this.answers);
  private listedSpaceIds: ReadonlySet<string> = new Set();

  constructor(
    private readonly store: ChatStore,
    private readonly unreads: UnreadCounts,
    private readonly views: OpenConversations,
    private readonly onListed: () => void,
  ) {
    this.mutes = store.loader({
      read: async () => ({
        before: store.state.mutedChatIds(),
        chatIds: await this.notifications.getMutedChannelIds(),
      }),
      write: ({ before, chatIds }) => store.changeMutes((held) => withListed(held, before, chatIds)),
      failure: 'There was an error getting channel notification status.',
      isShown: () => true,
    });
    this.lists = store.loader({
      read: () => this.read(),
      write: (lists) => this.apply(lists),
      failure: 'There was an error loading the sections.',
      isShown: () => true,
    });
    store.missed.subscribe(() => {
      if (untracked(this.isLoading)) {
        void this.lists.refresh();
      }
    });
  }

  /** The status of the spaces, sections and chats, without which the page can't begin. */
  readonly status = computed(() => this.lists.firstStatus());
  readonly isLoading = computed(() => this.lists.status() === 'loading');
  readonly hasLoaded = computed(() =>
    [this.lists, this.mutes, this.unreads.all].every((part) => part.status() === 'there'),
  );

  /** Never rejects. Lists that are there already aren't read again. */
  readonly initializeLeftNavData = async (): Promise<void> => {
    await Promise.all([this.lists.load(), this.mutes.load(), this.unreads.all.load()]);
  };

  /** Reads again what may have changed before the first live connection. The bar shows the first answers meanwhile. */
  async catchUp(): Promise<void> {
    const isAsked = () => untracked(this.lists.status) !== 'not asked';
    if (isAsked()) {
      await this.initializeLeftNavData();
    }
    // After a log-out nothing is asked for any more.
    if (isAsked()) {
      [this.mutes, this.unreads.all, this.lists].forEach((part) => void part.refresh());
    }
  }

  forgetLists(): void {
    this.answers.clear();
    this.listedSpaceIds = new Set();
  }

  /**
   * Waits for muted and unread marks as well, so that chats show with them; if those fail, chats show
   * without.
   */
  private async read(): Promise<Lists> {
    const before = this.store.state();
    const [spaces, sections, chats] = await Promise.all([
      this.spaces.spaces.get(this.context),
      this.sections.sections.get(this.context),
      this.chats.getMyChannels(this.context),
      this.mutes.load(),
      this.unreads.all.load(),
    ]);
    return { before, spaces, sections, chats };
  }

  private apply({ before, spaces, sections, chats }: Lists): void {
    this.applySpaces(spaces, before.spaces);
    this.applySections(sections, before.sections);
    this.applyChats(chats, before);
    this.unreads.recount();
    this.isInitializing.set(false);
    patchState(this.store.state, { hasLoadedChannels: true });
    this.onListed();
  }

  private applySpaces(list: readonly Space[], before: HalvioFacadeState['spaces']): void {
    const reload = { before, listedIds: this.listedSpaceIds, userId: this.auth.currentUserId() };
    const held = this.store.state.spaces();
    const spaces = withReloadedList(held, list, reload);
    // This event comes first, so that views can leave the space while its chats are still there.
    held.entities
      .filter(({ id }) => !spaces.entityMap.has(id))
      .forEach(({ id }) => this.store.raise('RemovedFromSpace', { spaceId: id }));
    patchState(this.store.state, { spaces });
    this.listedSpaceIds = new Set(list.map(({ id }) => id));
  }

  /** The service lists all sections, so only those that were created after the request may be missing. */
  private applySections(list: readonly ChatSection[], before: HalvioFacadeState['sections']): void {
    const reload = { before, listedIds: new Set(before.entityMap.keys()), userId: undefined };
    patchState(this.store.state, ({ sections }) => ({ sections: withReloadedList(sections, list, reload) }));
  }

  private applyChats(list: readonly InternalChat[], before: HalvioFacadeState): void {
    const userId = this.auth.currentUserId();
    const reload = { before: before.channels, listedIds: before.listedChatIds, userId };
    const held = this.store.state.channels().entityMap;
    const shownIds = this.views.chatIds;
    // The list leaves out direct messages that the person has hidden, but somebody may be writing there.
    const open = [...held.values()].filter(({ id, type }) => type === ChatTypes.Direct && shownIds.has(id));
    this.store.updateChats((chats) => {
      const received = [...list, ...open].map((chat) => withUntoldFields(chat, chats.entityMap.get(chat.id)));
      return withReloadedList(chats, received, reload);
    });
    const ids = [...list, ...open.filter(({ id }) => !this.store.isHidden(id))].map(({ id }) => id);
    patchState(this.store.state, ({ listedChatIds }) => ({
      listedChatIds: withListed(listedChatIds, before.listedChatIds, ids),
    }));
    const missing = [...held.values()].filter(({ id }) => !this.store.chat(id));
    this.store.forgetContents(missing.map(({ id }) => id));
    const wentWithSpace = ({ spaceId = '' }: InternalChat) =>
      before.spaces.entityMap.has(spaceId) && !this.store.space(spaceId);
    // A direct message may only be hidden. Every other chat of the person was taken away during a gap in the connection.
    missing
      .filter((chat) => chat.type !== ChatTypes.Direct && isLiveMember(chat.memberships, userId))
      .filter((chat) => !wentWithSpace(chat))
      .forEach(({ id, name }) => this.store.raise('RemovedFromChannel', { channelId: id, name }));
  }
}
