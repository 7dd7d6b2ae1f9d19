import { effect, inject, signal } from '@angular/core';

import { ChatReference } from '@client/core/api/chat/chat-paths';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

import { HalvioFacade } from '../store/halvio-facade';

const KEY = 'halvio-last-channel-id';
/** Where that chat lies: its messages are asked for by that, before the chat itself is there. */
const PLACE_KEY = 'halvio-last-channel-place';

function stored(userId: string | undefined): string {
  return (userId && BrowserStorageService.getLocalStorageItem(KEY, userId)) || '';
}

/** What requests need to know of the last chat, if the person still remembers where it lies. */
export function lastChat(userId: string): ChatReference | undefined {
  try {
    const place = JSON.parse(BrowserStorageService.getLocalStorageItem(PLACE_KEY, userId) ?? '{}');
    return place.id && place.id === stored(userId) ? place : undefined;
  } catch {
    return undefined;
  }
}

/** The chat that each person on this device had open last. */
export class LastChannel {
  private readonly userId = inject(AuthFacade).currentUserId;
  private readonly chats = inject(HalvioFacade).channelMap;
  private readonly lastId = signal<string | null>(stored(this.userId()) || null);
  private readonly storedId = signal(stored(this.userId()));

  /** The last chat that was open. Keeps its value when the stored one is forgotten. */
  readonly id = this.lastId.asReadonly();
  /** The chat that the next visit begins with; empty when there is none. */
  readonly remembered = this.storedId.asReadonly();

  constructor() {
    effect(() => {
      const userId = this.userId();
      if (userId) {
        this.storedId.set(stored(userId));
        this.lastId.set(stored(userId) || null);
      }
    });
  }

  readonly set = (chatId: string): void => {
    const userId = this.userId();
    if (userId) {
      const { type, spaceId } = this.chats().get(chatId) ?? {};
      BrowserStorageService.setLocalStorageItem(KEY, chatId, userId);
      BrowserStorageService.setLocalStorageItem(
        PLACE_KEY,
        JSON.stringify({ id: chatId, type, spaceId }),
        userId,
      );
      this.storedId.set(chatId);
      this.lastId.set(chatId);
    }
  };

  readonly forget = (): void => {
    const userId = this.userId();
    if (userId) {
      BrowserStorageService.removeLocalStorageItem(KEY, userId);
      this.storedId.set('');
    }
  };
}
