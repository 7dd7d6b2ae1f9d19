import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, Router, convertToParamMap } from '@angular/router';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ReducedMotionFacade } from '@client/core/motion/reduced-motion.facade';
import { AuthStateResponse, TrustedLogin } from '@client/core/records/auth-records';
import { OrgExchange } from '@client/core/session/org-exchange';
import { authAnswer, startPage } from '@client/core/session/testing/session-harness';
import { Permission } from '@client/core/records/permission';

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

async function start() {
  const query = {
    orgName: 'Lantern',
    stytchOrgId: 'vendor-2',
    email: 'ann@x.example',
    initialRoute: '/activity',
  };
  const snapshot = {
    paramMap: convertToParamMap({ orgId: 'vendor-2' }),
    queryParamMap: convertToParamMap(query),
  };
  const page = startPage('/', {}, [
    { provide: ActivatedRoute, useValue: { snapshot } },
    { provide: ReducedMotionFacade, useValue: { isActive: () => false } },
  ]);
  // Takes over what the storage holds, which is nothing.
  TestBed.inject(AuthFacade);
  TestBed.inject(OrgExchange).updateAuthState(authAnswer());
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
  expect(text()).toContain('Switching to Lantern');
  expect(events).toContain('ResetData');
  await answer(EXCHANGE, authAnswer());
  expect(navigate).not.toHaveBeenCalled();
  http
    .match(({ url }) => url.includes('permissions'))
    .at(-1)
    ?.flush([Permission.ReadMyInternalChats]);
  await pass();
  await answer('scopedRoles', []);
  expect(navigate).toHaveBeenCalledWith('/activity');
});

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
  await answer(EXCHANGE, result, result ? 200 : 400);
  await answer('trustedlogins', [...logins]);
  fixture.detectChanges();
  expect(text()).toContain(expected);
});

it('sends whoever needs a second factor to its page', async () => {
  const { answer, navigate } = await start();
  const config = { member_mfa_options: { totp_registration_id: '7' }, mfa_methods: ['Totp'] as const };
  await answer(EXCHANGE, authAnswer({ halvio_mfa_required: config }));
  expect(navigate).toHaveBeenCalledWith('/mfa-auth');
});

it('loads the former org again for whoever leaves before the switch', async () => {
  const { fixture, waiting, pass } = await start();
  fixture.destroy();
  await pass();
  expect(waiting('refreshTokens/exchange')).toBe(1);
});
