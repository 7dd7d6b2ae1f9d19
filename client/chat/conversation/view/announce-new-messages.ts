import { LiveAnnouncer } from '@angular/cdk/a11y';
import { computed, effect, inject, linkedSignal } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ChatMessage } from '@common/protocol/chat-records';

import { MessageAuthor } from '../message/author/message-author';
import { MessageParts } from '../message/content/message-parts';
import { ShownConversation } from './shown-conversation';

const GATHER_MS = 700;

interface Look {
  readonly chatId: string | undefined;
  readonly messages: readonly ChatMessage[];
  /** False until the newest messages are loaded; before that nothing counts as new. */
  readonly isLive: boolean;
}

/** Reads to screen readers what others write while a conversation is shown; of several messages only how many. */
export function announceNewMessages(): void {
  const shown = inject(ShownConversation);
  const userId = inject(AuthFacade).currentUserId;
  const parts = inject(MessageParts);
  const announcer = inject(LiveAnnouncer);

  const unread = linkedSignal<Look, readonly ChatMessage[]>({
    source: () => ({
      chatId: shown.chatId(),
      messages: shown.messages(),
      isLive: !shown.hasNewerMessages() && (shown.messages().length > 0 || shown.loadedAllMessages()),
    }),
    computation: (now, before) => {
      if (!before?.source.isLive || !now.isLive || before.source.chatId !== now.chatId) {
        return [];
      }
      const news = messagesAfter(before.source.messages.at(-1), now.messages);
      const ofOthers = news.filter((message) => message.userId !== userId());
      return ofOthers.length > 0 ? [...before.value, ...ofOthers] : before.value;
    },
  });
  const newest = computed(() => unread().at(-1));
  const author = new MessageAuthor(newest);

  effect((onCleanup) => {
    const [message, count] = [newest(), unread().length];
    if (!message) {
      return;
    }
    const timer = setTimeout(() => {
      const text = parts.textOf(message) || 'New message';
      const news = count === 1 ? [author.label(), text].filter(Boolean).join(': ') : `${count} new messages`;
      unread.set([]);
      void announcer.announce(news);
    }, GATHER_MS);
    onCleanup(() => clearTimeout(timer));
  });
}

function messagesAfter(
  last: ChatMessage | undefined,
  messages: readonly ChatMessage[],
): readonly ChatMessage[] {
  const isKnown = ({ createdDateTime }: ChatMessage) => createdDateTime <= (last?.createdDateTime ?? '');
  return messages.slice(messages.findLastIndex(isKnown) + 1);
}
