import { TestBed } from '@angular/core/testing';

import { AuthContext } from '../session/auth-context';
import { AuthLockedOutError } from '../session/auth-errors';
import { authAnswer, member, startPage } from '../session/testing/session-harness';
import { judgePassword } from './password-strength';
import { StytchAuthService } from './stytch-auth.service';

function start() {
  const page = startPage('/login');
  return { ...page, auth: TestBed.inject(StytchAuthService) };
}

const failure = (promise: Promise<unknown>) => promise.catch((error: unknown) => error);

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('signing in', () => {
  it('keeps the session of a right password, and says why a wrong one is refused', async () => {
    const { auth, answer } = start();
    const refused = failure(auth.passwordLogin('ann@northwind.example', 'wrong', 'vendor-org-1'));
    await answer('passwords/authenticate', { error_message: 'Invalid password' }, 400);
    await expect(refused).resolves.toEqual(new Error('Invalid password'));

    const signedIn = auth.passwordLogin('ann@northwind.example', 'right', 'vendor-org-1');
    await answer('passwords/authenticate', authAnswer({ session_token: 'token' }));
    await expect(signedIn).resolves.toBe(false);
    expect(localStorage.getItem('halvio-ui-stytch_token')).toBe('token');
  });

  it.each([
    [429, {}],
    [400, { status_code: 429 }],
  ])('tells a locked account apart, answered %i %o', async (status, body) => {
    const { auth, answer } = start();
    const refused = failure(auth.ssoAuthenticate('token'));
    await answer('sso/authenticate', body, status);
    await expect(refused).resolves.toBeInstanceOf(AuthLockedOutError);
  });

  it('remembers the accounts of the device in the text that the service gives', async () => {
    const { auth, http, pass } = start();
    void auth.authenticateEmailOtp('ann@northwind.example', '123456');
    const first = http.expectOne(({ url }) => url.includes('otps/email/discovery/authenticate'));
    expect(first.request.headers.has('X-Trusted-Logins')).toBe(false);
    first.flush({ email_address: '' }, { headers: { 'X-Trusted-Logins': 'opaque' } });
    await pass();
    void auth.deleteTrustedLogin({
      member: { emailAddress: 'a/b@northwind.example', stytchMemberId: '1' },
      organization: { stytchOrgId: 'vendor-org-1', organizationName: '', allowedAuthMethods: [] },
    });
    const next = http.expectOne(({ url }) => url.endsWith('a%2Fb%40northwind.example/vendor-org-1'));
    expect(next.request.headers.get('X-Trusted-Logins')).toBe('opaque');
  });

  it('is not blocked by a registration that could not begin', async () => {
    const { auth, answer } = start();
    void auth.authenticateEmailOtp('ann@northwind.example', '123456');
    await answer('discovery/authenticate', { intermediate_session_token: 'between' });
    const refused = failure(auth.exchangeIntermediateToken('vendor-org-1'));
    expect(auth.isRegistering()).toBe(true);
    await answer('intermediate_sessions/exchange', null, 500);
    await refused;
    expect(auth.isRegistering()).toBe(false);
  });

  it('shows the end of an enrolment for 3 s, and signs nobody in who has left by then', async () => {
    for (const leaves of [false, true]) {
      TestBed.resetTestingModule();
      const { auth, answer, pass } = start();
      auth.updateAuthState(authAnswer());
      const owner = { organizationId: 'vendor-org-1', memberId: 'member-ann', sessionToken: 'token' };
      const enrolled = auth.authenticateTotp('123456', owner, { duringSignIn: true, enrolling: true });
      await vi.dynamicImportSettled();
      await answer('totp/authenticate', authAnswer({ session_token: 'with two factors' }));
      await enrolled;
      await pass(2999);
      expect(auth.sessionToken()).not.toBe('with two factors');
      if (leaves) {
        auth.logout();
      }
      await pass(1);
      expect(auth.sessionToken()).toBe(leaves ? undefined : 'with two factors');
    }
  });
});

describe('the context of a sign-in', () => {
  const context: AuthContext = {
    isElectronAuth: true,
    nextRoute: '/a b&c',
    prNumber: '77',
    electronProtocol: 'halvio-evil',
  };

  it.each([
    ['halviodev', 'halviodev', '77', '77'],
    ['https', 'halvio', '77/../78', ''],
    ['halvio://x', 'halvio', '', ''],
  ])('takes the tokens to no other app: %s becomes %s', (scheme, soundScheme, prNumber, soundPrNumber) => {
    const { auth } = start();
    auth.registerAuthContext({ ...context, electronProtocol: scheme, prNumber });
    expect(auth.authContext()).toMatchObject({ electronProtocol: soundScheme, prNumber: soundPrNumber });
  });

  it('comes back in the link of a password mail, each value encoded', () => {
    const { auth, http } = start();
    auth.registerAuthContext({ ...context, isEmbedPopup: true, embedChannelId: 'a&is_electron=false' });
    void auth.resetPasswordStart('vendor-org-1', 'ann@northwind.example');
    const { body } = http.expectOne(({ url }) => url.includes('reset/start')).request;
    const { reset_password_redirect_url: link } = body as { reset_password_redirect_url: string };
    expect(link).toMatch(
      /\/reset-password-authenticate\?electron_protocol=halvio&is_electron=true&next_route=%2Fa%20b%26c&pr_number=77&is_embed_popup=true&embed_channel_id=a%26is_electron%3Dfalse$/,
    );
  });
});

describe('taking a session over', () => {
  it.each([400, 401])(
    'from the browser leaves the desktop app its own when that fails with %i',
    async (status) => {
      const { auth, answer, events } = start();
      auth.updateAuthState(authAnswer({ session_token: 'former', refresh_token: 'former' }));
      const refused = failure(auth.initElectronSession('r', 's', 'accounts'));
      await answer('refreshTokens/exchange', null, status);
      await refused;
      expect([auth.sessionToken(), auth.refreshToken()]).toEqual(['former', 'former']);
      expect(localStorage.getItem('halvio-ui-trusted-logins')).toBeNull();
      expect(events).toEqual([]);

      const taken = auth.initElectronSession('r', 's', 'accounts');
      await answer('refreshTokens/exchange', authAnswer({ member: member('member-ben') }));
      await taken;
      expect(auth.user()?.member_id).toBe('member-ben');
      expect(localStorage.getItem('halvio-ui-trusted-logins')).toBe('accounts');
    },
  );

  it('from an embedding page needs a second factor to be settled there', async () => {
    const { auth, answer, pass } = start();
    await expect(auth.setExternalToken('s', undefined)).resolves.toBe(true);
    const taken = auth.setExternalToken('s', 'r');
    await pass();
    const halvio_mfa_required = {
      member_mfa_options: { mfa_phone_number: '+41' },
      mfa_methods: ['SmsOtp'] as const,
    };
    await answer('refreshTokens/exchange', authAnswer({ halvio_mfa_required }));
    await expect(taken).resolves.toBe(false);
  });
});

describe('judgePassword', () => {
  const luds = {
    missing_characters: 3,
    missing_complexity: 1,
    has_digit: false,
    has_lower_case: true,
    has_upper_case: true,
    has_symbol: false,
  };

  it.each([
    ['valid and confirmed', { valid_password: true }, true, []],
    ['not confirmed', { valid_password: true }, false, []],
    [
      'refused without a reason',
      { valid_password: false },
      true,
      ['Password does not meet strength requirements'],
    ],
    [
      'too simple',
      { valid_password: false, strength_policy: 'luds', luds_feedback: luds },
      true,
      [
        'Password must be at least 8 characters long',
        'Password must contain at least 1 of the following',
        'Password must contain a digit',
        'Password must contain a special character',
      ],
    ],
    [
      'easily guessed',
      {
        valid_password: false,
        strength_policy: 'zxcvbn',
        zxcvbn_feedback: { suggestions: ['Add a word'], warning: 'A common name' },
      },
      true,
      ['Suggestions', 'Add a word', 'Warnings', 'A common name'],
    ],
  ])('explains a password that is %s', (_, verdict, isConfirmed, texts) => {
    const { validPassword, passwordErrors } = judgePassword(verdict, 'abcde', isConfirmed);
    expect(validPassword).toBe(isConfirmed && !texts.length);
    expect(passwordErrors.flatMap(({ label, errors = [] }) => [label, ...errors])).toEqual(texts);
  });
});
