import { Service } from '@angular/core';

import { FeatureApi } from '@client/core/api/feature-api';
import { path } from '@client/core/api/path';
import { UserGroupAssignment } from '@common/protocol/group-access-records';

/** The REST client of the channels and spaces that a group gives access to. */
@Service()
export class GroupAccessApi extends FeatureApi {
  getUserGroupAssignments(userGroupId: string): Promise<UserGroupAssignment[]> {
    return this.get(path`v1/orgs/[org]/userGroups/${userGroupId}/assignments`);
  }
}
