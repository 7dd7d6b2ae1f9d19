import { ChatMessage } from '@common/protocol/chat-records';

/** Joined messages are drawn under one author line. Replies and messages of bots always stand alone. */
export function isRootMessage(message: ChatMessage | undefined): boolean {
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

function areBundled(previous: ChatMessage | undefined, next: ChatMessage | undefined): boolean {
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
export function bundled(messages: readonly ChatMessage[]): ChatMessage[] {
  return messages.map((message, index) => bundledAt(messages, index, message));
}

export function bundledAt(
  messages: readonly ChatMessage[],
  index: number,
  message = messages[index] as ChatMessage,
): ChatMessage {
  const bundleWithPrevious = areBundled(messages[index - 1], message);
  const bundleWithNext = areBundled(message, messages[index + 1]);
  return message.vm?.bundleWithPrevious === bundleWithPrevious && message.vm.bundleWithNext === bundleWithNext
    ? message
    : { ...message, vm: { ...message.vm, bundleWithPrevious, bundleWithNext } };
}
