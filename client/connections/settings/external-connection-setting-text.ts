/*
 * Puts the settings of a connection into sentences, both as they stand and as a change from one
 * value to another. For a change, the text value is first turned into on or off by isOn, which
 * then picks the wording. The methods are static and keep no state, and sentences that name an org
 * take it from the external side of the connection.
 */
import { ExternalConnectionSetting } from '@common/protocol/connection-records';
import { ExternalConnection, ExternalConnectionGroupsThatCanJoin } from '@common/protocol/org-records';

type Named = Pick<ExternalConnection, 'externalOrg' | 'recipientOrgName'>;
type Connection = Named | undefined;

/** A setting and its new value, as the service writes them. */
export interface SettingChange {
  readonly setting: string;
  readonly newValue: string;
}

/**
 * Prefers the name of the external org's record and falls back to the recipient name, for a
 * connection that has no such record. Undefined if neither is there.
 */
const nameOf = (connection: Connection) => connection?.externalOrg?.name ?? connection?.recipientOrgName;

/**
 * The comparison is exact: "True" is on, while "true" or any unknown text is off. The groups
 * setting is on only for the Everyone value.
 */
export const isOn = ({ setting, newValue }: SettingChange): boolean =>
  newValue ===
  (setting === ExternalConnectionSetting.GroupsThatCanJoin
    ? ExternalConnectionGroupsThatCanJoin.Everyone
    : 'True');

/** The sentences about the settings of a connection, and about changes of them. */
export class ExternalConnectionSettingText {
  static getSettingChangedDescription(change: SettingChange, connection: Connection): string | undefined {
    const org = nameOf(connection) ?? '';
    const on = isOn(change);
    switch (change.setting) {
      case ExternalConnectionSetting.AllowDirectMessages:
        return `${on ? 'Allow' : 'Disallow'} direct messages between orgs`;
      case ExternalConnectionSetting.AllowFileUploads:
        return `${on ? 'Allow' : "Don't allow"} file uploads from ${org}`;
      case ExternalConnectionSetting.AllowNicknames:
        return `${on ? 'Allow' : "Don't allow"} nicknames to be visible across organizations`;
      case ExternalConnectionSetting.GroupsThatCanJoin:
        return on
          ? `Allow all members from ${org} to join`
          : `Only allow specific members from ${org} to join`;
      // The setting arrives as plain text, so an unknown one is possible; it yields undefined
      // instead of a misleading sentence.
      default:
        return undefined;
    }
  }

  /**
   * Without a name there is no sentence but empty text. With the name "Acme" and false it reads
   * "Only specific members from Acme can join this connection".
   */
  static getMembersSettingDescription(connection: Connection, allowsAll: boolean): string {
    const org = nameOf(connection);
    return org ? `${allowsAll ? 'All' : 'Only specific'} members from ${org} can join this connection` : '';
  }

  static getFileUploadsSettingDescription(connection: Connection, isAllowed: boolean): string {
    const org = nameOf(connection);
    return org ? `Members from ${org} ${isAllowed ? 'can' : 'cannot'} upload files` : '';
  }

  /**
   * Names no org, so a connection without any name still gets its sentence; only a missing
   * connection gives empty text.
   */
  static getDirectMessagesSettingDescription(connection: Connection, isAllowed: boolean): string {
    return connection
      ? `Members ${isAllowed ? 'can' : 'are not allowed to'} send direct messages across organizations`
      : '';
  }

  static getNicknamesSettingDescription(connection: Connection, areVisible: boolean): string {
    return connection
      ? `Nicknames are ${areVisible ? '' : 'not '}visible to members across organizations`
      : '';
  }
}
