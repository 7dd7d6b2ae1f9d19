import { ChatMessage, MessageBlock } from '@common/protocol/chat-records';

/** A message that was sent, with the newest one that its chat had then. */
export interface SentMessage {
  readonly userId: string | undefined;
  readonly body: readonly MessageBlock[];
  /** The time of the newest message that its chat had before; empty when there was none. */
  readonly after: string;
}

/** The sent messages that aren't in their chat. Each message there accounts for only one that was sent. */
export function missingOf<Sent extends SentMessage>(
  sent: readonly Sent[],
  messages: readonly ChatMessage[],
): readonly Sent[] {
  const left = [...messages].sort((a, b) => a.createdDateTime.localeCompare(b.createdDateTime));
  return sent.filter((one) => {
    const index = left.findIndex(
      ({ userId, body, createdDateTime }) =>
        userId === one.userId && createdDateTime > one.after && isSameBody(body, one.body),
    );
    if (index >= 0) {
      left.splice(index, 1);
    }
    return index < 0;
  });
}

/** Compares only fields that were sent: the service adds some of its own to the blocks. */
function isSameBody(a: readonly MessageBlock[], b: readonly MessageBlock[]): boolean {
  return (
    a.length === b.length &&
    a.every(({ type, text }, index) => type === b[index]?.type && text === b[index].text)
  );
}
