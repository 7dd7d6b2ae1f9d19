import { DEPLOY_BOT_URL } from '../../service/chat/apps/deploy-bot';
import { signInForTest } from '../../service/testing';
import { chatNamed, composer, row, write } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { seeToast } from '../support/toast';

test('apps bring commands into a chat', async ({ openAs, service }) => {
  const { id, space_id } = chatNamed(service, 'engineering');
  const channel = `api/v1/orgs/[org]/spaces/${space_id}/channels/${id}`;
  const ben = await signInForTest(service, 'ben@northwind.example');
  const page = await openAs('ann@northwind.example', `/${id}`);
  const offers = page.getByRole('option');

  await test.step('they are offered, and the answer is for whoever gave one', async () => {
    await composer(page).click();
    await expect(page.getByRole('button', { name: 'Commands' })).toBeEnabled();
    await page.keyboard.type('/');
    await expect(offers).toHaveText([/^\/giphy/, /^\/deployAPPBring a release/, /^\/deploysAPPSee what/]);
    await page.keyboard.type('dep');
    await page.keyboard.press('Enter');
    await page.keyboard.type('almanac 8.0 to production');
    await page.keyboard.press('Enter');

    await expect(row(page, 'Done. Everybody here can see it.')).toContainText('Only visible to you');
    await expect(composer(page)).toHaveText('');
    await expect(row(page, 'Deployed almanac 8.0 to production.')).toBeVisible();
    const seenByBen = async () => JSON.stringify(await ben.get(`${channel}/messages`));
    await expect.poll(seenByBen).toContain('Deployed **almanac 8.0** to production.');
    expect(await seenByBen()).not.toContain('Everybody here can see it.');

    // A slash in the middle of a text doesn't start a command.
    await write(page, 'either/or');
    await expect.poll(seenByBen).toContain('either/or');
  });

  await test.step('one that fails stays in the composer, and one that works goes also after somebody has left', async () => {
    service.context.apps.set(DEPLOY_BOT_URL, () => Promise.reject(new Error('down')));
    await write(page, '/deploy almanac 8.0 to staging');
    await seeToast(page, 'There was an error running that command.');
    await expect(composer(page)).toHaveText('/deploy almanac 8.0 to staging');

    service.context.apps.set(DEPLOY_BOT_URL, async () => ({ text: 'Here it is' }));
    const { promise: hasLeft, resolve: goOn } = Promise.withResolvers<void>();
    // The network is slow and not the app, which has to answer within seconds.
    await page.route('**/slashCommands', async (route) => {
      if (route.request().method() === 'POST') {
        await hasLeft;
      }
      await route.continue();
    });
    await composer(page).press('Enter');
    await expect(page.getByRole('button', { name: 'Send' })).toHaveAttribute('aria-busy', 'true');
    await page.getByRole('link', { name: 'random' }).click();
    await write(page, '/deploy is no command here');
    await expect(row(page, '/deploy is no command here')).toBeVisible();

    goOn();
    await page.getByRole('link', { name: 'engineering' }).click();
    await expect(row(page, 'Here it is')).toBeVisible();
    await expect(composer(page)).toHaveText('');
  });

  await test.step('they come and go with their app', async () => {
    await composer(page).click();
    await page.keyboard.type('/');
    await expect(offers).toHaveText([/giphy/, /deploy/, /deploys/]);
    const bot = service.context.db.get<{ id: string }>('SELECT bot_user_id AS id FROM integrations')?.id;
    const mara = await signInForTest(service, 'mara@northwind.example');
    await mara.send('DELETE', `${channel}/memberships/${bot}`);
    const offered = async () => {
      await page.keyboard.press('Backspace');
      await page.keyboard.type('/');
      return offers.count();
    };
    await expect.poll(offered).toBe(1);
    await mara.send('POST', `${channel}/memberships`, { userIdsToAdd: [bot] });
    await expect.poll(offered).toBe(3);
  });
});

test('a command waits for the list of commands instead of going out to everybody', async ({
  openAs,
  service,
}) => {
  const { id } = chatNamed(service, 'engineering');
  const page = await openAs('ann@northwind.example', '/');
  const lists = `**/channels/${id}/slashCommands`;
  const { promise: released, resolve: release } = Promise.withResolvers<void>();
  await page.route(lists, async (route) => {
    if (route.request().method() === 'GET') {
      await released;
      await route.fulfill({ status: 400, body: '{}' });
    } else {
      await route.continue();
    }
  });
  await page.getByRole('link', { name: 'engineering' }).click();
  await write(page, '/deploy almanac 8.0 to staging');
  await expect(page.getByRole('button', { name: 'Send' })).toHaveAttribute('aria-busy', 'true');
  release();
  await seeToast(page, 'Nothing was sent');
  await page.unroute(lists);
  await composer(page).press('Enter');
  await expect(row(page, 'Deployed almanac 8.0 to staging.')).toBeVisible();
  await expect(row(page, '/deploy')).toHaveCount(0);
  await expect(composer(page)).toHaveText('');

  // What was typed before the list is there is offered once it is.
  const { promise: arrival, resolve: arrive } = Promise.withResolvers<void>();
  await page.route('**/slashCommands', async (route) => {
    await arrival;
    await route.continue();
  });
  await page.getByRole('link', { name: 'random' }).click();
  await page.getByRole('textbox', { name: 'Message #random' }).pressSequentially('/gip');
  arrive();
  await expect(page.getByRole('option')).toHaveText(/^\/giphy/);
});
