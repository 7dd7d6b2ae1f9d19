import { ActivityItem } from '@common/protocol/activity-records';

/** The org in an event whose service doesn't know any. */
const EMPTY_GUID = '00000000-0000-0000-0000-000000000000';

/** Whether an event of the activity is about this org, or names none. */
export function isAboutOrg(
  orgId: string | undefined,
  event: { readonly orgId?: string; readonly item?: ActivityItem },
): boolean {
  const eventOrgId = [event.orgId, event.item?.message?.orgId].find((id) => id && id !== EMPTY_GUID);
  return !eventOrgId || eventOrgId === orgId;
}
