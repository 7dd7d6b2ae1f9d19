import { sortByText } from '@client/core/utils/sorting';
import { OrgUser } from '@client/orgs/users/org-user';
import { personNames } from '@client/orgs/users/person-fields';
import { holdsWords, searchWords } from '@client/ui-kit/mentions/search-words';
import { MemberRole } from '@common/people/member-roles';
import { ChatMembership } from '@common/protocol/chat-records';
import { ExternalConnection } from '@common/protocol/org-records';
import { UserType } from '@common/protocol/people-records';

import { ChatSectionUtils } from '../../screen-state/chat-section-utils';
import { isLive } from '../../store/members/members';

/** A member as the panel beside a conversation lists them. */
export interface PanelMember {
  readonly id: string;
  /** Undefined while the record loads, and for deleted people. */
  readonly user: OrgUser | undefined;
  readonly displayName: string;
  readonly role: MemberRole;
  readonly isDeleted: boolean;
  /** Undefined for bots and deleted people, and if the display name is the address already. */
  readonly email: string | undefined;
  readonly canDM: boolean;
}

interface People {
  readonly me: OrgUser | undefined;
  readonly users: ReadonlyMap<string, OrgUser>;
  readonly connections: readonly ExternalConnection[];
}

/** The members who haven't left, by name. */
export function panelMembers(
  memberships: readonly ChatMembership[] | undefined,
  { me, users, connections }: People,
): readonly PanelMember[] {
  if (!me || !memberships) {
    return [];
  }
  const members = memberships.filter(isLive).map(({ user: { id }, role }): PanelMember => {
    const user = users.get(id);
    const isDeleted = !user?.status || user.status === 'deleted';
    const { displayName = '', email, userType } = user ?? {};
    return {
      id,
      user,
      displayName: isDeleted ? 'Deleted User' : displayName,
      role,
      isDeleted,
      email: isDeleted || userType === UserType.IntegrationBot || email === displayName ? undefined : email,
      canDM: ChatSectionUtils.canSendUserDM(me, user, connections),
    };
  });
  return sortByText(members, 'displayName', false);
}

/** The members whose name or job title contains the text. */
export function withWords(members: readonly PanelMember[], text: string): readonly PanelMember[] {
  const words = searchWords(text);
  return words.length
    ? members.filter(({ user }) => holdsWords(words, ...personNames(user), user?.jobTitle))
    : members;
}
