import AxeBuilder from '@axe-core/playwright';
import { Page } from '@playwright/test';

/**
 * Waits for the end of all animations, because the colours and texts of half-faded elements can't be checked.
 */
export async function comeToRest(page: Page): Promise<void> {
  await page.waitForFunction(
    () =>
      !document.querySelector('.animating') &&
      document
        .getAnimations()
        // Endless animations, and those that follow a scroll bar, never finish.
        .filter(
          ({ effect, timeline }) =>
            effect?.getTiming().iterations !== Infinity && timeline === document.timeline,
        )
        .every(({ playState }) => playState !== 'running'),
  );
}

/** The problems that axe finds on the page, or in a part that floats above it, with the element's name. */
export async function accessibilityFindings(page: Page, floating?: string): Promise<string[]> {
  await comeToRest(page);
  const axe = new AxeBuilder({ page });
  if (floating) {
    // Floating parts lie outside of the page's landmarks.
    axe.include(floating).disableRules('region');
  }
  const { violations } = await axe.analyze();
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
}
