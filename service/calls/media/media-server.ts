import Janode, { Connection, Session } from 'janode';
import VideoRoom, { VideoRoomHandle } from 'janode/plugins/videoroom';
import { randomUUID } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';

const RETRY_MS = 500;
const ANSWER_MS = 3000;
const KEEP_ALIVE_SECONDS = 10;
/** The description of the rooms of calls, by which they are found again after the service has been killed. */
const OWN_ROOM = 'Halvio call';
const MOST_PEOPLE = 200;
/** Caps all that one person sends: the three sizes of a picture and a screen. */
const BITRATE = 6_000_000;

export interface MediaServerOptions {
  /** The address of its web socket. */
  readonly address: string;
  readonly secret: string;
}

export interface MediaServerHandlers {
  onUp(): void;
  /** Called when all rooms and connections are gone. */
  onDown(): void;
}

/** The service's own line to the media server, which it opens again whenever that comes back. */
export class MediaServer {
  private session: Session | undefined;
  private connection: Connection | undefined;
  private timer: NodeJS.Timeout | undefined;
  private isClosed = false;
  private trouble: string | undefined;

  constructor(
    private readonly options: MediaServerOptions,
    private readonly handlers: MediaServerHandlers,
  ) {
    // The library would write whole requests to the console, secret included.
    Janode.Logger.setLevel('none');
  }

  get isUp(): boolean {
    return this.session !== undefined;
  }

  /** Resolves after the first attempt. Others follow whenever there is no connection. */
  async open(): Promise<void> {
    try {
      await this.connect();
    } catch (error) {
      this.report(reasonOf(error));
      this.retry();
    }
  }

  async close(): Promise<void> {
    this.isClosed = true;
    clearTimeout(this.timer);
    if (this.connection) {
      await inTime(this.connection.close()).catch(() => undefined);
    }
  }

  attach(): Promise<VideoRoomHandle> {
    return this.session?.attach(VideoRoom) ?? Promise.reject(new Error('The media server is away'));
  }

  private async connect(): Promise<void> {
    const { address: url, secret: apisecret } = this.options;
    const connection = await Janode.connect({
      address: { url, apisecret },
      max_retries: 0,
      retry_time_secs: 0,
      ws_options: { handshakeTimeout: ANSWER_MS },
    });
    this.connection = connection;
    try {
      const session = await inTime(connection.create(KEEP_ALIVE_SECONDS));
      await inTime(clearUp(session));
      if (this.isClosed) {
        throw new Error('the service has stopped');
      }
      session.once(Janode.EVENT.SESSION_DESTROYED, () => this.onLost(connection));
      this.session = session;
    } catch (error) {
      void connection.close().catch(() => undefined);
      throw error;
    }
    this.report(undefined);
    this.handlers.onUp();
  }

  private onLost(connection: Connection): void {
    this.session = undefined;
    // Its session can end before it does.
    void connection.close().catch(() => undefined);
    if (!this.isClosed) {
      this.report('the connection was lost');
      this.handlers.onDown();
      this.retry();
    }
  }

  private retry(): void {
    if (!this.isClosed) {
      this.timer = setTimeout(() => void this.open(), RETRY_MS).unref();
    }
  }

  /** Logs each trouble only once, since attempts go on. */
  private report(trouble: string | undefined): void {
    if (this.isClosed) {
      return;
    }
    if (trouble && trouble !== this.trouble) {
      console.warn(`No media server at ${this.options.address}: ${trouble}. New calls go between browsers.`);
    } else if (!trouble && this.trouble) {
      console.log('The media server is back: new calls go over it.');
    }
    this.trouble = trouble;
  }
}

export const createRoom = (handle: VideoRoomHandle, room: string): Promise<unknown> =>
  handle.create({ room, description: OWN_ROOM, max_publishers: MOST_PEOPLE, bitrate: BITRATE });

/** Rooms outlive the service that made them. A new one, which goes with them, shows whether calls can have theirs. */
async function clearUp(session: Session): Promise<void> {
  const handle = await session.attach(VideoRoom);
  await createRoom(handle, randomUUID());
  const { list } = await handle.list();
  const left = list.filter(({ description }) => description === OWN_ROOM);
  await Promise.all(left.map(({ room }) => handle.destroy({ room })));
  await handle.detach();
}

async function inTime<T>(work: Promise<T>): Promise<T> {
  const timer = new AbortController();
  const late = pause(ANSWER_MS, undefined, { signal: timer.signal }).then(() => {
    throw new Error('it does not answer');
  });
  try {
    return await Promise.race([work, late]);
  } finally {
    late.catch(() => undefined);
    timer.abort();
  }
}

function reasonOf(error: unknown): string {
  const { message = '' } = error as Partial<Error>;
  if (message.startsWith('403')) {
    return 'it refuses HALVIO_MEDIA_SECRET';
  }
  if (message.startsWith('transport')) {
    return 'the address has to begin with ws:// or wss://';
  }
  return message || 'nothing answers there';
}
