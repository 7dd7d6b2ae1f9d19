import { Signal } from '@angular/core';

import { PlaceMembers } from '@client/chat/members/place-members';
import { PlaceKind, PlaceRights } from '@client/chat/members/roles/role-rules';
import { RoleRequest } from '@client/core/api/chat/role-requests-api';
import { MemberRole } from '@common/people/member-roles';
import { GroupReference } from '@common/protocol/chat-records';
import { User } from '@common/protocol/people-records';

/**
 * A channel or space whose members page is open: its members, the rights of the signed-in person, and the
 * commands. Each command shows its outcome in a toast, and rejects if it fails.
 */
export interface ManagedPlace {
  readonly kind: PlaceKind;
  readonly members: Signal<PlaceMembers>;
  readonly rights: Signal<PlaceRights>;
  openAddMembers(): void;
  removeMember(user: User): Promise<void>;
  setRole(userId: string, role: MemberRole): Promise<void>;
  /** Asks the people who may change the role to do it. */
  request(request: RoleRequest): Promise<void>;
  removeGroup(group: GroupReference): Promise<void>;
  setGroupRole(groupId: string, role: MemberRole): Promise<void>;
}
