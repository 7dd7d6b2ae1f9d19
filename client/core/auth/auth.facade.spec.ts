import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { Permission } from '@common/protocol/permission';

import { ServiceBus } from '../bus/service-bus';
import { Feedback } from '../feedback/feedback';
import { FeedbackRecorder } from '../feedback/testing/feedback-recorder';
import { LaunchDarklyFacade } from '../flags/launch-darkly.facade';
import { OrgExchange } from '../session/org-exchange';
import { authAnswer, member, memberSession, startPage } from '../session/testing/session-harness';
import { AuthFacade } from './auth.facade';

const PERMISSIONS = '/permissions';
const ROLES = 'scopedRoles';
const CHANNEL = '7c9e6679-7425-40de-944b-e07fc1f90ae7';
const SPACE = '0b1f2f6e-6f3a-4d0e-9d0f-1c2b3a4d5e6f';

function start() {
  const flags = vi.fn(async () => undefined);
  const page = startPage('/', {}, [{ provide: LaunchDarklyFacade, useValue: { initialize: flags } }]);
  const routes: string[] = [];
  const bus = TestBed.inject(ServiceBus);
  bus.on('TokenReceived').subscribe((route) => routes.push(route));
  const auth = TestBed.inject(AuthFacade);
  return {
    ...page,
    auth,
    flags,
    routes,
    feedback: TestBed.inject(Feedback) as FeedbackRecorder,
    signIn: async (...answer: Parameters<typeof authAnswer>) => {
      TestBed.inject(OrgExchange).updateAuthState(authAnswer(...answer));
      await page.pass();
    },
    /** Answers the requests with which a sign-in is completed. */
    complete: async (permissions: readonly string[] = [Permission.ReadMyInternalChats]) => {
      await page.answer(PERMISSIONS, [...permissions]);
      await page.answer(ROLES, []);
    },
  };
}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('completing a sign-in', () => {
  it('loads rights before flags, and tells the others last', async () => {
    const { auth, signIn, answer, events, flags, routes, waiting } = start();
    const connect = vi.fn();
    TestBed.inject(ServiceBus).on('SessionAccepted').subscribe(connect);
    await signIn();
    expect(connect).toHaveBeenCalledOnce();
    expect(auth.isAuthenticated()).toBe(false);
    await answer(PERMISSIONS, [Permission.ReadMyInternalChats]);
    expect(auth.isAuthenticated()).toBe(true);
    expect(waiting('timezonePing')).toBe(1);
    expect(flags).not.toHaveBeenCalled();
    await answer(ROLES, [{ scope: 'orgs/org-1', role: { permissions: [] } }]);
    expect(flags).toHaveBeenCalledWith('user-of-member-ann', 'org-1', 'member-ann@northwind.example');
    expect(events).toEqual(['RefreshData', 'TokenReceived']);
    expect(routes).toEqual(['/']);
    expect(auth.orgLastLoginMap()).toEqual({ 'org-1': Date.now() });
  });

  it('follows each renewed token, and reloads the data only where something may be missed', async () => {
    const { auth, isOnline, signIn, complete, events, pass } = start();
    const renew = async (memberId = 'member-ann') => {
      const answer = authAnswer({ member: member(memberId) });
      TestBed.inject(OrgExchange).updateAuthState(answer, true, false);
      await pass();
      await complete();
      return events.splice(0);
    };
    await signIn();
    await complete();
    events.length = 0;

    await expect(renew()).resolves.toEqual(['TokenReceived']);
    isOnline.set(false);
    await pass();
    isOnline.set(true);
    await expect(renew()).resolves.toEqual(['RefreshData', 'TokenReceived']);
    auth.forceRefreshOnNextToken();
    await expect(renew()).resolves.toEqual(['RefreshData', 'TokenReceived']);
    await expect(renew('member-in-other-org')).resolves.toEqual([
      'ResetData',
      'RefreshData',
      'TokenReceived',
    ]);
  });

  it.each([
    ['an e-mail code alone', { member_session: memberSession('email_otp') }],
    [
      'a second factor outstanding',
      {
        halvio_mfa_required: {
          member_mfa_options: { totp_registration_id: '7' },
          mfa_methods: ['Totp'] as const,
        },
      },
    ],
  ])('never happens with %s', async (_, answer) => {
    const { signIn, waiting, events } = start();
    await signIn(answer);
    expect(waiting(PERMISSIONS)).toBe(0);
    expect(events).toEqual([]);
  });

  it('leaves the rest to the desktop app when this browser signed in for it', async () => {
    const { signIn, waiting, events, pass } = start();
    const { StytchAuthService } = await import('../sign-in/stytch-auth.service');
    TestBed.inject(StytchAuthService).registerAuthContext({
      isElectronAuth: true,
      nextRoute: '/',
      prNumber: '',
      electronProtocol: 'halvio',
    });
    await signIn();
    await pass();
    expect(waiting(PERMISSIONS)).toBe(0);
    expect(events).toEqual(['ElectronAuthCompleted']);
  });

  it('goes on without the scoped roles when their request fails', async () => {
    const { signIn, answer, events } = start();
    await signIn();
    await answer(PERMISSIONS, []);
    await answer(ROLES, null, 500);
    expect(events).toContain('TokenReceived');
  });

  it('ends quietly when the person has left meanwhile', async () => {
    const { auth, signIn, answer, events } = start();
    await signIn();
    auth.logout();
    await answer(PERMISSIONS, [Permission.ReadMyInternalChats]);
    expect(auth.permissions()).toBeUndefined();
    expect(events).toEqual(['Logout', 'ResetData']);
  });
});

describe('loading the permissions', () => {
  it('is tried four times, 1, 2 and 4 s apart', async () => {
    const { signIn, answer, pass, events } = start();
    await signIn();
    for (const wait of [1000, 2000, 4000]) {
      await answer(PERMISSIONS, null, 503);
      await pass(wait);
    }
    expect(events).toEqual([]);
    await answer(PERMISSIONS, null, 0);
    expect(events).toEqual(['FailedToAuthenticate']);
  });

  it.each([
    [{}, 'FailedToAuthenticate'],
    [{ halvio_connected_user_id: 'visitor', halvio_connected_org_id: 'org-2' }, 'VisitEnded'],
  ])('is not tried again after a refusal (%j)', async (session, event) => {
    const { signIn, answer, events } = start();
    await signIn(session);
    await answer(PERMISSIONS, null, 403);
    expect(events).toEqual([event]);
  });

  it('keeps the last ones through an outage', async () => {
    const { auth, signIn, complete, answer, pass, events } = start();
    await signIn();
    await complete();
    events.length = 0;
    void auth.getPermissions('user-of-member-ann');
    for (const wait of [1000, 2000, 4000, 0]) {
      await answer(PERMISSIONS, null, 503);
      await pass(wait);
    }
    expect(auth.isAuthenticated()).toBe(true);
    expect(events).toEqual([]);

    // The service answers again, and has taken the permissions away.
    await pass(1000);
    await answer(PERMISSIONS, null, 403);
    expect(auth.isAuthenticated()).toBe(false);
    expect(events).toEqual(['FailedToAuthenticate']);
  });
});

describe('after a gap in the connection', () => {
  it('all rights are read again, until the service gives them', async () => {
    const { auth, signIn, complete, answer, pass } = start();
    const bus = TestBed.inject(ServiceBus);
    const mayEdit = auth.hasScopedPermission(signal(CHANNEL), Permission.EditChannel);
    const onChannel = {
      scope: `orgs/org-1/channels/${CHANNEL}`,
      role: { permissions: [Permission.EditChannel] },
    };
    await signIn();
    await answer(PERMISSIONS, [Permission.ReadMyInternalChats, Permission.CreateChannel]);
    await answer(ROLES, [onChannel]);
    expect(mayEdit()).toBe(true);

    bus.publish('BackOnline');
    await answer(ROLES, null, 503);
    for (const wait of [1000, 2000, 4000, 1000]) {
      await answer(PERMISSIONS, null, 503);
      await pass(wait);
    }
    await complete();
    expect(auth.hasPermission(Permission.CreateChannel)()).toBe(false);
    expect(mayEdit()).toBe(false);
  });
});

it('whoever owns one org and visits another has the roles there that their user record names', async () => {
  const { auth, signIn, http, pass } = start();
  await signIn({
    member: { ...member(), roles: [{ role_id: 'Org Owner' }] },
    halvio_connected_user_id: 'visitor',
    halvio_connected_org_id: 'org-2',
  });
  expect(auth.currentUserIsOwnerOrAdmin()).toBe(false);
  http
    .expectOne(({ url }) => url.endsWith('orgs/org-2/users/visitor'))
    .flush({ id: 'visitor', roles: [{ role: 'Org Admin' }] });
  await pass();
  expect([auth.currentUserIsOwner(), auth.currentUserIsOwnerOrAdmin()]).toEqual([false, true]);
});

describe('rights', () => {
  it('on one channel come from the role whose scope ends with it, until it is removed or the person leaves', async () => {
    const { auth, signIn, complete, answer } = start();
    await signIn();
    await complete();
    const channel = signal<{ id: string } | undefined>({ id: CHANNEL });
    const mayEdit = auth.hasScopedPermission(channel, Permission.EditChannel);
    const mayEditSpace = auth.hasScopedPermission(signal(SPACE), Permission.EditChannel);
    const scope = `orgs/org-1/spaces/${SPACE}/channels/${CHANNEL}`;
    const load = async () => {
      void auth.loadUserScopedRoles(scope);
      await answer(ROLES, [
        { scope, role: { permissions: [Permission.EditChannel] } },
        { scope: 'orgs', role: { permissions: ['x'] } },
      ]);
    };
    await load();
    expect([mayEdit(), mayEditSpace()]).toEqual([true, false]);
    auth.removeScopedPermission(scope);
    expect(mayEdit()).toBe(false);

    await load();
    auth.logout();
    expect(mayEdit()).toBe(false);
    expect(auth.hasPermission(Permission.ReadMyInternalChats)()).toBe(false);
    channel.set(undefined);
    expect(mayEdit()).toBe(false);
  });
});

describe('the status of the person', () => {
  const STATUSES = '/statuses';
  const lunch = { id: '1', userId: 'user-of-member-ann', statusText: 'Lunch', presence: 'Away' as const };

  async function withLunch() {
    const page = start();
    await page.signIn({ member: member() });
    void page.auth.initUserStatuses();
    await page.answer(`${STATUSES}/current`, lunch);
    await page.answer(`${STATUSES}/recent`, []);
    return page;
  }

  it('stays in the org where it was read', async () => {
    const { auth, answer } = await withLunch();
    void auth.initUserStatuses();
    TestBed.inject(ServiceBus).publish('ResetData');
    await answer(`${STATUSES}/current`, lunch);
    await answer(`${STATUSES}/recent`, []);
    expect(auth.currentStatus()).toBeUndefined();
  });

  it('does not come back for the next person when it could not be cleared', async () => {
    const { auth, answer, feedback } = await withLunch();
    auth.clearUserStatus();
    TestBed.inject(ServiceBus).publish('ResetData');
    await answer(`${STATUSES}/1`, null, 500);
    expect(auth.currentStatus()).toBeUndefined();
    expect(feedback.errors).toEqual([]);
  });

  it('shows at once, and the former one comes back when it cannot be saved', async () => {
    const { auth, answer, feedback } = await withLunch();
    auth.patchUserStatus({ statusText: 'Back soon', clearAfterDateTime: null });
    expect(auth.currentStatus()).toEqual({ ...lunch, statusText: 'Back soon', clearAfterDateTime: null });
    await answer(`${STATUSES}/1`, null, 500);
    expect(auth.currentStatus()).toEqual(lunch);

    auth.clearUserStatus();
    expect(auth.currentStatus()).toBeUndefined();
    await answer(`${STATUSES}/1`, null, 500);
    expect(auth.currentStatus()).toEqual(lunch);
    expect(feedback.errors.map(({ message }) => message)).toEqual([
      'Failed to update status',
      'Failed to clear status',
    ]);
  });

  it('is the last one that was saved when several choices in a row fail', async () => {
    const { auth, answer } = await withLunch();
    auth.patchUserStatus({ statusText: 'Back soon' });
    auth.setUserStatus({ statusText: 'On a call' });
    await answer(`${STATUSES}/1`, null, 500);
    expect(auth.currentStatus()?.statusText).toBe('On a call');
    await answer(STATUSES, null, 500);
    expect(auth.currentStatus()).toEqual(lunch);
  });

  it('goes also when it is cleared before it was saved', async () => {
    const { auth, answer } = await withLunch();
    auth.setUserStatus({ statusText: 'On a call' });
    auth.clearUserStatus();
    await answer(STATUSES, null);
    await answer(`${STATUSES}/current`, { ...lunch, id: '2' });
    expect(auth.currentStatus()).toBeUndefined();
    await answer(`${STATUSES}/2`, null);
    await answer(`${STATUSES}/current`, null);
    await answer(`${STATUSES}/recent`, []);
    expect(auth.currentStatus()).toBeUndefined();
  });
});

it('asks who has to register again instead of showing a toast', async () => {
  const { auth, answer, feedback } = start();
  const failed = auth.completeUserRegistration('7', {}, true).catch(() => 'failed');
  await vi.dynamicImportSettled();
  await answer('registration/complete', 'SET_PASSWORD_FAILED', 400);
  await expect(failed).resolves.toBe('failed');
  expect(feedback.alerts).toHaveLength(1);
  expect(feedback.errors).toEqual([]);
});
