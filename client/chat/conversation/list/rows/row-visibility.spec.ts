import { RowVisibility } from './row-visibility';

afterEach(() => vi.unstubAllGlobals());

it('believes the last report of a frame', () => {
  const watchers: ((entries: readonly object[]) => void)[] = [];
  const frames: (() => void)[] = [];
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      readonly observe = vi.fn();
      constructor(callback: (typeof watchers)[number]) {
        watchers.push(callback);
      }
    },
  );
  vi.stubGlobal('requestAnimationFrame', (frame: () => void) => frames.push(frame));

  const target = document.createElement('div');
  target.setAttribute('message-id', 'm');
  const rows = { indexes: new Map([['m', 0]]), elementsBetween: () => [target] };
  const visibility = new RowVisibility({ track: (_, work) => work() }, vi.fn());
  visibility.watch(document.body, rows);
  const visibleAfter = (...reports: boolean[]) => {
    watchers[0]?.(reports.map((isIntersecting) => ({ target, isIntersecting })));
    frames.splice(0).forEach((run) => run());
    return visibility.visible().has('m');
  };

  expect(visibleAfter(true)).toBe(true);
  expect(visibleAfter(false, true)).toBe(true);
  expect(visibleAfter(true, false)).toBe(false);
});
