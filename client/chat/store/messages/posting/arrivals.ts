import { ChatMessage, MessageBlock } from '@client/core/records/chat-records';

/** A message that was sent, and what was known then. */
export interface SentMessage {
  readonly userId: string | undefined;
  readonly body: readonly MessageBlock[];
  /** The time of the newest message that its chat had before; empty when there was none. */
  readonly after: string;
}

/** Those that aren't among the messages of their chat. Each message there counts for one that was sent. */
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

/** The service adds fields of its own to the blocks. */
function isSameBody(a: readonly MessageBlock[], b: readonly MessageBlock[]): boolean {
  return (
    a.length === b.length &&
    a.every(({ type, text }, index) => type === b[index]?.type && text === b[index].text)
  );
}
