import { MfaConfig } from '@common/protocol/auth-records';

import { needsSecondFactor } from './auth-result';
import { isPrimaryAuthAllowed } from './primary-factor';
import { authAnswer, memberSession } from './testing/session-harness';

describe('needsSecondFactor', () => {
  const phone: MfaConfig = { member_mfa_options: { mfa_phone_number: '+41' }, mfa_methods: ['SmsOtp'] };
  const phoneNotAllowed: MfaConfig = { ...phone, mfa_methods: ['Totp'] };
  const emptyKeys: MfaConfig = { member_mfa_options: { fido2_credentials: [] }, mfa_methods: ['Passkey'] };

  it.each([
    ['nobody asks for one', 'False', {}, '', false],
    ['the org asks', 'True', {}, '', true],
    ['the member has one', 'False', phone, '', true],
    ['the member has one that the org does not allow', 'False', phoneNotAllowed, '', false],
    ['the member has deleted all keys', 'False', emptyKeys, '', false],
    ['an allowed one was used', 'True', phone, 'Passkey|SmsOtp', false],
    ['another one was used', 'True', phone, 'Passkey', true],
  ] as const)('when %s', (_, required, config, used, expected) => {
    const answer = authAnswer({
      halvio_mfa_required: config,
      member_session: { ...memberSession(), custom_claims: { halvio_mfa_methods_used: used } },
      organization: {
        organization_id: 'vendor-org-1',
        organization_name: 'Northwind',
        trusted_metadata: {
          org_id: 'org-1',
          halvio_mfa_required: required,
          halvio_mfa_methods: 'SmsOtp|Totp',
        },
      },
    });
    expect(needsSecondFactor(answer)).toBe(expected);
  });
});

it.each([
  ['password', true],
  ['sso', true],
  ['email_otp', false],
  ['magic_link', false],
])('a sign-in by %s alone opens the app: %s', (type, isAllowed) => {
  expect(isPrimaryAuthAllowed(memberSession(type))).toBe(isAllowed);
});
