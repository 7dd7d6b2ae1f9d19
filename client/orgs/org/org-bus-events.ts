/** Events of the org area. */
export const OrgBusEvents = {
  OpenAdminPanel: 'OpenAdminPanel',
  /** These open the panel on one of its pages. */
  OpenOrgDetails: 'OpenOrgDetails',
  OpenTeammates: 'OpenTeammates',
  OpenSecurity: 'OpenSecurity',
  OpenConnections: 'OpenConnections',
  CloseAdminPanel: 'CloseAdminPanel',
  /** The person has been added to another org, or removed from one. */
  AddOrg: 'AddOrg',
  RemoveOrg: 'RemoveOrg',
  /** An app of the org was added, changed or removed. */
  IntegrationChanged: 'IntegrationChanged',
  LoadUsersByIds: 'LoadUsersByIds',
  /** The page is about to leave the org, so a call has to end first. */
  OrgSwitchInitiated: 'OrgSwitchInitiated',
} as const;

declare module '@client/core/bus/service-bus' {
  interface BusEvents {
    OpenAdminPanel: void;
    OpenOrgDetails: void;
    OpenTeammates: void;
    OpenSecurity: void;
    OpenConnections: void;
    CloseAdminPanel: void;
    AddOrg: string;
    RemoveOrg: string;
    IntegrationChanged: void;
    LoadUsersByIds: readonly string[];
    OrgSwitchInitiated: void;
  }
}
