import { DestroyRef, effect, inject } from '@angular/core';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { EmbedMessageType } from '@common/embed/embed-messages';

import { EmbedBroadcastChannel } from '../embed-broadcast-channel';

/** Tells the site what is unread: at once, and whenever that changes. Call it in a constructor. */
export function reportUnreadCounts(): void {
  const data = inject(HalvioDataState);
  const channel = inject(EmbedBroadcastChannel);
  const report = (total: number, mentions: number) =>
    channel.postToHost({ type: EmbedMessageType.UnreadCountsChanged, total, mentions });
  effect(() => report(data.unreadMessagesCount(), data.unreadMentionsCount()));
  const { sessionToken, embedAuthError } = inject(AuthFacade);
  inject(DestroyRef).onDestroy(() => {
    // The site's badge would keep its number after the session has ended.
    if (!sessionToken() || embedAuthError()) {
      report(0, 0);
    }
  });
}

/** Gives the function that tells the site which channel a person has chosen. */
export function channelReporter(): (channelId: string) => void {
  const data = inject(HalvioDataState);
  const channel = inject(EmbedBroadcastChannel);
  return (channelId) => {
    const { name, spaceId } = data.channelMap().get(channelId) ?? {};
    const space = spaceId ? data.spaceMap().get(spaceId) : undefined;
    channel.postToHost({
      type: EmbedMessageType.ChannelSelected,
      channelId,
      channelName: name || channelId,
      ...(space && { spaceId: space.id, spaceName: space.name }),
    });
  };
}
