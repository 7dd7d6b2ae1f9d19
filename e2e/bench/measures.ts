import { Page } from '@playwright/test';

/** How inexact timers are at a steady 60 frames a second. */
const JITTER_MS = 1;

export const median = (times: readonly number[]) => times.toSorted((a, b) => a - b)[times.length >> 1] ?? NaN;

export const ms = (time: number) => `${time.toFixed(1)} ms`;

/** The time from a click until its result has been painted. */
export const openingTime = (page: Page, link: string, appears: string) =>
  page.evaluate(
    async ([link = '', appears = '']) => {
      const start = performance.now();
      document.querySelector<HTMLElement>(link)?.click();
      const frame = () => new Promise((resolve) => requestAnimationFrame(resolve));
      while (!document.querySelector(appears)) {
        await frame();
      }
      await frame();
      await new Promise((resolve) => setTimeout(resolve));
      return performance.now() - start;
    },
    [link, appears],
  );

/**
 * Scrolls, upwards by default, until something shows or for some frames. Gives the duration of each frame in which
 * the list has moved.
 */
export const frameTimes = (page: Page, box: string, until: string, { frames = Infinity, step = -120 } = {}) =>
  page.evaluate(
    async ({ box, until, frames, step }) => {
      const times: number[] = [];
      const element = document.querySelector(box);
      let last = await new Promise<number>(requestAnimationFrame);
      let moves = false;
      // Searching a long list takes time, so it is only done where the way ends.
      while (element && times.length < frames && (moves || !document.querySelector(until))) {
        const before = element.scrollTop;
        element.scrollTop += step;
        moves = element.scrollTop !== before;
        const now = await new Promise<number>(requestAnimationFrame);
        if (moves) {
          times.push(now - last);
        }
        last = now;
      }
      return times;
    },
    { box, until, frames, step },
  );

export function lateFrames(times: readonly number[]): string {
  const late = times.filter((time) => time > 1000 / 60 + JITTER_MS).length;
  return `${late} of ${times.length}, longest ${ms(Math.max(...times))}`;
}

/**
 * Returns what measures the script time of an act and of the frames that follow. It is processor time instead of real
 * time, so that other programs don't count.
 */
export async function scriptTimer(page: Page): Promise<(act: () => Promise<unknown>) => Promise<number>> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  const scriptTime = async () => {
    const { metrics } = await devtools.send('Performance.getMetrics');
    return 1000 * (metrics.find(({ name }) => name === 'ScriptDuration')?.value ?? NaN);
  };
  return async (act) => {
    const before = await scriptTime();
    await act();
    await page.evaluate(
      () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))),
    );
    return (await scriptTime()) - before;
  };
}

/** The memory of the page's scripts, without what nothing needs any more. */
export async function heapSize(page: Page): Promise<string> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devtools.send('Runtime.getHeapUsage');
  return `${(usedSize / 2 ** 20).toFixed(1)} MB`;
}

/** Joins a running call several times, and measures how long it takes until the picture of somebody else moves. */
export async function joiningTimes(page: Page, joins: number) {
  const times: number[] = [];
  for (let join = 0; join < joins; join++) {
    const button = page.getByRole('button', { name: 'Join Call' }).first();
    await button.hover();
    times.push(
      await button.evaluate(async (element: HTMLElement) => {
        const start = performance.now();
        element.click();
        while (!document.querySelector<HTMLVideoElement>('halvio-call video')?.currentTime) {
          await new Promise(requestAnimationFrame);
        }
        return performance.now() - start;
      }),
    );
    await page.getByRole('region', { name: 'Call' }).getByRole('button', { name: 'Leave' }).click();
  }
  return { first: ms(times[0] ?? NaN), median: ms(median(times)), longest: ms(Math.max(...times)) };
}
