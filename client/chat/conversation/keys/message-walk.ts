import { ShownMessage } from '../../store/shown-records';

/** The person's own message that is edited next: the newest one, or the one before that which is being edited. */
export function ownMessageBefore(
  messages: readonly ShownMessage[],
  userId: string | undefined,
  editingId: string | undefined,
): string | undefined {
  const end = editingId === undefined ? messages.length : messages.findIndex(({ id }) => id === editingId);
  return messages
    .slice(0, Math.max(end, 0))
    .findLast((message) => message.userId === userId && !message.vm?.isEphemeral)?.id;
}

/** The message above; from the composer the newest one. At the oldest one the walk ends. */
export function messageAbove(
  messages: readonly ShownMessage[],
  focusedId: string | undefined,
): string | undefined {
  const index = focusedId === undefined ? messages.length : messages.findIndex(({ id }) => id === focusedId);
  return messages[index - 1]?.id ?? focusedId;
}

/** The message below; none where the composer comes next. */
export function messageBelow(messages: readonly ShownMessage[], focusedId: string): string | undefined {
  const index = messages.findIndex(({ id }) => id === focusedId);
  return index < 0 ? undefined : messages[index + 1]?.id;
}
