import { CALL_TRACKS, CallSignal, CallTrack, IceServer } from '@common/calls/call-relay';

import { IncomingMedia, OutgoingTracks } from '../call-media';
import { PictureSender } from './picture-sender';

export interface PeerLinkOptions {
  readonly iceServers: readonly IceServer[];
  /** Whether this side gives way when both offer at once. That must be true of exactly one of the two. */
  readonly isPolite: boolean;
  readonly outgoing: OutgoingTracks;
  send(signal: CallSignal): void;
  /** Called when the other's tracks can be had. */
  onReady(): void;
}

/**
 * The connection to one other browser. Offers are made to begin it and to find a new way for it, never for a track
 * that is switched on or off.
 */
export class PeerLink implements IncomingMedia {
  private readonly connection: RTCPeerConnection;
  private readonly places = new Map<CallTrack, RTCRtpTransceiver>();
  private readonly pictures = { video: new PictureSender(), screenShare: new PictureSender() };
  private outgoing: OutgoingTracks;
  /**
   * The steps of connecting, one after the other, so that an offer of either side is complete before the next signal is
   * read.
   */
  private steps = Promise.resolve();
  private ready = false;

  constructor(private readonly options: PeerLinkOptions) {
    this.outgoing = options.outgoing;
    this.connection = new RTCPeerConnection({ iceServers: options.iceServers as RTCIceServer[] });
    this.connection.onicecandidate = ({ candidate }) => {
      if (candidate) {
        options.send({ candidate: candidate.toJSON() });
      }
    };
    this.connection.onconnectionstatechange = () => {
      if (this.connection.connectionState === 'failed') {
        this.offer();
      }
    };
  }

  get isReady(): boolean {
    return this.ready;
  }

  get isConnected(): boolean {
    return this.connection.connectionState === 'connected';
  }

  /** Begins the connection, or looks for a new way for it. An offer without an answer is sent again. */
  offer(): void {
    this.step(async () => {
      if (this.connection.signalingState === 'stable') {
        if (this.ready) {
          this.connection.restartIce();
        } else {
          await this.layOut();
        }
        await this.connection.setLocalDescription();
      }
      this.describe();
    });
  }

  receive({ description, candidate, wish }: CallSignal): void {
    this.step(async () => {
      if (description?.type === 'offer') {
        await this.answer(description);
      } else if (description?.type === 'answer' && this.connection.signalingState === 'have-local-offer') {
        await this.connection.setRemoteDescription(description as RTCSessionDescriptionInit);
        this.becomeReady();
      }
      if (candidate) {
        // Candidates of an offer that was refused belong to nothing, and fail.
        await this.connection.addIceCandidate(candidate).catch(() => undefined);
      }
      if (wish) {
        await this.pictures[wish.track].show(wish);
      }
    });
  }

  sendTracks(outgoing: OutgoingTracks): void {
    this.outgoing = outgoing;
    this.step(() => this.attach());
  }

  /** The track that the other side sends there. It is the same object for as long as the connection lasts. */
  incoming(track: CallTrack): MediaStreamTrack | undefined {
    return this.ready ? this.places.get(track)?.receiver.track : undefined;
  }

  getStats(): Promise<RTCStatsReport> {
    return this.connection.getStats();
  }

  close(): void {
    this.connection.onicecandidate = null;
    this.connection.onconnectionstatechange = null;
    this.connection.close();
  }

  private async answer(offer: NonNullable<CallSignal['description']>): Promise<void> {
    if (this.connection.signalingState !== 'stable' && !this.options.isPolite) {
      // The other side gives way. It may not have got the own offer, if its line was down.
      this.describe();
      return;
    }
    await this.connection.setRemoteDescription(offer as RTCSessionDescriptionInit);
    this.adopt();
    await this.attach();
    await this.connection.setLocalDescription();
    this.describe();
    this.becomeReady();
  }

  private layOut(): Promise<void> {
    for (const track of CALL_TRACKS) {
      const kind = track === 'audio' ? 'audio' : 'video';
      this.place(track, this.connection.addTransceiver(kind, { direction: 'sendrecv' }));
    }
    return this.attach();
  }

  /**
   * Puts the own tracks into the places that the other side has offered. Places that were made for an own offer which
   * gave way are given up.
   */
  private adopt(): void {
    const transceivers = this.connection.getTransceivers();
    transceivers.filter(({ mid }) => mid === null).forEach((transceiver) => transceiver.stop());
    const offered = transceivers.filter(({ mid }) => mid !== null);
    CALL_TRACKS.forEach((track, index) => {
      const transceiver = offered[index];
      if (transceiver) {
        transceiver.direction = 'sendrecv';
        this.place(track, transceiver);
      }
    });
  }

  private place(track: CallTrack, transceiver: RTCRtpTransceiver): void {
    this.places.set(track, transceiver);
    if (track !== 'audio') {
      this.pictures[track].use(transceiver.sender);
    }
  }

  private async attach(): Promise<void> {
    for (const [track, { sender }] of this.places) {
      const wanted = this.outgoing[track] ?? null;
      if (sender.track !== wanted) {
        await sender.replaceTrack(wanted);
        if (track !== 'audio') {
          await this.pictures[track].refresh();
        }
      }
    }
  }

  private describe(): void {
    const description = this.connection.localDescription;
    if (description) {
      this.options.send({ description: { type: description.type, sdp: description.sdp } });
    }
  }

  private becomeReady(): void {
    if (!this.ready) {
      this.ready = true;
      this.options.onReady();
    }
  }

  private step(work: () => Promise<void>): void {
    this.steps = this.steps.then(async () => {
      if (this.connection.signalingState === 'closed') {
        return;
      }
      try {
        await work();
      } catch (error) {
        // Nothing more to do: a connection that doesn't come about fails after a while, and then starts over.
        console.warn('[PeerLink] A step of connecting to another browser has failed', error);
      }
    });
  }
}
