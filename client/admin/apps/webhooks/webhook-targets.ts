import { computed, inject } from '@angular/core';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { ChatTypes } from '@common/protocol/chat-enums';

/** The key for the person's direct messages, which stand among the spaces. */
export const DIRECT_MESSAGES = '__dm__';

/** The chats into which a webhook can post, by the space that they are in. */
export function webhookTargets() {
  const chats = inject(HalvioDataState);
  const all = computed(() =>
    chats
      .channels()
      .filter(({ type }) => type !== ChatTypes.Thread)
      .map((chat) => ({
        id: chat.id,
        name: chat.name ?? '',
        spaceId: chat.type === ChatTypes.Direct ? DIRECT_MESSAGES : chat.spaceId,
        chat,
      }))
      .toSorted((a, b) => a.name.localeCompare(b.name)),
  );
  return {
    spaces: computed(() =>
      chats
        .spaces()
        .map((space) => ({ id: space.id || DIRECT_MESSAGES, name: space.name, space }))
        .toSorted((a, b) => a.name.localeCompare(b.name)),
    ),
    /** The chats that this admin can see. */
    chats: computed(() => new Map(all().map((target) => [target.id, target]))),
    chatsIn: (spaceId: string | null) => all().filter((target) => target.spaceId === spaceId),
  };
}
