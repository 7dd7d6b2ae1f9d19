/*
 * Drives ServerMedia against fake browser connections and checks the messages it sends. Incoming
 * notices go in through receive(), outgoing requests gather in a list, and each step is followed
 * by a wait for pending promises. Every test starts from a first round already begun in
 * beforeEach, with the microphone as the one track being sent. Timers are faked, so the wait
 * before a new attempt passes without real time.
 */
import { CallNotice, CallRequest, ReceivedTrack } from '@common/calls/call-relay';

import { FakePeerConnection } from '../testing/fake-peer-connection';
import { ServerMedia } from './server-media';

type ServerNotice = Extract<CallNotice, { type: 'server-signal' }>;

describe('ServerMedia', () => {
  const microphone = { kind: 'audio' } as MediaStreamTrack;
  const onReady = vi.fn();
  let connections: FakePeerConnection[];
  let sent: CallRequest[];
  let media: ServerMedia;

  // Advancing by no time lets pending promise callbacks run, yet leaves the attempt timer of 15
  // seconds untouched.
  const settle = () => vi.advanceTimersByTimeAsync(0);
  // Empties the list as it reads, so each call tells just what was sent since the one before. A
  // signal becomes its round, connection and kind of description; another request becomes its bare
  // values, such as ['server-round', 1].
  const descriptions = () =>
    sent
      .splice(0)
      .map((request) =>
        request.type === 'server-signal'
          ? [request.round, request.connection, request.signal.description?.type]
          : Object.values(request),
      );

  // The client makes the offer for the sending connection and the server for the receiving one, so
  // the kind of description follows from the connection.
  async function hear(notice: Omit<ServerNotice, 'type' | 'description'>): Promise<void> {
    const type = notice.connection === 'sending' ? 'answer' : 'offer';
    media.receive({ type: 'server-signal', description: { type, sdp: '' }, ...notice });
    await settle();
  }

  const offerOf = (round: number, ...received: readonly ReceivedTrack[]) =>
    hear({ round, connection: 'receiving', received });

  beforeEach(async () => {
    vi.useFakeTimers();
    connections = [];
    sent = [];
    // The mock is shared between the tests, so calls from an earlier one would otherwise be
    // counted again.
    onReady.mockClear();
    vi.stubGlobal(
      'RTCPeerConnection',
      class extends FakePeerConnection {
        constructor() {
          super();
          connections.push(this);
        }
      },
    );
    media = new ServerMedia({ send: (request) => sent.push(request), onReady });
    // Given before there is any connection: the tracks are kept and handed to the sending link
    // when enter() begins the round.
    media.sendTracks({ audio: microphone });
    media.enter('ann', ['ben'], []);
    await settle();
  });
  afterEach(() => {
    media.close();
    vi.useRealTimers();
  });

  it('sends everything once, and knows whose track arrives where', async () => {
    expect(descriptions()).toEqual([
      ['server-round', 1],
      [1, 'sending', 'offer'],
    ]);
    // The order is that in which begin() makes the links, receiving first. The other tests rely on
    // it when they take connections[1] for the sending one.
    const [receiving, sending] = connections;
    // Places for camera and screen exist from the first offer, still without a track.
    expect(sending?.getTransceivers().map(({ sender }) => sender.track)).toEqual([microphone, null, null]);
    await hear({ round: 1, connection: 'sending' });
    expect(media.get('ben')).toBeUndefined();

    await offerOf(
      1,
      { mid: '0', sessionId: 'ben', track: 'audio' },
      { mid: '1', sessionId: 'ben', track: 'video' },
    );
    expect(descriptions()).toEqual([[1, 'receiving', 'answer']]);
    expect(onReady.mock.calls).toEqual([['ben']]);
    const places = receiving?.getTransceivers().map(({ receiver }) => receiver.track) ?? [];
    expect(media.get('ben')?.incoming('audio')).toBe(places[0]);
    expect(media.get('ben')?.incoming('screenShare')).toBeUndefined();

    // Ben has connected anew; Mara has come.
    await offerOf(
      1,
      { mid: '2', sessionId: 'ben', track: 'audio' },
      { mid: '0', sessionId: 'mara', track: 'audio' },
    );
    // Ben is reported a second time because his audio moved from place 0 to place 2, although he
    // was known already.
    expect(onReady.mock.calls.slice(1)).toEqual([['ben'], ['mara']]);
    expect(media.get('ben')?.incoming('audio')).toBe(places[2]);
  });

  it('sends no size of the camera that nobody shows', async () => {
    // An encoding that doesn't mention active counts as switched on.
    const sizes = () =>
      connections[1]
        ?.getTransceivers()[1]
        ?.sender.getParameters()
        .encodings.filter(({ active = true }) => active)
        .map(({ rid }) => rid);
    const show = (width: number) => {
      media.receive({ type: 'signal', from: 'ben', signal: { wish: { track: 'video', width, height: 1 } } });
      return settle();
    };
    await show(1280);
    expect(sizes()).toEqual(['large', 'medium', 'small']);
    await hear({ round: 1, connection: 'sending' });
    // The wish came before the answer and must still hold after it.
    expect(sizes()).toEqual(['large', 'medium', 'small']);
    await show(500);
    expect(sizes()).toEqual(['medium', 'small']);
    // Even a width of 0 leaves the smallest size running.
    await show(0);
    expect(sizes()).toEqual(['small']);
  });

  it('sends a screen no larger than it shows anywhere', async () => {
    const screenShare = { getSettings: () => ({ width: 1920, height: 1080 }) } as MediaStreamTrack;
    const wish = { track: 'screenShare', width: 480, height: 270 } as const;
    // The wish arrives before there is a screen to send, and must be applied once the track comes.
    // 1920 / 480 and 1080 / 270 both give a scale of 4.
    media.receive({ type: 'signal', from: 'ben', signal: { wish } });
    media.sendTracks({ screenShare });
    await hear({ round: 1, connection: 'sending' });
    const [encoding] = connections[1]?.getTransceivers()[2]?.sender.getParameters().encodings ?? [];
    expect(encoding).toEqual({ active: true, scaleResolutionDownBy: 4 });
  });

  // The connection is looked up inside the function, since the table is built before beforeEach
  // makes any. The 15 seconds match the first, undoubled attempt.
  it.each([
    ['a connection has failed', () => connections[1]?.change('failed')],
    ['nothing has come of an offer', () => vi.advanceTimersByTime(15_000)],
  ])('begins anew when %s, and takes no late answers', async (_, happen) => {
    descriptions();
    happen();
    await settle();
    expect(descriptions()).toEqual([
      ['server-round', 2],
      [2, 'sending', 'offer'],
    ]);
    // This offer carries round 1 while round 2 is running, so it must be dropped without an
    // answer.
    await offerOf(1, { mid: '0', sessionId: 'ben', track: 'audio' });
    expect(descriptions()).toEqual([]);
    // The first pair is closed. Of the second, the receiving connection still waits for an offer
    // and the sending one for its answer.
    expect(connections.map(({ signalingState }) => signalingState)).toEqual([
      'closed',
      'closed',
      'stable',
      'have-local-offer',
    ]);
  });
});
