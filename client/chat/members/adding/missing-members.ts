import { memberIds } from '../../store/members/members';
import { PlaceMembers } from '../place-members';

export const MOST_GROUPS = 25;

/** Those of some people or groups who aren't in the channel or space yet. */
export function missingFrom<PersonOrGroup extends { readonly id: string }>(
  { memberships, userGroups = [] }: Partial<PlaceMembers> = {},
  candidates: readonly PersonOrGroup[],
): readonly PersonOrGroup[] {
  const present = new Set([...memberIds(memberships), ...userGroups.map(({ id }) => id)]);
  return candidates.filter(({ id }) => !present.has(id));
}

export const hasRoomFor = (
  { userGroups = [] }: Partial<PlaceMembers> = {},
  newGroups: readonly unknown[],
): boolean => userGroups.length + newGroups.length <= MOST_GROUPS;
