import { ShownMessage } from '../../shown-records';

/** Joined messages are drawn under one author line. Replies and messages of bots always stand alone. */
export function isRootMessage(message: ShownMessage | undefined): boolean {
  return Boolean(message && !message.replyToMessageId && !message.isBotMessage);
}

/** A key for the minute of a message in UTC; only messages of one minute are joined. */
export function messageMinuteKey(date: string | Date): string {
  const time = new Date(date);
  return [
    time.getUTCFullYear(),
    time.getUTCMonth(),
    time.getUTCDate(),
    time.getUTCHours(),
    time.getUTCMinutes(),
  ].join('-');
}

function areBundled(previous: ShownMessage | undefined, next: ShownMessage | undefined): boolean {
  return Boolean(
    previous &&
    next &&
    isRootMessage(previous) &&
    isRootMessage(next) &&
    previous.userId === next.userId &&
    messageMinuteKey(previous.createdDateTime) === messageMinuteKey(next.createdDateTime),
  );
}

/**
 * The messages with their bundle flags. A message whose flags are right already stays the same record,
 * so that its row isn't drawn again.
 */
export function bundled(messages: readonly ShownMessage[]): ShownMessage[] {
  return messages.map((message, index) => bundledAt(messages, index, message));
}

export function bundledAt(
  messages: readonly ShownMessage[],
  index: number,
  message = messages[index] as ShownMessage,
): ShownMessage {
  const bundleWithPrevious = areBundled(messages[index - 1], message);
  const bundleWithNext = areBundled(message, messages[index + 1]);
  return message.vm?.bundleWithPrevious === bundleWithPrevious && message.vm.bundleWithNext === bundleWithNext
    ? message
    : { ...message, vm: { ...message.vm, bundleWithPrevious, bundleWithNext } };
}
