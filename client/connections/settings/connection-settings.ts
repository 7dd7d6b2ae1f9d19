/*
 * Describes the four settings of a connection as data, so that screens can list, explain and save
 * them without a case for each. An entry reads its value from a connection with isOn, words it
 * with describe, and hands a new value to its own command with save. The functions hold no state;
 * the connection and the commands come from the caller.
 */
import { ConnectionCommands } from '@client/orgs/org/connections/connection-commands';
import { DirectMessage_Outline, Group_Outline, Upload, User_Outline } from '@client/ui-kit/icons';
import { Icon } from '@client/ui-kit/icons/icon';
import { ExternalConnectionSetting } from '@common/protocol/connection-records';
import { ExternalConnection, ExternalConnectionGroupsThatCanJoin } from '@common/protocol/org-records';

import { ExternalConnectionSettingText } from './external-connection-setting-text';

/** One of the settings on which two orgs agree, as all screens show it. */
export interface ConnectionSetting {
  readonly setting: ExternalConnectionSetting;
  readonly icon: Icon;
  /** The name of its row among the settings. */
  readonly label: string;
  /** The name of a proposal that changes nothing else. */
  readonly title: string;
  /** The name of its switch in the log. */
  readonly switchLabel: string;
  /**
   * Reduces the stored value to on or off, also where the connection doesn't store a boolean.
   */
  readonly isOn: (connection: ExternalConnection) => boolean;
  /**
   * The value is passed separately from the connection, so a caller can also have a value worded
   * that the connection doesn't have.
   */
  readonly describe: (connection: ExternalConnection | undefined, isOn: boolean) => string;
  /**
   * Settles when the command does, so a caller can await it and handle a failure.
   */
  readonly save: (commands: ConnectionCommands, id: string, isOn: boolean) => Promise<void>;
}

/**
 * The order counts: the spec of the setting row picks the nicknames by index 3.
 */
export const CONNECTION_SETTINGS: readonly ConnectionSetting[] = [
  {
    setting: ExternalConnectionSetting.GroupsThatCanJoin,
    icon: Group_Outline,
    label: 'Members',
    title: 'Members',
    switchLabel: 'Allow all members to join',
    // The one setting stored as a choice of groups: on means Everyone, and any other value counts
    // as off.
    isOn: ({ groupsThatCanJoin }) => groupsThatCanJoin === ExternalConnectionGroupsThatCanJoin.Everyone,
    describe: ExternalConnectionSettingText.getMembersSettingDescription,
    save: (commands, id, isOn) => commands.updateExternalConnectionAllowAllMembers(id, isOn),
  },
  {
    setting: ExternalConnectionSetting.AllowDirectMessages,
    icon: DirectMessage_Outline,
    label: 'Direct messages',
    title: 'Allow direct messages',
    switchLabel: 'Allow direct messages',
    isOn: ({ allowDirectMessages }) => allowDirectMessages,
    describe: ExternalConnectionSettingText.getDirectMessagesSettingDescription,
    save: (commands, id, isOn) => commands.updateExternalConnectionAllowDirectMessages(id, isOn),
  },
  {
    setting: ExternalConnectionSetting.AllowFileUploads,
    icon: Upload,
    label: 'Allow file uploads',
    title: 'Allow file uploads',
    switchLabel: 'Allow file uploads',
    isOn: ({ allowFileUploads }) => allowFileUploads,
    describe: ExternalConnectionSettingText.getFileUploadsSettingDescription,
    save: (commands, id, isOn) => commands.updateExternalConnectionAllowFileUploads(id, isOn),
  },
  {
    setting: ExternalConnectionSetting.AllowNicknames,
    icon: User_Outline,
    label: 'Allow nicknames',
    title: 'Allow nicknames',
    switchLabel: 'Allow nicknames',
    isOn: ({ allowNicknames }) => allowNicknames,
    describe: ExternalConnectionSettingText.getNicknamesSettingDescription,
    save: (commands, id, isOn) => commands.updateExternalConnectionAllowNicknames(id, isOn),
  },
];
