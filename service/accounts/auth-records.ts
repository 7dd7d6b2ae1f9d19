/*
 * Builds what a client is told about its session, its member and its org. The centre is authState:
 * it gathers the member's row, the org and the state of the second factors, stores on the session
 * whether a factor is missing, and then has new tokens signed. All lists of sign-in methods come
 * from authMethods, and so does the check in accepts, so what clients read about a policy and what
 * is enforced here follow the same rules.
 */
import type {
  AuthMember,
  AuthOrganization,
  AuthStateResponse,
  MfaMethod,
  TrustedLogin,
} from '@common/protocol/auth-records';
import type { SecurityPolicy } from '@common/protocol/org-records';

import { ServiceContext } from '../core/context';
import { found } from '../core/http-error';
import { identityProvidersOf } from '../orgs/identity-providers';
import { orgById, securityPolicyOf } from '../orgs/orgs';
import { userById } from '../people/users';
import { isMemberRegistered, isOfRegistration, isOrgRegistered } from './registration/registrations';
import { factorState } from './second-factors/factors';
import { Session, hasRunOut } from './sessions/sessions';
import { signRefreshToken, signSessionToken } from './sessions/tokens';

/**
 * Gives booleans the words that the metadata uses. Undefined becomes 'False', as for isGuestUser
 * when no user is found.
 */
const flag = (value: boolean | undefined) => (value ? 'True' : 'False');

/**
 * The fields keep the names of the columns, because the row is used just as the query returns it.
 */
interface MemberRow {
  readonly id: string;
  readonly org_id: string;
  readonly person_id: string;
  /**
   * Null if the person has no visit there that is still open. authMember then puts the member's
   * own org in its place.
   */
  readonly last_used_org_id: string | null;
}

/**
 * A removed user has no row here, and found turns that into an error, so callers needn't check for
 * it. A visit is a row of its own in users, whose home_user_id points back to this one. The
 * member's own org is no visit and so comes out as null too, which does no harm, since the
 * fallback in authMember names that same org.
 */
export function memberRow({ db }: ServiceContext, userId: string): MemberRow {
  return found(
    db.get<MemberRow>(
      `SELECT id, org_id, person_id,
       -- Only while the person can still go there.
       (SELECT visit.org_id FROM users AS visit
        WHERE visit.home_user_id = users.id AND visit.org_id = users.last_used_org_id AND visit.removed_at IS NULL
       ) AS last_used_org_id
     FROM users WHERE id = ? AND removed_at IS NULL`,
      userId,
    ),
  );
}

/**
 * The sign-in methods that a policy opens, by their names at the authentication vendor. Rules of their own count for
 * guests from the first one that is switched on: until then an admin is still choosing.
 */
export function authMethods(policy: SecurityPolicy, isGuest: boolean): string[] {
  // Both objects need the same keys: these are the names that accepts compares with a session's
  // primaryFactor. Their order is also the order of the lists that clients get.
  const forGuests = {
    password: policy.allowPasswordForGuestUsers,
    google_oauth: policy.allowGoogleOauthForGuestUsers,
    microsoft_oauth: policy.allowMicrosoftOauthForGuestUsers,
    sso: policy.allowSsoForGuestUsers,
  };
  const forAll = {
    password: policy.allowPassword,
    google_oauth: policy.allowGoogleOauth,
    microsoft_oauth: policy.allowMicrosoftOauth,
    sso: policy.allowSso,
  };
  // With overrides on and only SSO open for guests, a guest gets ['sso'], even if the policy lets
  // everybody else use a password. With overrides on but all four closed, the guest gets the
  // general list.
  const hasOwn = isGuest && policy.hasGuestLoginOverrides && Object.values(forGuests).some(Boolean);
  return Object.entries(hasOwn ? forGuests : forAll).flatMap(([method, isOpen]) => (isOpen ? [method] : []));
}

/** The policy tells the providers apart, the session doesn't. */
const factorType = (method: string) => (method.endsWith('_oauth') ? 'oauth' : method);

/** Whether the org of this member takes a sign-in by this method. */
export function accepts(context: ServiceContext, memberId: string, method: string): boolean {
  // The method has to be given by its full name, such as 'google_oauth'. The short 'oauth' from
  // factorType is in no list and would be refused.
  const { org_id: orgId } = found(
    context.db.get<{ org_id: string }>('SELECT org_id FROM users WHERE id = ?', memberId),
  );
  const policy = securityPolicyOf(context, orgId);
  // Somebody whom userById doesn't find is judged by the general rules, not by those for guests.
  return authMethods(policy, userById(context, memberId)?.isGuestUser ?? false).includes(method);
}

/**
 * Whether a session gets new tokens: somebody uses it, and the org still takes the way in which they have signed in. A
 * registration is no such way.
 */
export const isRenewable = (context: ServiceContext, session: Session): boolean =>
  !hasRunOut(context.db, session.id) &&
  (isOfRegistration(session) || accepts(context, session.memberId, session.primaryFactor));

export function authOrganization(context: ServiceContext, orgId: string): AuthOrganization {
  const org = orgById(context, orgId);
  const policy = securityPolicyOf(context, orgId);
  // organization_id is the org's id at the vendor, while org_id in the metadata is the one used in
  // this database. Lists in the metadata are joined to one text: a policy with password and SSO
  // open gives 'password|sso'. Without a logo the URL's key is left out altogether, and its
  // version is '0'.
  return {
    organization_id: org.stytchOrgId,
    organization_name: org.name,
    ...(org.logoUrl && { organization_logo_url: org.logoUrl }),
    allowed_auth_methods: authMethods(policy, false),
    sso_active_connections: identityProvidersOf(context, orgId).map(({ id, displayName }) => ({
      connection_id: id,
      display_name: displayName,
    })),
    trusted_metadata: {
      org_id: org.id,
      halvio_mfa_required: flag(policy.mfaRequired),
      halvio_mfa_methods: policy.mfaMethods.join('|'),
      allowed_auth_methods: authMethods(policy, false).join('|'),
      allowed_auth_methods_for_guest_users: authMethods(policy, true).join('|'),
      has_completed_registration: flag(isOrgRegistered(context, orgId)),
      profile_field_edit_policy: org.profileFieldEditPolicy,
      logo_version: String(org.logoVersion ?? 0),
      avatar_color: String(org.avatarColor ?? 0),
    },
  };
}

/**
 * memberRow throws for a removed member, so the fallbacks below matter only when the row is there
 * but userById returns nothing.
 */
export function authMember(context: ServiceContext, memberId: string): AuthMember {
  const { org_id, last_used_org_id } = memberRow(context, memberId);
  const user = userById(context, memberId);
  return {
    member_id: `member-${memberId}`,
    email_address: user?.email ?? '',
    name: user?.fullName,
    organization_id: orgById(context, org_id).stytchOrgId,
    roles: (user?.roles ?? []).map(({ role }) => ({ role_id: role })),
    trusted_metadata: {
      user_id: memberId,
      org_id,
      last_used_org_id: last_used_org_id ?? org_id,
      is_guest_user: flag(user?.isGuestUser),
      has_completed_registration: flag(isMemberRegistered(context, memberId)),
    },
  };
}

/**
 * The Record type makes the compiler ask for a name here as soon as MfaMethod gets another value.
 */
const SECOND_TYPES: Record<MfaMethod, string> = { SmsOtp: 'sms_otp', Totp: 'totp', Passkey: 'webauthn' };

/**
 * Everything that a client has to know about its session, with new tokens. This also decides whether the session
 * may be used, or only for giving a second factor.
 */
export async function authState(context: ServiceContext, session: Session): Promise<AuthStateResponse> {
  // This comes first, so that a removed member fails before the session is changed or a token is
  // signed.
  const member = memberRow(context, session.memberId);
  const organization = authOrganization(context, member.org_id);
  const factors = factorState(context, session);
  // Written on each call and in both directions: giving the missing factor clears the mark again.
  // It is stored before the tokens are signed, so it is up to date when the client gets them.
  context.db.run(
    'UPDATE sessions SET is_half_finished = ? WHERE id = ?',
    Number(factors.isMissing),
    session.id,
  );
  // Neither token needs the other, so both are signed at once. If one fails, the client gets none.
  const [sessionToken, refreshToken] = await Promise.all([
    signSessionToken(context.db, session.id, member.person_id, isOfRegistration(session)),
    signRefreshToken(context.db, session.id),
  ]);
  // A session begun with 'google_oauth' and a proved Totp lists 'oauth' as PRIMARY and 'totp' as
  // SECONDARY. During a visit to another org, userId differs from memberId: member and
  // organization still describe the home, and the two connected ids name the user and org visited.
  return {
    session_token: sessionToken,
    refresh_token: refreshToken,
    member_session: {
      organization_id: organization.organization_id,
      authentication_factors: [
        { sequence_order: 'PRIMARY', type: factorType(session.primaryFactor) },
        ...factors.proved.map((method) => ({ sequence_order: 'SECONDARY', type: SECOND_TYPES[method] })),
      ],
      custom_claims: { halvio_mfa_methods_used: factors.given.join('|') },
    },
    member: authMember(context, session.memberId),
    organization,
    ...(session.userId !== session.memberId && {
      halvio_connected_user_id: session.userId,
      halvio_connected_org_id: memberRow(context, session.userId).org_id,
    }),
    halvio_mfa_required: factors.config,
  };
}

/**
 * Needs no session, signs nothing and stores nothing. Both lists of methods go out as arrays here,
 * not as joined text. A removed member fails in memberRow.
 */
export function trustedLogin(context: ServiceContext, memberId: string): TrustedLogin {
  const user = userById(context, memberId);
  const { org_id } = memberRow(context, memberId);
  const org = orgById(context, org_id);
  const policy = securityPolicyOf(context, org_id);
  return {
    member: {
      stytchMemberId: `member-${memberId}`,
      emailAddress: user?.email ?? '',
      name: user?.fullName,
      photoUrl: user?.photoUrl,
      photoVersion: user?.photoVersion,
      avatarColor: user?.avatarColor,
      isGuestUser: user?.isGuestUser,
    },
    organization: {
      stytchOrgId: org.stytchOrgId,
      organizationName: org.name,
      allowedAuthMethods: authMethods(policy, false),
      allowedAuthMethodsForGuestUsers: authMethods(policy, true),
      ssoActiveConnections: identityProvidersOf(context, org_id).map(({ id, displayName }) => ({
        connectionId: id,
        displayName,
      })),
    },
  };
}
