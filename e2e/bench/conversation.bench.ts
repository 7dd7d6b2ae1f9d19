import { Page } from '@playwright/test';

import type { RunningService } from '../../service/service';
import { chatNamed } from '../support/conversation-page';
import { test } from '../support/fixtures';
import { frameTimes, heapSize, lateFrames, median, ms, openingTime } from './measures';

const VISITS = 50;
const KEYS = 'How quick is a key that somebody types here?';

/** The time from each key press until its letter has been painted. */
async function keyTimes(page: Page, field: string): Promise<number[]> {
  await page.locator(field).first().click();
  await page.evaluate(() => {
    const times: number[] = [];
    Object.assign(window, { keyTimes: times });
    const painted = (start: number) => () => setTimeout(() => times.push(performance.now() - start));
    addEventListener('keydown', ({ timeStamp }) => requestAnimationFrame(painted(timeStamp)), true);
  });
  await page.keyboard.type(KEYS, { delay: 40 });
  return page.evaluate(() => (window as unknown as { keyTimes: number[] }).keyTimes);
}

/** Adds a channel for each visit, with the last messages of the support desk. */
function addChannels({ context: { db } }: RunningService, sourceId: string): string[] {
  return Array.from({ length: VISITS }, (_, index) => {
    const id = crypto.randomUUID();
    db.run(
      `INSERT INTO chats (id, org_id, space_id, type, members_id, record, created_by, created_at)
       SELECT ?1, org_id, space_id, type, ?1, json_set(record, '$.name', ?2), created_by, created_at
       FROM chats WHERE id = ?3`,
      id,
      `desk-${index}`,
      sourceId,
    );
    db.run(
      `INSERT INTO memberships SELECT ?1, user_id, role, is_direct, joined_at, is_hidden
       FROM memberships WHERE place_id = ?2`,
      id,
      sourceId,
    );
    db.run(
      `INSERT INTO messages (id, chat_id, created_at, author_id, record)
       SELECT ?1 || id, ?1, created_at, author_id, json_set(record, '$.id', ?1 || id, '$.chatId', ?1)
       FROM messages WHERE chat_id = ?2 ORDER BY created_at DESC LIMIT 60`,
      id,
      sourceId,
    );
    return id;
  });
}

test('measures a conversation beside an empty page', async ({ openAs, service, browser }) => {
  const { db } = service.context;
  const { id: deskId } = chatNamed(service, 'support-desk');
  const channelIds = addChannels(service, deskId);
  const newestRow = (chatId: string) => {
    const [newest] = db.all<{ id: string }>(
      'SELECT id FROM messages WHERE chat_id = ? ORDER BY created_at DESC LIMIT 1',
      chatId,
    );
    return `[message-id="${newest?.id}"] halvio-message`;
  };

  const page = await openAs(undefined, `/${deskId}`);
  await page.locator(newestRow(deskId)).waitFor();
  await page.locator('.ProseMirror').waitFor();
  const visit = (chatId: string) => openingTime(page, `a[href="/${chatId}"]`, newestRow(chatId));

  const empty = await browser.newPage();
  await empty.setContent(`
    <a href="#" onclick="document.body.append(document.createElement('hr'))">Open</a><textarea></textarea>
    <div id="box" style="height: 600px; overflow: auto"><div style="height: 300000px"></div></div>`);
  await empty.evaluate(() => document.querySelector('#box')?.scrollTo(0, 300_000));

  const unloaded: number[] = [];
  const loaded: number[] = [];
  for (const chatId of channelIds) {
    unloaded.push(await visit(chatId));
  }
  const heapAfterVisits = await heapSize(page);
  for (const chatId of channelIds) {
    loaded.push(await visit(chatId));
  }
  const keys = median(await keyTimes(page, '.ProseMirror'));
  await page.getByRole('button', { name: 'Table', exact: true }).click();
  const keysInTable = median(await keyTimes(page, '.ProseMirror td'));
  await visit(deskId);
  const scrolling = await frameTimes(page, '.scroll-box', 'halvio-channel-welcome');
  const longest: number[] = [];
  for (const chatId of channelIds.slice(0, 20)) {
    await visit(chatId);
    longest.push(await visit(deskId));
  }

  const emptyOpening = ms(await openingTime(empty, 'a', 'hr'));
  console.table({
    'click to rows, not loaded': { Halvio: ms(median(unloaded)), 'empty page': emptyOpening },
    'click to rows, loaded': { Halvio: ms(median(loaded)), 'empty page': emptyOpening },
    'click to rows, 5,000 loaded': { Halvio: ms(median(longest)), 'empty page': emptyOpening },
    'late frames, scrolling through 5,000': {
      Halvio: lateFrames(scrolling),
      'empty page': lateFrames(await frameTimes(empty, '#box', 'none', { frames: 1000 })),
    },
    'key to paint': { Halvio: ms(keys), 'empty page': ms(median(await keyTimes(empty, 'textarea'))) },
    'key to paint, in a table': { Halvio: ms(keysInTable) },
    [`heap after ${VISITS} conversations`]: { Halvio: heapAfterVisits, 'empty page': await heapSize(empty) },
  });
  await empty.close();
});
