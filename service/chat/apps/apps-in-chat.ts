import type { Integration } from '@common/protocol/org-records';

import { integrationsOf } from '../../apps/integrations';
import { ServiceContext } from '../../core/context';
import { Chat } from '../chats/chat';
import { roleIn } from '../members/members';

export const enabledApps = (context: ServiceContext, orgId: string): Integration[] =>
  integrationsOf(context, orgId).filter(({ status }) => status === 'Enabled');

/** The enabled apps whose bot is a member of the chat. */
export const appsIn = (context: ServiceContext, chat: Chat): Integration[] =>
  enabledApps(context, chat.orgId).filter(
    ({ botUser }) => botUser && roleIn(context, chat.membersId, botUser.userId),
  );
