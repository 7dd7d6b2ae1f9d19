/** Two alerts with one `id` are the same. */
interface ConnectionAlert {
  readonly id: string;
  readonly externalConnectionId: string;
}

export interface ConnectionInvitationAlert extends ConnectionAlert {
  readonly messageType:
    'external-connection-initiated' | 'external-connection-associated' | 'external-connection-accepted';
  /** Who has chosen the org for the invitation. */
  readonly recipientName?: string;
}

export interface ConnectionChangeAlert extends ConnectionAlert {
  readonly messageType:
    | 'external-connection-setting-updated'
    | 'external-connection-amendment-proposed'
    | 'external-connection-amendment-rejected'
    | 'external-connection-memberships-changed';
}

declare module '@client/core/bus/service-bus' {
  interface BusEvents {
    OpenAdminPanel: void;
    /** This event and those below open the panel on one of its pages. */
    OpenOrgDetails: void;
    OpenTeammates: void;
    OpenSecurity: void;
    OpenAudit: void;
    OpenConnections: void;
    CloseAdminPanel: void;
    /** The person has been added to another org, or removed from one. */
    AddOrg: string;
    RemoveOrg: string;
    /** An app of the org was added, changed or removed. */
    IntegrationChanged: void;
    LoadUsersByIds: readonly string[];
    /** The page is about to leave the org, so a call has to end first. */
    OrgSwitchInitiated: void;
    /** What has happened to a connection with another org, for a card in the corner. */
    ShowExternalConnectionInvitationAlert: ConnectionInvitationAlert;
    ShowExternalConnectionEstablished: ConnectionAlert;
    ShowExternalConnectionAlert: ConnectionChangeAlert;
    ShowExternalConnectionDeclined: { readonly id: string; readonly orgName: string };
  }
}
