import { CameraFilterError, FilteredPicture } from '../../port/call-port';
import { DeviceInput } from './device-input';

const stream = () => {
  const track = Object.assign(new EventTarget(), {
    enabled: true,
    readyState: 'live',
    stop: () => (track.readyState = 'ended'),
  });
  return { track, getTracks: () => [track], getVideoTracks: () => [track], getAudioTracks: () => [] };
};

describe('a camera with a filter', () => {
  const room = stream();
  const hidden = stream();
  let camera: DeviceInput;
  let sent: unknown[];
  let rooms: ReturnType<typeof stream>[];

  beforeEach(() => {
    rooms = [];
    vi.stubGlobal('navigator', {
      mediaDevices: Object.assign(new EventTarget(), {
        getUserMedia: async () => {
          rooms.push(stream());
          return rooms.at(-1);
        },
      }),
    });
    camera = new DeviceInput('video');
    sent = [];
    camera.track$.subscribe((track) => track && sent.push(track));
  });
  afterEach(() => vi.unstubAllGlobals());

  it('sends nothing but what comes out of the filter', async () => {
    const filtered = Promise.withResolvers<FilteredPicture>();
    await camera.setFilter(() => filtered.promise);
    const enabling = camera.enable();
    await Promise.resolve();
    expect(sent).toEqual([]);
    const stop = vi.fn();
    filtered.resolve({ stream: hidden as unknown as MediaStream, stop });
    await enabling;
    expect(sent).toEqual([hidden.track]);
    await camera.disable();
    expect([rooms[0]?.track.readyState, stop.mock.calls.length]).toEqual(['ended', 1]);
  });

  it.each([true, false])('is on after a change of the filter only if it was before: %s', async (wasOn) => {
    if (wasOn) {
      await camera.enable();
    }
    await camera.setFilter(async () => ({ stream: room as unknown as MediaStream, stop: () => undefined }));
    expect(sent.at(-1)).toBe(wasOn ? room.track : undefined);
    expect(rooms.length).toBe(wasOn ? 2 : 0);
  });

  it('is off when the filter fails, and its device closed', async () => {
    await camera.enable();
    await expect(camera.setFilter(() => Promise.reject(new Error()))).rejects.toThrow(CameraFilterError);
    const statuses: string[] = [];
    camera.status$.subscribe((status) => statuses.push(status));
    expect([statuses, sent.length, rooms.map(({ track }) => track.readyState)]).toEqual([
      ['disabled'],
      1,
      ['ended', 'ended'],
    ]);
  });
});

it('opens the chosen microphone, or what the browser takes if it has gone', async () => {
  const asked: unknown[] = [];
  const getUserMedia = async ({ audio }: MediaStreamConstraints) => {
    asked.push(audio);
    if (asked.length > 1 && Object.keys(audio as object).length) {
      throw new DOMException('', 'OverconstrainedError');
    }
    return stream();
  };
  vi.stubGlobal('navigator', { mediaDevices: Object.assign(new EventTarget(), { getUserMedia }) });
  const microphone = new DeviceInput('audio');
  await microphone.select('desk');
  await microphone.enable();
  await microphone.select('unplugged');
  vi.unstubAllGlobals();
  expect(asked).toEqual([{ deviceId: { exact: 'desk' } }, { deviceId: { exact: 'unplugged' } }, {}]);
});
