/*
 * Works out what a chat shows of a call, from the block in the message and the session in the
 * store. `readCall` needs an injection context, since it injects its facades itself, while
 * `callBlockOf` can be called anywhere.
 */
import { inject } from '@angular/core';

import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { MessageBlockType } from '@common/protocol/chat-enums';
import { ChatMessage } from '@common/protocol/chat-records';

import { getCallStatusBody, getCallStatusDescription } from '../events/call-status';

/**
 * Gives the first such block, or undefined if the body has none.
 */
export const callBlockOf = ({ body }: ChatMessage) =>
  body.find(({ type }) => type === MessageBlockType.HalvioCallMessageBlock);

/** What a call's message tells. The block only names the talk; what became of it is told by its session. */
export function readCall(message: ChatMessage) {
  const block = callBlockOf(message);
  // Undefined until the session is loaded. Until then the block's own `endedDateTime` decides
  // `isRunning`; afterwards only the session's counts.
  const session = inject(HalvioFacade)
    .callSessionMap()
    .get(block?.callSessionId ?? '');
  const names = inject(UsersFacade).userNameMap();
  const caller = block?.['createdByUserId'] as string | undefined;
  return {
    callId: block?.callId ?? '',
    isRunning: !(session ?? block)?.endedDateTime,
    title: getCallStatusDescription(session),
    sentence: getCallStatusBody(session, names, inject(AuthFacade).currentUserId(), caller),
  };
}
