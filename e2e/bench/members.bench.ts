import { manyPeople } from '../../service/seed/many-people';
import { insertUser } from '../../service/seed/seed-users';
import { RunningService } from '../../service/service';
import { chatNamed } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { frameTimes, lateFrames, ms, openingTime } from './measures';

const PEOPLE = 2000;
const VISITS = 5;

/** Fills a channel, and its space, up to 2,000 people. */
function fill(service: RunningService, channel: ReturnType<typeof chatNamed>): void {
  const { db } = service.context;
  const { org_id: orgId, count } = db.get<{ org_id: string; count: number }>(
    'SELECT org_id, (SELECT count(*) FROM memberships WHERE place_id = chats.id) AS count FROM chats WHERE id = ?',
    channel.id,
  ) ?? { org_id: '', count: 0 };
  db.transaction(() => {
    manyPeople(PEOPLE - count, 'newcomers.example').forEach((person, index) => {
      const userId = insertUser(service.context, { orgId, person, avatarColor: index % 8, passwordHash: '' });
      for (const placeId of [channel.space_id, channel.id]) {
        db.run(
          `INSERT INTO memberships (place_id, user_id, role, is_direct, joined_at) VALUES (?, ?, ?, 1, ?)`,
          placeId,
          userId,
          index % 10 ? 'Contributor' : 'Administrator',
          '2026-01-01T00:00:00.000Z',
        );
      }
    });
  });
}

test('measures the members page of a channel with 2,000 people', async ({ openAs, service }) => {
  const channel = chatNamed(service, 'random');
  fill(service, channel);
  const page = await openAs(undefined, `/${channel.id}`);
  await page.getByRole('button', { name: 'random', exact: true }).click();
  const tab = (name: string) => page.getByRole('tab', { name, exact: true });
  // The people are there from the first visit on.
  await tab('Members').click();
  await expect(page.getByRole('heading', { name: '2000 Members' })).toBeVisible({ timeout: 60_000 });

  const openings: number[] = [];
  for (let visit = 0; visit < VISITS; visit++) {
    await tab('Notifications').click();
    await expect(page.locator('halvio-member-management')).toHaveCount(0);
    openings.push(await openingTime(page, '#members', 'halvio-member-management [aria-rowindex="3"]'));
  }
  const scrolling = await frameTimes(
    page,
    'halvio-member-management vyn-table .scrollable',
    `halvio-member-management [aria-rowindex="${PEOPLE + 1}"]`,
    { step: 120 },
  );
  console.table({
    'click to members page, 2,000 people': { longest: ms(Math.max(...openings)) },
    'late frames, scrolling through them': { longest: lateFrames(scrolling) },
  });
});
