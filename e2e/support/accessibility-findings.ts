import { Page } from '@playwright/test';
import axe from 'axe-core';

type ThemeMode = 'light' | 'dark';

/** The rules that look at colours. */
const COLOR_RULES = ['color-contrast', 'link-in-text-block'];

/**
 * Waits for the end of all animations, because the colours and texts of half-faded elements can't be checked.
 */
async function comeToRest(page: Page): Promise<void> {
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

/**
 * Runs in the page. To learn what lies behind each text, axe measures all elements, which takes most of its time: those
 * that a floating part covers are left out.
 */
async function checkPart([selector, options]: readonly [string, axe.RunOptions]): Promise<axe.AxeResults> {
  const part = document.querySelector(selector);
  const isCovered = (element: Node) =>
    element.parentElement === document.body && !element.contains(part) && !part?.contains(element);
  const createTreeWalker = document.createTreeWalker.bind(document);
  document.createTreeWalker = (root, kinds) =>
    createTreeWalker(root, kinds, (node) =>
      isCovered(node) ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_ACCEPT,
    );
  try {
    return await (globalThis as unknown as { axe: typeof axe }).axe.run(selector, options);
  } finally {
    Reflect.deleteProperty(document, 'createTreeWalker');
  }
}

/** Runs axe in the page itself: the builder for Playwright takes four times as long. */
async function findings(page: Page, floating?: string, rules?: readonly string[]): Promise<string[]> {
  if (await page.evaluate(() => !('axe' in globalThis))) {
    await page.evaluate(axe.source);
  }
  const options: axe.RunOptions = {
    resultTypes: ['violations'],
    preload: false,
    ...(rules
      ? { runOnly: [...rules] }
      : // Floating parts lie outside of the page's landmarks.
        { rules: { 'target-size': { enabled: true }, region: { enabled: !floating } } }),
  };
  const { violations } = await page.evaluate(checkPart, [floating ?? 'body', options] as const);
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
}

/** The problems that axe finds on the page, or in a part that floats above it, with the element's name. */
export async function accessibilityFindings(page: Page, floating?: string): Promise<string[]> {
  await comeToRest(page);
  return findings(page, floating);
}

/** The same in the light and in the dark theme. In the second one only the colours are checked again. */
export async function findingsInBothThemes(page: Page, floating?: string): Promise<string[]> {
  const mode = await page.evaluate(() => document.documentElement.style.colorScheme as ThemeMode);
  const other = mode === 'dark' ? 'light' : 'dark';
  const found = await accessibilityFindings(page, floating);
  await chooseMode(page, other);
  const foundThen = await findings(page, floating, COLOR_RULES);
  await chooseMode(page, mode);
  return [...found, ...foundThen.map((finding) => `${other}: ${finding}`)];
}

/** Chooses the light or the dark theme, as another window of the client does. */
export async function chooseMode(page: Page, mode: ThemeMode): Promise<void> {
  await page.evaluate((chosen) => {
    const key = 'halvio-ui-theme-mode';
    localStorage.setItem(key, chosen);
    dispatchEvent(new StorageEvent('storage', { key }));
  }, mode);
  await comeToRest(page);
}
