import { signal } from '@angular/core';

/** A view that shows a chat and perhaps one of its threads. */
export interface ConversationView {
  readonly chatIds: () => readonly string[];
  /** The chat that the person has before their eyes; nothing while something covers it. */
  readonly seenChatId?: () => string | undefined;
  /** The message at which somebody reads who has scrolled away from the newest one. */
  readonly readingMessageId: (chatId: string) => string | undefined;
}

/** The conversations on screen: in the window's main place, beside it, or inside of other parts. */
export class OpenConversations {
  private readonly views = signal<readonly ConversationView[]>([]);

  /** Registers a view until the returned function is called. */
  readonly open = (view: ConversationView): (() => void) => {
    this.views.update((views) => [...views, view]);
    return () => this.views.update((views) => views.filter((one) => one !== view));
  };

  get chatIds(): ReadonlySet<string> {
    return new Set(
      this.views()
        .flatMap((view) => view.chatIds())
        .filter(Boolean),
    );
  }

  readonly isSeen = (chatId: string): boolean => this.views().some((view) => view.seenChatId?.() === chatId);

  readingMessageId(chatId: string): string | undefined {
    return this.views()
      .map((view) => view.readingMessageId(chatId))
      .find(Boolean);
  }
}
