import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Observable, filter, map } from 'rxjs';

import '@client/core/bus/core-bus-events';
import { ServiceBus } from '@client/core/bus/service-bus';
import { LoggerService } from '@client/core/logging/logger.service';
import { CallSocketMessage } from '@common/protocol/call-records';
import { ChatSocketMessage } from '@common/protocol/chat-socket-events';
import { PeopleSocketMessage } from '@common/protocol/people-socket-events';

import { ChatSocketHandlers } from './chat-socket';

type SocketMessages = ChatSocketMessage | CallSocketMessage | PeopleSocketMessage;
type Handle = (message: SocketMessages) => unknown;

/** Hands the socket's messages to the parts of the store, in the order in which they come. */
export class ChatSocketFeed {
  private readonly destroyRef = inject(DestroyRef);
  private readonly logger = inject(LoggerService);
  /** Socket messages without their own id, since some of them become records of the store as they are. */
  private readonly messages = inject(ServiceBus)
    .on('MessageReceived')
    .pipe(map(({ uuid: _uuid, ...message }) => message as unknown as SocketMessages));

  dispatchTo(parts: readonly { readonly socketHandlers: ChatSocketHandlers }[]): void {
    const handlers = new Map(parts.flatMap(({ socketHandlers }) => Object.entries(socketHandlers)));
    this.messages
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe((message) => void this.follow(message, handlers.get(message.type) as Handle | undefined));
  }

  of<Type extends SocketMessages['type']>(type: Type): Observable<Extract<SocketMessages, { type: Type }>> {
    return this.messages.pipe(
      filter((message): message is Extract<SocketMessages, { type: Type }> => message.type === type),
      takeUntilDestroyed(this.destroyRef),
    );
  }

  /** Runs one handler. Its failure doesn't keep the messages after it from being handled. */
  private async follow(message: SocketMessages, handle: Handle | undefined): Promise<void> {
    try {
      await handle?.(message);
    } catch (error) {
      this.logger.warn(`[HalvioFacade] ${message.type} could not be followed`, error);
    }
  }
}
