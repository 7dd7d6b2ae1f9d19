import AxeBuilder from '@axe-core/playwright';
import { Page } from '@playwright/test';

/** What axe finds on the page, or in what floats above it, in words that name the element. */
export async function accessibilityFindings(page: Page, floating?: string): Promise<string[]> {
  const axe = new AxeBuilder({ page });
  if (floating) {
    // It lies outside of the page's landmarks.
    axe.include(floating).disableRules('region');
  }
  const { violations } = await axe.analyze();
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
}
