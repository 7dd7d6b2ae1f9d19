import { Signal, computed, inject, linkedSignal } from '@angular/core';

import { ChatSectionUtils, ViewSpace } from '@client/chat/screen-state/chat-section-utils';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { keepingUnchanged } from '@client/chat/screen-state/spaces/space-list';
import { canCreateChannelsIn } from '@client/chat/screen-state/spaces/space-rights';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { CurrentUserGroupsFacade } from '@client/orgs/groups/current-user-groups.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ConversationKind } from '@common/protocol/chat-enums';
import { ChatSection } from '@common/protocol/chat-records';

import { RowSources, SectionRows, sectionRows } from '../conversation-rows';
import { canSectionReceive } from './section-acceptance';

/** The sections of one space with their rows. Rows that come out the same stay the same records. */
export class SpaceSections {
  private readonly data = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly usersMap = inject(UsersFacade).usersMap;
  private readonly currentUserId = inject(AuthFacade).currentUserId;
  private readonly groupIds = inject(CurrentUserGroupsFacade).groupIds;

  private readonly sources = computed((): RowSources => ({
    unreads: { byChat: this.data.unreadsMap(), inThreads: this.data.childUnreadsMap() },
    currentUserId: this.currentUserId(),
    usersMap: this.usersMap(),
    displayUserIds: this.data.channelDisplayUserMap(),
    zibChats: this.data.zibDMChannelMap(),
    callSessions: this.store.callSessionMap(),
  }));

  private readonly kept = linkedSignal<readonly SectionRows[], readonly SectionRows[]>({
    source: () => this.space().sections.map((section) => sectionRows(section, this.sources())),
    computation: (sections, previous) => {
      const former = new Map(previous?.value.map((section) => [section.id, section]));
      const withKeptRows = sections.map((section) => ({
        ...section,
        rows: keepingUnchanged(section.rows, former.get(section.id)?.rows, ({ id }) => id),
      }));
      return keepingUnchanged(withKeptRows, previous?.value, ({ id }) => id);
    },
  });
  readonly list = this.kept.asReadonly();

  /** Whether the dialog for new chats has something to offer. It lists all spaces that take channels of this person. */
  readonly canCreate = computed(() => {
    const person = { userId: this.currentUserId(), groupIds: this.groupIds() };
    return (
      !this.space().id || this.data.spaces().some((space) => space.id && canCreateChannelsIn(space, person))
    );
  });

  readonly kind = computed(() => (this.space().id ? ConversationKind.Channel : ConversationKind.DM));

  /**
   * All sections of the space, including those that the view leaves out: their names are taken, too, and they
   * keep their place in the order.
   */
  readonly all = computed((): readonly ChatSection[] => {
    const shown = this.space().sections;
    const shownIds = new Set(shown.map(({ id }) => id));
    const stored = this.data.rawSectionsFor(this.kind(), this.space().id);
    return [...shown, ...stored.filter(({ id }) => !shownIds.has(id))];
  });

  constructor(private readonly space: Signal<ViewSpace>) {}

  /** Whether a chat can be moved into a section. Sections that the store doesn't know take everything. */
  readonly canEnter = (chatId: string, sectionId: string): boolean =>
    canSectionReceive(this.data.sectionMap().get(sectionId), this.isAppChat(chatId));

  readonly move = (chatId: string, fromSectionId: string, toSectionId: string): void => {
    if (fromSectionId !== toSectionId && this.canEnter(chatId, toSectionId)) {
      void this.store.moveChannelBetweenSections(chatId, fromSectionId, toSectionId);
    }
  };

  private isAppChat(chatId: string): boolean {
    const chat = this.data.channelMap().get(chatId);
    const otherId = this.data.channelDisplayUserMap().get(chatId);
    return chat !== undefined && ChatSectionUtils.isAppDMChannel(chat, otherId, this.usersMap());
  }
}
