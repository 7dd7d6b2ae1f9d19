import { Page } from '@playwright/test';

import { findingsInBothThemes } from './support/accessibility-findings';
import { expect, test } from './support/fixtures';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click();

type Openers = Readonly<Record<string, (page: Page) => Promise<unknown>>>;

const screens: Openers = {
  conversation: (page) => expect(page.getByRole('article').last()).toBeVisible(),
  threads: async (page) => {
    await page.getByRole('link', { name: 'Threads' }).click();
    await expect(page.getByRole('heading', { name: 'Threads', exact: true })).toBeFocused();
  },
  members: async (page) => {
    await page.getByRole('link', { name: '12 members' }).click();
    await expect(page.getByRole('heading', { name: '12 Members' })).toBeFocused();
  },
  'conversation with files, and their panel': async (page) => {
    await press(page, 'Together');
    await page.getByRole('link', { name: 'offsite-porto' }).click();
    await page.getByRole('link', { name: 'Files', exact: true }).click();
    await expect(page.getByRole('button', { name: /^house-guide\.pdf, sent by/ })).toBeVisible();
  },
  activity: async (page) => {
    await page.getByRole('navigation', { name: 'Activity' }).getByRole('link').click();
    await expect(page.locator('halvio-activity-item').first()).toBeVisible();
  },
  organizations: async (page) => {
    await page.getByRole('link', { name: /^All organizations/ }).click();
    await press(page, 'Pin Lantern Studio');
    await expect(page.getByRole('button', { name: 'Move Lantern Studio' })).toBeVisible();
  },
  'narrow window': (page) => page.setViewportSize({ width: 360, height: 640 }),
  'what was searched': async (page) => {
    await page.setViewportSize({ width: 1280, height: 720 });
    await page.keyboard.press('ControlOrMeta+Alt+f');
    await expect(page.getByRole('heading', { name: 'Recent Mentions' })).toBeVisible();
  },
  'what was found': async (page) => {
    await page.getByRole('searchbox').fill('release');
    await expect(page.getByRole('tab', { name: /^Messages \d/ })).toBeVisible();
  },
};

const menus: Openers = {
  'menu of a message': (page) => page.getByRole('article').last().click({ button: 'right' }),
  'menu of a channel': (page) => page.getByRole('link', { name: 'research' }).click({ button: 'right' }),
  'emoji panel': async (page) => {
    await press(page, 'Emoji');
    await expect(page.getByRole('dialog', { name: 'Emoji' }).getByRole('option').first()).toBeVisible();
  },
  notifications: (page) => press(page, 'Notifications'),
  account: (page) => press(page, 'Account settings'),
};

const dialogs: Openers = {
  ...Object.fromEntries(
    ['Channel', 'Message', 'Section', 'New Space', 'Browse'].map((name) => [
      name,
      async (page) => {
        await press(page, 'Spaces and more');
        await page.getByRole('menuitem', { name, exact: true }).click();
        await expect(page.getByRole('dialog')).toBeVisible();
      },
    ]),
  ),
  'Go to': async (page) => {
    await page.keyboard.press('ControlOrMeta+Alt+g');
    await expect(page.getByRole('option').first()).toBeVisible();
  },
  Requests: async (page) => {
    await press(page, 'Requests');
    await expect(page.getByRole('dialog')).toContainText('No requests');
  },
};

const settings: Openers = {
  ...Object.fromEntries(
    [
      ['autumn-release', 'Details'],
      ['autumn-release', 'Notifications'],
      ['autumn-release', 'Settings'],
      ['autumn-release', 'Members'],
      ['Settings of Product', 'Details'],
      ['Settings of Product', 'Settings'],
      ['Settings of Product', 'Members'],
    ].map(([opener = '', tab = '']) => [
      `${opener}: ${tab}`,
      async (page) => {
        await press(page, opener);
        await page.getByRole('tab', { name: tab }).click();
      },
    ]),
  ),
  ...Object.fromEntries(
    ['Details', 'Preferences', 'Security', 'Appearance', 'Calls', 'Connected apps'].map((name) => [
      `own ${name}`,
      async (page) => {
        await press(page, 'Account settings');
        await page.getByRole('menuitem', { name: 'Account settings' }).click();
        await press(page, name);
        const shown = page.getByRole('region', { name });
        await expect(shown.getByRole('heading').or(shown.getByRole('tablist')).first()).toBeVisible();
      },
    ]),
  ),
  'notification hours': async (page) => {
    await press(page, 'Notifications');
    await page.getByRole('menuitem', { name: 'Halvio notifications' }).click();
    await page.getByRole('checkbox', { name: 'Customize notification hours' }).check();
  },
  'groups of a channel': async (page) => {
    await page.getByRole('link', { name: 'engineering' }).click();
    await press(page, 'engineering');
    await page.getByRole('tab', { name: 'Members' }).click();
    await page.getByRole('tab', { name: '1 Group' }).click();
    await press(page, '4 members');
  },
};

for (const [group, openers, within] of [
  ['screen', screens, 'body'],
  ['menu', menus, '.cdk-overlay-container'],
  ['dialog', dialogs, '.cdk-overlay-container'],
  ['settings page', settings, '.cdk-overlay-container'],
] as const) {
  test(`no ${group} has an accessibility finding`, async ({ openAs }) => {
    test.slow();
    const page = await openAs();
    for (const [name, open] of Object.entries(openers)) {
      await open(page);
      expect.soft(await findingsInBothThemes(page, within), name).toEqual([]);
      if (openers !== screens) {
        await page.keyboard.press('Escape');
        await expect(page.locator(within).locator('[role=menu], [role=dialog]')).toHaveCount(0);
      }
    }
  });
}

test('the keyboard goes to the messages and into their menus, editors and panels, and comes back', async ({
  openAs,
}) => {
  const page = await openAs();
  const composer = page.getByRole('textbox', { name: 'Message #autumn-release' });
  const newest = page.getByRole('article').last();
  const above = page.getByRole('article').nth(-2);
  await expect(composer).toBeFocused();
  await newest.click({ button: 'right' });
  await expect(page.getByRole('menu', { name: 'Message' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(composer).toBeFocused();

  // There is only one tab stop before the composer, however many names, links and reactions the messages
  // contain.
  await page.keyboard.press('Shift+Tab');
  await expect(newest).toBeFocused();
  await page.keyboard.press('Shift+Tab');
  await expect(page.getByRole('link', { name: 'Threads' })).toBeFocused();
  await page.keyboard.press('Tab');
  await page.keyboard.press('ArrowUp');
  await expect(above).toBeFocused();
  await page.keyboard.press('Shift+F10');
  await expect(page.getByRole('menu', { name: 'Message' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(above).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(composer).toBeFocused();

  // Her newest message lies above what is on screen.
  await page.keyboard.press('ArrowUp');
  const editor = page.getByRole('textbox', { name: 'Edit message' });
  await expect(editor).toBeFocused();
  await expect(editor).toBeInViewport();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Escape');
  await expect(editor).toHaveCount(0);
  await expect(composer).toBeFocused();

  await page.getByRole('link', { name: 'Threads' }).press('Enter');
  await expect(page.getByRole('heading', { name: 'Threads', exact: true })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(composer).toBeFocused();
});
