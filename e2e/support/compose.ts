import { Page } from '@playwright/test';

/**
 * Starts composing a word as an input method does, without finishing it. Keys that follow belong to the input
 * method.
 */
export async function compose(page: Page, text: string): Promise<void> {
  const field = await page.evaluateHandle(() => {
    const { promise, resolve } = Promise.withResolvers<unknown>();
    addEventListener('compositionupdate', resolve, { once: true, capture: true });
    return { composes: promise };
  });
  const session = await page.context().newCDPSession(page);
  await session.send('Input.imeSetComposition', {
    text,
    selectionStart: text.length,
    selectionEnd: text.length,
  });
  await session.detach();
  // The browser answers before the page has heard of it.
  await field.evaluate(({ composes }) => composes.then(() => undefined));
}
