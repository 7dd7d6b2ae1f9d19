import type { SecurityPolicy } from '@common/protocol/org-records';

import {
  isCount,
  isFlag,
  isIdList,
  isName,
  isOneOf,
  readAllFields,
  readFields,
  required,
} from '../core/fields';
import { OrgSettings } from './orgs';

const listOf =
  <const T extends string>(...texts: readonly T[]) =>
  (value: unknown): value is readonly T[] =>
    Array.isArray(value) && value.every((one) => texts.includes(one));

const managers = listOf('OrgOwners', 'OrgAdmins', 'Members', 'SpecificUsers');

/** The settings that an admin can change. Clients send the whole org, so a missing list is empty. */
export function orgSettingsIn(body: unknown): Partial<OrgSettings> {
  const fields = readFields(body, {
    name: isName,
    titlesInChatDisplay: isOneOf('None', 'JobTitle', 'Location'),
    profileFieldEditPolicy: isOneOf('User', 'UserAndOrgOwnersAdmins', 'OrgOwnersAdminsOnly'),
    forceNotificationUserGroups: listOf(
      'OrgOwners',
      'OrgAdmins',
      'ChannelOwners',
      'Members',
      'GuestUsers',
      'ConnectedUsers',
      'SpecificUsers',
    ),
    forceNotificationUserIds: isIdList,
    forceNotificationUserGroupIds: isIdList,
    callRoomCreatorGroups: managers,
    callRoomCreatorUserIds: isIdList,
    callRoomCreatorUserGroupIds: isIdList,
    fileLibraryManagerGroups: managers,
    fileLibraryManagerUserIds: isIdList,
    fileLibraryManagerUserGroupIds: isIdList,
    groupsThatCanUploadEmojis: isOneOf('OrgOwnersAdminsOnly', 'Everyone', 'OrgOwnersAdminsAndSpecificUsers'),
    userIdsThatCanUploadEmojis: isIdList,
    userGroupIdsThatCanUploadEmojis: isIdList,
  });
  return { ...fields, name: required(fields.name, 'name').trim() };
}

/** A whole policy. The rules for guests are there only if they differ from those for everybody. */
export const securityPolicyIn = (body: unknown): SecurityPolicy => ({
  ...readAllFields(body, {
    mfaRequired: isFlag,
    mfaMethods: listOf('SmsOtp', 'Passkey', 'Totp'),
    inactivityRevokeMinutes: isCount,
    allowPassword: isFlag,
    allowGoogleOauth: isFlag,
    allowMicrosoftOauth: isFlag,
    allowSso: isFlag,
    hasGuestLoginOverrides: isFlag,
    mobileAppInactivityTimeoutSeconds: isCount,
  }),
  ...readFields(body, {
    allowPasswordForGuestUsers: isFlag,
    allowGoogleOauthForGuestUsers: isFlag,
    allowMicrosoftOauthForGuestUsers: isFlag,
    allowSsoForGuestUsers: isFlag,
  }),
});
