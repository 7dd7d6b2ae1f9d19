import { Page, expect } from '@playwright/test';

import type { AuthStateResponse } from '../../client/core/records/auth-records';
import { RunningService } from '../../service/service';

/** What the storage of a page holds where one of the demo people has signed in. */
export async function storedSession(service: RunningService, email = 'ann@northwind.example') {
  const password = service.demoAccounts[0]?.password;
  const answer = await fetch(`${service.url}/adminapi/v1/stytch/passwords/authenticate`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/vnd.halvio+json;v=1.0' },
    body: JSON.stringify({
      email_address: email,
      password,
      organization_id: `organization-${/@(\w+)/.exec(email)?.[1]}`,
    }),
  });
  const state = (await answer.json()) as AuthStateResponse;
  return {
    stytch_session: JSON.stringify(state.member_session),
    stytch_member: JSON.stringify(state.member),
    stytch_token: state.session_token,
    stytch_refresh_token: state.refresh_token,
  };
}

/** Gives the page the session of one of the demo people, as if they had signed in there before. */
export async function signIn(page: Page, service: RunningService, email?: string) {
  await page.addInitScript(
    (values) => {
      // Once a tab: a log-out or a newer token must survive the next load.
      if (!sessionStorage.getItem('was-signed-in')) {
        sessionStorage.setItem('was-signed-in', 'true');
        for (const [key, value] of Object.entries(values)) {
          localStorage.setItem(`halvio-ui-${key}`, value ?? '');
        }
      }
    },
    await storedSession(service, email),
  );
}

/** The chat is there and its live connection stands. */
export async function expectLive(page: Page): Promise<void> {
  await expect(page.getByRole('navigation', { name: 'Spaces' })).toBeVisible({ timeout: 20_000 });
  // Messages that are loading have a status of their own.
  await expect(page.locator('halvio-shell-banner').getByRole('status')).toHaveText('');
}

export const signedInEmail = (page: Page): Promise<string | undefined> =>
  page.evaluate(() => JSON.parse(localStorage.getItem('halvio-ui-stytch_member') ?? '{}').email_address);

export async function logOut(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Account settings' }).click();
  await page.getByRole('menuitem', { name: 'Logout' }).click();
}

/** Ends at the list of orgs. Everything is typed; the focus has to be where the page wants the next text. */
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

export async function enterPassword(page: Page, password: string) {
  await expect(page.getByRole('textbox', { name: 'Password' })).toBeFocused();
  await page.keyboard.press('ControlOrMeta+a');
  await page.keyboard.type(password);
  await page.keyboard.press('Enter');
}
