import { Location } from '@angular/common';
import { Injector, effect, inject, untracked } from '@angular/core';

import { lastChatId } from '@client/chat/screen-state/last-channel';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { StartChat } from '@client/chat/store/start-chat';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { pageRoute } from '@client/core/router-state/page-route';
import { GuidUtils } from '@client/core/utils/guid-utils';

/**
 * Asks for the chat of the address at once if the stored session can still read, and for the lists as soon as the service
 * has accepted the session. The person's rights still decide whether anything of it shows.
 */
export function loadAhead(): void {
  const auth = inject(AuthFacade);
  const injector = inject(Injector);
  const startChat = inject(StartChat);
  const [, addressed] = pageRoute(inject(Location)).split('/');

  const askForChat = (userId: string) => {
    const chatId = addressed || lastChatId(userId);
    if (!GuidUtils.isGuid(chatId)) {
      return undefined;
    }
    startChat.ask(chatId);
    return chatId;
  };
  const load = (userId: string) => {
    const chatId = askForChat(userId);
    const store = injector.get(HalvioFacade);
    if (chatId) {
      void store.loadChannel(chatId);
    }
    void store.initializeLeftNavData();
  };

  const storedUserId = auth.currentUserId();
  if (storedUserId && !auth.isTokenExpired()) {
    askForChat(storedUserId);
  }
  const start = effect(() => {
    const userId = auth.isAccepted() && auth.currentUserId();
    if (userId) {
      start.destroy();
      untracked(() => load(userId));
    }
  });
}
