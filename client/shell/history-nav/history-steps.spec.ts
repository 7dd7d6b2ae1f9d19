import { HistorySteps } from './history-steps';

it('takes quick steps from each other, and from the newest page first', async () => {
  let activeIndex = 0;
  const visited: number[] = [];
  const steps = new HistorySteps({
    // Until the page arrives, the host still reports the old place.
    getHistory: async () => void (activeIndex = 4),
    goToHistoryIndex: async (index) => {
      activeIndex = index;
      visited.push(index);
    },
  });
  const back = () => steps.step(() => activeIndex - 1);
  await Promise.all([back(), back(), back()]);
  expect(visited).toEqual([3, 2, 1]);

  await steps.arrive();
  await back();
  expect(visited.at(-1)).toBe(3);
});
