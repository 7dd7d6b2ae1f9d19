/*
 * Checks which picture widths are asked of another session while its tiles come, go and get
 * limited, and by how much a sender shrinks a picture. The tests make tiles, move a fake clock on
 * and read the widths that a fake mesh has noted since the last look. Larger wishes are due at
 * once, smaller ones only after a second.
 */
import { CallSignal } from '@common/calls/call-relay';

import { IncomingPictures } from './incoming-pictures';
import { scaleFor } from './picture-sender';

describe('IncomingPictures', () => {
  const sent: unknown[] = [];
  const mesh = {
    sessionIds: () => ['ben'],
    // Leaves out screen share wishes, since the first settling also sends a width of 0 for that
    // picture.
    send: (_: string, { wish }: CallSignal) => void (wish?.track === 'video' && sent.push(wish.width)),
  };
  let resize: () => void;
  let pictures: IncomingPictures;

  const asked = () => sent.splice(0);
  const settle = () => vi.advanceTimersByTime(1000);

  function tile(clientWidth: number) {
    const element = document.createElement('video');
    Object.defineProperties(element, {
      clientWidth: { value: clientWidth },
      clientHeight: { value: (clientWidth / 16) * 9 },
    });
    const release = pictures.follow(element, 'ben', 'video');
    // The observer made last is the one of this tile, so its notice has to be given before another
    // tile is made.
    resize();
    return release;
  }

  beforeEach(() => {
    vi.useFakeTimers();
    vi.stubGlobal(
      'ResizeObserver',
      class {
        readonly observe = () => undefined;
        readonly disconnect = () => undefined;
        constructor(notice: () => void) {
          resize = notice;
        }
      },
    );
    pictures = new IncomingPictures(() => mesh);
    asked();
  });

  it('asks for the size of the largest place, and for nothing once there is none', () => {
    const small = tile(300);
    const large = tile(900);
    settle();
    expect(asked()).toEqual([900]);
    large();
    settle();
    expect(asked()).toEqual([300]);
    small();
    expect(asked()).toEqual([]);
    settle();
    expect(asked()).toEqual([0]);
  });

  it('goes on without a word while a picture moves from one place to another', () => {
    const first = tile(400);
    settle();
    asked();
    first();
    // Comes before the second is over and starts the wait again. At its end 400 is still the width
    // last asked for, so nothing is due.
    tile(400);
    settle();
    expect(asked()).toEqual([]);
  });

  it('keeps to the preferred size until incoming video is switched on anew', () => {
    tile(900);
    expect(asked()).toEqual([900]);
    pictures.prefer({ width: 640, height: 360 }, ['ben']);
    settle();
    expect(asked()).toEqual([640]);
    pictures.enable(false);
    settle();
    expect(asked()).toEqual([0]);
    pictures.enable(true);
    expect(asked()).toEqual([900]);
  });

  // The largest step that fits both directions wins: 1280 / 360 is about 3.6, but 720 / 360 is 2,
  // so the second case gets 2.
  it.each([
    ['a quarter', { width: 1280, height: 720 }, { width: 200, height: 112 }, 4],
    [
      'half, for a tile that is filled in height',
      { width: 1280, height: 720 },
      { width: 360, height: 360 },
      2,
    ],
    [
      'all of a picture that is smaller than its place',
      { width: 640, height: 480 },
      { width: 900, height: 500 },
      1,
    ],
    ['all while the size of the picture is unknown', {}, { width: 900, height: 500 }, 1],
  ])('gets %s', (_, source, shown, expected) => {
    expect(scaleFor(source, shown)).toBe(expected);
  });
});
