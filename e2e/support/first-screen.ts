import { Locator, Page, expect } from '@playwright/test';
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { gzipSync } from 'node:zlib';

const CLIENT = resolve(import.meta.dirname, '../../dist/client/browser');

/** Waits until the browser has stored what it keeps for somebody who has been here before. */
export async function visitChat(page: Page): Promise<void> {
  await page.locator('.ProseMirror').waitFor();
  await page.waitForFunction(() => Object.keys(localStorage).some((key) => key.endsWith('-feature-flags')));
}

/** Waits until the page has the script in which a component lies. */
export async function waitForScriptOf(page: Page, selector: string): Promise<void> {
  const definition = new RegExp(`selectors:\\[\\[.${selector}\\W`);
  const hasScript = async () => {
    const names = await page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name));
    return names
      .map((name) => new URL(name).pathname)
      .some((path) => path.endsWith('.js') && definition.test(readFileSync(CLIENT + path, 'utf8')));
  };
  await expect.poll(hasScript).toBe(true);
}

/**
 * Kilobytes of compressed scripts that a page loads until something shows. Scripts that load later don't
 * count.
 */
export async function scriptsUntil(shown: Locator, load: () => Promise<unknown>): Promise<number> {
  const page = shown.page();
  const scripts = new Set<string>();
  page.on('request', (request) => {
    const { pathname } = new URL(request.url());
    if (pathname.endsWith('.js')) {
      scripts.add(pathname);
    }
  });
  await page.addInitScript(() => (window.requestIdleCallback = () => 0));
  await load();
  await shown.waitFor();
  const sizes = [...scripts].map((path) => gzipSync(readFileSync(CLIENT + path)).length);
  return sizes.reduce((sum, size) => sum + size, 0) / 1000;
}
