/*
 * Ties a call together: notices from the service come in over the line, and receive() turns them
 * into changes of the roster, the media and the connection state. The first welcome starts the
 * sending of the own tracks and the watch; later ones bring a returning session up to date. Media
 * is replaced whenever the service names another path, so the helpers get a function that looks it
 * up. Others' tracks show in the roster once they are both announced and deliverable. Each way out
 * runs through end(), and a call can't be joined again.
 */
import { BehaviorSubject, Subscription, combineLatest, fromEvent } from 'rxjs';

import {
  CALL_REJECTION_PATH,
  CALL_TRACKS,
  CallEnding,
  CallKind,
  CallNotice,
  CallPeer,
  CallReaction,
  CallRequest,
  CallTrack,
  IceServer,
  MediaPath,
} from '@common/calls/call-relay';

import { Call, CallConnectionState, CallEvent, CallEventType, CallStreams } from '../port/call-port';
import { CallLine, CallLineOptions } from './call-line';
import { CallMedia, CallMediaHandlers, OutgoingTracks } from './call-media';
import { DeviceInput } from './devices/device-input';
import { ScreenShare } from './devices/screen-share';
import { SpeakerOutput } from './devices/speaker-output';
import { IncomingPictures } from './peers/incoming-pictures';
import { PeerMesh } from './peers/peer-mesh';
import { PictureSize } from './peers/picture-sender';
import { Roster, participantOf } from './roster';
import { ServerMedia } from './server/server-media';
import { CallWatch } from './watch/call-watch';

/**
 * One call, as the own session takes part in it. The service tells whether its media runs between the browsers or over
 * a server.
 */
export class WebRtcCall implements Call {
  private readonly roster = new Roster();
  private readonly connection = new BehaviorSubject<CallConnectionState>('idle');
  private readonly handlers = new Set<(event: CallEvent) => void>();
  /**
   * The line is made later, in the constructor. These functions look it up when called, so the
   * media can be made before it.
   */
  private readonly mediaHandlers: CallMediaHandlers = {
    send: (request) => this.line.send(request),
    onReady: (sessionId) => this.onReady(sessionId),
  };
  /** Idle until the service has told the path. */
  private media: CallMedia = new ServerMedia(this.mediaHandlers);
  /**
   * Undefined until the service names a path, and again while the media server is away.
   */
  private path: MediaPath | undefined;
  private iceServers: readonly IceServer[] = [];
  /**
   * Kept here because a new media object, made when the path changes, has to be given the current
   * tracks.
   */
  private outgoing: OutgoingTracks = {};
  /** Functions that each make an element play the newest track. */
  private readonly playing = new Set<() => void>();
  /** The tracks that the others say they send. They show once their connection can deliver them. */
  private readonly announced = new Map<string, readonly CallTrack[]>();
  private readonly running = new Subscription();

  private readonly line: CallLine;
  private readonly pictures: IncomingPictures;
  private readonly watch: CallWatch;
  /**
   * Set by join(), resolved by the first welcome and rejected by end(). Settling it a second time
   * has no effect.
   */
  private joining: PromiseWithResolvers<void> | undefined;

  readonly camera = new DeviceInput('video');
  /** Stays open while it is muted in a call. Outside of one it closes, so that people see that nothing listens. */
  readonly microphone = new DeviceInput('audio', () => this.sessionId !== undefined);
  readonly screenShare = new ScreenShare();
  readonly speaker = new SpeakerOutput(this.microphone.mediaStream$);
  readonly state: CallStreams;

  private readonly sources = { audio: this.microphone, video: this.camera, screenShare: this.screenShare };
  private readonly tracks = {
    audio: this.microphone.track$,
    video: this.camera.track$,
    screenShare: this.screenShare.track$,
  };

  /**
   * Undefined until the first welcome, which is how enter() tells a first entry from a return.
   */
  sessionId: string | undefined;
  ending: CallEnding | undefined;

  constructor(
    readonly type: CallKind,
    readonly id: string,
    private readonly options: CallLineOptions,
  ) {
    this.line = new CallLine(options, {
      onNotice: (notice) => this.receive(notice),
      onBroken: () => this.connection.next('reconnecting'),
      onGone: (ending) => {
        // Set before the state changes, so that whoever hears of 'lost' can already read the
        // reason.
        this.ending = ending;
        this.end('lost');
      },
    });
    this.pictures = new IncomingPictures(() => this.media);
    this.watch = new CallWatch(this.roster, () => this.media, this.pictures);
    this.state = {
      participants$: this.roster.participants$,
      dominantSpeaker$: this.watch.dominantSpeaker$,
      connection$: this.connection.asObservable(),
    };
  }

  /**
   * The promise waits for the welcome from the service. It is rejected if the call ends before
   * that.
   */
  join(): Promise<void> {
    if (this.connection.value !== 'idle') {
      return Promise.reject(new Error('A call can be joined only once'));
    }
    this.connection.next('joining');
    this.joining = Promise.withResolvers();
    this.running.add(
      fromEvent<PageTransitionEvent>(window, 'pagehide').subscribe((event) => this.close(event)),
    );
    this.line.open();
    return this.joining.promise;
  }

  /**
   * The goodbye is begun before end() changes the state and closes things, but awaited after it,
   * so the devices go off without waiting for the network.
   */
  async leave(): Promise<void> {
    const wasInCall = ['joining', 'joined', 'reconnecting'].includes(this.connection.value);
    const goodbye = wasInCall ? this.line.leave() : undefined;
    this.end('left');
    await goodbye;
  }

  /**
   * Needs no line and no earlier join(): the token in a plain request tells the service which call
   * is declined. The state of this object stays as it is.
   */
  async reject(): Promise<void> {
    const { address, token } = this.options;
    const { ok, status } = await fetch(new URL(CALL_REJECTION_PATH, address), {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ token }),
    });
    if (!ok) {
      throw new Error(`The service answered ${status} when the call was declined`);
    }
  }

  muteUser(userId: string): Promise<void> {
    return this.request({ type: 'mute', userId });
  }

  sendReaction(reaction: CallReaction): Promise<void> {
    return this.request({ type: 'reaction', reaction });
  }

  /**
   * For the own session these are the figures of what is sent, for others of what arrives. An
   * unknown session gives undefined.
   */
  async getStats(sessionId: string): Promise<RTCStatsReport | undefined> {
    return sessionId === this.sessionId ? this.media.getSentStats() : this.media.get(sessionId)?.getStats();
  }

  resetReaction(sessionId: string): void {
    this.roster.changeOne(sessionId, { reaction: undefined });
  }

  /**
   * Pins concern this client alone; nothing is sent to the service.
   */
  pin(sessionId: string): void {
    this.roster.changeOne(sessionId, { pin: { isLocalPin: true, pinnedAt: Date.now() } });
  }

  unpin(sessionId: string): void {
    this.roster.changeOne(sessionId, { pin: undefined });
  }

  on(type: CallEventType, handler: (event: CallEvent) => void): () => void {
    // A new function for each registration, so one handler can be registered twice and each
    // returned function removes just its own.
    const listener = (event: CallEvent) => {
      if (event.type === type) {
        handler(event);
      }
    };
    this.handlers.add(listener);
    return () => this.handlers.delete(listener);
  }

  /**
   * The own picture comes straight from the device, without the media. For others the result is
   * undefined while no such track has arrived, and the caller has to bind again later.
   */
  bindVideoElement(
    element: HTMLVideoElement,
    sessionId: string,
    track: 'videoTrack' | 'screenShareTrack',
  ): (() => void) | undefined {
    const kind = track === 'videoTrack' ? 'video' : 'screenShare';
    if (sessionId === this.sessionId) {
      const binding = this.sources[kind].mediaStream$.subscribe((stream) => show(element, stream));
      return () => {
        binding.unsubscribe();
        show(element, undefined);
      };
    }
    const stop = this.play(element, sessionId, kind);
    const unfollow = stop && this.pictures.follow(element, sessionId, kind);
    return (
      unfollow &&
      (() => {
        unfollow();
        stop();
      })
    );
  }

  bindAudioElement(element: HTMLAudioElement, sessionId: string): (() => void) | undefined {
    return this.play(element, sessionId, 'audio');
  }

  setIncomingVideoEnabled(enabled: boolean): void {
    this.pictures.enable(enabled);
  }

  setPreferredIncomingVideoDimensions(size: PictureSize | undefined, sessionIds?: readonly string[]): void {
    this.pictures.prefer(size, sessionIds);
  }

  private play(element: HTMLMediaElement, sessionId: string, track: CallTrack): (() => void) | undefined {
    // Looked up at each call, since both the media and the track may have been replaced by then.
    const incoming = () => this.media.get(sessionId)?.incoming(track);
    const first = incoming();
    if (!first) {
      return undefined;
    }
    const stream = new MediaStream([first]);
    // Swaps the track inside the same stream, so the element keeps its source when a participant's
    // connection is made anew.
    const renew = () => {
      const newest = incoming();
      if (newest && !stream.getTracks().includes(newest)) {
        stream.getTracks().forEach((old) => stream.removeTrack(old));
        stream.addTrack(newest);
      }
    };
    this.playing.add(renew);
    show(element, stream);
    return () => {
      this.playing.delete(renew);
      // The element may play something else meanwhile.
      if (element.srcObject === stream) {
        show(element, undefined);
      }
    };
  }

  /**
   * Resolves when the line has taken the request, which doesn't mean that the service has carried
   * it out.
   */
  private request(request: CallRequest): Promise<void> {
    return this.line.send(request)
      ? Promise.resolve()
      : Promise.reject(new Error('The call is being reconnected'));
  }

  private receive(notice: CallNotice): void {
    switch (notice.type) {
      case 'welcome':
        this.enter(notice);
        break;
      case 'joined':
        this.media.expect(notice.peer.sessionId);
        this.add(notice.peer, true);
        break;
      case 'returned':
        this.media.renew(notice.sessionId);
        this.pictures.repeat(notice.sessionId);
        break;
      case 'left':
        this.remove(notice.sessionId);
        break;
      case 'tracks':
        // Remembered even if the participant isn't ready yet; onReady() then shows what was
        // announced last.
        this.announced.set(notice.sessionId, notice.tracks);
        this.showTracks(notice.sessionId);
        break;
      case 'signal':
      case 'server-signal':
        this.media.receive(notice);
        break;
      case 'path':
        this.followPath(notice.path);
        break;
      case 'reaction':
        this.roster.changeOne(notice.sessionId, { reaction: notice.reaction });
        break;
      case 'mute':
        void this.microphone.disable();
    }
  }

  /** Follows each welcome: the first one, and those after a return, when others may have come and gone. */
  private enter({ sessionId, peers, iceServers, path }: Extract<CallNotice, { type: 'welcome' }>): void {
    // Has to be read before the next line sets the id.
    const isReturn = this.sessionId !== undefined;
    this.sessionId = sessionId;
    const present = new Set(peers.map((peer) => peer.sessionId));
    // Whoever left during the absence sent no notice that arrived here, so the difference to the
    // new list stands in for it.
    this.roster.all
      .filter((known) => !present.has(known.sessionId))
      .forEach((gone) => this.remove(gone.sessionId));
    // On the first welcome people are added silently, as they were there before. On a return,
    // those not yet in the roster are news.
    peers.forEach((peer) => this.add(peer, isReturn));
    this.iceServers = iceServers;
    this.followPath(path);
    if (isReturn) {
      // The subscription from the first welcome is still running but speaks up only when a track
      // changes, so the current tracks are announced by hand.
      this.announceTracks();
    } else {
      this.running.add(combineLatest(this.tracks).subscribe((tracks) => this.sendTracks(tracks)));
      this.watch.start(sessionId, this.microphone.track$);
    }
    this.joining?.resolve();
  }

  /** Media goes where the service leads it. While its server is away, nothing flows, and devices stay as they are. */
  private followPath(path: MediaPath | undefined): void {
    const others = this.roster.all.filter(({ isLocalParticipant }) => !isLocalParticipant);
    // A path that disappears counts as a change too. When 'a' goes away and comes back, the media
    // is replaced both times: first by one that stays idle, then by one that is entered below.
    if (path?.id !== this.path?.id) {
      this.path = path;
      this.media.close();
      // The new media has delivered nothing so far. Others' tracks return through onReady().
      this.roster.change(new Map(others.map(({ sessionId }) => [sessionId, { publishedTracks: [] }])));
      const Media = path?.over === 'browsers' ? PeerMesh : ServerMedia;
      this.media = new Media(this.mediaHandlers);
      // Comes before enter(), so that the first offer can already carry the tracks.
      this.media.sendTracks(this.outgoing);
    }
    // Also runs when the path is unchanged, after a return. ServerMedia then begins anew only if
    // its sending connection isn't up.
    if (path) {
      this.media.enter(
        this.sessionId ?? '',
        others.map(({ sessionId }) => sessionId),
        this.iceServers,
      );
    }
    this.connection.next(path ? 'joined' : 'reconnecting');
  }

  private add(peer: CallPeer, isNews: boolean): void {
    const { sessionId, tracks } = peer;
    this.announced.set(sessionId, tracks);
    // Somebody already known keeps their entry, including a pin, and just gets their tracks
    // refreshed.
    if (!this.roster.get(sessionId)) {
      const participant = participantOf(peer, sessionId === this.sessionId);
      this.roster.add(participant);
      if (isNews) {
        this.tell({ type: 'call.session_participant_joined', participant });
      }
    }
    this.showTracks(sessionId);
  }

  private remove(sessionId: string): void {
    // Fetched before the removal, since the event has to carry the participant. For an unknown id
    // no event is told.
    const participant = this.roster.get(sessionId);
    this.media.remove(sessionId);
    this.watch.forget(sessionId);
    this.announced.delete(sessionId);
    this.roster.remove(sessionId);
    if (participant) {
      this.tell({ type: 'call.session_participant_left', participant });
    }
  }

  private onReady(sessionId: string): void {
    // Takes the former tracks away first, so that everybody who listens to them takes the new ones.
    this.roster.changeOne(sessionId, { publishedTracks: [] });
    this.showTracks(sessionId);
    this.playing.forEach((renew) => renew());
    this.pictures.repeat(sessionId);
  }

  private showTracks(sessionId: string): void {
    if (this.media.get(sessionId)?.isReady) {
      this.roster.changeOne(sessionId, { publishedTracks: this.announced.get(sessionId) ?? [] });
    }
  }

  private sendTracks(tracks: OutgoingTracks): void {
    this.outgoing = tracks;
    this.media.sendTracks(tracks);
    const publishedTracks = CALL_TRACKS.filter((kind) => tracks[kind]);
    // Must precede announceTracks(), which reads the tracks back from the roster.
    this.roster.changeOne(this.sessionId ?? '', { publishedTracks });
    this.announceTracks();
  }

  private announceTracks(): void {
    const tracks = this.roster.get(this.sessionId ?? '')?.publishedTracks ?? [];
    this.line.send({ type: 'tracks', tracks });
  }

  private tell(event: CallEvent): void {
    this.handlers.forEach((handler) => handler(event));
  }

  /** Leaves the call when the page closes. If the browser keeps the page for a return, the call counts as lost. */
  private close({ persisted }: PageTransitionEvent): void {
    // Nobody is left to hear of a failure while the page goes away, so it is swallowed.
    this.line.leave().catch(() => undefined);
    this.end(persisted ? 'lost' : 'left');
  }

  /** Switches the devices off, however the call ends. */
  private end(state: 'lost' | 'left'): void {
    Object.values(this.sources).forEach((source) => source.release());
    this.running.unsubscribe();
    this.watch.stop();
    this.media.close();
    this.joining?.reject(new Error(`The call was ${state} before it was joined`));
    // 'left' is final, whereas 'lost' can still become 'left'.
    if (this.connection.value !== 'left') {
      this.connection.next(state);
    }
  }
}

/**
 * Without a stream the source is cleared, which makes the element let go of the former one.
 */
function show(element: HTMLMediaElement, stream: MediaStream | undefined): void {
  element.autoplay = true;
  element.srcObject = stream ?? null;
}
