import { SocketMessage } from '@common/protocol/socket-message';

/** An attempt that takes longer counts as failed. */
const CONNECT_MS = 10_000;

export interface SocketHandlers {
  onOpen(): void;
  onMessage(message: SocketMessage): void;
  /** Called when the service or the network has closed the socket, or when it couldn't be opened. */
  onLost(): void;
  onNote(text: string): void;
}

/** One socket for one session token. */
export interface SocketConnection {
  readonly token: string;
  readonly isOpen: boolean;
  /** True while the socket is open or being opened. */
  readonly isAlive: boolean;
  send(text: string): void;
  /** Closes the socket without calling its handlers. */
  shutDown(): Promise<void>;
}

export class WebSocketConnection implements SocketConnection {
  private readonly socket: WebSocket;

  constructor(
    socketUrl: string,
    readonly token: string,
    private readonly handlers: SocketHandlers,
  ) {
    this.socket = new WebSocket(`${socketUrl}?id_token=${encodeURIComponent(token)}`);
    const deadline = setTimeout(() => this.socket.close(), CONNECT_MS);
    this.socket.onopen = () => {
      clearTimeout(deadline);
      handlers.onOpen();
    };
    this.socket.onmessage = ({ data }: MessageEvent<string>) =>
      handlers.onMessage(JSON.parse(data) as SocketMessage);
    this.socket.onclose = () => {
      clearTimeout(deadline);
      handlers.onLost();
    };
    this.socket.onerror = () => handlers.onNote('Socket error');
  }

  get isOpen(): boolean {
    return this.socket.readyState === WebSocket.OPEN;
  }

  get isAlive(): boolean {
    return this.isOpen || this.socket.readyState === WebSocket.CONNECTING;
  }

  send(text: string): void {
    this.socket.send(text);
  }

  async shutDown(): Promise<void> {
    if (this.socket.readyState === WebSocket.CLOSED) {
      return;
    }
    await new Promise<void>((resolve) => {
      const end = (note: string) => () => {
        this.handlers.onNote(note);
        resolve();
      };
      this.socket.onclose = end('old socket closed: ');
      this.socket.onerror = end('old socket error: ');
      this.socket.close(1000, 'Client shutting down');
    });
  }
}

declare global {
  interface Window {
    /** Set by tests that drive a page, to send messages to the client. */
    mockWebSocket?: TestConnection;
  }
}

/** Stands in for the service when a test drives the page. */
export class TestConnection implements SocketConnection {
  readonly isOpen = true;
  readonly isAlive = true;

  constructor(
    readonly token: string,
    private readonly handlers: Pick<SocketHandlers, 'onMessage' | 'onLost'>,
  ) {}

  message(text: string): void {
    this.handlers.onMessage(JSON.parse(text) as SocketMessage);
  }

  send(text: string): void {
    console.log(text);
  }

  close(): void {
    this.handlers.onLost();
  }

  shutDown(): Promise<void> {
    return Promise.resolve();
  }
}
