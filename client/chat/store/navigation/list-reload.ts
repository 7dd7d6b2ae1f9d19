import { CollectionState, withEntities } from '@client/core/facade/collection-state';
import { ChatMembership, SpaceMembership } from '@client/core/records/chat-records';

import { isLiveMember } from '../members/members';
import { withNews } from '../with-news';

interface Listed {
  readonly id: string;
  readonly parentChannelId?: string;
  readonly memberships?: readonly (ChatMembership | SpaceMembership)[];
}

export interface ListReload<Entity extends Listed> {
  /** What was held when the list was asked for. */
  readonly before: CollectionState<Entity>;
  /** What the list before this one named. */
  readonly listedIds: ReadonlySet<string>;
  readonly userId: string | undefined;
}

/**
 * A list that has been read anew. Records that came by other roads stay: through an event while the list was on
 * its way, or looked at singly. What went or changed while it was on its way stays so.
 */
export function withReloadedList<Entity extends Listed>(
  held: CollectionState<Entity>,
  list: readonly Entity[],
  { before, listedIds, userId }: ListReload<Entity>,
): CollectionState<Entity> {
  const received = new Set(list.map(({ id }) => id));
  const isDropped = ({ id, parentChannelId, memberships }: Entity) =>
    before.entityMap.has(id) && !parentChannelId && (listedIds.has(id) || isLiveMember(memberships, userId));
  const isGone = ({ id }: Entity) => before.entityMap.has(id) && !held.entityMap.has(id);
  return withEntities(held, [
    ...held.entities.filter((entity) => !received.has(entity.id) && !isDropped(entity)),
    ...list
      .filter((entity) => !isGone(entity))
      .map((entity) => withNews(entity, held.entityMap.get(entity.id), before.entityMap.get(entity.id))),
  ]);
}
