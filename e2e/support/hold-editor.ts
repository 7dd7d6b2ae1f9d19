import type { Page } from '@playwright/test';

/** Keeps the code of the composer's editor from loading until the returned function is called. */
export async function holdEditor(page: Page, failsOnce = false): Promise<() => void> {
  const { promise: released, resolve: release } = Promise.withResolvers<void>();
  let isToFail = failsOnce;
  await page.route('**/*.js', async (route) => {
    const response = await route.fetch();
    if ((await response.text()).includes('halvioKeyboard')) {
      await released;
      if (isToFail) {
        isToFail = false;
        await route.abort();
        return;
      }
    }
    await route.fulfill({ response });
  });
  return release;
}
