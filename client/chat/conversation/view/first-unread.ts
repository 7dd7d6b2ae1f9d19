import { ShownMessage } from '../../store/shown-records';

/** Marks the first message after the last read time. If there is none, the list itself is returned. */
export function withFirstUnread(
  messages: readonly ShownMessage[],
  lastReadDateTime: string | undefined,
): readonly ShownMessage[] {
  if (!lastReadDateTime) {
    return messages;
  }
  const index = messages.findIndex(
    ({ createdDateTime, vm }) => !vm?.isEphemeral && createdDateTime > lastReadDateTime,
  );
  const first = messages[index];
  return first ? messages.with(index, { ...first, vm: { ...first.vm, isFirstUnread: true } }) : messages;
}
