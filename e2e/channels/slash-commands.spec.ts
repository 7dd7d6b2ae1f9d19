import { DEPLOY_BOT_URL } from '../../service/chat/apps/deploy-bot';
import { signInForTest } from '../../service/testing';
import { chatNamed, composer, row, write } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';

const ephemeral = 'Only visible to you';

test('a chat offers the commands of its apps, and the answer is for whoever gave one', async ({
  openAs,
  service,
}) => {
  const { id } = chatNamed(service, 'engineering');
  const [ann, ben] = await Promise.all([
    openAs('ann@northwind.example', `/${id}`),
    openAs('ben@northwind.example', `/${id}`),
  ]);
  const offers = ann.getByRole('option');
  await composer(ann).click();
  await expect(ann.getByRole('button', { name: 'Commands' })).toBeEnabled();
  await ann.keyboard.type('/');
  await expect(offers).toHaveText([/^\/giphy/, /^\/deployAPPBring a release/, /^\/deploysAPPSee what/]);
  await ann.keyboard.type('dep');
  await ann.keyboard.press('Enter');
  await ann.keyboard.type('almanac 8.0 to production');
  await ann.keyboard.press('Enter');

  await expect(row(ann, 'Done. Everybody here can see it.')).toContainText(ephemeral);
  await expect(composer(ann)).toHaveText('');
  for (const page of [ann, ben]) {
    await expect(row(page, 'Deployed almanac 8.0 to production.')).toBeVisible();
  }
  await expect(ben.getByText(ephemeral)).toHaveCount(0);

  // A slash in the middle of a text doesn't start a command.
  await write(ann, 'either/or');
  await expect(row(ben, 'either/or')).toBeVisible();
});

test('a command that fails stays in the composer, and one that works goes also after somebody has left', async ({
  openAs,
  service,
}) => {
  const { apps } = service.context;
  const { id } = chatNamed(service, 'engineering');
  const page = await openAs('ann@northwind.example', `/${id}`);
  await expect(page.getByRole('button', { name: 'Commands' })).toBeEnabled();

  apps.set(DEPLOY_BOT_URL, () => Promise.reject(new Error('down')));
  await write(page, '/deploy almanac 8.0 to staging');
  await expect(page.getByText('There was an error running that command.')).toBeVisible();
  await expect(composer(page)).toHaveText('/deploy almanac 8.0 to staging');

  const { promise: answer, resolve } = Promise.withResolvers<{ readonly text: string }>();
  apps.set(DEPLOY_BOT_URL, () => answer);
  await composer(page).press('Enter');
  await expect(page.getByRole('button', { name: 'Send' })).toHaveAttribute('aria-busy', 'true');
  await page.getByRole('link', { name: 'random' }).click();
  await write(page, '/deploy is no command here');
  await expect(row(page, '/deploy is no command here')).toBeVisible();

  resolve({ text: 'Here it is' });
  await page.getByRole('link', { name: 'engineering' }).click();
  await expect(row(page, 'Here it is')).toBeVisible();
  await expect(composer(page)).toHaveText('');
});

test('commands come and go with their app', async ({ openAs, service }) => {
  const { id, space_id } = chatNamed(service, 'engineering');
  const page = await openAs('ann@northwind.example', `/${id}`);
  const offers = page.getByRole('option');
  await composer(page).click();
  await page.keyboard.type('/');
  await expect(offers).toHaveText([/giphy/, /deploy/, /deploys/]);
  const bot = service.context.db.get<{ id: string }>('SELECT bot_user_id AS id FROM integrations')?.id;
  const members = `api/v1/orgs/[org]/spaces/${space_id}/channels/${id}/memberships`;
  const mara = await signInForTest(service, 'mara@northwind.example');
  await mara.send('DELETE', `${members}/${bot}`);
  const offered = async () => {
    await page.keyboard.press('Backspace');
    await page.keyboard.type('/');
    return offers.count();
  };
  await expect.poll(offered).toBe(1);
  await mara.send('POST', members, { userIdsToAdd: [bot] });
  await expect.poll(offered).toBe(3);
});
