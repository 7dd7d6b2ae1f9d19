import { Service } from '@angular/core';

import { SpaceMembershipRole } from '@common/protocol/chat-enums';
import { Space } from '@common/protocol/chat-records';

import { FeatureApi } from '../feature-api';
import { path } from '../path';
import { Resource } from '../resource';
import { OPEN, WITH_ACCESS } from './chat-paths';

export interface NewSpace {
  readonly name: string;
  readonly purpose?: string;
  readonly iconColor?: number;
  readonly iconEmoji?: string;
  /** The cropped image in base64, in place of colour and emoji. */
  readonly iconImageData?: string;
  readonly isMandatory?: boolean;
  readonly autoMembership?: boolean;
}

/** The REST client of spaces, with their members and pictures. */
@Service()
export class SpacesApi extends FeatureApi {
  readonly spaces: Resource<Space, NewSpace> = this.registerCRUDMethods<Space>('v1/orgs/[org]/spaces', {
    get: { $filter: OPEN, $expand: WITH_ACCESS },
    getById: { $filter: OPEN, $expand: WITH_ACCESS },
  });

  archiveSpace(spaceId: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/spaces/${spaceId}/archive`, null);
  }

  addSpaceMembers(spaceId: string, userIdsToAdd: readonly string[]): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/spaces/${spaceId}/memberships`, { userIdsToAdd });
  }

  removeSpaceMember(spaceId: string, userId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/spaces/${spaceId}/memberships/${userId}`);
  }

  setSpaceMembershipRole(spaceId: string, userId: string, role: SpaceMembershipRole): Promise<unknown> {
    return this.put(path`v1/orgs/[org]/spaces/${spaceId}/memberships/${userId}/role`, { role });
  }

  assignSpaceUserGroups(spaceId: string, userGroupIds: readonly string[]): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/spaces/${spaceId}/userGroups`, { userGroupIds });
  }

  removeSpaceUserGroup(spaceId: string, userGroupId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/spaces/${spaceId}/userGroups/${userGroupId}`);
  }

  setSpaceUserGroupRole(spaceId: string, userGroupId: string, role: SpaceMembershipRole): Promise<unknown> {
    return this.put(path`v1/orgs/[org]/spaces/${spaceId}/userGroups/${userGroupId}/role`, { role });
  }

  /** An object URL, which the caller has to revoke. */
  getSpaceIcon(spaceId: string, version: number): Promise<string> {
    return this.getImage(path`v1/orgs/[org]/spaces/${spaceId}/icon?version=${version}`);
  }

  /** `imageData`: the cropped image in base64. */
  updateSpaceIcon(spaceId: string, imageData: string): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/spaces/${spaceId}/icon`, { imageData });
  }

  deleteSpaceIcon(spaceId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/spaces/${spaceId}/icon`);
  }
}
