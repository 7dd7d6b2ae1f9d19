import {
  CALL_RETURN_TIME,
  CALL_SOCKET_PATH,
  CALL_TOKEN_LAPSED,
  CallEnding,
  CallNotice,
  CallRequest,
} from '@common/calls/call-relay';

const PULSE_MS = 5000;
/** An attempt to connect that takes longer counts as failed. */
const ATTEMPT_MS = 4000;
const RETRY_MS = 500;
/** The longest time that leaving waits for an answer of the service. */
const GOODBYE_MS = 2000;

export interface CallLineOptions {
  /** The address of the API. */
  readonly address: string;
  readonly token: string;
  readonly tokenProvider?: () => Promise<string>;
}

export interface CallLineHandlers {
  onNotice(notice: CallNotice): void;
  /** Called when the line is down and being set up again. */
  onBroken(): void;
  /** Called when the line won't come back: the service has ended it, or it couldn't be set up in time. */
  onGone(ending?: CallEnding): void;
}

/** The own session's line to the service, which keeps a broken one for a while so that the same session can return. */
export class CallLine {
  private socket: WebSocket | undefined;
  private token: string;
  private sessionId: string | undefined;
  private isClosed = false;
  /** The time at which the service was asked for a sign of life that hasn't come yet. */
  private askedAt: number | undefined;
  private deadline: ReturnType<typeof setTimeout> | undefined;
  private retry: ReturnType<typeof setTimeout> | undefined;
  private pulse: ReturnType<typeof setInterval> | undefined;

  constructor(
    private readonly options: CallLineOptions,
    private readonly handlers: CallLineHandlers,
  ) {
    this.token = options.token;
  }

  open(): void {
    this.waitForReturn();
    this.connect();
  }

  /** Returns whether the line was up; nothing is kept for later. */
  send(request: CallRequest): boolean {
    const isUp = this.socket?.readyState === WebSocket.OPEN;
    if (isUp) {
      this.socket?.send(JSON.stringify(request));
    }
    return isUp;
  }

  /** Says goodbye at once. Resolves when the service has heard it and rejects if it hasn't. */
  leave(): Promise<void> {
    const { socket } = this;
    this.stop();
    return new Promise((resolve, reject) => {
      if (!socket || socket.readyState > WebSocket.OPEN) {
        reject(new Error('The service could not be told that the call was left'));
        return;
      }
      const sayGoodbye = () => {
        socket.send(JSON.stringify({ type: 'leave' } satisfies CallRequest));
        socket.close();
      };
      const timer = setTimeout(() => {
        socket.close();
        reject(new Error('The service did not answer that the call was left'));
      }, GOODBYE_MS);
      socket.onclose = ({ wasClean }) => {
        clearTimeout(timer);
        if (wasClean) {
          resolve();
        } else {
          reject(new Error('The line broke before the service was told that the call was left'));
        }
      };
      if (socket.readyState === WebSocket.OPEN) {
        sayGoodbye();
      } else {
        socket.onopen = sayGoodbye;
      }
    });
  }

  private connect(): void {
    const address = new URL(CALL_SOCKET_PATH, this.options.address);
    address.protocol = address.protocol.replace('http', 'ws');
    address.searchParams.set('token', this.token);
    if (this.sessionId) {
      address.searchParams.set('session', this.sessionId);
    }
    const socket = new WebSocket(address.href);
    this.socket = socket;
    const attempt = setTimeout(() => this.drop(), ATTEMPT_MS);
    socket.onopen = () => clearTimeout(attempt);
    socket.onmessage = ({ data }: MessageEvent<string>) => this.receive(JSON.parse(data) as CallNotice);
    socket.onclose = ({ code }) => {
      clearTimeout(attempt);
      this.onLost(code === CALL_TOKEN_LAPSED);
    };
  }

  private receive(notice: CallNotice): void {
    this.askedAt = undefined;
    switch (notice.type) {
      case 'pong':
        return;
      case 'token':
        this.token = notice.token;
        return;
      case 'closed':
        this.end(notice.reason);
        return;
      case 'welcome':
        this.sessionId = notice.sessionId;
        clearTimeout(this.deadline);
        this.deadline = undefined;
        clearInterval(this.pulse);
        this.pulse = setInterval(() => this.ping(), PULSE_MS);
    }
    this.handlers.onNotice(notice);
  }

  /** A network that goes away leaves the socket open; only the missing answer tells. */
  private ping(): void {
    if (this.askedAt !== undefined) {
      this.drop();
    } else if (this.send({ type: 'ping' })) {
      this.askedAt = Date.now();
    }
  }

  /** Gives up on a socket that may take minutes to notice that it is dead. */
  private drop(): void {
    if (this.socket) {
      silence(this.socket);
      this.socket.close();
    }
    this.onLost(false);
  }

  private onLost(hasTokenLapsed: boolean): void {
    if (this.isClosed) {
      return;
    }
    clearInterval(this.pulse);
    if (!this.deadline) {
      this.waitForReturn(this.askedAt);
      this.handlers.onBroken();
    }
    this.askedAt = undefined;
    const { tokenProvider } = this.options;
    if (hasTokenLapsed && !tokenProvider) {
      this.end('not-allowed');
      return;
    }
    this.retry = setTimeout(() => void this.reconnect(hasTokenLapsed ? tokenProvider : undefined), RETRY_MS);
  }

  private async reconnect(tokenProvider: (() => Promise<string>) | undefined): Promise<void> {
    this.token = (await tokenProvider?.().catch(() => undefined)) ?? this.token;
    if (!this.isClosed) {
      this.connect();
    }
  }

  private waitForReturn(since = Date.now()): void {
    this.deadline = setTimeout(() => this.end(), since + CALL_RETURN_TIME - Date.now());
  }

  private end(ending?: CallEnding): void {
    this.stop();
    this.socket?.close();
    this.handlers.onGone(ending);
  }

  private stop(): void {
    this.isClosed = true;
    clearTimeout(this.deadline);
    clearTimeout(this.retry);
    clearInterval(this.pulse);
    if (this.socket) {
      silence(this.socket);
    }
  }
}

function silence(socket: WebSocket): void {
  socket.onopen = null;
  socket.onmessage = null;
  socket.onclose = null;
}
