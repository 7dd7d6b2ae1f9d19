import { Page, expect } from '@playwright/test';

import { authState } from '../../service/accounts/auth-records';
import { findMember } from '../../service/accounts/members';
import { openSession } from '../../service/accounts/sessions/sessions';
import { RunningService } from '../../service/service';

/** The storage of a page after one of the demo people has signed in, to the org of their address by default. */
export async function storedSession(
  { context }: RunningService,
  email = 'ann@northwind.example',
  organization = /@(\w+)/.exec(email)?.[1],
) {
  const member = findMember(context.db, email, `organization-${organization}`);
  if (!member) {
    throw new Error(`${email} doesn't belong to ${organization}.`);
  }
  const session = openSession(context.db, { memberId: member.id, primaryFactor: 'password' });
  const state = await authState(context, session);
  return {
    stytch_session: JSON.stringify(state.member_session),
    stytch_member: JSON.stringify(state.member),
    stytch_token: state.session_token,
    stytch_refresh_token: state.refresh_token,
  };
}

/** A page of the service that runs no script. */
export const quietPage = (url: string) => `${url}/version.txt`;

/** Gives the page the session of one of the demo people, as if they had signed in there before. */
export async function signIn(page: Page, service: RunningService, email?: string, organization?: string) {
  const session = await storedSession(service, email, organization);
  const quiet = quietPage(service.url);
  if (page.url() !== quiet) {
    await page.goto(quiet);
  }
  await page.evaluate((values) => {
    for (const [key, value] of Object.entries(values)) {
      localStorage.setItem(`halvio-ui-${key}`, value ?? '');
    }
  }, session);
}

/** Waits until the chat shows and has its live connection. */
export async function expectLive(page: Page): Promise<void> {
  await expect(page.getByRole('navigation', { name: 'Spaces' })).toBeVisible();
  // Searched inside the banner, since loading messages also have a status.
  await expect(page.locator('halvio-shell-banner').getByRole('status')).toHaveText('');
}

export const signedInEmail = (page: Page): Promise<string | undefined> =>
  page.evaluate(() => JSON.parse(localStorage.getItem('halvio-ui-stytch_member') ?? '{}').email_address);

/** Opens the person's own menu, which only somebody who is signed in has. */
export const accountButton = (page: Page) => page.getByRole('button', { name: 'Account settings' });

export async function logOut(page: Page): Promise<void> {
  await accountButton(page).click();
  await page.getByRole('menuitem', { name: 'Logout' }).click();
}

/**
 * Signs in with a code, up to the list of orgs. Everything is typed without clicking, so the page has to
 * focus the right field each time.
 */
export async function enterByCode(page: Page, service: RunningService, email: string) {
  await expect(page.getByLabel('Email address')).toBeFocused();
  await page.keyboard.type(email);
  await page.keyboard.press('Enter');
  await expect(page.getByText(`A code was sent to ${email}`)).toBeVisible();
  await expect(page.getByLabel('Verification code')).toBeFocused();
  const { code = '' } = service.context.outbox.list().find(({ to }) => to === email) ?? {};
  await page.keyboard.type(code);
  await page.keyboard.press('Enter');
  await expect(page.getByText(`Select an organization for ${email}`)).toBeVisible();
}

/** The link in the last mail to this address. */
export const mailedLink = ({ context }: RunningService, email: string) =>
  context.outbox.list().find(({ to, link }) => to === email && link)?.link ?? '';

export async function enterPassword(page: Page, password: string) {
  await expect(page.getByRole('textbox', { name: 'Password' })).toBeFocused();
  await page.keyboard.press('ControlOrMeta+a');
  await page.keyboard.type(password);
  await page.keyboard.press('Enter');
}
