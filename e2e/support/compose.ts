import { Page } from '@playwright/test';

/**
 * Starts composing a word as an input method does, without finishing it. Keys that follow belong to the input
 * method.
 */
export async function compose(page: Page, text: string): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Input.imeSetComposition', {
    text,
    selectionStart: text.length,
    selectionEnd: text.length,
  });
  await session.detach();
}
