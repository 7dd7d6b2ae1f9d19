import { Page, Request } from '@playwright/test';

import type { RunningService } from '../../service/service';
import { signInForTest } from '../../service/testing';
import { composer, row } from '../support/conversation-page';
import { expect, test } from '../support/fixtures';
import { leftBar } from '../support/left-bar';
import { startChannel } from '../support/start-channel';
import { seeToast } from '../support/toast';

// Two browsers take a while on a busy machine.
test.slow();

const ben = 'ben@northwind.example';

const header = (page: Page, name: string) => page.getByRole('heading', { name, level: 1 });
const tab = (page: Page, name: string) => page.getByRole('dialog').getByRole('tab', { name });

/** A channel that Ann owns and Ben is in, with the paths of its REST resources. */
async function start(service: RunningService) {
  const { messages, ...channel } = await startChannel(service);
  const path = messages.replace(/\/messages$/, '');
  return { ...channel, path, spacePath: path.replace(/\/channels.*/, '') };
}

/** Opens the settings from the left bar. */
async function openDetails(page: Page, channel: string) {
  await leftBar(page).getByRole('link', { name: channel }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Open Channel Details' }).click();
  const sheet = page.getByRole('dialog', { name: channel });
  await expect(sheet.getByLabel('Name & icon')).toBeVisible();
  return sheet;
}

/** Opens the settings from the name above the conversation. */
async function openSettings(page: Page, channel: string) {
  await header(page, channel).getByRole('button').click();
  return page.getByRole('dialog');
}

const isChange = (request: Request) => request.method() === 'PATCH';

test('what an admin changes reaches the others, in the channel whose settings are open', async ({
  openAs,
  service,
}) => {
  const { id, name, ann, ben: member, spacePath } = await start(service);
  await ann.send('POST', `${spacePath}/channels`, { type: 'Public', name: 'elsewhere' });
  const channels = await ann.get<{ id: string; name: string }[]>('api/v1/orgs/[org]/user/internalchats');
  const other = channels.find((channel) => channel.name === 'elsewhere');
  const [page, colleague] = [await openAs(undefined, `/${other?.id}`), await openAs(ben, `/${id}`)];

  await test.step('a name that is typed just before the sheet closes is saved', async () => {
    await expect(header(colleague, name)).toBeVisible();
    const sheet = await openDetails(page, name);
    await sheet.getByLabel('Name & icon').fill('renamed in time');
    await page.keyboard.press('Escape');
    await expect(header(colleague, 'renamed in time')).toBeVisible();
    await expect(header(page, 'elsewhere')).toBeVisible();
    await expect(leftBar(page).getByRole('link', { name: 'renamed in time' })).toBeVisible();
    expect(await member.get(`api/v1/orgs/[org]/user/internalchats/${id}`)).toMatchObject({
      name: 'renamed in time',
    });
  });

  await test.step('a composer locks while somebody types, and unlocks with the text', async () => {
    await leftBar(page).getByRole('link', { name: 'renamed in time' }).click();
    await composer(colleague).click();
    await composer(colleague).pressSequentially('Not finished');
    const sheet = await openSettings(page, 'renamed in time');
    await tab(page, 'Settings').click();
    const posting = sheet.getByRole('radiogroup', { name: 'Choose who can post in this channel' });
    await posting.getByLabel('Just Owners, Admins, and Moderators').check();
    await expect(composer(colleague)).toBeHidden();

    // Named people may write as well.
    await posting.getByLabel(/specific users$/).check();
    await sheet.getByRole('combobox', { name: 'Search for people or groups' }).click();
    await page.keyboard.type('ben');
    await page.getByRole('option', { name: 'Ben Sato' }).click();
    await expect(composer(colleague)).toHaveText('Not finished');
    await composer(colleague).press('Enter');
    await expect(row(page, 'Not finished')).toBeAttached();
  });

  await test.step('a channel that becomes private is gone for whoever only looked at it', async () => {
    await page.keyboard.press('Escape');
    await leftBar(page).getByRole('link', { name: 'elsewhere' }).click();
    await colleague.goto(`${service.url}/${other?.id}`);
    await expect(header(colleague, 'elsewhere')).toBeVisible();
    await expect(header(colleague, 'elsewhere').getByRole('button')).toBeHidden();

    const sheet = await openSettings(page, 'elsewhere');
    await sheet.getByRole('button', { name: 'Convert channel' }).click();
    await page.getByRole('button', { name: 'Convert to Private' }).click();
    await expect(header(colleague, 'elsewhere')).toBeHidden();
    await expect(sheet.getByText('Convert channel to public')).toBeVisible();
    await page.keyboard.press('Escape');
    await expect(header(page, 'elsewhere')).toBeVisible();
  });
});

test('a form keeps what is typed, whatever others and the service do meanwhile', async ({
  openAs,
  service,
}) => {
  const { id, name, ann, ben: colleague, path } = await start(service);
  await ann.send('PUT', `${path}/memberships/${colleague.userId}/role`, { role: 'Administrator' });
  const page = await openAs(undefined, `/${id}`);
  const sheet = await openSettings(page, name);

  await test.step('the Tab key leads from the colours on through the form', async () => {
    await sheet.getByRole('button', { name: 'Icon color: Default' }).press('Enter');
    await expect(page.getByRole('radio', { name: 'Default' })).toBeFocused();
    await page.keyboard.press('Tab');
    await expect(sheet.getByLabel('Name & icon')).toBeFocused();
    await expect(page.getByRole('radio', { name: 'Default' })).toBeHidden();
  });

  await test.step('two admins change different things of a channel at once, and both changes stay', async () => {
    await sheet.getByLabel('Purpose').pressSequentially('Half a tho');
    await colleague.send('PATCH', path, { name: 'from the colleague', isMandatory: true });
    await expect(sheet.getByLabel('Name & icon')).toHaveValue('from the colleague');
    await expect(sheet.getByLabel('Make channel mandatory')).toBeChecked();
    await expect(sheet.getByRole('button', { name: 'Leave channel' })).toBeDisabled();

    const change = page.waitForRequest(
      (request) => isChange(request) && 'autoMembership' in request.postDataJSON(),
    );
    await sheet.getByLabel('Purpose').pressSequentially('ught');
    await sheet.getByLabel('Enable auto-membership').check();
    // The purpose may have gone before, on a slow machine.
    expect(Object.keys((await change).postDataJSON())).not.toContain('name');
    await seeToast(page, 'Successfully updated channel from the colleague.');
    expect(await colleague.get(`api/v1/orgs/[org]/user/internalchats/${id}`)).toMatchObject({
      name: 'from the colleague',
      purpose: 'Half a thought',
      isMandatory: true,
      autoMembership: true,
    });
  });

  await test.step('what the service would not take stays in the form and goes along with the next change', async () => {
    await sheet.getByLabel('Name & icon').fill(' ');
    await sheet.getByLabel('Purpose').click();
    await expect(sheet.getByText('Name is required.')).toBeVisible();

    const channels = /\/channels\/[^/]+$/;
    await page.route(channels, (route) => route.fulfill({ status: 500, body: '{}' }));
    await sheet.getByLabel('Name & icon').fill('typed once');
    await seeToast(page, 'There was an error updating the channel details.');
    await tab(page, 'Notifications').click();
    await tab(page, 'Details').click();
    await expect(sheet.getByLabel('Name & icon')).toHaveValue('typed once');

    await page.unroute(channels);
    await sheet.getByLabel('Make channel mandatory').uncheck();
    await seeToast(page, 'Successfully updated channel typed once.');
  });
});

test('members set what a conversation tells them, and can only read the rest', async ({
  openAs,
  service,
}) => {
  const lars = 'lars@northwind.example';
  const { id, name } = await startChannel(service, [(await signInForTest(service, lars)).userId]);
  const page = await openAs(lars, `/${id}`);
  const sheet = await openSettings(page, name);
  await expect(sheet.getByLabel('Name & icon')).toBeDisabled();
  await expect(sheet.getByLabel('Make channel mandatory')).toBeHidden();
  await tab(page, 'Settings').click();
  await expect(sheet.getByLabel('Everyone', { exact: true }).first()).toBeDisabled();

  await tab(page, 'Notifications').click();
  const [override, nothing] = [sheet.getByLabel(/^Override/), sheet.getByLabel('Nothing')];
  await expect(nothing).toBeDisabled();
  await override.check();
  await nothing.check();
  const mutedRow = page.locator('a.muted', { hasText: name });
  await expect(mutedRow).toBeVisible();
  // What was chosen is kept for the next time.
  await override.uncheck();
  await expect(nothing).toBeDisabled();
  await expect(nothing).toBeChecked();
  await expect(mutedRow).toBeHidden();
});

test('notifications wait until they are loaded, and a thread has nothing else to set', async ({
  openAs,
  service,
}) => {
  const { id, name, ann, ben: member, say, newest, messages } = await startChannel(service);
  await say(ann, 'Let us talk');
  const parentMessageId = (await newest())?.id;
  const thread = { type: 'Thread', name: 'About it', parentChannelId: id, parentMessageId };
  await ann.send('POST', 'api/v1/orgs/[org]/internalchats', thread);
  const ofChannel = `api/v1/orgs/[org]/user/internalchats/${id}/notificationSetting`;
  await member.send('PUT', ofChannel, { isSoundMuted: false, notificationSetting: 'JustMentions' });
  const page = await openAs(ben, `/${id}/threads`);
  const settings = /\/notificationSetting$/;
  await page.route(settings, (route) => route.fulfill({ status: 403 }));
  await page.getByRole('complementary').getByText('About it').click();
  await page.getByRole('button', { name: 'About it' }).click();
  await page.getByRole('menuitem', { name: 'Notifications' }).click();
  const sheet = page.getByRole('dialog', { name: 'About it' });
  await expect(sheet.getByText("The notification settings couldn't be loaded.")).toBeVisible();
  await expect(sheet.getByRole('checkbox')).toHaveCount(0);
  await page.unroute(settings);
  await sheet.getByRole('button', { name: 'Try again' }).click();
  await expect(sheet.getByLabel('Mute sound notifications')).toBeVisible();
  await expect(sheet.getByRole('tab')).toHaveCount(0);
  await expect(sheet).toContainText(`${name} channel notification settings is set to "Mentions"`);

  // Whoever loses the channel has no threads there either.
  await ann.send('DELETE', messages.replace(/messages$/, `memberships/${member.userId}`));
  await expect(sheet).toBeHidden();
});
