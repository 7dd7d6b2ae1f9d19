/*
 * Tests over HTTP how a password is replaced, by a mailed link or by somebody who knows the old
 * one, and what happens to sessions, links and locks with it. The tests share one service, so
 * passwords and mails of one test are still there in the next. Each therefore asks for its own
 * link, and lastToken has to be called before another mail arrives.
 */
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';

import type { AuthStateResponse } from '@common/protocol/auth-records';

import { RunningService } from '../../service';
import { signInForTest, startForTest } from '../../testing';

const MARA = 'mara@northwind.example';
const STRONG = 'harbour-Lantern-78';

let service: RunningService;
beforeAll(async () => {
  service = await startForTest();
});
afterAll(() => service.close());

const post = (path: string, body: object) =>
  fetch(`${service.url}/adminapi/v1/stytch/${path}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  });

const ask = (email: string, page = `${service.url}/reset-password-authenticate?next_route=%2F`) =>
  post('passwords/email/reset/start', {
    organization_id: 'organization-northwind',
    email_address: email,
    reset_password_redirect_url: page,
  });

const signIn = (password: string, email = MARA) =>
  post('passwords/authenticate', {
    email_address: email,
    password,
    organization_id: 'organization-northwind',
  });

/**
 * Relies on the outbox listing its newest mail first. If there is no mail, new URL('') throws, and
 * the test fails right here.
 */
const lastToken = () => new URL(service.context.outbox.list()[0]?.link ?? '').searchParams.get('token') ?? '';

const reset = (token: string, password = STRONG) =>
  post('passwords/email/reset', { password_reset_token: token, password });

/**
 * Joins status and message, so that one assertion covers both.
 */
const reasonOf = async (answer: Response) =>
  `${answer.status} ${((await answer.json()) as { error_message: string }).error_message}`;

describe('a forgotten password', () => {
  it('is replaced by the mailed link, which ends all other sessions and signs in', async () => {
    const before = await signInForTest(service, MARA);
    await ask(MARA);
    const token = lastToken();
    // A weak password must leave the link unused: the same token succeeds in the next request.
    expect(await reasonOf(await reset(token, 'password1'))).toContain('400 This password is too weak.');
    const answer = await reset(token);
    const state = (await answer.json()) as AuthStateResponse;
    expect(state.member?.email_address).toBe(MARA);
    expect(state.member_session?.authentication_factors[0]?.type).toBe('password');
    // This session was opened before the reset, so it has to be gone now.
    expect((await before.send('GET', 'adminapi/v1/orgs')).status).toBe(401);
    expect((await signIn(STRONG)).status).toBe(200);
    expect(await reasonOf(await reset(token, 'another-Lantern-79'))).toBe(
      '400 This link has already been used.',
    );
  });

  it('can not be replaced with an old link', async () => {
    await ask(MARA);
    // Two hours, where the link works for one. Only Date is faked, since the requests still need
    // real timers.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * 60 * 60_000 });
    expect(await reasonOf(await reset(lastToken()))).toBe('400 This link has expired.');
    vi.useRealTimers();
  });

  it('says the same to strangers, whom it sends nothing, and mails no link to other sites', async () => {
    // Neither request may add to this number. The stranger gets the usual 200 all the same, while
    // the foreign address is refused openly.
    const mails = service.context.outbox.list().length;
    expect((await ask('stranger@somewhere.example')).status).toBe(200);
    expect((await ask(MARA, 'https://evil.example/reset')).status).toBe(400);
    expect(service.context.outbox.list()).toHaveLength(mails);
  });
});

it('the link in the mail opens a locked account, and signs nobody in', async () => {
  // Sets the password to a known one first, so that the answers below depend on the lock alone.
  await ask(MARA);
  await reset(lastToken());
  // Five wrong passwords lock the account. The sixth attempt has the right one and still gets 429.
  for (let attempt = 0; attempt < 5; attempt++) {
    await signIn('wrong');
  }
  expect((await signIn(STRONG)).status).toBe(429);
  // The newest mail is now the one about the lock, not the one with the password link used above.
  // An empty answer shows that no session was opened.
  const answer = await post('magic_links/authenticate', { magic_links_token: lastToken() });
  expect(await answer.json()).toEqual({});
  expect((await signIn(STRONG)).status).toBe(200);
});

it('changes a password only for who knows the old one, and then ends every session of that person', async () => {
  const ann = 'ann@northwind.example';
  const old = service.demoAccounts[0]?.password ?? '';
  const [here, elsewhere] = [await signInForTest(service, ann), await signInForTest(service, ann)];
  // The body names another person on purpose. The last line of the test shows that the password of
  // the signed-in person is the one that changes.
  const change = (existing_password: string, new_password = STRONG) =>
    here.send('POST', 'adminapi/v1/stytch/passwords/existing_password/reset', {
      organization_id: 'organization-northwind',
      email_address: MARA,
      existing_password,
      new_password,
    });
  expect(await reasonOf(await change('wrong'))).toBe('400 The current password is wrong.');
  expect(await reasonOf(await change(old, 'password1'))).toContain('400 This password is too weak.');
  // Two refused attempts must not have ended any session.
  expect((await elsewhere.send('GET', 'adminapi/v1/orgs')).status).toBe(200);
  // Leaves a link open before the change, to show afterwards that the change has used it up.
  await ask(ann);
  expect((await change(old)).status).toBe(200);
  expect(await reasonOf(await reset(lastToken(), 'another-Lantern-79'))).toBe(
    '400 This link has already been used.',
  );
  // Even the session that asked for the change is over.
  for (const { send } of [here, elsewhere]) {
    expect((await send('GET', 'adminapi/v1/orgs')).status).toBe(401);
  }
  expect([(await signIn(old, ann)).status, (await signIn(STRONG, ann)).status]).toEqual([400, 200]);
});
