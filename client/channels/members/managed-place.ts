import { Signal } from '@angular/core';

import { PlaceMembers } from '@client/chat/members/place-members';
import { PlaceKind, PlaceRights } from '@client/chat/members/roles/role-rules';
import { RoleRequest } from '@client/core/api/chat/role-requests-api';
import { GroupReference } from '@client/core/records/chat-records';
import { User } from '@client/core/records/people-records';
import { MemberRole } from '@common/people/member-roles';

/**
 * A channel or space whose members page is open: who is there, what the signed-in person may do, and the ways to do
 * it. Toasts tell how each of them went; those that fail reject.
 */
export interface ManagedPlace {
  readonly kind: PlaceKind;
  readonly members: Signal<PlaceMembers>;
  readonly rights: Signal<PlaceRights>;
  openAddMembers(): void;
  removeMember(user: User): Promise<void>;
  setRole(userId: string, role: MemberRole): Promise<void>;
  /** Asks those who may change the role. */
  request(request: RoleRequest): Promise<void>;
  removeGroup(group: GroupReference): Promise<void>;
  setGroupRole(groupId: string, role: MemberRole): Promise<void>;
}
