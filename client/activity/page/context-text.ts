import { ActivityItem } from '@common/protocol/activity-records';

/** Says why the entry is there, where the message alone doesn't tell. */
export function contextText(
  { type, reaction }: Pick<ActivityItem, 'type' | 'reaction'>,
  users: ReadonlyMap<string, { readonly displayName?: string }>,
): string | undefined {
  if (type === 'Reply') {
    return 'Replied to your message';
  }
  return type === 'Reaction' && reaction
    ? `${namesOf(reaction.reactorUserIds.map((id) => users.get(id)?.displayName ?? 'Someone'))} reacted`
    : undefined;
}

function namesOf([first = 'Someone', ...others]: readonly string[]): string {
  if (others.length === 0) {
    return first;
  }
  return `${first} and ${others.length === 1 ? others[0] : `${others.length} others`}`;
}
