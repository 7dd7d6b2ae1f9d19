import { effect, inject, signal } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

const KEY = 'halvio-last-channel-id';

/** The chat that the person's next visit begins with; empty when there is none. */
export function lastChatId(userId: string | undefined): string {
  return (userId && BrowserStorageService.getLocalStorageItem(KEY, userId)) || '';
}

/** The chat that each person on this device had open last. */
export class LastChannel {
  private readonly userId = inject(AuthFacade).currentUserId;
  private readonly lastId = signal<string | null>(lastChatId(this.userId()) || null);
  private readonly storedId = signal(lastChatId(this.userId()));

  /** The last chat that was open. Keeps its value when the stored one is forgotten. */
  readonly id = this.lastId.asReadonly();
  /** The chat that the next visit begins with; empty when there is none. */
  readonly remembered = this.storedId.asReadonly();

  constructor() {
    effect(() => {
      const userId = this.userId();
      if (userId) {
        this.storedId.set(lastChatId(userId));
        this.lastId.set(lastChatId(userId) || null);
      }
    });
  }

  readonly set = (chatId: string): void => {
    const userId = this.userId();
    if (userId) {
      BrowserStorageService.setLocalStorageItem(KEY, chatId, userId);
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
