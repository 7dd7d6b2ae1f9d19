import AxeBuilder from '@axe-core/playwright';
import { Page } from '@playwright/test';

/** Half faded texts have neither their colours nor their words. */
export async function comeToRest(page: Page): Promise<void> {
  await page.waitForFunction(
    () =>
      !document.querySelector('.animating') &&
      document
        .getAnimations()
        // What turns on and on, or moves along with the scroll bar, never ends.
        .filter(
          ({ effect, timeline }) =>
            effect?.getTiming().iterations !== Infinity && timeline === document.timeline,
        )
        .every(({ playState }) => playState !== 'running'),
  );
}

/** What axe finds on the page, or in what floats above it, in words that name the element. */
export async function accessibilityFindings(page: Page, floating?: string): Promise<string[]> {
  await comeToRest(page);
  const axe = new AxeBuilder({ page });
  if (floating) {
    // It lies outside of the page's landmarks.
    axe.include(floating).disableRules('region');
  }
  const { violations } = await axe.analyze();
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
}
