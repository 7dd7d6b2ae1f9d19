import { TextOf } from '@common/protocol/text-enum';

/** The beginning of an org's sign-in: a choice, or the only method that is allowed. */
export const LoginMethods = { Mixed: 'mixed', Password: 'password', SSO: 'sso' } as const;
export type LoginMethods = TextOf<typeof LoginMethods>;

/** Chooses the beginning. `allowed` holds the vendor's names: "password", "google_oauth", "microsoft_oauth", "sso". */
export function firstLoginMethod(allowed: readonly string[]): LoginMethods {
  const allowsPassword = allowed.includes('password');
  const allowsOthers = ['sso', 'google_oauth', 'microsoft_oauth'].some((method) => allowed.includes(method));
  if (allowsPassword === allowsOthers) {
    return LoginMethods.Mixed;
  }
  return allowsPassword ? LoginMethods.Password : LoginMethods.SSO;
}
