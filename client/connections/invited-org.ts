import { ShownConnection } from '@client/orgs/org/connections/external-connection';
import { OrgFace } from '@client/ui-kit/avatar/org-logo.component';

/** The invited org as lists show it. Until it has taken the invitation, only the typed name is known. */
export const invitedOrgOf = ({
  externalOrg,
  recipientOrgName,
  nameBasedColor,
}: ShownConnection): OrgFace => ({
  name: externalOrg?.name ?? recipientOrgName,
  logoUrl: externalOrg?.logoUrl,
  logoVersion: externalOrg?.logoVersion,
  avatarColor: externalOrg?.avatarColor ?? nameBasedColor,
});
