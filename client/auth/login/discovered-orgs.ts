import { schemeOf } from '@client/core/utils/web/scheme-of';
import { DiscoveredOrganization } from '@common/protocol/auth-records';

/** An org that a person may sign in to, as the sign-in page offers it. */
export interface OrgOffer {
  readonly stytchOrgId: string;
  readonly name: string;
  readonly logoUrl: string | undefined;
  readonly logoVersion: number;
  /** Number of a colour scheme, 1 to 8. */
  readonly avatarColor: number;
  /** Whether the org itself hasn't been set up yet. */
  readonly needsSetup: boolean;
  /** Whether a registration has to be finished before the person can sign in to the org. */
  readonly needsRegistration: boolean;
  /** The ways to sign in that the org allows this person; those for guests may differ. */
  readonly authMethods: readonly string[] | undefined;
  readonly ssoActiveConnections: readonly {
    readonly connection_id: string;
    readonly display_name: string;
  }[];
}

export function orgOffers(discovered: readonly DiscoveredOrganization[] = []): OrgOffer[] {
  const unnamed = discovered.filter(needsSetup);
  return discovered.map((org) => {
    if (!needsSetup(org)) {
      return orgOffer(org, org.organization.organization_name);
    }
    return orgOffer(org, unnamed.length > 1 ? `New Org (${unnamed.indexOf(org) + 1})` : 'New Org');
  });
}

function orgOffer(org: DiscoveredOrganization, name: string): OrgOffer {
  const { organization, membership } = org;
  const metadata = organization.trusted_metadata;
  const member = membership?.member?.trusted_metadata;
  const ownMethods =
    member?.is_guest_user === 'True'
      ? metadata.allowed_auth_methods_for_guest_users
      : metadata.allowed_auth_methods;
  return {
    stytchOrgId: organization.organization_id,
    name,
    logoUrl: organization.organization_logo_url,
    logoVersion: wholeNumber(metadata.logo_version),
    avatarColor: wholeNumber(metadata.avatar_color) || schemeOf(name),
    needsSetup: needsSetup(org),
    needsRegistration: needsSetup(org) || member?.has_completed_registration !== 'True',
    authMethods: ownMethods?.split('|') ?? organization.allowed_auth_methods,
    ssoActiveConnections: organization.sso_active_connections ?? [],
  };
}

function needsSetup({ organization }: DiscoveredOrganization): boolean {
  return organization.trusted_metadata.has_completed_registration === 'False';
}

function wholeNumber(value: string | number | undefined): number {
  return Number.parseInt(String(value), 10) || 0;
}
