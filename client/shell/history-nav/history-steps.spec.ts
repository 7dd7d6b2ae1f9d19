import { HistorySteps } from './history-steps';

it('takes quick steps from each other, and each from the page that is open by then', async () => {
  let activeIndex = 0;
  const host = { activeIndex: 4 };
  const steps = new HistorySteps({
    getHistory: async () => void ({ activeIndex } = host),
    goToHistoryIndex: async (index) => {
      setTimeout(() => {
        host.activeIndex = index;
        window.dispatchEvent(new PopStateEvent('popstate'));
      });
    },
  });
  const back = () => steps.step(() => activeIndex - 1);
  await Promise.all([back(), back(), back()]);
  expect(host.activeIndex).toBe(1);

  // The person opens other pages, and goes back at once.
  host.activeIndex = 6;
  await back();
  expect(host.activeIndex).toBe(5);
});
