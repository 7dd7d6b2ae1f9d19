import { SocketMessage } from '@common/protocol/socket-message';

const FLUSH_MS = 16;
const REMEMBERED = 200;

/** Collects the messages of one screen frame, so that a burst of them updates the stores only once. */
export class FrameBuffer {
  private readonly messages: SocketMessage[] = [];
  /** While a new socket takes over from another one, both bring the same messages. */
  private recentIds: readonly unknown[] = [];

  constructor(private readonly deliver: (message: SocketMessage) => void) {}

  add(message: SocketMessage): void {
    const { uuid } = message;
    if (uuid && this.recentIds.includes(uuid)) {
      return;
    }
    this.recentIds = [...this.recentIds, uuid].slice(-REMEMBERED);
    if (this.messages.push(message) === 1) {
      setTimeout(() => this.flush(), FLUSH_MS);
    }
  }

  /** Drops the messages that haven't been delivered yet. */
  clear(): void {
    this.messages.length = 0;
  }

  private flush(): void {
    // A message may end the session, which calls `clear`: then the rest isn't delivered.
    this.messages.forEach((message) => this.deliver(message));
    this.clear();
  }
}
