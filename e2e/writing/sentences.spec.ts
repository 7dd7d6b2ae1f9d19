import { Page } from '@playwright/test';

import { composer, row } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { startChannel } from '../support/start-channel';

/** The page is Ben's; the channel is Ann's. */
interface World extends Awaited<ReturnType<typeof startChannel>> {
  readonly page: Page;
  readonly path: string;
}

/** Leads to where he writes, and gives what happens meanwhile. That ends once the page shows it. */
type Moment = (world: World) => Promise<() => Promise<void>>;

const LOST: Record<string, Moment> = {
  'the channel is archived': async ({ ann, page, path, id }) => {
    await expect(composer(page)).toBeFocused();
    return async () => {
      await ann.send('POST', `${path}/archive`);
      await expect(page).not.toHaveURL(new RegExp(id));
      await expect(composer(page)).toBeVisible();
    };
  },
  'the message that he edits is deleted': async ({ ben, page, say, messages, newest }) => {
    const editor = page.getByRole('textbox', { name: 'Edit message' });
    await say(ben, 'See you');
    await expect(row(page, 'See you')).toBeVisible();
    await composer(page).press('ArrowUp');
    await expect(editor).toBeFocused();
    return async () => {
      await ben.send('DELETE', `${messages}/${(await newest())?.id}`);
      await expect(editor).toHaveCount(0);
    };
  },
};

const KEPT: Record<string, Moment> = {
  'the channel beside his thread opens to him': async ({ ann, page, path, name, say }) => {
    await ann.send('PATCH', path, {
      groupsThatCanPost: 'AdminsAndModerators',
      groupsThatCanPostInThreads: 'Everyone',
    });
    await say(ann, 'Who has the key?');
    await row(page, 'Who has the key?').click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Start Thread' }).click();
    await page.getByRole('textbox', { name: 'Start a thread with a message' }).click();
    return async () => {
      await ann.send('PATCH', path, { groupsThatCanPost: 'Everyone' });
      await expect(page.getByRole('textbox', { name: `Message #${name}` })).toBeVisible();
    };
  },
  'a panel arrives that he opened before': async ({ page }) => {
    await expect(composer(page)).toBeFocused();
    const arrival = Promise.withResolvers<void>();
    await page.route('**/*.js', async (route) => {
      await arrival.promise;
      await route.continue();
    });
    await page.getByRole('link', { name: 'Files' }).click();
    await composer(page).click();
    return async () => {
      arrival.resolve();
      await expect(page.getByRole('heading', { name: 'Files', exact: true })).toBeVisible();
    };
  },
};

for (const moments of [LOST, KEPT]) {
  for (const [name, begin] of Object.entries(moments)) {
    test(`a sentence stays whole when ${name}`, async ({ openAs, service }) => {
      const channel = await startChannel(service);
      const path = `api/v1/orgs/[org]/spaces/${channel.spaceId}/channels/${channel.id}`;
      const page = await openAs('ben@northwind.example', `/${channel.id}`);
      const happens = await begin({ ...channel, page, path });
      await page.keyboard.type('the code is ');
      await happens();
      await page.keyboard.type('sesame ');
      // As dictation does, without a key.
      await page.keyboard.insertText('abracadabra');
      if (moments === KEPT) {
        await expect(page.locator(':focus')).toHaveText('the code is sesame abracadabra');
      } else {
        await expect(page.getByText(/sesame|abracadabra/)).toHaveCount(0);
      }
    });
  }
}
