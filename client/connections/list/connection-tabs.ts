import { ShownConnection } from '@client/orgs/org/connections/external-connection';
import { ExternalConnectionStatus } from '@common/protocol/org-records';

/** The connections with one status. */
export interface ConnectionTab {
  readonly alias: ExternalConnectionStatus;
  readonly label: string;
  readonly heading: string;
  readonly connections: readonly ShownConnection[];
}

const { Active, Pending, Inactive, Declined } = ExternalConnectionStatus;
const TABS = [
  { alias: Active, label: 'Active', heading: 'Connections' },
  { alias: Pending, label: 'Pending', heading: 'Pending requests' },
  { alias: Inactive, label: 'Inactive', heading: 'Inactive Connections' },
  { alias: Declined, label: 'Declined', heading: 'Declined Connections' },
] as const;

/** One tab for each status that any connection has. */
export const connectionTabs = (connections: readonly ShownConnection[]): ConnectionTab[] =>
  TABS.map((tab) => {
    const own = connections.filter(({ connectionStatus }) => connectionStatus === tab.alias);
    const label = tab.alias === Pending ? `${tab.label} (${own.length})` : tab.label;
    return { ...tab, label, connections: own };
  }).filter((tab) => tab.connections.length > 0);
