import { Page } from '@playwright/test';

/** The chats of the space that is open. */
export const leftBar = (page: Page) => page.getByRole('complementary', { name: 'Channels' });

export const chatLink = (page: Page, name: string | RegExp) => leftBar(page).getByRole('link', { name });
