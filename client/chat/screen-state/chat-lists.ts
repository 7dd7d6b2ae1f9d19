/*
 * Derives lists and lookups of chats from the store, as seen by the signed-in person. Everything
 * is computed from the store's channels, so a change of chats, memberships or sign-in carries
 * through without calls. Channel lists are filtered and sorted by name, while direct messages are
 * filtered once and shared by two maps keyed by chat id.
 */
import { computed, inject } from '@angular/core';

import { isChannel } from '@client/core/api/chat/chat-paths';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { sortByText } from '@client/core/utils/sorting';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { ChatTypes } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

import { HalvioFacade } from '../store/halvio-facade';
import { isLive, isLiveMember } from '../store/members/members';
import { isZibDM } from './conversation/conversation-signals';

/** The chats of the store from the signed-in person's point of view. */
export class ChatLists {
  private readonly store = inject(HalvioFacade);
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);

  /** Channels that the person could join. */
  readonly availablePublicChannels = computed(() =>
    this.byName(({ type, memberships }) => type === ChatTypes.Public && !this.isMember(memberships)),
  );
  readonly mentionableChannels = computed(() =>
    this.byName((chat) => isChannel(chat) && this.isMember(chat.memberships)),
  );

  private readonly directMessages = computed(() =>
    this.store.channels().filter(({ type }) => type === ChatTypes.Direct),
  );
  /** The person whose face and presence stand for a direct message, by the chat's id. */
  readonly channelDisplayUserMap = computed(
    () => new Map(this.directMessages().map((chat) => [chat.id, this.displayUserId(chat)])),
  );
  /**
   * Empty as long as the bot's user id is unknown, so a lookup then gives undefined instead of
   * false.
   */
  readonly zibDMChannelMap = computed(() => {
    const zibUserId = this.orgs.zibUserId();
    return new Map(
      zibUserId ? this.directMessages().map((chat) => [chat.id, isZibDM(chat, zibUserId)] as const) : [],
    );
  });

  /**
   * In a chat with only oneself, that is oneself. Otherwise it is the first other member who is
   * live: with members me, A (not live) and B, the result is B. Undefined when no such member is
   * left.
   */
  private displayUserId({ memberships = [] }: InternalChat): string | undefined {
    const userId = this.auth.currentUserId();
    const [first] = memberships;
    return memberships.length === 1 && first?.user.id === userId
      ? userId
      : memberships.find((one) => one.user.id !== userId && isLive(one))?.user.id;
  }

  private isMember(memberships: InternalChat['memberships']): boolean {
    return isLiveMember(memberships, this.auth.currentUserId());
  }

  private byName(isWanted: (chat: InternalChat) => boolean): readonly InternalChat[] {
    return sortByText(this.store.channels().filter(isWanted), 'name', false);
  }
}
