import { effect, inject, signal, untracked } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { withoutIds } from '@client/core/facade/collection-state';
import { ChatTypes } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

import { ChatStore } from '../chat-store';
import { isLiveMember } from '../members/members';
import { OpenConversations } from '../open-conversations';

/** Drops what only members may see of a chat that the person has left, as soon as no view shows it any more. */
export class LeftChats {
  private readonly userId = inject(AuthFacade).currentUserId;
  private readonly ids = signal<readonly string[]>([]);

  constructor(
    private readonly store: ChatStore,
    views: OpenConversations,
  ) {
    effect(() => {
      const shown = views.chatIds;
      const gone = this.ids().filter((id) => !shown.has(id));
      if (gone.length > 0) {
        untracked(() => this.drop(gone));
      }
    });
  }

  add(chatId: string): void {
    this.ids.update((ids) => [...ids, chatId]);
  }

  private drop(chatIds: readonly string[]): void {
    this.ids.update((ids) => ids.filter((id) => !chatIds.includes(id)));
    // Everybody may look at a public channel, so its record stays; its threads are for members only.
    const isHidden = ({ id, type, parentChannelId, memberships }: InternalChat) =>
      chatIds.includes(parentChannelId ?? (type === ChatTypes.Public ? '' : id)) &&
      !isLiveMember(memberships, this.userId());
    this.store.updateChats((chats) =>
      withoutIds(
        chats,
        chats.entities.filter(isHidden).map(({ id }) => id),
      ),
    );
  }
}
