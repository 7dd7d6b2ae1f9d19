import { CallNotice, CallSignal, IceServer } from '@common/calls/call-relay';

import { CallMedia, CallMediaHandlers, OutgoingTracks } from '../call-media';
import { PeerLink } from './peer-link';

/** The connections from the own session to all others in the call, by session id. */
export class PeerMesh implements CallMedia {
  private readonly links = new Map<string, PeerLink>();
  private outgoing: OutgoingTracks = {};
  private iceServers: readonly IceServer[] = [];
  private ownId = '';

  constructor(private readonly handlers: CallMediaHandlers) {}

  /**
   * Called when the own session has come, and each time it has come back: whoever comes makes the offers. Also those
   * that were under way may have been lost with the line.
   */
  enter(ownId: string, others: readonly string[], iceServers: readonly IceServer[]): void {
    this.ownId = ownId;
    this.iceServers = iceServers;
    [...this.links.keys()].filter((id) => !others.includes(id)).forEach((id) => this.remove(id));
    others.forEach((id) => this.renew(id));
  }

  /** Gets ready for the offer of a newcomer. */
  expect(sessionId: string): void {
    if (!this.links.has(sessionId)) {
      this.links.set(sessionId, this.link(sessionId));
    }
  }

  /** Offers again, unless the connection has outlived what happened. */
  renew(sessionId: string): void {
    this.expect(sessionId);
    const link = this.links.get(sessionId);
    if (!link?.isConnected) {
      link?.offer();
    }
  }

  send(to: string, signal: CallSignal): void {
    this.handlers.send({ type: 'signal', to, signal });
  }

  receive(notice: Extract<CallNotice, { type: 'signal' | 'server-signal' }>): void {
    if (notice.type === 'signal') {
      this.links.get(notice.from)?.receive(notice.signal);
    }
  }

  remove(sessionId: string): void {
    this.links.get(sessionId)?.close();
    this.links.delete(sessionId);
  }

  sendTracks(outgoing: OutgoingTracks): void {
    this.outgoing = outgoing;
    this.links.forEach((link) => link.sendTracks(outgoing));
  }

  get(sessionId: string): PeerLink | undefined {
    return this.links.get(sessionId);
  }

  sessionIds(): readonly string[] {
    return [...this.links.keys()].filter((id) => this.get(id)?.isReady);
  }

  async getSentStats(): Promise<undefined> {
    return undefined;
  }

  close(): void {
    this.links.forEach((link) => link.close());
    this.links.clear();
  }

  private link(sessionId: string): PeerLink {
    return new PeerLink({
      iceServers: this.iceServers,
      isPolite: this.ownId < sessionId,
      outgoing: this.outgoing,
      send: (signal) => this.send(sessionId, signal),
      onReady: () => this.handlers.onReady(sessionId),
    });
  }
}
