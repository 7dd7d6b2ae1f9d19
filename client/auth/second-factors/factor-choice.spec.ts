import { MfaConfig, MfaMethod } from '@common/protocol/auth-records';

import { factorChoice } from './factor-choice';

const { SMS, TOTP, FIDO2 } = MfaMethod;
const PHONE = { mfa_phone_number: '+41441234567' };
const APP = { totp_registration_id: 'totp-1' };
const KEY = { fido2_credentials: [{}] };

it.each<[what: string, config: MfaConfig, firstView: string, isEnrolling: boolean]>([
  [
    'the default method',
    { mfa_methods: [SMS, TOTP], member_mfa_options: { ...PHONE, ...APP }, member_default_mfa_option: TOTP },
    'TOTP',
    false,
  ],
  [
    'the only usable one, if the default is not allowed',
    { mfa_methods: [FIDO2], member_mfa_options: { ...PHONE, ...KEY }, member_default_mfa_option: SMS },
    'FIDO2',
    false,
  ],
  [
    'a choice, if there are several and no default',
    { mfa_methods: [SMS, TOTP], member_mfa_options: { ...PHONE, ...APP, fido2_credentials: [] } },
    'SelectMfaMethod',
    false,
  ],
  ['the set-up, without a factor', { mfa_methods: [TOTP, SMS] }, 'RegisterMFA', true],
  [
    'the set-up, if the org allows none of those that are there',
    { mfa_methods: [TOTP], member_mfa_options: PHONE, member_default_mfa_option: SMS },
    'RegisterMFA',
    true,
  ],
])('begins with %s', (_what, config, firstView, isEnrolling) => {
  expect(factorChoice(config)).toMatchObject({ firstView, isEnrolling });
});

it('offers methods in the same order, whatever the service says', () => {
  const config = { mfa_methods: [TOTP, SMS, FIDO2], member_mfa_options: { ...APP, ...PHONE } };
  expect(factorChoice(config)).toMatchObject({
    enabled: ['FIDO2', 'SMS', 'TOTP'],
    configured: ['SMS', 'TOTP'],
  });
});
