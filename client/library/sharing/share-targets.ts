/*
 * Works out which conversations the signed-in person can share library files into. A pure function
 * filters the chats by type, archive state and posting right, turns them into small records and
 * sorts them by label. The service feeds it from signals, so the list follows changes to the
 * chats, the user and the user's groups.
 */
import { Service, computed, inject } from '@angular/core';

import { chatLabel } from '@client/chat/conversation/view/conversation-texts';
import {
  ChatActor,
  canPinInChat,
  canPostInChat,
} from '@client/chat/screen-state/conversation/chat-permissions';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { CurrentUserGroupsFacade } from '@client/orgs/groups/current-user-groups.facade';
import { ChatTypes } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

/** A conversation that a library file can be shared into. */
export interface LibraryShareTarget {
  readonly chatId: string;
  /** Null for a direct message. */
  readonly spaceId: string | null;
  readonly label: string;
  readonly isChannel: boolean;
  readonly canPin: boolean;
}

const TYPES: readonly ChatTypes[] = [ChatTypes.Public, ChatTypes.Private, ChatTypes.Direct];
/**
 * Ignores case and accents: 'Élan' and 'elan' compare as equal and then keep the order in which
 * they came.
 */
const { compare } = new Intl.Collator(undefined, { sensitivity: 'base' });

/** The conversations in which the person may write, by name. Nobody writes to the product's own bot. */
export const buildLibraryShareTargets = (
  chats: readonly InternalChat[],
  actor: ChatActor,
  isOfBot: (chatId: string) => boolean,
): readonly LibraryShareTarget[] =>
  chats
    .filter(
      (chat) =>
        TYPES.includes(chat.type) && !chat.archivedDateTime && canPostInChat(chat, actor, isOfBot(chat.id)),
    )
    .map((chat) => {
      // Kept as a field of its own because `spaceId` can't tell the two apart: a channel without a
      // space has null there, just like a direct message.
      const isChannel = chat.type !== ChatTypes.Direct;
      return {
        chatId: chat.id,
        spaceId: isChannel ? (chat.spaceId ?? null) : null,
        label: chatLabel(chat),
        isChannel,
        canPin: canPinInChat(chat, actor),
      };
    })
    .sort((a, b) => compare(a.label, b.label));

/** The conversations that the person can share files of the library into. */
@Service()
export class LibraryShareTargets {
  private readonly chats = inject(HalvioDataState);
  private readonly userId = inject(AuthFacade).currentUserId;
  private readonly userGroupIds = inject(CurrentUserGroupsFacade).groupIds;

  /**
   * The bot map is read inside the computation, so a change to it also rebuilds the list.
   */
  readonly targets = computed(() => {
    const bots = this.chats.zibDMChannelMap();
    return buildLibraryShareTargets(
      this.chats.channels(),
      { userId: this.userId(), userGroupIds: this.userGroupIds() },
      (chatId) => Boolean(bots.get(chatId)),
    );
  });
  /**
   * For quick checks of whether one conversation is a target, without walking the list.
   */
  readonly targetIds = computed(() => new Set(this.targets().map(({ chatId }) => chatId)));
}
