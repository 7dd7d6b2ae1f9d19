/** A web socket whose other side is the test. */
export class FakeSocket {
  /**
   * While this class replaces the global `WebSocket`, the connection compares `readyState` with
   * these constants.
   */
  static readonly CONNECTING = 0;
  static readonly OPEN = 1;
  static readonly CLOSING = 2;
  static readonly CLOSED = 3;

  /**
   * Shared by all tests of a spec, so each has to start with a new array.
   */
  static all: FakeSocket[] = [];
  static get newest(): FakeSocket {
    return FakeSocket.all.at(-1) as FakeSocket;
  }

  readyState = FakeSocket.CONNECTING;
  readonly sent: Record<string, unknown>[] = [];
  closedWith: unknown[] | undefined;
  onopen?: () => void;
  onmessage?: (event: { data: string }) => void;
  onclose?: (event: { code: number; wasClean: boolean }) => void;
  onerror?: () => void;

  constructor(readonly url: string) {
    FakeSocket.all.push(this);
  }

  send(text: string): void {
    this.sent.push(JSON.parse(text));
  }

  close(...reason: unknown[]): void {
    this.closedWith = reason;
    this.readyState = FakeSocket.CLOSING;
    // Reports the end only after the caller's synchronous code, which still sees `CLOSING`.
    queueMicrotask(() => this.lose(1000));
  }

  open(): void {
    this.readyState = FakeSocket.OPEN;
    this.onopen?.();
  }

  receive(message: object): void {
    this.onmessage?.({ data: JSON.stringify(message) });
  }

  /** Without a code the network has failed. */
  lose(code = 1006): void {
    // Must come before `onclose`, because the handlers of a lost socket read the state to decide
    // whether a connection is left.
    this.readyState = FakeSocket.CLOSED;
    this.onclose?.({ code, wasClean: code !== 1006 });
  }
}
