import { computed, inject, linkedSignal } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BrowserWindowService } from '@client/core/window/browser-window.service';

import { HalvioDataState } from '../../../state/halvio-data-state';
import { ShownConversation } from '../../view/shown-conversation';

/** What decides where the "New" line stands. Times are those of messages. */
export interface ReadingMoment {
  readonly chatId: string | undefined;
  /** The messages are there, and it is known what has been read of them. */
  readonly isKnown: boolean;
  readonly readUntil: string;
  readonly windowIsActive: boolean;
  readonly firstUnread: string | undefined;
}

/**
 * From which message on everything is new. That is decided when somebody comes: to the chat, or back to the window.
 * While they read, the line stays where it is, and what arrives under their eyes is no news.
 */
export function newSince(
  now: ReadingMoment,
  before?: { readonly source: ReadingMoment; readonly value: string | undefined },
): string | undefined {
  if (!before || before.source.chatId !== now.chatId) {
    return now.firstUnread;
  }
  const isReading = before.source.isKnown && now.windowIsActive;
  const wasMarkedUnread = now.readUntil < before.source.readUntil;
  return isReading && !wasMarkedUnread ? before.value : (now.firstUnread ?? before.value);
}

/** Where the "New" line of a conversation stands. Create it in a field: it uses `inject`. */
export class NewLine {
  private readonly shown = inject(ShownConversation);
  private readonly unreads = inject(HalvioDataState).unreadsMap;
  private readonly userId = inject(AuthFacade).currentUserId;
  private readonly windowIsActive = inject(BrowserWindowService).windowIsActive;

  private readonly firstUnread = computed(() => {
    const messages = this.shown.messages();
    const first = messages.findIndex(({ vm }) => vm?.isFirstUnread);
    const isNews = (index: number) => first >= 0 && index >= first;
    return messages.find(
      ({ userId, vm }, index) => isNews(index) && userId !== this.userId() && !vm?.isEphemeral,
    )?.createdDateTime;
  });
  private readonly place = linkedSignal<ReadingMoment, string | undefined>({
    source: () => {
      const chatId = this.shown.chatId();
      const readUntil = this.unreads().get(chatId ?? '')?.lastReadDateTime;
      return {
        chatId,
        isKnown:
          readUntil !== undefined && (this.shown.messages().length > 0 || this.shown.loadedAllMessages()),
        readUntil: readUntil ?? '',
        windowIsActive: this.windowIsActive(),
        firstUnread: this.firstUnread(),
      };
    },
    computation: newSince,
  });
  /** When the message below the line was written. */
  readonly since = this.place.asReadonly();

  /** Removes the line: whoever writes has read everything. */
  clear(): void {
    this.place.set(undefined);
  }
}
