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

/** The largest width of what is shown somewhere for which a size isn't sent, in the same order. */
const UNUSED_UP_TO = [640, 320, -1];
/** What newcomers get until they have told what they show. */
const FIRST_WIDTH = 640;

/** Messages can get lost with the line, so what takes longer begins anew, each time after a longer wait. */
const ATTEMPT_MS = 15_000;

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
  /** Tells the answers to the newest offer from late ones. */
  private round = 0;
  private attempt: ReturnType<typeof setTimeout> | undefined;
  private vainAttempts = 0;
  private readonly places = new Map<CallTrack, RTCRtpSender>();
  /** The largest width in which anybody shows what is sent. */
  private readonly widths = { video: FIRST_WIDTH, screenShare: FIRST_WIDTH };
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
    if (notice.type === 'signal') {
      const { wish } = notice.signal;
      if (wish) {
        this.widths[wish.track] = wish.width;
        this.step(() => this.size());
      }
    } else if (notice.round === this.round) {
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
    clearTimeout(this.attempt);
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
    this.round++;
    this.attempt = setTimeout(() => this.begin(), ATTEMPT_MS * 2 ** this.vainAttempts++);
    const sending = this.connect('sending');
    this.sending = sending;
    this.places.clear();
    this.widths.video = FIRST_WIDTH;
    this.widths.screenShare = FIRST_WIDTH;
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
      } else if (made === this.sending && made.connectionState === 'connected') {
        clearTimeout(this.attempt);
        this.vainAttempts = 0;
      }
    };
    return made;
  }

  private async accept(answer: NonNullable<CallSignal['description']>): Promise<void> {
    if (this.sending?.signalingState === 'have-local-offer') {
      await this.sending.setRemoteDescription(answer as RTCSessionDescriptionInit);
      await this.size();
    }
  }

  /** Sizes that nobody shows would only keep the processor busy. The offer has to have them all. */
  private async size(): Promise<void> {
    for (const track of ['video', 'screenShare'] as const) {
      const sender = this.places.get(track);
      const parameters = sender?.getParameters();
      if (sender && parameters?.encodings.length && this.sending?.remoteDescription) {
        parameters.encodings.forEach((encoding, index) => {
          encoding.active = this.widths[track] > (track === 'video' ? (UNUSED_UP_TO[index] ?? 0) : 0);
        });
        await sender.setParameters(parameters);
      }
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
    this.handlers.send({ type: 'server-signal', round: this.round, connection, signal });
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
