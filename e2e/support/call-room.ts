import { Page } from '@playwright/test';

import { RunningService } from '../../service/service';
import { signInForTest } from '../../service/testing';

/** Makes a room that everybody in the org may join, and that takes visitors. Returns its id. */
export async function createRoom(service: RunningService): Promise<string> {
  const ann = await signInForTest(service, 'ann@northwind.example');
  const room = { callType: 'VideoCall', audience: { audienceType: 'Org' }, allowVisitors: true };
  const answer = await ann.send('POST', 'api/v1/orgs/[org]/callRooms', room);
  return answer.headers.get('Location')?.split('/').at(-1) ?? '';
}

/** Opens the door of the room, for somebody who isn't signed in. */
export const openAsVisitor = (page: Page, service: RunningService, roomId: string) =>
  page.goto(`${service.url}/call/${roomId}/visitor`);

export async function askToJoin(page: Page, name: string): Promise<void> {
  await page.getByRole('textbox', { name: 'Your Name' }).fill(name);
  await page.getByRole('button', { name: 'Ask To Join' }).click();
}
