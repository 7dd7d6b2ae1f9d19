import { TextOf } from './text-enum';

/**
 * What a person may do, as the service grants it: org-wide, or through a role on one org, space or
 * channel. Granted texts that have no name here stay in the lists and are never asked for.
 */
export const Permission = {
  HalvioAdmin: 'halvio.halvio_admin|admin',

  UpdateOrgDetails: 'halvio.organization|update',
  UpdateTeamMemberRole: 'halvio.user_role|update',
  InviteTeamMember: 'halvio.user|invite',
  ConvertUserToGuest: 'halvio.user|make_guest',
  ReadEventLog: 'halvio.audit_event|read',
  ReadFileAuditLog: 'halvio.file_audit_event|read',

  ReadMyInternalChats: 'halvio.channel|read',
  CreateChannel: 'halvio.channel|create',
  EditChannel: 'halvio.channel|update',
  ArchiveChannel: 'halvio.channel|archive',
  ConvertPrivateChannelToPublic: 'halvio.channel|convert_private_to_public',
  UpdateChannelMembership: 'halvio.channel_membership|update',
  UpdateChannelMembershipRole: 'halvio.channel_membership_role|update',

  CreateSpace: 'halvio.space|create',
  EditSpace: 'halvio.space|update',
  ArchiveSpace: 'halvio.space|archive',
  UpdateSpaceMembership: 'halvio.space_membership|update',
  UpdateSpaceMembershipRole: 'halvio.space_membership_role|update',
  ReadHalvioRequests: 'halvio.space_request|read',
  CreateHalvioRequests: 'halvio.space_request|create',
  CompleteHalvioRequests: 'halvio.space_request|complete',

  CreateExternalConnection: 'halvio.external_connection|create',
  ReadExternalConnection: 'halvio.external_connection|read',
  AcceptExternalConnection: 'halvio.external_connection|accept',
  DeclineExternalConnection: 'halvio.external_connection|decline',
  AssociateExternalConnection: 'halvio.external_connection|associate',
  UpdateExternalConnection: 'halvio.external_connection|update',
  DeleteExternalConnection: 'halvio.external_connection|delete',
  CreateExternalConnectionAmendment: 'halvio.external_connection_amendment|create',
  ReadExternalConnectionAmendment: 'halvio.external_connection_amendment|read',
  AcceptExternalConnectionAmendment: 'halvio.external_connection_amendment|accept',
  RejectExternalConnectionAmendment: 'halvio.external_connection_amendment|reject',
  RetractExternalConnectionAmendment: 'halvio.external_connection_amendment|retract',
  CreateExternalConnectionMembership: 'halvio.external_connection_membership|create',
  ReadExternalConnectionMembership: 'halvio.external_connection_membership|read',
  DeleteExternalConnectionMembership: 'halvio.external_connection_membership|delete',

  IntegrationCatalogRead: 'halvio.integration_catalog|read',
  IntegrationCreate: 'halvio.integration|create',
  IntegrationRead: 'halvio.integration|read',
  IntegrationUpdate: 'halvio.integration|update',
  IntegrationDelete: 'halvio.integration|delete',
} as const;
export type Permission = TextOf<typeof Permission>;

/** A role that holds on one org, space or channel; the scope is a path that ends with its id. */
export interface ScopedRole {
  readonly scope: string;
  readonly role: { readonly permissions: readonly string[] };
}
