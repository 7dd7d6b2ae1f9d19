/*
 * Turns call ids from the query parameters into a ringer or a joined call, once flags and channels
 * have loaded. A call in a chat needs its channel loaded first, while an invitation goes by the
 * call id alone.
 */
import { effect, inject, untracked } from '@angular/core';

import { answeredCall } from '@client/chat/store/calls/answered-call';
import { ChatCalls } from '@client/chat/store/calls/chat-calls';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';

import { QueryOrders } from './query-orders';

/**
 * Follows addresses that lead to calls. They only ring, since anybody can write them; a call that the person has
 * answered in another org is joined at once. Call it in a constructor.
 */
export function followCallLinks(): void {
  const flags = inject(LaunchDarklyFacade);
  const orders = inject(QueryOrders);
  const chats = inject(HalvioFacade);
  const calls = inject(ChatCalls);

  const followChatCall = async (chatId: string, callId: string) => {
    const isAnswered = answeredCall.take(callId);
    await chats.loadChannel(chatId);
    const chat = chats.channelMap().get(chatId);
    // If the chat is still missing after the load, nothing rings and nothing is joined.
    if (chat) {
      await (isAnswered ? calls.ofWindow()?.joinCall(chat, callId) : chats.showCallRinger(chatId, callId));
    }
  };
  const followInvitation = (callId: string) =>
    answeredCall.take(callId)
      ? calls.ofWindow()?.joinInvitedCall(callId)
      : chats.showInvitedCallRinger(callId);

  effect(() => {
    // Read before the early return, so the effect also depends on the parameters while it still
    // waits for flags and channels.
    const { halvioCallId, halvioCallChannelId, halvioInviteCallId } = orders.params();
    if (!flags.hasLoadedFlags() || !chats.hasLoadedChannels()) {
      return;
    }
    // Keeps what the handlers read before their first `await` from becoming dependencies, which
    // would run the effect again.
    untracked(() => {
      if (halvioCallId && halvioCallChannelId) {
        // `autoAcceptCall` is taken along but not read: `answeredCall` decides about joining.
        orders.take('halvioCallId', 'halvioCallChannelId', 'autoAcceptCall');
        void followChatCall(String(halvioCallChannelId), String(halvioCallId));
      }
      if (halvioInviteCallId) {
        orders.take('halvioInviteCallId');
        void followInvitation(String(halvioInviteCallId));
      }
    });
  });
}
