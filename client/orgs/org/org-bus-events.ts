/** Events of the org area. */
export const OrgBusEvents = {
  OpenAdminPanel: 'OpenAdminPanel',
  CloseAdminPanel: 'CloseAdminPanel',
  /** The person has been added to another org, or removed from one. */
  AddOrg: 'AddOrg',
  RemoveOrg: 'RemoveOrg',
  LoadUsersByIds: 'LoadUsersByIds',
  /** The page is about to leave the org; a call must not go with it. */
  OrgSwitchInitiated: 'OrgSwitchInitiated',
} as const;

declare module '@client/core/bus/service-bus' {
  interface BusEvents {
    OpenAdminPanel: void;
    CloseAdminPanel: void;
    AddOrg: string;
    RemoveOrg: string;
    LoadUsersByIds: readonly string[];
    OrgSwitchInitiated: void;
  }
}
