import type { WebSocket } from '@fastify/websocket';

import type { CallEnding, CallNotice, CallPeer, CallTrack } from '@common/calls/call-relay';

import { ServiceContext } from '../../core/context';
import { userById } from '../../people/users';
import { Grant } from '../call-access';
import { visitorById } from '../rooms/visitor';

/** One session of somebody in a call. It outlives its socket for a while, so that they can come back. */
export class CallLine {
  tracks: readonly CallTrack[] = [];
  /** When its browser has last shown a sign of life. */
  heardAt = Date.now();
  renewedAt = 0;
  private socket: WebSocket | undefined;

  constructor(
    readonly sessionId: string,
    readonly grant: Grant,
    readonly joinedAt: number,
  ) {}

  get isOpen(): boolean {
    return this.socket !== undefined && this.socket.readyState === this.socket.OPEN;
  }

  /** Takes a socket in place of the one it had, if any. */
  open(socket: WebSocket): void {
    this.close('elsewhere');
    this.socket = socket;
    this.heardAt = Date.now();
    const hear = () => (this.heardAt = Date.now());
    socket.on('pong', hear);
    socket.on('message', hear);
    socket.on('close', () => {
      if (this.socket === socket) {
        this.socket = undefined;
        hear();
      }
    });
  }

  send(notice: CallNotice): void {
    if (this.isOpen) {
      this.socket?.send(JSON.stringify(notice));
    }
  }

  /** Browsers answer by themselves, even in pages that sleep. */
  ping(): void {
    if (this.isOpen) {
      this.socket?.ping();
    }
  }

  /** The reason tells the browser that coming back is no use. */
  close(reason: CallEnding): void {
    this.send({ type: 'closed', reason });
    this.socket?.close();
    this.socket = undefined;
  }

  peer(context: ServiceContext): CallPeer {
    const { userId, signInId } = this.grant;
    if (!signInId) {
      const name = visitorById(context.db, userId)?.name ?? '';
      return { ...this.place, userId, name, custom: { isVisitor: true } };
    }
    const user = userById(context, userId);
    return {
      ...this.place,
      userId,
      name: user?.fullName ?? user?.email ?? '',
      // With its version, since tiles know no other and browsers keep what they have loaded once.
      ...(user?.photoUrl && { image: `${user.photoUrl}?version=${user.photoVersion}` }),
      custom: { ...(user?.avatarColor !== undefined && { avatarColor: user.avatarColor }) },
    };
  }

  private get place() {
    return { sessionId: this.sessionId, joinedAt: this.joinedAt, tracks: this.tracks };
  }
}
