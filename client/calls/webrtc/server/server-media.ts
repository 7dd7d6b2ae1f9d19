import { CallNotice, CallSignal, IceServer, ServerConnection } from '@common/calls/call-relay';

import { CallMedia, CallMediaHandlers, IncomingMedia, OutgoingTracks } from '../call-media';
import { ReceivingLink } from './receiving-link';
import { SendingLink } from './sending-link';
import { ServerLinkOptions } from './server-link';

/**
 * The time after which connecting begins anew, since messages can get lost with the line. It doubles with each attempt.
 */
const ATTEMPT_MS = 15_000;

/** Carries media over the server, with one connection to send and one to receive everybody else. */
export class ServerMedia implements CallMedia {
  private sending: SendingLink | undefined;
  private receiving: ReceivingLink | undefined;
  private iceServers: readonly IceServer[] = [];
  private outgoing: OutgoingTracks = {};
  /** The number of the newest pair of connections. Messages with another number are late. */
  private round = 0;
  private attempt: ReturnType<typeof setTimeout> | undefined;
  private vainAttempts = 0;

  constructor(private readonly handlers: CallMediaHandlers) {}

  enter(_ownId: string, _others: readonly string[], iceServers: readonly IceServer[]): void {
    this.iceServers = iceServers;
    if (!this.sending?.isConnected) {
      this.begin();
    }
  }

  /** Does nothing: the server brings everybody by itself, also those who come back. */
  expect(): void {
    return;
  }

  renew(): void {
    return;
  }

  remove(sessionId: string): void {
    this.receiving?.remove(sessionId);
  }

  receive(notice: Extract<CallNotice, { type: 'signal' | 'server-signal' }>): void {
    if (notice.type === 'signal') {
      if (notice.signal.wish) {
        this.sending?.show(notice.signal.wish);
      }
    } else if (notice.round === this.round) {
      if (notice.connection === 'sending') {
        this.sending?.accept(notice.description);
      } else {
        this.receiving?.answer(notice.description, notice.received ?? [], this.handlers.onReady);
      }
    }
  }

  sendTracks(outgoing: OutgoingTracks): void {
    this.outgoing = outgoing;
    this.sending?.sendTracks(outgoing);
  }

  send(to: string, signal: Pick<CallSignal, 'wish'>): void {
    this.handlers.send({ type: 'signal', to, signal });
  }

  get(sessionId: string): IncomingMedia | undefined {
    return this.receiving?.get(sessionId);
  }

  sessionIds(): readonly string[] {
    return this.receiving?.sessionIds() ?? [];
  }

  async getSentStats(): Promise<RTCStatsReport | undefined> {
    return this.sending?.getStats();
  }

  close(): void {
    clearTimeout(this.attempt);
    this.sending?.close();
    this.receiving?.close();
    this.sending = undefined;
    this.receiving = undefined;
  }

  /** Makes both connections, also anew when one of them has failed. */
  private begin(): void {
    this.close();
    const round = ++this.round;
    this.attempt = setTimeout(() => this.begin(), ATTEMPT_MS * 2 ** this.vainAttempts++);
    // Sent first, so that the server makes its offer while the own one is being made.
    this.handlers.send({ type: 'server-round', round });
    this.receiving = new ReceivingLink(this.optionsOf('receiving', round));
    this.sending = new SendingLink(this.optionsOf('sending', round), this.outgoing);
  }

  private optionsOf(connection: ServerConnection, round: number): ServerLinkOptions {
    return {
      iceServers: this.iceServers,
      send: (signal) => this.handlers.send({ type: 'server-signal', round, connection, signal }),
      onChange: (state) => {
        if (state === 'failed') {
          this.begin();
        } else if (state === 'connected' && connection === 'sending') {
          clearTimeout(this.attempt);
          this.vainAttempts = 0;
        }
      },
    };
  }
}
