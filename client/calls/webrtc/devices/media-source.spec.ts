import { MediaSource, MediaSourceOptions } from './media-source';

/** A stream with one track, as much of it as a source uses. */
class FakeStream {
  readonly track = Object.assign(new EventTarget(), {
    enabled: true,
    readyState: 'live',
    stop: () => (this.track.readyState = 'ended'),
  });
  readonly getTracks = () => [this.track];
  readonly getVideoTracks = this.getTracks;
  readonly getAudioTracks = () => [];
}

describe('a camera, microphone or screen', () => {
  let requests: PromiseWithResolvers<FakeStream>[];
  let isEnabled: boolean;
  let sent: unknown;

  function source(options: Partial<MediaSourceOptions> = {}): MediaSource {
    requests = [];
    const media = new MediaSource({
      open: () => {
        const request = Promise.withResolvers<FakeStream>();
        requests.push(request);
        return request.promise as unknown as Promise<MediaStream>;
      },
      ...options,
    });
    media.status$.subscribe((status) => (isEnabled = status === 'enabled'));
    media.track$.subscribe((track) => (sent = track));
    return media;
  }

  function answer(at: number): FakeStream {
    const stream = new FakeStream();
    requests[at]?.resolve(stream);
    return stream;
  }

  it.each([
    ['the call is left', (media: MediaSource) => media.release()],
    ['it is switched off', (media: MediaSource) => media.disable()],
  ])('closes a device that comes after %s', async (_, happens) => {
    const media = source();
    const enabling = media.enable();
    void happens(media);
    const { track } = answer(0);
    await enabling;
    expect([track.readyState, isEnabled, sent]).toEqual(['ended', false, undefined]);
  });

  it('opens a device once for two clicks that follow closely, and again for a third', async () => {
    const media = source();
    const first = media.toggle();
    void media.toggle();
    const third = media.toggle();
    const old = answer(0);
    const current = answer(1);
    await Promise.all([first, third]);
    expect([old.track.readyState, current.track.readyState]).toEqual(['ended', 'live']);
    expect([isEnabled, sent]).toEqual([true, current.track]);
  });

  it('keeps a muted microphone open without sending it, until the call is left', async () => {
    const media = source({ staysOpen: () => true });
    const enabling = media.enable();
    const { track } = answer(0);
    await enabling;
    await media.disable();
    expect([track.readyState, track.enabled, isEnabled, sent]).toEqual(['live', false, false, undefined]);
    await media.enable();
    expect([requests.length, track.enabled, sent]).toEqual([1, true, track]);
    media.release();
    expect([track.readyState, isEnabled, sent]).toEqual(['ended', false, undefined]);
    await expect(media.enable()).rejects.toThrow();
  });

  it('can be switched on again after it was refused', async () => {
    const media = source();
    const refused = media.enable();
    requests[0]?.reject(new DOMException('', 'NotAllowedError'));
    await expect(refused).rejects.toThrow();
    expect(isEnabled).toBe(false);
    const enabling = media.enable();
    answer(1);
    await enabling;
    expect(isEnabled).toBe(true);
  });

  it.each([
    ['takes another device in place of one that is unplugged', true],
    ['is off once the browser has ended it', false],
  ])('%s', async (_, isReplaceable) => {
    const media = source({ isReplaceable });
    const enabling = media.enable();
    const { track } = answer(0);
    await enabling;
    track.dispatchEvent(new Event('ended'));
    const other = answer(1);
    await Promise.resolve();
    await expect.poll(() => isEnabled).toBe(isReplaceable);
    expect(sent).toBe(isReplaceable ? other.track : undefined);
  });

  it('stays on while another device takes its place, also if yet another one is chosen meanwhile', async () => {
    const media = source({ isReplaceable: true });
    const enabling = media.enable();
    const { track } = answer(0);
    await enabling;
    const statuses: string[] = [];
    media.status$.subscribe((status) => statuses.push(status));
    track.dispatchEvent(new Event('ended'));
    const choosing = media.reopen();
    answer(1);
    await new Promise((resolve) => setTimeout(resolve));
    const chosen = answer(2);
    await choosing;
    expect([statuses, sent]).toEqual([['enabled'], chosen.track]);
  });
});
