/*
 * Connects two links through a fake connection and checks that both end up with the same three
 * places, even when signals cross or get lost. Signals wait in one shared list until a test
 * delivers or drops them, which fixes the order of events. When offers cross, ann insists on hers
 * and ben gives way.
 */
import { CallSignal } from '@common/calls/call-relay';

import { FakePeerConnection } from '../testing/fake-peer-connection';
import { PeerLink } from './peer-link';

describe('two browsers that connect', () => {
  const voice = { kind: 'audio' } as MediaStreamTrack;
  const camera = { kind: 'video', getSettings: () => ({}) } as MediaStreamTrack;
  /** The signals on their way. None arrives before the test passes it on. */
  let line: { readonly to: 'ann' | 'ben'; readonly signal: CallSignal }[];
  let links: { readonly ann: PeerLink; readonly ben: PeerLink };

  const link = (to: 'ann' | 'ben', isPolite: boolean) =>
    new PeerLink({
      iceServers: [],
      isPolite,
      outgoing: { audio: voice },
      send: (signal) => line.push({ to, signal }),
      onReady: () => undefined,
    });
  // A timer fires only after the promise callbacks that are waiting, so the queued steps of both
  // links get their turn first.
  const settle = () => new Promise((resolve) => setTimeout(resolve));

  async function passOn(): Promise<void> {
    await settle();
    for (let message = line.shift(); message; message = line.shift()) {
      links[message.to].receive(message.signal);
      // Replies join the line during this wait, so the loop ends only when neither side has more
      // to say.
      await settle();
    }
  }

  async function lose(): Promise<void> {
    await settle();
    line.length = 0;
  }

  const sentBy = (name: 'ann' | 'ben') =>
    (Reflect.get(links[name], 'connection') as FakePeerConnection)
      .getTransceivers()
      .map(({ mid, sender }) => [mid, sender.track]);

  beforeEach(() => {
    vi.stubGlobal('RTCPeerConnection', FakePeerConnection);
    line = [];
    links = { ann: link('ben', false), ben: link('ann', true) };
  });

  it.each<[string, () => Promise<void> | void]>([
    ['one of them offers', () => links.ben.offer()],
    [
      'both offer at once',
      () => {
        links.ann.offer();
        links.ben.offer();
      },
    ],
    [
      'the first offer was lost, and the one who must give way offers next',
      async () => {
        links.ann.offer();
        await lose();
        // Ann still waits for an answer, so she refuses this offer and sends her own again.
        links.ben.offer();
      },
    ],
    [
      'the answer was lost',
      async () => {
        links.ann.offer();
        await settle();
        // Takes the offer off the line as it reaches ben, so that his answer is what gets lost
        // next.
        line.splice(0).forEach(({ signal }) => links.ben.receive(signal));
        await lose();
        links.ben.offer();
      },
    ],
  ])('have one place for each track when %s', async (_, begin) => {
    await begin();
    await passOn();
    for (const name of ['ann', 'ben'] as const) {
      expect(links[name].isReady).toBe(true);
      // A place left over from an offer that gave way would show up as a further row.
      expect(sentBy(name)).toEqual([
        ['0', voice],
        ['1', null],
        ['2', null],
      ]);
    }
  });

  it('need no new offer for a camera that is switched on', async () => {
    links.ann.offer();
    await passOn();
    links.ann.sendTracks({ audio: voice, video: camera });
    await settle();
    expect(line).toEqual([]);
    expect(sentBy('ann')[1]).toEqual(['1', camera]);
  });
});
