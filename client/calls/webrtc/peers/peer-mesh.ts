import { CallSignal, IceServer } from '@common/calls/call-relay';

import { OutgoingTracks, PeerLink } from './peer-link';

export interface PeerMeshHandlers {
  send(to: string, signal: CallSignal): void;
  /** The tracks of this session can be had from now on. */
  onReady(sessionId: string): void;
}

/** The connections from the own session to all others in the call, by session id. */
export class PeerMesh {
  private readonly links = new Map<string, PeerLink>();
  private outgoing: OutgoingTracks = {};
  private iceServers: readonly IceServer[] = [];
  private ownId = '';

  constructor(private readonly handlers: PeerMeshHandlers) {}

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

  send(sessionId: string, signal: CallSignal): void {
    this.handlers.send(sessionId, signal);
  }

  receive(sessionId: string, signal: CallSignal): void {
    this.links.get(sessionId)?.receive(signal);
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
    return [...this.links.keys()];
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
