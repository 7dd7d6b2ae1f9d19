import { Signal } from '@angular/core';

import { PlaceMembers } from '@client/chat/members/place-members';
import { PlaceKind, PlaceRights } from '@client/chat/members/roles/role-rules';
import { RoleRequest } from '@client/core/api/chat/role-requests-api';
import { MemberRole } from '@common/people/member-roles';
import { GroupReference } from '@common/protocol/chat-records';
import { User } from '@common/protocol/people-records';

/** A channel or space whose members page is open. */
export interface ManagedPlace {
  readonly kind: PlaceKind;
  readonly members: Signal<PlaceMembers>;
  readonly rights: Signal<PlaceRights>;
  openAddMembers(): void;
  // The commands get the id of the place first. Each shows its outcome in a toast, and rejects if it fails.
  readonly removeMember: (placeId: string, user: User) => Promise<void>;
  readonly setRole: (placeId: string, userId: string, role: MemberRole) => Promise<void>;
  /** Asks the people who may change the role to do it. */
  readonly request: (placeId: string, request: RoleRequest) => Promise<void>;
  readonly removeGroup: (placeId: string, group: GroupReference) => Promise<void>;
  readonly setGroupRole: (placeId: string, groupId: string, role: MemberRole) => Promise<void>;
}
