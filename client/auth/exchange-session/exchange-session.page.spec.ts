/*
 * Drives the page for switching orgs through the answers that the service can give to the exchange
 * of a session. start() sets up a signed-in person, the route and a router that only records, and
 * then creates the page, which sends its request at once. Each test answers that request and
 * checks where the person ends up: in the new org, at a sign-in, at the second factor, in the
 * browser or back in the former org. The events show whether the data of the former org was
 * dropped on the way.
 */
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, Router, convertToParamMap } from '@angular/router';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { ReducedMotionFacade } from '@client/core/motion/reduced-motion.facade';
import { OrgExchange } from '@client/core/session/org-exchange';
import { authAnswer, startPage } from '@client/core/session/testing/session-harness';
import { AuthStateResponse, TrustedLogin } from '@common/protocol/auth-records';
import { Permission } from '@common/protocol/permission';

import { ExchangeSessionPage } from './exchange-session.page';

const EXCHANGE = 'sessions/exchange';

const login = (emailAddress: string): TrustedLogin => ({
  member: { stytchMemberId: 'member', emailAddress },
  organization: {
    stytchOrgId: 'vendor-2',
    organizationName: 'Lantern',
    allowedAuthMethods: ['password'],
  },
});

/**
 * An answer with a session that lacks only the second factor, so the page counts it as moved.
 */
const secondFactorWanted = () =>
  authAnswer({
    halvio_mfa_required: { member_mfa_options: { totp_registration_id: '7' }, mfa_methods: ['Totp'] },
  });

async function start({ isElectronApp = false } = {}) {
  // The "&" in the name shows that the address for the browser is escaped. Unescaped, org_name
  // would end after "Lantern".
  const query = {
    orgName: 'Lantern & Co',
    stytchOrgId: 'vendor-2',
    email: 'ann@x.example',
    initialRoute: '/activity',
  };
  // The page exchanges the session for the orgId of the path, while it looks up known logins by
  // the stytchOrgId of the query.
  const snapshot = {
    paramMap: convertToParamMap({ orgId: 'vendor-2' }),
    queryParamMap: convertToParamMap(query),
  };
  const page = startPage('/', {}, [
    { provide: ActivatedRoute, useValue: { snapshot } },
    { provide: ReducedMotionFacade, useValue: { isActive: () => false } },
  ]);
  Object.assign(TestBed.inject(ElectronServiceBus), { isElectronApp });
  // Created here because it resumes the session in the storage, which is empty.
  TestBed.inject(AuthFacade);
  // Gives the person a current session. Without its token the page would not load the former org
  // again when it is left.
  TestBed.inject(OrgExchange).updateAuthState(authAnswer());
  // Has to be in place before the page is created, because the constructor already starts the
  // exchange. No route is entered, so the page stays alive after a navigation unless a test
  // destroys it.
  const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
  const fixture = TestBed.createComponent(ExchangeSessionPage);
  await page.pass();
  return {
    ...page,
    fixture,
    navigate,
    text: () => (fixture.nativeElement as HTMLElement).querySelector('main')?.textContent ?? '',
  };
}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('goes on to the wanted page once the new session is complete', async () => {
  const { answer, http, pass, navigate, events, text } = await start();
  // The former session has sent requests, too, and what it had begun to read is read again.
  const answerAll = async (path: string, body: object) => {
    // match() takes the requests it finds off the list of open ones. Answers may set off further
    // requests to the same path, so the loop asks again until none is left.
    const waiting = () => http.match(({ url }) => url.includes(path));
    for (let requests = waiting(); requests.length > 0; requests = waiting()) {
      requests.forEach((request) => request.flush(body));
      await pass();
    }
  };
  expect(text()).toContain('Switching to Lantern & Co');
  expect(events).not.toContain('ResetData');
  await answer(EXCHANGE, authAnswer());
  expect(events).toContain('ResetData');
  // The exchange alone isn't enough: the page waits for TokenReceived, which doesn't come before
  // the rights have been loaded.
  expect(navigate).not.toHaveBeenCalled();
  await answerAll('permissions', [Permission.ReadMyInternalChats]);
  await answerAll('scopedRoles', []);
  expect(navigate).toHaveBeenCalledWith('/activity', { replaceUrl: true });
});

// In the first two rows the person is known on this device and gets the password form. In the
// third the address differs from the one in the query by its capital "A" alone, and that already
// makes it somebody else's login.
it.each<[string, AuthStateResponse | null, readonly TrustedLogin[], string]>([
  ['refuses the session', null, [login('ann@x.example')], 'Password for ann@x.example'],
  [
    'asks for another first factor',
    authAnswer({ session_token: undefined }),
    [login('ann@x.example')],
    'Password for',
  ],
  [
    'is known here only for somebody else',
    null,
    [login('Ann@x.example')],
    'Log in to Access This Organization',
  ],
])('offers to sign in to an org that %s', async (_, result, logins, expected) => {
  const { answer, text, fixture } = await start();
  // A missing answer is sent with 400, which the page takes as a refusal. A 503 would count as a
  // passing failure and lead back instead.
  await answer(EXCHANGE, result, result ? 200 : 400);
  await answer('trustedlogins', [...logins]);
  fixture.detectChanges();
  expect(text()).toContain(expected);
});

it('leads back to the former org when the service cannot say whether one may switch', async () => {
  const { answer, navigate, fixture, events } = await start();
  // Destroys the page as a real navigation would. The page checks for this after the failed
  // exchange and stops before it publishes 'ResetData'.
  navigate.mockImplementation(async () => {
    fixture.destroy();
    return true;
  });
  await answer(EXCHANGE, null, 503);
  expect(navigate).toHaveBeenCalledWith('/', { replaceUrl: true });
  // Everything is still there.
  expect(events).not.toContain('ResetData');
});

it('sends whoever needs a second factor to its page', async () => {
  const { answer, navigate } = await start();
  await answer(EXCHANGE, secondFactorWanted());
  expect(navigate).toHaveBeenCalledWith('/mfa-auth', { replaceUrl: true });
});

// The second column decides what goes along to the browser. A refused session stays in the app, as
// it is still good for the former org; one that has moved is handed over with both tokens, so that
// only the second factor is left to do there.
it.each<[string, AuthStateResponse | null, boolean]>([
  ['refuses the session', null, false],
  ['wants a second factor', secondFactorWanted(), true],
])('the desktop app goes to the browser for an org that %s', async (_, result, hasMoved) => {
  const { answer, fixture } = await start({ isElectronApp: true });
  // Keeps a real window from opening and records the address.
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  await answer(EXCHANGE, result, result ? 200 : 400);
  fixture.detectChanges();
  const buttons = [...(fixture.nativeElement as HTMLElement).querySelectorAll<HTMLElement>('main button')];
  // After the session has moved there is no way back to the former org.
  expect(buttons.map((button) => button.textContent?.trim())).toEqual(
    hasMoved ? ['Open Browser to Log In'] : ['Open Browser to Log In', 'Cancel'],
  );
  buttons[0]?.click();
  // The second argument is a base in case the address is relative; only the query is compared.
  const query = new URL(String(open.mock.lastCall?.[0]), 'http://x').searchParams;
  expect(Object.fromEntries(query)).toEqual({
    is_electron: 'true',
    electron_protocol: 'halvio',
    email: 'ann@x.example',
    org_name: 'Lantern & Co',
    primary_auth_transferred: String(hasMoved),
    new_stytch_org_id: 'vendor-2',
    next_route: '/activity',
    ...(hasMoved && { session_token: result?.session_token, refresh_token: result?.refresh_token }),
  });
});

it('loads the former org again for whoever turns back when the new one asks for more', async () => {
  const { fixture, waiting, pass, answer } = await start();
  await answer(EXCHANGE, null, 400);
  // Stands for leaving the page. The refusal has already made it drop the data of the former org
  // without moving the session, so on its way out it renews the former session, and that is the
  // one request counted here.
  fixture.destroy();
  await pass();
  expect(waiting('refreshTokens/exchange')).toBe(1);
});
