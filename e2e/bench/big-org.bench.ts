import { randomUUID } from 'node:crypto';

import { insertChat } from '../../service/chat/chats/chat';
import { RunningService, startService } from '../../service/service';
import { test } from '../support/fixtures';
import { signIn } from '../support/signed-in';
import { median, ms } from './measures';

const PEOPLE = 5000;
const CHANNELS = 300;
/** The others have 20 to 139 people. */
const CHANNELS_FOR_ALL = 4;
const STARTS = 5;
/** 20 Mbit/s. */
const BYTES_A_SECOND = 2_500_000;
const DAY = '2026-01-01T00:00:00.000Z';

/** Gives the owner of the big org some hundred channels. */
function addChannels({ context: { db } }: RunningService): void {
  const members = db.all<{ userId: string; spaceId: string; orgId: string }>(
    `SELECT user_id AS userId, place_id AS spaceId, org_id AS orgId
     FROM memberships JOIN spaces ON spaces.id = place_id JOIN orgs ON orgs.id = org_id
     WHERE orgs.record ->> 'name' = 'Atlas Freight' ORDER BY joined_at`,
  );
  const [owner] = members;
  db.transaction(() => {
    for (let number = 0; owner && number < CHANNELS; number++) {
      const id = randomUUID();
      insertChat(db, {
        id,
        orgId: owner.orgId,
        spaceId: owner.spaceId,
        type: 'Public',
        parentId: null,
        parentMessageId: null,
        createdBy: owner.userId,
        createdAt: DAY,
        details: { name: `team-${number}`, channelColor: number % 24, groupsThatCanPost: 'Everyone' },
      });
      const size = number < CHANNELS_FOR_ALL ? members.length : 20 + ((number * 37) % 120);
      const first = (number * 131) % (members.length - 140);
      const chosen = size === members.length ? members : [owner, ...members.slice(first + 1, first + size)];
      chosen.forEach(({ userId }) =>
        db.run(
          `INSERT INTO memberships (place_id, user_id, role, is_direct, joined_at) VALUES (?, ?, 'Contributor', 1, ?)`,
          id,
          userId,
          DAY,
        ),
      );
    }
  });
}

test('measures a start in an org of 5,000', async ({ page }) => {
  const service = await startService({ port: 0, data: 'memory', people: PEOPLE });
  addChannels(service);
  await signIn(page, service, 'ann@northwind.example', 'atlas');
  const channel = page.getByRole('link', { name: 'team-1', exact: true });
  await page.goto(service.url);
  await channel.waitFor({ timeout: 60_000 });
  await page.waitForLoadState('networkidle');

  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Network.enable');
  await devtools.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 20,
    downloadThroughput: BYTES_A_SECOND,
    uploadThroughput: BYTES_A_SECOND,
  });
  let bytes = 0;
  devtools.on('Network.loadingFinished', ({ encodedDataLength }) => (bytes += encodedDataLength));
  const times: number[] = [];
  const work: number[] = [];
  for (let start = 0; start < STARTS; start++) {
    const before = performance.now();
    const used = process.cpuUsage();
    await page.reload({ waitUntil: 'commit' });
    await channel.waitFor({ timeout: 60_000 });
    times.push(performance.now() - before);
    await page.waitForLoadState('networkidle');
    const { user, system } = process.cpuUsage(used);
    work.push((user + system) / 1000);
  }
  console.table({
    'start with 5,000 people and 300 channels': {
      'until the channels show': ms(median(times)),
      'over the line': `${(bytes / STARTS / 1e6).toFixed(1)} MB`,
      'processor time of the service': ms(median(work)),
    },
  });
  await service.close();
});
