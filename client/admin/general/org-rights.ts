import { Signal, computed, inject } from '@angular/core';

import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { OrgUser } from '@client/orgs/users/org-user';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { Choice } from '@client/ui-kit/choice-list/choice-list.component';
import { isOutsider } from '@common/people/is-outsider';
import {
  CallRoomCreatorGroup,
  FileLibraryManagerGroup,
  ForceNotificationUserGroup,
} from '@common/protocol/people-records';

import { OrgSettingsFacade } from './org-settings.facade';
import { PrincipalChoice } from './principal-setting.component';

/** A right that only some people of the org have. */
export interface OrgRight<Group extends string = string> {
  readonly label: string;
  readonly description?: string;
  readonly pickerLabel: string;
  readonly choices: readonly Choice<Group>[];
  readonly isRequired?: boolean;
  /** The people who can be picked; by default everybody in the org. */
  readonly users?: Signal<readonly OrgUser[]>;
  readonly stored: PrincipalChoice<Group>;
  save(choice: PrincipalChoice<Group>): Promise<void>;
}

const OWNERS: Choice<'OrgOwners'> = { value: 'OrgOwners', label: 'Organization Owners' };
const ADMINS: Choice<'OrgAdmins'> = { value: 'OrgAdmins', label: 'Organization Admins' };
const MEMBERS: Choice<'Members'> = { value: 'Members', label: 'Members' };
const SPECIFIC: Choice<'SpecificUsers'> = { value: 'SpecificUsers', label: 'Specific Users' };

const ROOM_CREATORS: readonly Choice<CallRoomCreatorGroup>[] = [OWNERS, ADMINS, MEMBERS, SPECIFIC];
const LIBRARY_MANAGERS: readonly Choice<FileLibraryManagerGroup>[] = [MEMBERS, SPECIFIC];
/** Owners and admins manage the library in any case, so they can't be chosen. */
const ALWAYS_MANAGERS: readonly FileLibraryManagerGroup[] = ['OrgOwners', 'OrgAdmins'];
const NOTIFIERS: readonly Choice<ForceNotificationUserGroup>[] = [
  OWNERS,
  ADMINS,
  { value: 'ChannelOwners', label: 'Channel Owners' },
  MEMBERS,
  { value: 'GuestUsers', label: 'Guest Users' },
  { value: 'ConnectedUsers', label: 'Connected Users' },
  SPECIFIC,
];

/**
 * The rights that admins give in the current org. Those of features that it doesn't have are left out. Call it in a
 * field.
 */
export function orgRights(): Signal<readonly OrgRight[]> {
  const orgs = inject(OrgsFacade);
  const settings = inject(OrgSettingsFacade);
  const users = inject(UsersFacade);
  const flags = inject(LaunchDarklyFacade);
  const hasCalls = flags.hasFlag(FeatureFlag.EnableCalls);
  const hasRooms = flags.hasFlag(FeatureFlag.EnableCallRooms);
  const hasLibrary = flags.hasFlag(FeatureFlag.EnableFileLibrary);
  const members = computed(() => users.internalUsers().filter((user) => !isOutsider(user)));

  const roomCreation = computed((): OrgRight<CallRoomCreatorGroup> | undefined => {
    const stored = orgs.callRoomCreatorSettings();
    return stored && hasCalls() && hasRooms()
      ? {
          label: 'Who can create call rooms',
          description:
            'People see and can join the rooms they have access to. This controls who can create new ones.',
          pickerLabel: 'Select people or groups who can create call rooms',
          choices: ROOM_CREATORS,
          isRequired: true,
          users: members,
          stored: {
            groups: stored.callRoomCreatorGroups,
            userIds: stored.callRoomCreatorUserIds,
            userGroupIds: stored.callRoomCreatorUserGroupIds,
          },
          save: ({ groups, userIds, userGroupIds }) =>
            settings.updateCallRoomCreatorSettings(groups, userIds, userGroupIds),
        }
      : undefined;
  });
  const libraryManagement = computed((): OrgRight<FileLibraryManagerGroup> | undefined => {
    const stored = orgs.fileLibraryManagerSettings();
    return stored && hasLibrary()
      ? {
          label: 'Who can manage the Org Library',
          description:
            'Everyone in the organization can view and download library files. Organization Owners and Admins can always manage it.',
          pickerLabel: 'Select people or groups who can manage the Org Library',
          choices: LIBRARY_MANAGERS,
          users: members,
          stored: {
            groups: stored.fileLibraryManagerGroups.filter((group) => !ALWAYS_MANAGERS.includes(group)),
            userIds: stored.fileLibraryManagerUserIds,
            userGroupIds: stored.fileLibraryManagerUserGroupIds,
          },
          save: ({ groups, userIds, userGroupIds }) =>
            settings.updateFileLibraryManagerSettings([...ALWAYS_MANAGERS, ...groups], userIds, userGroupIds),
        }
      : undefined;
  });
  const forcedNotification = computed((): OrgRight<ForceNotificationUserGroup> | undefined => {
    const stored = orgs.forceNotificationSettings();
    return (
      stored && {
        label: 'Who can notify outside active hours',
        pickerLabel: 'Select people or groups who can force notify',
        choices: NOTIFIERS,
        stored: {
          groups: stored.forceNotificationUserGroups,
          userIds: stored.forceNotificationUserIds,
          userGroupIds: stored.forceNotificationUserGroupIds,
        },
        save: ({ groups, userIds, userGroupIds }) =>
          settings.updateForceNotificationSettings(groups, userIds, userGroupIds),
      }
    );
  });

  return computed(() =>
    [roomCreation(), libraryManagement(), forcedNotification()].flatMap((right): OrgRight[] =>
      right ? [right] : [],
    ),
  );
}
