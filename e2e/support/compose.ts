import { Page } from '@playwright/test';

/** Begins a word as an input method does, without ending it: the keys that follow are the method's own. */
export async function compose(page: Page, text: string): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Input.imeSetComposition', {
    text,
    selectionStart: text.length,
    selectionEnd: text.length,
  });
  await session.detach();
}
