import { Injector, Service, inject, runInInjectionContext } from '@angular/core';

import { Features } from '@client/core/features/features';
import { loadEarly } from '@client/core/first-screen/load-early';
import { ChatMessage } from '@common/protocol/chat-records';

import { MessageFormatConverter } from '../../../format/message-format-converter';
import { MentionNames } from '../../../mentions/mention-names';
import { isSystemMessage } from '../author/message-author';
import { MessageHeading, MessagePart } from './message-part';

/** What messages hold besides their text, as far as there are features for it. */
@Service()
export class MessageParts {
  private readonly injector = inject(Injector);
  private readonly all = inject(Features).at('messageParts');
  private readonly names = inject(MentionNames).current;

  constructor() {
    loadEarly(() => Promise.allSettled(this.all().map(({ load }) => load())));
  }

  of(message: ChatMessage): readonly MessagePart[] {
    return this.run(() => this.all().filter(({ isIn }) => isIn(message)));
  }

  standForText(message: ChatMessage): boolean {
    return this.of(message).some(({ standsForText }) => standsForText);
  }

  headingOf(message: ChatMessage | undefined): MessageHeading | undefined {
    const parts = message && isSystemMessage(message) ? this.of(message) : [];
    return this.run(() => parts.map(({ heading }) => heading?.(message as ChatMessage)).find(Boolean));
  }

  heightOf(message: ChatMessage, width: number): number {
    const parts = this.of(message);
    return this.run(() => parts.reduce((sum, { height }) => sum + height(message, width), 0));
  }

  /** Changes whenever the height of these parts may have changed. */
  heightKeyOf(message: ChatMessage): string {
    const parts = this.of(message);
    return this.run(() => parts.map(({ heightKey }) => heightKey?.(message) ?? '').join());
  }

  /** The message as one line of plain text. */
  textOf(message: ChatMessage): string {
    const text = MessageFormatConverter.toString(message, this.names()).trim();
    const parts = text ? [] : this.of(message);
    return text || this.run(() => parts.map((part) => part.text(message)).find(Boolean)) || '';
  }

  private run<Result>(ask: () => Result): Result {
    return runInInjectionContext(this.injector, ask);
  }
}
