import { RowVisibility } from './row-visibility';

let watchers: ((entries: readonly object[]) => void)[];
let frames: (() => void)[];
const runFrame = () => frames.splice(0).forEach((run) => run());

beforeEach(() => {
  [watchers, frames] = [[], []];
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      readonly observe = vi.fn();
      readonly unobserve = vi.fn();
      constructor(callback: (typeof watchers)[number]) {
        watchers.push(callback);
      }
    },
  );
  vi.stubGlobal('requestAnimationFrame', (frame: () => void) => frames.push(frame));
});
afterEach(() => vi.unstubAllGlobals());

it('believes the last report of a frame', () => {
  const target = document.createElement('div');
  target.setAttribute('message-id', 'm');
  const rows = { indexes: new Map([['m', 0]]), elementsBetween: () => [target] };
  const visibility = new RowVisibility({ track: (_, work) => work() }, vi.fn());
  visibility.watch(document.body, rows);
  const visibleAfter = (...reports: boolean[]) => {
    watchers[0]?.(reports.map((isIntersecting) => ({ target, isIntersecting })));
    runFrame();
    return visibility.visible().has('m');
  };

  expect(visibleAfter(true)).toBe(true);
  expect(visibleAfter(false, true)).toBe(true);
  expect(visibleAfter(true, false)).toBe(false);
});

it('draws the rows of a new page over several frames, the nearest first', () => {
  const drawn: string[][] = [];
  const visibility = new RowVisibility({ track: (_, work) => work() }, (moves) =>
    drawn.push(moves.map(({ element, isNear }) => `${isNear ? '' : 'not '}${element.id}`)),
  );
  visibility.watch(document.body, { indexes: new Map(), elementsBetween: () => [] });
  const report = (id: number, isIntersecting = true) => ({
    target: Object.assign(document.createElement('div'), { id }),
    isIntersecting,
    boundingClientRect: { top: 50 * id, bottom: 50 * id + 50 },
    rootBounds: { top: 400, bottom: 1000, height: 600 },
  });
  // From a page that doesn't show yet, all rows are reported as far away.
  watchers[1]?.([{ ...report(8, false), rootBounds: { top: 0, bottom: 0, height: 0 } }]);
  watchers[1]?.([1, 2, 3, 4, 5, 6, 7].map((id) => report(id)).concat(report(30, false)));
  runFrame();
  runFrame();
  runFrame();
  expect(drawn).toEqual([['5', '6', '7', 'not 30'], ['4', '3', '2'], ['1']]);
  expect(frames).toEqual([]);
});
