import { AcceptExternalConnectionRequest } from '@common/protocol/connection-records';
import { ExternalConnection, ExternalConnectionGroupsThatCanJoin } from '@common/protocol/org-records';

const { Everyone, SpecificUsers } = ExternalConnectionGroupsThatCanJoin;

/** The settings of a connection as switches. */
export interface Terms {
  readonly allowDirectMessages: boolean;
  readonly allowFileUploads: boolean;
  readonly allowNicknames: boolean;
  readonly allowAllMembersToJoin: boolean;
}

export const termsOf = (connection: ExternalConnection): Terms => ({
  allowDirectMessages: connection.allowDirectMessages,
  allowFileUploads: connection.allowFileUploads,
  allowNicknames: connection.allowNicknames,
  allowAllMembersToJoin: connection.groupsThatCanJoin === Everyone,
});

export const acceptanceOf = ({
  allowAllMembersToJoin,
  ...terms
}: Terms): AcceptExternalConnectionRequest => ({
  ...terms,
  groupsThatCanJoin: allowAllMembersToJoin ? Everyone : SpecificUsers,
});
