import type { WebSocket } from '@fastify/websocket';
import { randomUUID } from 'node:crypto';

import {
  CALL_RETURN_TIME,
  CALL_TOKEN_LAPSED,
  CallNotice,
  CallRequest,
  IceServer,
} from '@common/calls/call-relay';

import { keepAlive } from '../../accounts/sessions/sessions';
import { inBackground } from '../../core/background';
import { ServiceContext } from '../../core/context';
import { ownWork } from '../../core/work';
import { enterCall, exitCall } from '../attendance';
import { callById } from '../call';
import { Grant, readGrant, refusalOf, signGrant } from '../call-access';
import { announceSession } from '../call-events';
import { MediaPaths } from '../media/media-paths';
import { MediaServerOptions } from '../media/media-server';
import { withdraw } from '../rooms/knocks';
import { visitorById } from '../rooms/visitor';
import { CallLine } from './call-line';
import { readCallRequest } from './call-request';

/** After a silence of this length a browser is asked for a sign of life. */
const SILENCE_MS = 4000;
/** How often an open line gets a new token. */
const RENEWAL_MS = 60_000;

interface LineRow extends Grant {
  readonly sessionId: string;
  readonly joinedAt: number;
}

/** Passes on what the browsers in a call tell each other, and knows whose lines are open. */
export class CallRelay {
  readonly media: MediaPaths;
  private readonly lines = new Map<string, CallLine>();

  constructor(
    private readonly context: ServiceContext,
    private readonly iceServers: readonly IceServer[],
    mediaServer?: MediaServerOptions,
  ) {
    this.media = new MediaPaths(context.db, this.lines, mediaServer);
    // The service was stopped during these calls: their people get the usual time to come back.
    context.db
      .all<LineRow>(
        `SELECT session_id AS sessionId, call_id AS callId, user_id AS userId, sign_in_id AS signInId,
           joined_at AS joinedAt
         FROM call_lines`,
      )
      .forEach(({ sessionId, joinedAt, ...grant }) =>
        this.lines.set(sessionId, new CallLine(sessionId, grant, joinedAt)),
      );
  }

  /** Lets a browser into the call that its token names, or back into its session there. */
  async connect(socket: WebSocket, token: string, sessionId?: string): Promise<CallLine | undefined> {
    const grant = await readGrant(this.context.db, token);
    if (!grant) {
      socket.close(CALL_TOKEN_LAPSED, 'The token opens no call');
      return undefined;
    }
    const known = sessionId ? this.lines.get(sessionId) : undefined;
    const isOwn = known?.grant.callId === grant.callId && known.grant.userId === grant.userId;
    const refusal =
      refusalOf(this.context, callById(this.context.db, grant.callId), grant) ??
      (sessionId && !isOwn ? 'late' : undefined);
    if (refusal) {
      socket.send(JSON.stringify({ type: 'closed', reason: refusal } satisfies CallNotice));
      socket.close();
      return undefined;
    }
    const line = known ?? this.admit(grant);
    line.open(socket);
    line.send({
      type: 'welcome',
      sessionId: line.sessionId,
      peers: this.linesOf(grant.callId).map((one) => one.peer(this.context)),
      iceServers: this.iceServers,
      path: this.media.pathOf(grant.callId),
    });
    this.media.comeBack(line);
    this.tellOthers(
      line,
      known
        ? { type: 'returned', sessionId: line.sessionId }
        : { type: 'joined', peer: line.peer(this.context) },
    );
    void inBackground(() => this.renew(line));
    return line;
  }

  hear(line: CallLine, text: string): void {
    const request = readCallRequest(text);
    if (request && this.lines.get(line.sessionId) === line) {
      this.answer(line, request);
    }
  }

  /** Ends the lines of all who may not be in their call any more. */
  checkRights(): void {
    for (const line of this.lines.values()) {
      const refusal = refusalOf(this.context, callById(this.context.db, line.grant.callId), line.grant);
      if (refusal) {
        line.close(refusal === 'not-allowed' ? 'removed' : refusal);
        this.end(line);
      }
    }
  }

  /** Asks silent browsers for a sign of life, and lets go of those that stay silent. */
  watch(): void {
    const now = Date.now();
    this.media.watch();
    for (const line of this.lines.values()) {
      const silence = now - line.heardAt;
      if (silence >= CALL_RETURN_TIME) {
        line.close('late');
        this.end(line);
      } else if (silence >= SILENCE_MS) {
        line.ping();
      }
      if (line.isOpen && now - line.renewedAt >= RENEWAL_MS) {
        void inBackground(() => this.renew(line));
      }
    }
  }

  private answer(line: CallLine, request: CallRequest): void {
    const { sessionId, grant } = line;
    switch (request.type) {
      case 'tracks':
        line.tracks = request.tracks;
        return this.tellOthers(line, { ...request, sessionId });
      case 'signal': {
        const receiver = this.lines.get(request.to);
        if (receiver?.grant.callId === grant.callId && !this.media.takes(line, request.to, request.signal)) {
          receiver.send({ type: 'signal', from: sessionId, signal: request.signal });
        }
        return;
      }
      case 'server-round':
        return this.media.begin(line, request.round);
      case 'server-signal':
        return this.media.receive(line, request);
      case 'reaction':
        return this.linesOf(grant.callId).forEach((one) => one.send({ ...request, sessionId }));
      case 'mute':
        // Visitors can't silence anybody.
        return this.linesOf(grant.callId)
          .filter((one) => grant.signInId && one.grant.userId === request.userId)
          .forEach((one) => one.send({ type: 'mute' }));
      case 'leave':
        this.end(line);
        return this.forgetAdmission(grant);
      case 'ping':
        return line.send({ type: 'pong' });
    }
  }

  private admit(grant: Grant): CallLine {
    const { db } = this.context;
    const line = new CallLine(randomUUID(), grant, Date.now());
    // Whoever joins anew doesn't return to the line that they have lost. A visitor has been let in only once.
    const replaced = this.linesOf(grant.callId).filter(
      (one) =>
        one.grant.userId === grant.userId &&
        one.grant.signInId === grant.signInId &&
        (!one.isOpen || !grant.signInId),
    );
    db.transaction(() => {
      db.run(
        'INSERT INTO call_lines (session_id, call_id, user_id, sign_in_id, joined_at) VALUES (?, ?, ?, ?, ?)',
        line.sessionId,
        grant.callId,
        grant.userId,
        grant.signInId,
        line.joinedAt,
      );
      this.withCall(grant, enterCall);
    });
    this.lines.set(line.sessionId, line);
    replaced.forEach((one) => {
      one.close('elsewhere');
      this.end(one);
    });
    return line;
  }

  private end(line: CallLine): void {
    const { sessionId, grant } = line;
    this.tellOthers(line, { type: 'left', sessionId });
    this.lines.delete(sessionId);
    this.media.leave(line);
    this.context.db.transaction(() => {
      this.context.db.run('DELETE FROM call_lines WHERE session_id = ?', sessionId);
      if (!this.linesOf(grant.callId).some((one) => one.grant.userId === grant.userId)) {
        this.withCall(grant, exitCall);
      }
    });
  }

  /** A visitor who has left has to knock again. */
  private forgetAdmission({ userId, signInId }: Grant): void {
    const visitor = signInId ? undefined : visitorById(this.context.db, userId);
    if (visitor) {
      this.context.db.transaction(() => withdraw(ownWork(this.context), visitor));
    }
  }

  /** Visitors come and go, but a call is over without them. */
  private withCall({ callId, userId, signInId }: Grant, change: typeof enterCall): void {
    const call = callById(this.context.db, callId);
    if (call && !call.endedAt) {
      const work = ownWork(this.context);
      if (signInId) {
        change(work, call, userId);
      } else {
        announceSession(work, call);
      }
    }
  }

  private linesOf(callId: string): CallLine[] {
    return [...this.lines.values()].filter(({ grant }) => grant.callId === callId);
  }

  private tellOthers(line: CallLine, notice: CallNotice): void {
    this.linesOf(line.grant.callId)
      .filter((one) => one !== line)
      .forEach((one) => one.send(notice));
  }

  private async renew(line: CallLine): Promise<void> {
    line.renewedAt = Date.now();
    if (line.grant.signInId) {
      // Whoever only talks and listens uses their session too.
      keepAlive(this.context.db, line.grant.signInId);
    }
    line.send({ type: 'token', token: await signGrant(this.context.db, line.grant) });
  }
}
