import { Page } from '@playwright/test';

/**
 * Waits for a toast. The page watches by itself: a toast goes after three seconds, and a busy machine may take as long
 * to answer whether it shows.
 */
export const seeToast = (page: Page, words: string) =>
  page.waitForFunction(
    (text) => [...document.querySelectorAll('.vyn-toast')].some((toast) => toast.textContent.includes(text)),
    words,
    { timeout: 60_000 },
  );
