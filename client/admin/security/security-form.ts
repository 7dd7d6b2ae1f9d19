import { MfaMethod } from '@common/protocol/auth-records';
import { SecurityPolicy } from '@common/protocol/org-records';

/**
 * The part of a policy that the page changes. The rules for guests are undefined while guests have none of their own.
 */
export type SecurityForm = Required<Omit<SecurityPolicy, 'inactivityRevokeMinutes' | GuestRule>> &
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

/**
 * The form of a policy. It has every field, since what is missing in one record and there in another counts as a
 * change.
 */
export const securityFormOf = ({ inactivityRevokeMinutes: _, ...policy }: SecurityPolicy): SecurityForm => ({
  ...NO_GUEST_RULES,
  ...policy,
});

/** The order in which a policy names the second factors. */
const METHODS: readonly MfaMethod[] = ['SmsOtp', 'Passkey', 'Totp'];

export const withMethod = (
  methods: readonly MfaMethod[],
  changed: MfaMethod,
  isAllowed: boolean,
): readonly MfaMethod[] =>
  METHODS.filter((method) => (method === changed ? isAllowed : methods.includes(method)));

/** A second factor can't be required while none is allowed. */
export const isRequirementLocked = ({ mfaRequired, mfaMethods }: SecurityForm): boolean =>
  !mfaRequired && mfaMethods.length === 0;

/** The last second factor stays while one is required. */
export const isMethodLocked = ({ mfaRequired, mfaMethods }: SecurityForm, method: MfaMethod): boolean =>
  mfaRequired && mfaMethods.length === 1 && mfaMethods.includes(method);
