import { SocketMessage } from '../records/socket-message';

const FLUSH_MS = 16;

/** Gathers what arrives within one frame of the screen, so that a burst wakes the stores once. */
export class FrameBuffer {
  private messages: SocketMessage[] = [];

  constructor(private readonly deliver: (message: SocketMessage) => void) {}

  add(message: SocketMessage): void {
    if (this.messages.push(message) === 1) {
      setTimeout(() => this.flush(), FLUSH_MS);
    }
  }

  private flush(): void {
    const messages = this.messages;
    this.messages = [];
    messages.forEach(this.deliver);
  }
}
