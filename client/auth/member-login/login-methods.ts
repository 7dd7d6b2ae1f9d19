import { TextOf } from '@client/core/utils/text-enum';

/** How an org's sign-in begins: with a choice, or with the one way that there is. */
export const LoginMethods = { Mixed: 'mixed', Password: 'password', SSO: 'sso' } as const;
export type LoginMethods = TextOf<typeof LoginMethods>;

/** `allowed` holds the vendor's names: "password", "google_oauth", "microsoft_oauth", "sso". */
export function firstLoginMethod(allowed: readonly string[]): LoginMethods {
  const allowsPassword = allowed.includes('password');
  const allowsOthers = ['sso', 'google_oauth', 'microsoft_oauth'].some((method) => allowed.includes(method));
  if (allowsPassword === allowsOthers) {
    return LoginMethods.Mixed;
  }
  return allowsPassword ? LoginMethods.Password : LoginMethods.SSO;
}
