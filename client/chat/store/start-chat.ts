import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { ChatsApi } from '@client/core/api/chat/chats-api';
import { MessagesApi } from '@client/core/api/chat/messages-api';
import { ServiceBus } from '@client/core/bus/service-bus';
import { AskedAhead } from '@client/core/http/asked-ahead';
import { ChatMessage } from '@common/protocol/chat-records';

/** The newest messages of the chat that the client starts with. */
interface StartPage {
  readonly chatId: string;
  /** Nothing if the service has refused: whoever shows the chat asks again. */
  readonly messages: Promise<ChatMessage[] | undefined>;
  /** Whether the live connection has opened since, so that events may have been missed before. */
  isOutdated: boolean;
}

/** Asks for the chat that the client starts with before the stores exist, whose many requests would hold it up. */
@Service()
export class StartChat {
  private readonly chats = inject(ChatsApi);
  private readonly messages = inject(MessagesApi);
  private readonly ahead = inject(AskedAhead);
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
      .subscribe(() => (this.page = undefined));
  }

  ask(id: string): void {
    void this.ahead.ask(() => this.chats.getMyChannel(id));
    // The chat's kind and space aren't known yet, and the service doesn't need them.
    const messages = this.ahead.ask(() => this.messages.getNewestMessages({ id }));
    this.page = { chatId: id, messages, isOutdated: false };
  }

  /** The first page of the chat's messages. It can be taken once, since it would be old later. */
  takePage(chatId: string): StartPage | undefined {
    const { page } = this;
    this.page = undefined;
    return page?.chatId === chatId ? page : undefined;
  }
}
