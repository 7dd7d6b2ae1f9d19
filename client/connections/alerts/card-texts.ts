/*
 * Chooses the wording of the connection cards from the type of message and the names involved.
 * Both functions are pure and keep nothing, so cards can call them inside a computed and get a
 * fuller text once a name is known. Until then a missing name is an empty string within the
 * sentence. Neither switch has a default: under strict null checks a new message type doesn't
 * compile until it has its own case.
 */
import { ConnectionChangeAlert, ConnectionInvitationAlert } from '@client/orgs/org/org-bus-events';
import { ExternalConnection } from '@common/protocol/org-records';

/** What a card says, and what its button is called. */
export interface CardText {
  readonly heading: string;
  readonly text: string;
  /**
   * The label of the button only. What a click does is decided by the card that shows the text.
   */
  readonly action: string;
}

/**
 * Just the fields that the sentences use, so a caller needn't have a whole connection at hand.
 */
type Invitation = Pick<ExternalConnection, 'org' | 'externalOrg' | 'recipientOrgName' | 'recipientEmail'>;

export function invitationText(
  messageType: ConnectionInvitationAlert['messageType'],
  connection: Invitation | undefined,
  recipientName: string | undefined,
): CardText {
  const host = connection?.org.name ?? '';
  const invited = connection?.externalOrg?.name ?? '';
  switch (messageType) {
    case 'external-connection-initiated':
      return {
        heading: "You've been invited to connect",
        text: `${host} wants to connect with ${connection?.recipientOrgName ?? ''}`,
        action: 'View Request',
      };
    // The person is called by name, or by the invited email address if there is no name. The ||
    // lets an empty name fall through to the address as well, which ?? would not.
    case 'external-connection-associated':
      return {
        heading: `${host} needs approval to connect`,
        text: `${recipientName || (connection?.recipientEmail ?? '')} selected ${invited} to connect with ${host}. An admin needs to approve this request.`,
        action: 'View Request',
      };
    case 'external-connection-accepted':
      return {
        heading: `${invited} has accepted your request`,
        text: `${invited} approved the connection. Review any changes before finalizing the connection.`,
        action: 'Review & Accept',
      };
  }
}

/**
 * Takes the name of the other org ready made, since which side is the other one depends on who is
 * looking. The caller works that out.
 */
export function changeText(messageType: ConnectionChangeAlert['messageType'], otherOrg: string): CardText {
  switch (messageType) {
    case 'external-connection-setting-updated':
      return {
        heading: 'Your Connection Has Changed',
        text: `${otherOrg} has updated the connection settings. Some permissions may have changed.`,
        action: 'View Connection',
      };
    case 'external-connection-amendment-proposed':
      return {
        heading: 'Connection Updated',
        text: `${otherOrg} has proposed a change to your connection. Review and approve before it takes effect.`,
        action: 'Review Update',
      };
    case 'external-connection-amendment-rejected':
      return {
        heading: 'Connection Updated',
        text: `A change to your connection with ${otherOrg} was denied`,
        action: 'View Update',
      };
    case 'external-connection-memberships-changed':
      return {
        heading: 'Connection Memberships Updated',
        text: `${otherOrg} has updated the connection memberships.`,
        action: 'View Connection',
      };
  }
}
