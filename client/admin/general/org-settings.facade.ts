import { Service, inject } from '@angular/core';

import { OrgsApi } from '@client/core/api/orgs-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { Commands } from '@client/core/facade/commands';
import { pick, withEdits } from '@client/core/forms/field-changes';
import { replaceNewest } from '@client/core/http/replace-newest';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import {
  CallRoomCreatorGroup,
  EmojiUploadGroup,
  FileLibraryManagerGroup,
  ForceNotificationUserGroup,
  Org,
} from '@common/protocol/people-records';

type Ids = readonly string[];
export type OrgDetails = Required<Pick<Org, 'name' | 'titlesInChatDisplay' | 'profileFieldEditPolicy'>>;

/**
 * What admins change about the org. Each save sends the whole record, so they go out one after another, and each is
 * laid over what the service has by then. All reject after a failure, which a toast has told.
 */
@Service()
export class OrgSettingsFacade {
  private readonly api = inject(OrgsApi);
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);
  private readonly commands = new Commands(this.orgs.generation);

  updateOrg(changes: Partial<OrgDetails>): Promise<void> {
    return this.save(changes, 'Updated org', 'Failed to update org');
  }

  updateForceNotificationSettings(
    forceNotificationUserGroups: readonly ForceNotificationUserGroup[],
    forceNotificationUserIds: Ids,
    forceNotificationUserGroupIds: Ids,
  ): Promise<void> {
    const isSpecific = forceNotificationUserGroups.includes('SpecificUsers');
    return this.save(
      {
        forceNotificationUserGroups,
        forceNotificationUserIds: isSpecific ? forceNotificationUserIds : undefined,
        forceNotificationUserGroupIds: isSpecific ? forceNotificationUserGroupIds : undefined,
      },
      'Updated notification settings',
      'Failed to update notification settings',
    );
  }

  updateCallRoomCreatorSettings(
    callRoomCreatorGroups: readonly CallRoomCreatorGroup[],
    callRoomCreatorUserIds: Ids,
    callRoomCreatorUserGroupIds: Ids,
  ): Promise<void> {
    const isSpecific = callRoomCreatorGroups.includes('SpecificUsers');
    return this.save(
      {
        callRoomCreatorGroups,
        callRoomCreatorUserIds: isSpecific ? callRoomCreatorUserIds : undefined,
        callRoomCreatorUserGroupIds: isSpecific ? callRoomCreatorUserGroupIds : undefined,
      },
      'Updated call room settings',
      'Failed to update call room settings',
    );
  }

  /** Empty lists are sent as well, since the service wants them here. */
  updateFileLibraryManagerSettings(
    fileLibraryManagerGroups: readonly FileLibraryManagerGroup[],
    userIds: Ids = [],
    userGroupIds: Ids = [],
  ): Promise<void> {
    const isSpecific = fileLibraryManagerGroups.includes('SpecificUsers');
    return this.save(
      {
        fileLibraryManagerGroups,
        fileLibraryManagerUserIds: isSpecific ? userIds : [],
        fileLibraryManagerUserGroupIds: isSpecific ? userGroupIds : [],
      },
      'Updated Org Library settings',
      'Failed to update Org Library settings',
    );
  }

  updateEmojiUploadSettings(
    groupsThatCanUploadEmojis: EmojiUploadGroup,
    userIdsThatCanUploadEmojis: Ids,
    userGroupIdsThatCanUploadEmojis: Ids,
  ): Promise<void> {
    const isSpecific = groupsThatCanUploadEmojis === EmojiUploadGroup.OrgOwnersAdminsAndSpecificUsers;
    return this.save(
      {
        groupsThatCanUploadEmojis,
        userIdsThatCanUploadEmojis: isSpecific ? userIdsThatCanUploadEmojis : undefined,
        userGroupIdsThatCanUploadEmojis: isSpecific ? userGroupIdsThatCanUploadEmojis : undefined,
      },
      'Updated emoji upload settings',
      'Failed to update emoji upload settings',
    );
  }

  /** Takes a data URL. The new icon comes with an event, as it does for everybody. */
  async updateOrgLogo(orgId: string, imageData: string): Promise<void> {
    await this.auth.uploadOrgAvatar(orgId, imageData, false);
  }

  async removeOrgLogo(orgId: string): Promise<void> {
    await this.commands.run({
      send: () => this.api.removeOrgLogo(orgId),
      done: () => this.orgs.holdOrgChanges(orgId, { logoUrl: undefined, logoVersion: undefined }),
      success: 'Removed org logo',
      failure: 'Failed to remove org logo',
    });
  }

  private async save(changes: Partial<Org>, success: string, failure: string): Promise<void> {
    const org = this.orgs.currentOrg();
    if (org) {
      await this.commands.run({
        on: [org.id],
        send: (asSender) =>
          replaceNewest(
            () => asSender(() => this.api.getOrg(org.id)),
            (newest) => withEdits({ ...org, ...changes }, org, newest),
            (changed) => asSender(() => this.api.updateOrg(changed)),
          ),
        done: (saved) => this.orgs.holdOrgChanges(org.id, pick(saved, Object.keys(changes) as (keyof Org)[])),
        success,
        failure,
      });
    }
  }
}
