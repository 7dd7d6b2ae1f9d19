import type { SecurityPolicy } from '@client/core/records/org-records';

import { isCount, isFlag, isIdList, isName, isOneOf, readFields, required } from '../core/fields';
import { badRequest } from '../core/http-error';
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

export function securityPolicyIn(body: unknown, current: SecurityPolicy): SecurityPolicy {
  const policy = {
    ...current,
    ...readFields(body, {
      mfaRequired: isFlag,
      mfaMethods: listOf('SmsOtp', 'Passkey', 'Totp'),
      inactivityRevokeMinutes: isCount,
      allowPassword: isFlag,
      allowGoogleOauth: isFlag,
      allowMicrosoftOauth: isFlag,
      allowSso: isFlag,
      hasGuestLoginOverrides: isFlag,
      allowPasswordForGuestUsers: isFlag,
      allowGoogleOauthForGuestUsers: isFlag,
      allowMicrosoftOauthForGuestUsers: isFlag,
      allowSsoForGuestUsers: isFlag,
      mobileAppInactivityTimeoutSeconds: isCount,
    }),
  };
  if (!policy.allowPassword && !policy.allowGoogleOauth && !policy.allowMicrosoftOauth && !policy.allowSso) {
    throw badRequest('Nobody could sign in any more.');
  }
  return policy;
}
