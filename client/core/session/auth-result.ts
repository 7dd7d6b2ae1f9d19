import { AuthStateResponse, MfaMethod } from '@common/protocol/auth-records';

import { JwtUtils } from '../utils/web/jwt-utils';
import { isPrimaryAuthAllowed } from './primary-factor';
import { SessionStore } from './session-store';

/** The vendor's metadata has lists as one text with separators. */
const list = (joined: string | undefined) => joined?.split('|').filter(Boolean) ?? [];

/**
 * The org to switch to after a sign-in: the one that the person was on the way to, else the one that they
 * used last. Nothing if the session is there already.
 */
export function orgToSwitchTo(
  { member, organization }: AuthStateResponse,
  pendingOrgId: string | undefined,
): string | undefined {
  const wanted = pendingOrgId ?? member?.trusted_metadata.last_used_org_id;
  return wanted !== organization?.trusted_metadata.org_id ? wanted : undefined;
}

/** Nothing if the answer doesn't contain what this depends on. */
export function needsSecondFactor(result: AuthStateResponse): boolean | undefined {
  const { member_session: session, organization, halvio_mfa_required: config } = result;
  if (!session || !organization || !config) {
    return undefined;
  }
  const { mfa_phone_number, totp_registration_id, fido2_credentials } = config.member_mfa_options ?? {};
  const isUsable = (method: MfaMethod, isSetUp: unknown) =>
    Boolean(isSetUp && config.mfa_methods?.includes(method));
  const memberHasOne =
    isUsable(MfaMethod.SMS, mfa_phone_number) ||
    isUsable(MfaMethod.TOTP, totp_registration_id) ||
    isUsable(MfaMethod.FIDO2, fido2_credentials?.length);

  const allowed = list(organization.trusted_metadata.halvio_mfa_methods);
  const hasUsedOne = list(session.custom_claims?.halvio_mfa_methods_used).some((method) =>
    allowed.includes(method),
  );
  return (organization.trusted_metadata.halvio_mfa_required === 'True' || memberHasOne) && !hasUsedOne;
}

/** Puts an answer into the page's session, all fields at once. Returns whether a second factor is missing. */
export function applyAuthResult(
  store: SessionStore,
  result: AuthStateResponse,
  isSwitchingToGuestOrg = false,
): boolean {
  const needed = needsSecondFactor(result);
  store.hold({
    session: result.member_session,
    user: result.member,
    sessionToken: result.session_token,
    clockLead: JwtUtils.clockLead(result.session_token),
    refreshToken: result.refresh_token,
    organization: result.organization,
    connectedUserId: result.halvio_connected_user_id,
    guestOrgId: result.halvio_connected_org_id,
    hasAppAllowedPrimaryAuth: isPrimaryAuthAllowed(result.member_session),
    hasTriedToAuthenticate: true,
    isExchangingSession: false,
    isSwitchingToGuestOrg,
    ...(needed !== undefined && { mfaConfig: needed ? result.halvio_mfa_required : undefined }),
  });
  return needed ?? false;
}
