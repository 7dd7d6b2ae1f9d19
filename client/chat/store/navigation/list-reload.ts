import { CollectionState, withEntities } from '@client/core/facade/collection-state';
import { ChatMembership, SpaceMembership } from '@common/protocol/chat-records';

import { isLiveMember } from '../members/members';
import { withNews } from '../with-news';

interface Listed {
  readonly id: string;
  readonly parentChannelId?: string;
  readonly memberships?: readonly (ChatMembership | SpaceMembership)[];
}

export interface ListReload<Entity extends Listed> {
  /** The state when the list was asked for. */
  readonly before: CollectionState<Entity>;
  /** The ids that the previous list named. */
  readonly listedIds: ReadonlySet<string>;
  readonly userId: string | undefined;
}

/**
 * Replaces a list by its new version. Records that came in other ways stay: by an event during the request,
 * or looked up singly. What was changed or removed during the request stays so.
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
