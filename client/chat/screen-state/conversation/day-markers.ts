import { ShownMessage } from '../../store/shown-records';

const firstsOfDay = new WeakMap<ShownMessage, ShownMessage>();

/** Gives the same marked record for a message each time, so that its row isn't drawn again. */
function asFirstOfDay(message: ShownMessage): ShownMessage {
  let marked = firstsOfDay.get(message);
  if (!marked) {
    marked = { ...message, vm: { ...message.vm, isNewDate: true } };
    firstsOfDay.set(message, marked);
  }
  return marked;
}

/** Marks the first message of each day in the reader's time zone. The messages come in order. */
export function withDayMarkers(messages: readonly ShownMessage[]): readonly ShownMessage[] {
  let dayEnds = -Infinity;
  return messages.map((message) => {
    const time = Date.parse(message.createdDateTime);
    if (time < dayEnds) {
      return message;
    }
    const date = new Date(time);
    // A message without a valid time starts a day, and so does the next one.
    dayEnds = new Date(date.getFullYear(), date.getMonth(), date.getDate() + 1).getTime() || -Infinity;
    return asFirstOfDay(message);
  });
}

/** Merges two lists that are both in order. */
export function mergedByTime(
  messages: readonly ShownMessage[],
  ephemeral: readonly ShownMessage[],
): readonly ShownMessage[] {
  return ephemeral.length === 0
    ? messages
    : [...messages, ...ephemeral].sort((a, b) =>
        a.createdDateTime < b.createdDateTime ? -1 : Number(a.createdDateTime > b.createdDateTime),
      );
}
