import { Component, computed, inject, input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { FormField, form, validate } from '@angular/forms/signals';

import { pauseForTyping } from '@client/chat/channel-details/place-name';
import { Features } from '@client/core/features/features';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { Autosave } from '@client/core/forms/autosave';
import {
  CallRoomCreatorGroup,
  FileLibraryManagerGroup,
  ForceNotificationUserGroup,
  Org,
  ProfileExtraField,
  ProfileFieldEditPolicy,
} from '@client/core/records/people-records';
import '@client/orgs/admin/admin-pages';
import { ListStateComponent } from '@client/orgs/admin/list-state.component';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { SampleMessageComponent } from '@client/orgs/sample-message/sample-message.component';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { Choice, ChoiceListComponent } from '@client/ui-kit/choice-list/choice-list.component';
import { LoadedComponentComponent } from '@client/ui-kit/commands/loaded-component.component';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { IconComponent, Settings_Filled } from '@client/ui-kit/icons';

import { OrgLogoUploadComponent } from './org-logo-upload.component';
import { OrgDetails, OrgSettingsFacade } from './org-settings.facade';
import { PrincipalChoice, PrincipalSettingComponent } from './principal-setting.component';

const TITLES: readonly Choice<ProfileExtraField>[] = [
  { value: 'None', label: 'None' },
  { value: 'JobTitle', label: 'Job Titles' },
  { value: 'Location', label: 'Location' },
];
const EXAMPLES: Partial<Record<ProfileExtraField, string>> = {
  JobTitle: 'M.D. F.A.C.S.',
  Location: 'New York, NY',
};
const EDITORS: readonly Choice<ProfileFieldEditPolicy>[] = [
  { value: 'User', label: 'Users only' },
  { value: 'UserAndOrgOwnersAdmins', label: 'Users and Org Owners' },
  { value: 'OrgOwnersAdminsOnly', label: 'Org Owners only' },
];

const OWNERS: Choice<'OrgOwners'> = { value: 'OrgOwners', label: 'Organization Owners' };
const ADMINS: Choice<'OrgAdmins'> = { value: 'OrgAdmins', label: 'Organization Admins' };
const MEMBERS: Choice<'Members'> = { value: 'Members', label: 'Members' };
const SPECIFIC: Choice<'SpecificUsers'> = { value: 'SpecificUsers', label: 'Specific Users' };

const ROOM_CREATORS: readonly Choice<CallRoomCreatorGroup>[] = [OWNERS, ADMINS, MEMBERS, SPECIFIC];
const LIBRARY_MANAGERS: readonly Choice<FileLibraryManagerGroup>[] = [MEMBERS, SPECIFIC];
/** They manage the library in any case, so they are no choice. */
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

const detailsOf = ({
  name,
  titlesInChatDisplay = 'None',
  profileFieldEditPolicy = 'User',
}: Pick<Org, keyof OrgDetails>): OrgDetails => ({ name, titlesInChatDisplay, profileFieldEditPolicy });

/** The page with what an org is called, how its people show, and who may do what in it. */
@Component({
  selector: 'halvio-org-details',
  imports: [
    ChoiceListComponent,
    FormField,
    FormsModule,
    IconComponent,
    InputFieldDirective,
    ListStateComponent,
    LoadedComponentComponent,
    OrgLogoUploadComponent,
    PrincipalSettingComponent,
    SampleMessageComponent,
  ],
  templateUrl: './org-details.component.html',
  styleUrl: '../settings-page.scss',
})
export class OrgDetailsComponent {
  /** Pixels up to the window's edge, where the scroll bar stands. */
  readonly rightSideBuffer = input.required<number>();

  protected readonly orgs = inject(OrgsFacade);
  private readonly settings = inject(OrgSettingsFacade);
  private readonly users = inject(UsersFacade);
  private readonly flags = inject(LaunchDarklyFacade);
  protected readonly sections = inject(Features).at('orgDetails');
  protected readonly icons = { Settings_Filled };

  protected readonly titles = TITLES;
  protected readonly editors = EDITORS;
  protected readonly roomCreators = ROOM_CREATORS;
  protected readonly libraryManagers = LIBRARY_MANAGERS;
  protected readonly notifiers = NOTIFIERS;

  protected readonly org = this.orgs.currentOrg;
  protected readonly members = computed(() =>
    this.users.internalUsers().filter(({ isGuestUser, isConnectedUser }) => !isGuestUser && !isConnectedUser),
  );

  private readonly saved: Autosave<OrgDetails> = new Autosave<OrgDetails>({
    blank: detailsOf({ name: '' }),
    stored: () => {
      const org = this.org();
      return org && detailsOf(org);
    },
    save: (changes) => this.settings.updateOrg(changes),
    pause: pauseForTyping,
    invalid: (): readonly 'name'[] => (this.fields.name().invalid() ? ['name'] : []),
  });
  protected readonly fields = form(this.saved.values, (path) =>
    validate(path.name, ({ value }) => (value().trim() ? undefined : { kind: 'required' })),
  );
  protected readonly exampleBadge = computed(() => EXAMPLES[this.saved.values().titlesInChatDisplay]);

  private readonly hasCalls = this.flags.hasFlag(FeatureFlag.EnableCalls);
  private readonly hasRooms = this.flags.hasFlag(FeatureFlag.EnableCallRooms);
  private readonly hasLibrary = this.flags.hasFlag(FeatureFlag.EnableFileLibrary);

  protected readonly callRoomCreators = computed((): PrincipalChoice<CallRoomCreatorGroup> | undefined => {
    const stored = this.orgs.callRoomCreatorSettings();
    return stored && this.hasCalls() && this.hasRooms()
      ? {
          groups: stored.callRoomCreatorGroups,
          userIds: stored.callRoomCreatorUserIds,
          userGroupIds: stored.callRoomCreatorUserGroupIds,
        }
      : undefined;
  });
  protected readonly libraryKeepers = computed((): PrincipalChoice<FileLibraryManagerGroup> | undefined => {
    const stored = this.orgs.fileLibraryManagerSettings();
    return stored && this.hasLibrary()
      ? {
          groups: stored.fileLibraryManagerGroups.filter((group) => !ALWAYS_MANAGERS.includes(group)),
          userIds: stored.fileLibraryManagerUserIds,
          userGroupIds: stored.fileLibraryManagerUserGroupIds,
        }
      : undefined;
  });
  protected readonly forcedNotifiers = computed(
    (): PrincipalChoice<ForceNotificationUserGroup> | undefined => {
      const stored = this.orgs.forceNotificationSettings();
      return (
        stored && {
          groups: stored.forceNotificationUserGroups,
          userIds: stored.forceNotificationUserIds,
          userGroupIds: stored.forceNotificationUserGroupIds,
        }
      );
    },
  );

  constructor() {
    void this.users.loadAllUsers();
  }

  protected readonly saveRoomCreators = (choice: PrincipalChoice<CallRoomCreatorGroup>) =>
    this.settings.updateCallRoomCreatorSettings(choice.groups, choice.userIds, choice.userGroupIds);
  protected readonly saveLibraryManagers = (choice: PrincipalChoice<FileLibraryManagerGroup>) =>
    this.settings.updateFileLibraryManagerSettings(
      [...ALWAYS_MANAGERS, ...choice.groups],
      choice.userIds,
      choice.userGroupIds,
    );
  protected readonly saveNotifiers = (choice: PrincipalChoice<ForceNotificationUserGroup>) =>
    this.settings.updateForceNotificationSettings(choice.groups, choice.userIds, choice.userGroupIds);

  protected chooseTitles([titlesInChatDisplay = 'None']: readonly ProfileExtraField[]): void {
    this.fields.titlesInChatDisplay().value.set(titlesInChatDisplay);
  }

  protected chooseEditors([profileFieldEditPolicy = 'User']: readonly ProfileFieldEditPolicy[]): void {
    this.fields.profileFieldEditPolicy().value.set(profileFieldEditPolicy);
  }
}
