import { ShownConnection } from '@client/orgs/org/connections/external-connection';

/** The invited org as lists show it. Until it has taken the invitation, only the typed name is known. */
export interface InvitedOrg {
  readonly name: string;
  readonly logoUrl?: string;
  readonly logoVersion?: number;
  readonly avatarColor?: number;
}

export const invitedOrgOf = ({
  externalOrg,
  recipientOrgName,
  nameBasedColor,
}: ShownConnection): InvitedOrg => ({
  name: externalOrg?.name ?? recipientOrgName,
  logoUrl: externalOrg?.logoUrl,
  logoVersion: externalOrg?.logoVersion,
  avatarColor: externalOrg?.avatarColor ?? nameBasedColor,
});
