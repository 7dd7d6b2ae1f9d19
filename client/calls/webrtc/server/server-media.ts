import {
  CALL_TRACKS,
  CallNotice,
  CallSignal,
  CallTrack,
  IceServer,
  ReceivedTrack,
  ServerConnection,
} from '@common/calls/call-relay';

import { CallMedia, CallMediaHandlers, IncomingMedia, OutgoingTracks } from '../call-media';
import { ServerReport } from './server-report';

type Tracks = ReadonlyMap<CallTrack, MediaStreamTrack>;

/** The media server takes the first one for the largest. */
const CAMERA_SIZES: readonly RTCRtpEncodingParameters[] = [
  { rid: 'large' },
  { rid: 'medium', scaleResolutionDownBy: 2 },
  { rid: 'small', scaleResolutionDownBy: 4 },
];

/** Carries media over the server: everything is sent once, however many people are in the call. */
export class ServerMedia implements CallMedia {
  private sending: RTCPeerConnection | undefined;
  private receiving: RTCPeerConnection | undefined;
  private report: ServerReport | undefined;
  private iceServers: readonly IceServer[] = [];
  private outgoing: OutgoingTracks = {};
  private readonly places = new Map<CallTrack, RTCRtpSender>();
  /** By session. */
  private received: ReadonlyMap<string, Tracks> = new Map();
  /** One step after the other, so that each offer is answered before the next one is read. */
  private steps = Promise.resolve();

  constructor(private readonly handlers: CallMediaHandlers) {}

  enter(_ownId: string, _others: readonly string[], iceServers: readonly IceServer[]): void {
    this.iceServers = iceServers;
    if (this.sending?.connectionState !== 'connected') {
      this.begin();
    }
  }

  /** The server brings everybody by itself, so there is nothing to do until then, nor when they come back. */
  expect(): void {
    return;
  }

  renew(): void {
    return;
  }

  remove(sessionId: string): void {
    this.received = new Map([...this.received].filter(([id]) => id !== sessionId));
  }

  receive(notice: Extract<CallNotice, { type: 'signal' | 'server-signal' }>): void {
    if (notice.type === 'server-signal') {
      const { connection, description, received } = notice;
      this.step(() =>
        connection === 'sending' ? this.accept(description) : this.answer(description, received ?? []),
      );
    }
  }

  sendTracks(outgoing: OutgoingTracks): void {
    this.outgoing = outgoing;
    this.step(() => this.attach());
  }

  send(to: string, signal: Pick<CallSignal, 'wish'>): void {
    this.handlers.send({ type: 'signal', to, signal });
  }

  get(sessionId: string): IncomingMedia | undefined {
    const tracks = this.received.get(sessionId);
    const { receiving, report } = this;
    return (
      tracks &&
      report && {
        isReady: true,
        isConnected: receiving?.connectionState === 'connected',
        incoming: (track) => tracks.get(track),
        getStats: () => report.of([...tracks.values()]),
      }
    );
  }

  sessionIds(): readonly string[] {
    return [...this.received.keys()];
  }

  async getSentStats(): Promise<RTCStatsReport | undefined> {
    return this.sending?.getStats();
  }

  close(): void {
    for (const connection of [this.sending, this.receiving]) {
      if (connection) {
        connection.onicecandidate = null;
        connection.onconnectionstatechange = null;
        connection.close();
      }
    }
    this.sending = undefined;
    this.receiving = undefined;
    this.report = undefined;
    this.received = new Map();
  }

  /** Both connections are made anew when one has failed: the server begins with each offer from the start. */
  private begin(): void {
    this.close();
    const sending = this.connect('sending');
    this.sending = sending;
    this.places.clear();
    for (const track of CALL_TRACKS) {
      const { sender } = sending.addTransceiver(track === 'audio' ? 'audio' : 'video', {
        direction: 'sendonly',
        ...(track === 'video' && { sendEncodings: [...CAMERA_SIZES] }),
      });
      this.places.set(track, sender);
    }
    this.step(async () => {
      await this.attach();
      await sending.setLocalDescription();
      this.describe('sending', sending);
    });
  }

  private connect(connection: ServerConnection): RTCPeerConnection {
    const made = new RTCPeerConnection({ iceServers: this.iceServers as RTCIceServer[] });
    made.onicecandidate = ({ candidate }) => {
      if (candidate) {
        this.signal(connection, { candidate: candidate.toJSON() });
      }
    };
    made.onconnectionstatechange = () => {
      if (made.connectionState === 'failed') {
        this.begin();
      }
    };
    return made;
  }

  private async accept(answer: NonNullable<CallSignal['description']>): Promise<void> {
    if (this.sending?.signalingState === 'have-local-offer') {
      await this.sending.setRemoteDescription(answer as RTCSessionDescriptionInit);
    }
  }

  private async answer(
    offer: NonNullable<CallSignal['description']>,
    received: readonly ReceivedTrack[],
  ): Promise<void> {
    const receiving = (this.receiving ??= this.connect('receiving'));
    this.report ??= new ServerReport(() => receiving.getStats());
    await receiving.setRemoteDescription(offer as RTCSessionDescriptionInit);
    await receiving.setLocalDescription();
    this.describe('receiving', receiving);
    this.take(receiving, received);
  }

  private take(receiving: RTCPeerConnection, received: readonly ReceivedTrack[]): void {
    const before = this.received;
    const arriving = new Map(receiving.getTransceivers().map(({ mid, receiver }) => [mid, receiver.track]));
    const sessions = Map.groupBy(received, ({ sessionId }) => sessionId);
    this.received = new Map(
      [...sessions].map(([sessionId, places]) => [
        sessionId,
        new Map(
          places.flatMap(({ track, mid }) => {
            const arrived = arriving.get(mid);
            return arrived ? [[track, arrived]] : [];
          }),
        ),
      ]),
    );
    for (const [sessionId, tracks] of this.received) {
      if (CALL_TRACKS.some((track) => tracks.get(track) !== before.get(sessionId)?.get(track))) {
        this.handlers.onReady(sessionId);
      }
    }
  }

  private async attach(): Promise<void> {
    for (const [track, sender] of this.places) {
      const wanted = this.outgoing[track] ?? null;
      if (sender.track !== wanted) {
        await sender.replaceTrack(wanted);
      }
    }
  }

  private describe(connection: ServerConnection, { localDescription }: RTCPeerConnection): void {
    if (localDescription) {
      const { type, sdp } = localDescription;
      this.signal(connection, { description: { type, sdp } });
    }
  }

  private signal(connection: ServerConnection, signal: Pick<CallSignal, 'description' | 'candidate'>): void {
    this.handlers.send({ type: 'server-signal', connection, signal });
  }

  private step(work: () => Promise<void>): void {
    const { sending } = this;
    this.steps = this.steps.then(async () => {
      // Meanwhile everything may have begun anew.
      if (sending !== this.sending) {
        return;
      }
      try {
        await work();
      } catch (error) {
        console.warn('[ServerMedia] A step of connecting to the media server has failed', error);
      }
    });
  }
}
