import { ParamMap } from '@angular/router';

import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { AuthLockedOutError } from '@client/core/session/auth-errors';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { AuthMember, AuthOrganization } from '@common/protocol/auth-records';
import { User } from '@common/protocol/people-records';

const FAILED = 'There was an error authenticating. Please try again later.';
const NO_USER = 'There was an error getting your user data. Please try again later.';
const NO_LINK = 'Please log in with your email address to go on with your registration.';

const list = (joined: string | undefined) => joined?.split('|');

/** The person who registers, and the org. */
export interface Registration {
  readonly organization: AuthOrganization;
  readonly member: AuthMember;
  readonly user: User;
  readonly isOrgRegistered: boolean;
  readonly allowsPassword: boolean;
  readonly mayEditProfile: boolean;
  /** The ways in which the member can sign in afterwards. */
  readonly authMethods: readonly string[];
}

/**
 * Begins a registration, by the link of a mail or after an e-mail code on the sign-in page. Fails with the text
 * to show.
 */
export async function startRegistration(auth: StytchAuthService, query: ParamMap): Promise<Registration> {
  const { organization, member } =
    query.get('from_discovery') === 'true'
      ? await enterDiscovered(auth, query.get('org_id') ?? '')
      : await followLink(auth, query);
  const user = await auth.getHalvioUser(member.trusted_metadata.user_id).catch((cause: unknown) => {
    throw new Error(NO_USER, { cause });
  });
  const metadata = organization.trusted_metadata;
  const ownMethods =
    member.trusted_metadata.is_guest_user === 'True'
      ? metadata.allowed_auth_methods_for_guest_users
      : metadata.allowed_auth_methods;
  return {
    organization,
    member,
    user,
    isOrgRegistered: (metadata.has_completed_registration ?? 'True') === 'True',
    allowsPassword: organization.allowed_auth_methods?.includes('password') ?? false,
    mayEditProfile: metadata.profile_field_edit_policy !== 'OrgOwnersAdminsOnly',
    authMethods: list(ownMethods) ?? organization.allowed_auth_methods ?? [],
  };
}

/**
 * Enters an org that was found by an e-mail code. After a reload the code's token is gone, and there is neither org nor
 * member.
 */
async function enterDiscovered(auth: StytchAuthService, stytchOrgId: string) {
  try {
    await auth.exchangeIntermediateToken(stytchOrgId);
  } catch (error) {
    throw error instanceof AuthLockedOutError ? error : new Error(FAILED, { cause: error });
  }
  const [organization, member] = [auth.organization(), auth.user()];
  if (!organization || !member) {
    throw new Error(NO_LINK);
  }
  return { organization, member };
}

async function followLink(auth: StytchAuthService, query: ParamMap) {
  const token = query.get('token') ?? '';
  const answer = await auth
    .authenticate(token, query.get('stytch_token_type') ?? '')
    .catch((error: Error) => {
      // Without a right to register, there is nothing to go on with.
      const isRefused = isHttpErrorResponse(error.cause) && error.cause.status === 403;
      throw isRefused || error instanceof AuthLockedOutError
        ? error
        : new Error(`${error.message} ${NO_LINK}`.trim());
    });
  const { organization, member } = (answer ?? {}) as Partial<Registration>;
  if (!organization || !member) {
    throw new Error(NO_LINK);
  }
  return { organization, member };
}
