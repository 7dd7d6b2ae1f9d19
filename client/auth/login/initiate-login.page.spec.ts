/*
 * Runs the page that starts a sign-in against stubbed services, and checks the offer of known
 * accounts, a code that can't be sent, the redirect of a preview build and the desktop app's
 * sign-in through the browser. `open` takes the query, the platform and the build number, renders
 * the page and returns the stubs. The signals `authContext` and `authInfo` are shared between
 * stubs and tests: the page writes the first, and a test sets the second to deliver a sign-in as
 * the desktop bridge would.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap, provideRouter } from '@angular/router';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { DesktopAuthInfo, ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { environment } from '@client/core/environment/environment';
import { WindowToken } from '@client/core/environment/window-token';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { AuthContext } from '@client/core/session/auth-context';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';

import { InitiateLoginPage } from './initiate-login.page';

interface Setting {
  readonly query?: Record<string, string>;
  readonly isElectronApp?: boolean;
  readonly prNumber?: string;
}

async function open({ query = {}, isElectronApp = false, prNumber }: Setting) {
  const authContext = signal<AuthContext | undefined>(undefined);
  const authInfo = signal<DesktopAuthInfo | undefined>(undefined);
  // Stands in for the window: a real `EventTarget` supplies the listener methods, while `open` and
  // `location.assign` are mocks, so no test navigates.
  const page = Object.assign(new EventTarget(), { open: vi.fn(), location: { assign: vi.fn() } });
  const expectSignIn = vi.fn();
  const sendEmailOTP = vi.fn<AuthFacade['sendEmailOTP']>();
  const initElectronSession = vi.fn<StytchAuthService['initElectronSession']>();
  // The one login that this device remembers. It is there in every test, so `showEmailInput` in
  // the query is what leads past it.
  const login = {
    member: { stytchMemberId: 'm', emailAddress: 'ann@x.example' },
    organization: { stytchOrgId: 'o', organizationName: 'Northwind', allowedAuthMethods: ['password'] },
  };
  // `clearAuthInfo` really empties the signal, so a test can see that a sign-in has been used up.
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: 'login', children: [] }]),
      { provide: environment, useValue: { uri: { publicSite: '/' } } },
      { provide: ActivatedRoute, useValue: { snapshot: { queryParamMap: convertToParamMap(query) } } },
      { provide: WindowToken, useValue: page },
      {
        provide: LocationConfigService,
        useValue: {
          prNumber,
          baseApiUrl: 'https://halvio/',
          browserLoginBase: 'https://halvio/s/login',
          electronProtocol: 'halvio',
        },
      },
      {
        provide: ElectronServiceBus,
        useValue: { isElectronApp, authInfo, clearAuthInfo: () => authInfo.set(undefined), expectSignIn },
      },
      { provide: AuthFacade, useValue: { getTrustedLogins: async () => [login], sendEmailOTP } },
      {
        provide: StytchAuthService,
        useValue: { authContext, registerAuthContext: authContext.set, initElectronSession },
      },
    ],
  });
  const fixture = TestBed.createComponent(InitiateLoginPage);
  await fixture.whenStable();
  const host = fixture.nativeElement as HTMLElement;
  const heading = () => host.querySelector('h1')?.textContent;
  return {
    fixture,
    host,
    heading,
    page,
    authContext,
    authInfo,
    expectSignIn,
    initElectronSession,
    sendEmailOTP,
  };
}

describe('InitiateLoginPage', () => {
  it('offers known accounts, unless the address asks for another one', async () => {
    expect((await open({})).heading()).toBe('Welcome back!');
    // The second `open` configures the test module again, which Angular refuses once a component
    // has been created from it.
    TestBed.resetTestingModule();
    const other = await open({ query: { showEmailInput: 'true', next_route: '/a', is_electron: 'true' } });
    expect(other.heading()).toBe('Welcome');
    // The query's text 'true' arrives as a boolean, and `isEmbedPopup` is false though the query
    // says nothing of it.
    expect(other.authContext()).toMatchObject({ nextRoute: '/a', isElectronAuth: true, isEmbedPopup: false });
  });

  it('says that a code could not be sent, and keeps the address for another try', async () => {
    const { fixture, host, sendEmailOTP } = await open({ query: { showEmailInput: 'true' } });
    // Early enough after rendering, because the code is requested only when the form is submitted.
    sendEmailOTP.mockRejectedValue(new Error('offline'));
    const email = host.querySelector('input') as HTMLInputElement;
    email.value = 'ann@x.example';
    // Setting `value` from code fires no event, so the form learns of the address only through
    // this one.
    email.dispatchEvent(new Event('input'));
    host.querySelector('form')?.dispatchEvent(new Event('submit', { cancelable: true }));
    await vi.waitFor(() => expect(sendEmailOTP).toHaveBeenCalledWith('ann@x.example'));
    await fixture.whenStable();
    expect(host.querySelector('[role=alert]')?.textContent).toBe(
      'There was an error sending your code. Please try again.',
    );
    // Looks the field up again instead of reusing `email`, so the check holds for the input that
    // is on the page now.
    expect(host.querySelector('input')?.value).toBe('ann@x.example');
  });

  it('leaves a preview build for the main one', async () => {
    const query = { next_route: '/a b', electron_protocol: 'halviobeta' };
    const { page } = await open({ prNumber: '12', query });
    // The protocol from the query wins over the configured `halvio`. The route is percent-encoded:
    // '/' becomes %2F and the space %20, not '+'.
    expect(page.location.assign).toHaveBeenCalledWith(
      'https://halvio/s/login?pr_number=12&electron_protocol=halviobeta&next_route=%2Fa%20b',
    );
  });

  it('signs the desktop app in through the browser', async () => {
    const { fixture, host, heading, page, authInfo, expectSignIn, initElectronSession } = await open({
      isElectronApp: true,
    });
    host.querySelector('button')?.click();
    // The query names no protocol here, so the configured one goes into the address.
    const address = 'https://halvio/s/login?is_electron=true&electron_protocol=halvio';
    expect(page.open).toHaveBeenCalledWith(address, '_blank');
    expect(expectSignIn).toHaveBeenCalled();

    const signIn = { token: 'session', refreshToken: 'refresh', trustedLogins: 'trusted' };
    // An unexpected sign-in only raises the question; the count of 0 below shows that no session
    // was started for it.
    authInfo.set({ ...signIn, isExpected: false });
    await fixture.whenStable();
    expect([heading(), initElectronSession.mock.calls.length]).toEqual(['Continue this login?', 0]);

    // Fails a single takeover, so the error path can be watched.
    initElectronSession.mockRejectedValueOnce(new Error('Too late.'));
    authInfo.set({ ...signIn, isExpected: true });
    // `HandedOverSignIn` starts a takeover in a timer, so the message has to be polled for.
    await vi.waitFor(() => expect(host.textContent).toContain('Too late.'), 10_000);
    // The refresh token comes before the session token. All three arguments are strings, so the
    // compiler wouldn't notice a swap. "Exactly once" also rules out a late takeover of the
    // unexpected sign-in.
    expect(initElectronSession).toHaveBeenCalledExactlyOnceWith('refresh', 'session', 'trusted');
    // The sign-in is cleared after a failure too, so it can't be taken over a second time.
    expect(authInfo()).toBeUndefined();

    host.querySelector<HTMLElement>('main a')?.click();
    await fixture.whenStable();
    // Back from the error, the desktop app shows its start view without an e-mail field, although
    // a login is remembered.
    expect([heading(), host.querySelector('input')]).toEqual(['Welcome', null]);
  });
});
