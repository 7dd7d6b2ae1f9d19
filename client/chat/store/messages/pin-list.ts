import { CollectionState, withEntities } from '@client/core/facade/collection-state';

import { ShownMessage } from '../shown-records';

/** Adds a pin in the order of pinning, however late its message arrives. */
export function withPin(
  pins: CollectionState<ShownMessage>,
  message: ShownMessage,
): CollectionState<ShownMessage> {
  const pinnedAt = message.pinnedDateTime ?? '';
  const others = pins.entities.filter(({ id }) => id !== message.id);
  const older = others.findIndex(({ pinnedDateTime }) => (pinnedDateTime ?? '') < pinnedAt);
  return withEntities(pins, others.toSpliced(older < 0 ? others.length : older, 0, message));
}
