import { Service, inject } from '@angular/core';

import { MentionMatch } from '@client/ui-kit/mentions/mention-match';
import { User, UserGroup } from '@common/protocol/people-records';

import { UserGroupUtils } from '../groups/user-group-utils';
import { OrgsFacade } from '../org/orgs.facade';
import { UsersFacade } from '../users/users.facade';
import { Principal } from './principal';

/** How the org's people and groups show in pickers and mentions, with their present pictures. */
@Service()
export class PrincipalMatches {
  private readonly avatars = inject(UsersFacade).identityAvatarMap;
  private readonly connectedOrgOf = inject(OrgsFacade).resolveConnectedOrg;

  readonly ofUser = (user: User): MentionMatch =>
    UserGroupUtils.userToMentionMatch(user, this.avatars().get(user.id));

  readonly ofGroup = (group: UserGroup): MentionMatch =>
    UserGroupUtils.userGroupToMentionMatch(
      group,
      this.connectedOrgOf(group.name, group.derivedFromExternalOrgId),
    );

  readonly of = (principal: Principal): MentionMatch =>
    principal.kind === 'Group' ? this.ofGroup(principal.group) : this.ofUser(principal.user);
}
