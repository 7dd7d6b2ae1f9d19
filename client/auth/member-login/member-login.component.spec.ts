import { HttpErrorResponse } from '@angular/common/http';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';

import { environment } from '@client/core/environment/environment';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { AuthContext } from '@client/core/session/auth-context';
import { toAuthError } from '@client/core/session/auth-errors';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';

import { MemberLoginComponent } from './member-login.component';

const CONNECTION = { connection_id: 'c 1', display_name: 'Okta' };
const PLAIN: AuthContext = {
  isElectronAuth: false,
  nextRoute: '/',
  prNumber: '',
  electronProtocol: 'halvio',
};

async function open(allowed: string[], connections = [CONNECTION], context = PLAIN) {
  const passwordLogin = vi.fn<StytchAuthService['passwordLogin']>();
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: environment, useValue: { stytchPublicToken: 'public' } },
      {
        provide: LocationConfigService,
        useValue: { stytchBaseApiUrl: 'https://vendor', oauthAuthRedirectBase: 'https://app/back' },
      },
      { provide: StytchAuthService, useValue: { passwordLogin, authContext: signal(context) } },
    ],
  });
  const fixture = TestBed.createComponent(MemberLoginComponent);
  fixture.componentRef.setInput('allowedAuthMethods', allowed);
  fixture.componentRef.setInput('ssoActiveConnections', connections);
  fixture.componentRef.setInput('emailAddress', 'a+b@x.example');
  fixture.componentRef.setInput('organizationId', 'org');
  await fixture.whenStable();
  const host = fixture.nativeElement as HTMLElement;
  const texts = (selector: string) =>
    [...host.querySelectorAll(selector)].map((element) => element.textContent?.trim());
  return { fixture, host, texts, passwordLogin };
}

describe('MemberLoginComponent', () => {
  const [google, microsoft, sso, password] = ['google_oauth', 'microsoft_oauth', 'sso', 'password'];
  const withPassword = ['Continue with SSO', 'or', 'Continue with password'];

  it.each([
    [[password], ['Continue', 'Click here']],
    [[], withPassword],
    [[sso], ['Continue with Okta']],
    [[google], ['Continue with Google']],
    [
      [sso, microsoft],
      ['Continue with Microsoft', 'Continue with Okta'],
    ],
    [[sso, password], withPassword.toSpliced(1, 0, 'Continue with Okta')],
    [[google, password], withPassword.toSpliced(1, 0, 'Continue with Google')],
    [
      [password, sso, microsoft, google],
      withPassword.toSpliced(1, 0, 'Continue with Google', 'Continue with Microsoft', 'Continue with Okta'),
    ],
  ])('offers for %j: %j', async (allowed, offered) => {
    const { texts } = await open(allowed as string[]);
    expect(texts('.label, .divider, a, button:not([aria-label])')).toEqual(offered);
  });

  it('shows no SSO link without a connection', async () => {
    const { texts } = await open(['sso', 'google_oauth'], []);
    expect(texts('a')).toEqual(['Continue with Google']);
  });

  it('sends the way back along, encoded as a whole', async () => {
    const { host } = await open(['google_oauth', 'sso'], [CONNECTION], {
      ...PLAIN,
      isElectronAuth: true,
      nextRoute: '/a?b=c&d',
      externalConnectionId: 'e1',
      prNumber: '7',
      isEmbedPopup: true,
      embedChannelId: 'x',
    });
    const back =
      'https://app/back?is_electron=true&next_route=%2Fa%3Fb%3Dc%26d&external_connection_id=e1&pr_number=7' +
      '&is_embed_popup=true&embed_channel_id=x&electron_protocol=halvio&requested_email=a%2Bb%40x.example';
    expect([...host.querySelectorAll('a')].map(({ href }) => href)).toEqual([
      'https://vendor/v1/b2b/public/oauth/google/start?public_token=public' +
        `&provider_login_hint=a%2Bb%40x.example&organization_id=org&login_redirect_url=${encodeURIComponent(back)}`,
      'https://vendor/v1/public/sso/start?connection_id=c%201&public_token=public' +
        `&login_redirect_url=${encodeURIComponent(back)}`,
    ]);
  });

  it.each([
    ['a refusal', 400, 'Invalid Password'],
    ['a lockout', 429, expect.stringContaining('Your account has been locked')],
    ['an outage, which is not the password’s fault', 0, 'Something went wrong, please try again.'],
    ['a service in trouble', 500, 'Something went wrong, please try again.'],
  ])('tells of %s and keeps what was typed', async (_case, status, message) => {
    const { fixture, host, texts, passwordLogin } = await open(['password']);
    passwordLogin.mockRejectedValue(toAuthError(new HttpErrorResponse({ status })));
    const field = host.querySelector<HTMLInputElement>('input[type=password]');
    if (!field) {
      throw new Error('The field is missing.');
    }
    field.value = 'secret';
    field.dispatchEvent(new Event('input'));
    host.querySelector('form')?.requestSubmit();
    await fixture.whenStable();
    expect(passwordLogin).toHaveBeenCalledWith('a+b@x.example', 'secret', 'org');
    expect(texts('[role=alert]')).toEqual([message]);
    expect(field.value).toBe('secret');
  });
});
