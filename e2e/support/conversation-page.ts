import { Page } from '@playwright/test';

import type { RunningService } from '../../service/service';

/** The header of the conversation; an open thread has another one. */
export const header = (page: Page) => page.locator('halvio-channel-header').first();

/** The composer of the conversation; an open thread has another one. */
export const composer = (page: Page) => page.locator('.input-area .ProseMirror').first();

/** The message that contains a text. */
export const row = (page: Page, text: string) => page.locator('halvio-message', { hasText: text });

export async function write(page: Page, text: string): Promise<void> {
  await composer(page).click();
  await composer(page).pressSequentially(text);
  await composer(page).press('Enter');
}

/** The stored chat with this name. */
export function chatNamed({ context: { db } }: RunningService, name: string) {
  const chat = db.get<{ id: string; space_id: string }>(
    `SELECT id, space_id FROM chats WHERE record ->> 'name' = ?`,
    name,
  );
  if (!chat) {
    throw new Error(`There is no chat "${name}".`);
  }
  return chat;
}

/** Where this chat opens. */
export const pathTo = (service: RunningService, name: string) => `/${chatNamed(service, name).id}`;
