import { Service, computed, inject } from '@angular/core';

import { RouterStore } from '@client/core/router-state/router.store';
import { ChatTypes } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

/**
 * Makes the addresses of chats, for everything that leads to one. They lie at the root, unless a route says in its
 * data as `chatRoot` that this page shows its chats below another address.
 */
@Service()
export class ChatAddresses {
  private readonly data = inject(RouterStore).state.data;
  private readonly root = computed(() => (this.data()['chatRoot'] as string | undefined) ?? '');

  /** An inline embed has no chat to fall back to: the site around it chooses what shows. */
  readonly hasDefaultChat = computed(() => !this.data()['isInlineEmbed']);

  /**
   * The address of a chat, or of something below it, in parts for the router. Without a part it is the place where
   * chats open.
   */
  route(...parts: readonly string[]): readonly string[] {
    return [this.root() || '/', ...parts];
  }

  /** A thread lies below its channel. */
  routeOf({ id, type, parentChannelId }: Pick<InternalChat, 'id' | 'type' | 'parentChannelId'>) {
    return type === ChatTypes.Thread && parentChannelId
      ? this.route(parentChannelId, 'threads', id)
      : this.route(id);
  }

  path(chatId: string): string {
    return `${this.root()}/${encodeURIComponent(chatId)}`;
  }
}
