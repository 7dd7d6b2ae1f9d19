import { isSameList, isSameValue } from '@client/core/utils/is-same-list';
import { HalvioUserSettings, Space } from '@common/protocol/chat-records';

import { isLiveMember } from '../../store/members/members';
import { ChatSectionUtils, SectionIndex, Unreads, ViewSpace } from '../chat-section-utils';

/** The person's spaces in their own order. Spaces that the order doesn't name yet come last. */
export function viewSpaces(
  spaces: readonly Space[],
  userId: string | undefined,
  { halvioOrder = [] }: HalvioUserSettings,
  sections: SectionIndex,
  unreads: Unreads,
): ViewSpace[] {
  const order = new Map(
    halvioOrder
      .filter(({ displayOrder }) => Number.isFinite(displayOrder))
      .map(({ spaceId, displayOrder }) => [spaceId, displayOrder]),
  );
  let last = Math.max(-1, ...order.values());
  return spaces
    .filter(({ memberships }) => isLiveMember(memberships, userId))
    .map((space): ViewSpace => {
      const own = sections.get(space.id) ?? [];
      return {
        ...space,
        sections: own,
        ...ChatSectionUtils.calculateSpaceUnreadCounts(own, unreads),
        displayOrder: order.get(space.id) ?? ++last,
      };
    })
    .sort((a, b) => a.displayOrder - b.displayOrder);
}

/** Replaces equal records by the former ones, so that only what has changed is drawn again. */
export function keepingUnchanged<Item extends object>(
  items: readonly Item[],
  former: readonly Item[] | undefined,
  keyOf: (item: Item) => unknown,
): readonly Item[] {
  const known = new Map(former?.map((item) => [keyOf(item), item]));
  const kept = items.map((item) => {
    const before = known.get(keyOf(item));
    return before && hasSameFields(before, item) ? before : item;
  });
  return former && isSameList(former, kept) ? former : kept;
}

function hasSameFields<Item extends object>(a: Item, b: Item): boolean {
  if (a === b) {
    return true;
  }
  const names = Object.keys(b) as (keyof Item)[];
  return names.length === Object.keys(a).length && names.every((name) => isSameValue(a[name], b[name]));
}
