import { ChatSocketMessage } from '@common/protocol/chat-socket-events';
import { SocketMessage } from '@common/protocol/socket-message';

type ActivityEventType = 'ActivityUpdated' | 'ActivityRemoved' | 'UserActivitySummaryUpdated';
type EventOf<Type> = Extract<ChatSocketMessage, { type: Type }>;

export type ActivityEvent = EventOf<ActivityEventType>;

/** What services send instead of an org that they don't know. */
const EMPTY_GUID = '00000000-0000-0000-0000-000000000000';

const TYPES: readonly string[] = [
  'ActivityUpdated',
  'ActivityRemoved',
  'UserActivitySummaryUpdated',
] satisfies ActivityEventType[];

/** The message as an event of the activity in this org, if it is one. */
export function activityEvent(message: SocketMessage, orgId: string | undefined): ActivityEvent | undefined {
  if (!TYPES.includes(message.type)) {
    return undefined;
  }
  const event = message as unknown as ActivityEvent;
  const itemOrgId = event.type === 'ActivityUpdated' ? event.item?.message?.orgId : undefined;
  const eventOrgId = [event.orgId, itemOrgId].find((id) => id && id !== EMPTY_GUID);
  return !eventOrgId || eventOrgId === orgId ? event : undefined;
}
