import { MfaMethod } from '@common/protocol/auth-records';
import { SecurityPolicy } from '@common/protocol/org-records';

/**
 * The part of a policy that the page changes. Each second factor is a field of its own, since two admins may change two
 * of them at the same moment. The rules for guests are undefined while guests have none of their own.
 */
export type SecurityForm = Required<
  Omit<SecurityPolicy, 'inactivityRevokeMinutes' | 'mfaMethods' | GuestRule>
> &
  Record<MfaMethod, boolean> &
  Record<GuestRule, boolean | undefined>;

type GuestRule =
  | 'allowPasswordForGuestUsers'
  | 'allowGoogleOauthForGuestUsers'
  | 'allowMicrosoftOauthForGuestUsers'
  | 'allowSsoForGuestUsers';

export const NO_GUEST_RULES: Record<GuestRule, undefined> = {
  allowPasswordForGuestUsers: undefined,
  allowGoogleOauthForGuestUsers: undefined,
  allowMicrosoftOauthForGuestUsers: undefined,
  allowSsoForGuestUsers: undefined,
};

/** The order in which a policy names the second factors. */
const METHODS: readonly MfaMethod[] = ['SmsOtp', 'Passkey', 'Totp'];

/**
 * The form of a policy. It has every field, since what is missing in one record and there in another counts as a
 * change.
 */
export const securityFormOf = ({
  inactivityRevokeMinutes: _,
  mfaMethods,
  ...policy
}: SecurityPolicy): SecurityForm => ({
  ...NO_GUEST_RULES,
  ...policy,
  SmsOtp: mfaMethods.includes('SmsOtp'),
  Passkey: mfaMethods.includes('Passkey'),
  Totp: mfaMethods.includes('Totp'),
});

/** The policy after changes in its form. */
export function policyWith(policy: SecurityPolicy, changes: Partial<SecurityForm>): SecurityPolicy {
  const { SmsOtp, Passkey, Totp, ...others } = { ...securityFormOf(policy), ...changes };
  const allowed = { SmsOtp, Passkey, Totp };
  return { ...policy, ...others, mfaMethods: METHODS.filter((method) => allowed[method]) };
}

/** A second factor can't be required while none is allowed. */
export const isRequirementLocked = (form: SecurityForm): boolean =>
  !form.mfaRequired && !METHODS.some((method) => form[method]);

/** The last second factor stays while one is required. */
export const isMethodLocked = (form: SecurityForm, method: MfaMethod): boolean =>
  form.mfaRequired && METHODS.every((one) => form[one] === (one === method));
