import { inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { InternalChat } from '@common/protocol/chat-records';

import { findChatMembership } from './chat-permissions';

/**
 * Whether the signed-in person belongs to a conversation. Others can open a public channel, but nothing that was said
 * or shared there. Call it where `inject` works, as in the functions of a feature's record.
 */
export const isMember = (chat: InternalChat): boolean =>
  findChatMembership(chat, inject(AuthFacade).currentUserId()) !== undefined;
