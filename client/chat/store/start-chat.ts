import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { ChatsApi } from '@client/core/api/chat/chats-api';
import { MessagesApi } from '@client/core/api/chat/messages-api';
import { ServiceBus } from '@client/core/bus/service-bus';
import { ChatMessage, InternalChat } from '@common/protocol/chat-records';

/** The newest messages of the chat that the client starts with. */
interface StartPage {
  readonly chatId: string;
  /** Nothing if the service has refused: whoever shows the chat asks again. */
  readonly messages: Promise<ChatMessage[] | undefined>;
  /** Whether the live connection has opened since, so that events may have been missed before. */
  isOutdated: boolean;
}

/**
 * Asks for the chat that the client starts with before the stores exist, whose many requests would hold it up. They get
 * each answer once.
 */
@Service()
export class StartChat {
  private readonly chats = inject(ChatsApi);
  private readonly messages = inject(MessagesApi);
  private chat: { readonly id: string; readonly answer: Promise<InternalChat> } | undefined;
  private page: StartPage | undefined;

  constructor() {
    const bus = inject(ServiceBus);
    bus
      .on('FirstSocketConnected')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.page && (this.page.isOutdated = true));
    bus
      .on('ResetData')
      .pipe(takeUntilDestroyed())
      .subscribe(() => (this.chat = this.page = undefined));
  }

  ask(id: string): void {
    const answer = this.chats.getMyChannel(id);
    // Whoever takes the answer handles its failure.
    answer.catch(() => undefined);
    this.chat = { id, answer };
    // The chat's kind and space aren't known yet, and the service doesn't need them.
    const messages = this.messages.getNewestMessages({ id }).catch(() => undefined);
    this.page = { chatId: id, messages, isOutdated: false };
  }

  takeChat(id: string): Promise<InternalChat> | undefined {
    const { chat } = this;
    this.chat = undefined;
    return chat?.id === id ? chat.answer : undefined;
  }

  /** The first page of the chat's messages. It can be taken once, since it would be old later. */
  takePage(chatId: string): StartPage | undefined {
    const { page } = this;
    this.page = undefined;
    return page?.chatId === chatId ? page : undefined;
  }
}
