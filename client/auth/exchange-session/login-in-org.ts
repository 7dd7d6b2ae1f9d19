import { TrustedLogin } from '@common/protocol/auth-records';

/** The person's own login to the org, among those that this device remembers. */
export function loginInOrg(
  logins: readonly TrustedLogin[],
  stytchOrgId: string,
  email: string,
): TrustedLogin | undefined {
  return logins.find(
    ({ organization, member }) => organization.stytchOrgId === stytchOrgId && member.emailAddress === email,
  );
}
