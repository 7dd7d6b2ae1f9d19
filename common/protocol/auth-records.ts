import { Roles } from './people-records';
import { TextOf } from './text-enum';

/*
 * What the sign-in endpoints say. Their names are in snake case; flags inside the metadata are texts,
 * and lists there are joined by "|".
 */

/** Second factors. */
export const MfaMethod = { SMS: 'SmsOtp', FIDO2: 'Passkey', TOTP: 'Totp' } as const;
export type MfaMethod = TextOf<typeof MfaMethod>;

export type TextFlag = 'True' | 'False';

export interface AuthenticationFactor {
  /** "PRIMARY" or "SECONDARY". */
  readonly sequence_order: string;
  /** "email_otp" and "magic_link" alone don't let anybody into the app; "password", "oauth", "sso" do. */
  readonly type: string;
}

export interface MemberSession {
  /** The vendor's org id. */
  readonly organization_id: string;
  readonly authentication_factors: readonly AuthenticationFactor[];
  readonly custom_claims?: {
    /** `MfaMethod` values joined by "|". */
    readonly halvio_mfa_methods_used?: string;
  };
}

export interface AuthMember {
  /** The vendor's id of the member; the service's own user id lies in the metadata. */
  readonly member_id: string;
  readonly email_address: string;
  readonly name?: string;
  readonly organization_id: string;
  readonly roles: readonly { readonly role_id: Roles }[];
  readonly trusted_metadata: {
    readonly user_id: string;
    readonly org_id: string;
    readonly last_used_org_id?: string;
    readonly is_guest_user?: TextFlag;
    readonly has_completed_registration?: TextFlag;
  };
}

export interface AuthOrganization {
  /** The vendor's org id; the service's own lies in the metadata. */
  readonly organization_id: string;
  readonly organization_name: string;
  readonly organization_logo_url?: string;
  readonly allowed_auth_methods?: readonly string[];
  readonly sso_active_connections?: readonly {
    readonly connection_id: string;
    readonly display_name: string;
  }[];
  readonly trusted_metadata: {
    readonly org_id: string;
    /** "True" when everybody in the org needs a second factor. */
    readonly halvio_mfa_required?: TextFlag;
    /** The second factors that the org allows: `MfaMethod` values joined by "|". */
    readonly halvio_mfa_methods?: string;
    readonly allowed_auth_methods?: string;
    readonly allowed_auth_methods_for_guest_users?: string;
    readonly has_completed_registration?: TextFlag;
    readonly profile_field_edit_policy?: string;
    readonly logo_version?: string | number;
    readonly avatar_color?: string | number;
  };
}

/** A member's second factors, sent while one may be needed. */
export interface MfaConfig {
  readonly member_mfa_options?: {
    readonly mfa_phone_number?: string;
    readonly totp_registration_id?: string;
    readonly fido2_credentials?: readonly unknown[];
  };
  /** The methods that the org allows. */
  readonly mfa_methods?: readonly MfaMethod[];
  readonly member_default_mfa_option?: MfaMethod;
}

/** The answer of every sign-in, switch of orgs and refresh. A missing field clears the client's value. */
export interface AuthStateResponse {
  /** Missing when the org requires another primary factor. */
  readonly session_token?: string;
  readonly refresh_token?: string;
  readonly member_session?: MemberSession;
  readonly member?: AuthMember;
  readonly organization?: AuthOrganization;
  /** Set while the session is in an org that the member visits as a guest. */
  readonly halvio_connected_user_id?: string;
  readonly halvio_connected_org_id?: string;
  readonly halvio_mfa_required?: MfaConfig;
}

/** What `.../discovery/send` and `.../reset/start` answer. */
export interface AuthStatusResponse {
  readonly status_code: number;
}

export interface DiscoveredOrganization {
  readonly organization: AuthOrganization;
  readonly membership?: { readonly member?: AuthMember };
}

/** The answer to a correct e-mail code or link: the orgs that its owner can choose from. */
export interface DiscoveryResponse {
  readonly email_address: string;
  /** With this token the person can enter one of the orgs. */
  readonly intermediate_session_token?: string;
  readonly discovered_organizations?: readonly DiscoveredOrganization[];
}

/** An account that has signed in on this device. */
export interface TrustedLogin {
  readonly member: {
    readonly stytchMemberId: string;
    readonly emailAddress: string;
    readonly name?: string;
    readonly photoUrl?: string;
    readonly photoVersion?: number;
    readonly avatarColor?: number;
    readonly isGuestUser?: boolean;
  };
  readonly organization: {
    readonly stytchOrgId: string;
    readonly organizationName: string;
    readonly allowedAuthMethods: readonly string[];
    readonly allowedAuthMethodsForGuestUsers?: readonly string[];
    readonly ssoActiveConnections?: readonly {
      readonly connectionId: string;
      readonly displayName: string;
    }[];
  };
}

/** The verdict on a new password, by one of two policies. */
export interface PasswordStrengthResponse {
  readonly valid_password: boolean;
  /** "luds" (character classes) or "zxcvbn" (guessability). */
  readonly strength_policy?: string;
  readonly luds_feedback?: {
    readonly missing_characters: number;
    readonly missing_complexity: number;
    readonly has_digit: boolean;
    readonly has_lower_case: boolean;
    readonly has_upper_case: boolean;
    readonly has_symbol: boolean;
  };
  readonly zxcvbn_feedback?: { readonly suggestions?: readonly string[]; readonly warning?: string };
}

/** What an authenticator app needs to be set up. */
export interface TotpRegistration {
  /** The code as the source of an image. */
  readonly qr_code: string;
  readonly secret: string;
}

export interface Fido2Credential {
  readonly id: string;
  readonly nickName: string;
}

/** The second factors of a person's account. */
export interface UserSecurity {
  readonly mfaPhoneNumber?: string | null;
  readonly totpRegistrationId?: string | null;
  readonly fido2Credentials?: readonly Fido2Credential[];
  readonly defaultMfaMethod?: MfaMethod | null;
}
