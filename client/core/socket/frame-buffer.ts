import { SocketMessage } from '../records/socket-message';

const FLUSH_MS = 16;

/** Gathers what arrives within one frame of the screen, so that a burst wakes the stores once. */
export class FrameBuffer {
  private readonly messages: SocketMessage[] = [];

  constructor(private readonly deliver: (message: SocketMessage) => void) {}

  add(message: SocketMessage): void {
    if (this.messages.push(message) === 1) {
      setTimeout(() => this.flush(), FLUSH_MS);
    }
  }

  /** Nobody wants any more what has arrived. */
  clear(): void {
    this.messages.length = 0;
  }

  private flush(): void {
    // A message may end the session: then `clear` takes the rest away.
    this.messages.forEach((message) => this.deliver(message));
    this.clear();
  }
}
