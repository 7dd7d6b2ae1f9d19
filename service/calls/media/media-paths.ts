import type { CallSignal, MediaPath } from '@common/calls/call-relay';

import { Database } from '../../core/database';
import { CallLine } from '../relay/call-line';
import { MediaRoom } from './media-room';
import { ServerSignal } from './media-seat';
import { MediaServer, MediaServerOptions } from './media-server';

/** How long people wait for a media server that has gone away during their call. */
const PATIENCE_MS = 30_000;
/** The most people in a call without a server, where each browser sends its picture to all others. */
const MOST_WITHOUT_SERVER = 7;

type Way = MediaPath['over'];

/**
 * Leads the media of each call between the browsers or over the media server. A call keeps its path, unless the
 * server goes away for long.
 */
export class MediaPaths {
  private readonly server: MediaServer | undefined;
  /** The rooms on the media server, by call. */
  private readonly rooms = new Map<string, MediaRoom>();
  private awaySince = Date.now();

  constructor(
    private readonly db: Database,
    private readonly lines: ReadonlyMap<string, CallLine>,
    options: MediaServerOptions | undefined,
  ) {
    this.server =
      options && new MediaServer(options, { onUp: () => this.tellServed(), onDown: () => this.onDown() });
  }

  async open(): Promise<void> {
    await this.server?.open();
  }

  async close(): Promise<void> {
    await this.server?.close();
  }

  /**
   * The path of a call's media, chosen when the first line into the call opens. Nothing while the call waits for its
   * media server.
   */
  pathOf(callId: string): MediaPath | undefined {
    const way = this.server && this.wayOf(callId);
    const over = way ?? this.choose(callId, this.server?.isUp ? 'server' : 'browsers');
    const id = over === 'browsers' ? callId : this.roomOf(callId)?.id;
    return id ? { over, id } : undefined;
  }

  begin(line: CallLine, round: number): void {
    this.rooms.get(line.grant.callId)?.begin(line, round);
  }

  receive({ sessionId, grant }: CallLine, request: ServerSignal): void {
    this.rooms.get(grant.callId)?.receive(sessionId, request);
  }

  /** Whether the media server sees to what one browser tells another. */
  takes({ sessionId, grant }: CallLine, to: string, { wish }: CallSignal): boolean {
    const room = this.rooms.get(grant.callId);
    if (room && wish) {
      room.show(sessionId, to, wish);
    }
    return room !== undefined;
  }

  comeBack({ sessionId, grant }: CallLine): void {
    this.rooms.get(grant.callId)?.comeBack(sessionId);
  }

  /** Call it when the line has gone. */
  leave({ sessionId, grant: { callId } }: CallLine): void {
    const room = this.rooms.get(callId);
    room?.leave(sessionId);
    if (room && !this.linesOf(callId).length) {
      this.rooms.delete(callId);
      room.close().catch((error: unknown) => console.warn('A room of the media server stays:', error));
    }
  }

  /** Lets calls go on without their media server when it doesn't come back. */
  watch(): void {
    if (!this.server?.isUp && Date.now() - this.awaySince >= PATIENCE_MS) {
      this.servedCalls()
        .filter((callId) => this.linesOf(callId).length <= MOST_WITHOUT_SERVER)
        .forEach((callId) => {
          this.choose(callId, 'browsers');
          this.tell(callId);
        });
    }
  }

  private onDown(): void {
    this.awaySince = Date.now();
    this.rooms.forEach((room) => room.abandon());
    this.rooms.clear();
    this.tellServed();
  }

  private tellServed(): void {
    this.servedCalls().forEach((callId) => this.tell(callId));
  }

  private tell(callId: string): void {
    const path = this.pathOf(callId);
    this.linesOf(callId).forEach((line) => line.send({ type: 'path', path }));
  }

  private roomOf(callId: string): MediaRoom | undefined {
    const { server } = this;
    const room = this.rooms.get(callId) ?? (server?.isUp ? new MediaRoom(server) : undefined);
    if (room) {
      this.rooms.set(callId, room);
    }
    return room;
  }

  private wayOf(callId: string): Way | null | undefined {
    return this.db.get<{ way: Way | null }>('SELECT media_path AS way FROM calls WHERE id = ?', callId)?.way;
  }

  private choose(callId: string, way: Way): Way {
    this.db.run('UPDATE calls SET media_path = ? WHERE id = ?', way, callId);
    return way;
  }

  private servedCalls(): readonly string[] {
    const callIds = new Set([...this.lines.values()].map(({ grant }) => grant.callId));
    return [...callIds].filter((callId) => this.wayOf(callId) === 'server');
  }

  private linesOf(callId: string): readonly CallLine[] {
    return [...this.lines.values()].filter(({ grant }) => grant.callId === callId);
  }
}
