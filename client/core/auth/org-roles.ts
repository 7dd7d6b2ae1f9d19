import { Service, computed, inject, signal } from '@angular/core';

import { AuthMember } from '@common/protocol/auth-records';
import { Roles } from '@common/protocol/people-records';

import { UserApi } from '../api/user-api';
import { Generation } from '../facade/generation';
import { Loader } from '../facade/loader';
import { SessionStore } from '../session/session-store';

type MemberRoles = AuthMember['roles'];

/**
 * The roles that the person has in the org they are in. The session names those at home; in an org that they
 * visit, their user record there does.
 */
@Service()
export class OrgRoles {
  private readonly api = inject(UserApi);
  private readonly session = inject(SessionStore);
  private readonly guest = signal<{ readonly id: string; readonly roles: MemberRoles } | undefined>(
    undefined,
  );

  private readonly users = new Loader(
    {
      read: ([id = '']: readonly string[]) => this.api.getUser(id),
      write: ({ roles = [] }, [id = '']) =>
        this.guest.set({ id, roles: roles.map(({ role }) => ({ role_id: role })) }),
    },
    // Needs no reset at a switch of orgs: roles are read together with the permissions, and the answer names the user.
    new Generation(),
  );

  readonly roles = computed((): MemberRoles | undefined => {
    const guestId = this.session.connectedUserId();
    if (!guestId) {
      return this.session.user()?.roles;
    }
    const guest = this.guest();
    return guest?.id === guestId ? guest.roles : undefined;
  });
  readonly isOwner = computed(() => this.has(Roles.OrgOwner));
  readonly isOwnerOrAdmin = computed(() => this.has(Roles.OrgOwner) || this.has(Roles.OrgAdmin));

  readonly load = async (): Promise<void> => {
    const id = this.session.connectedUserId();
    if (id) {
      await this.users.refresh(id);
    }
  };

  private has(role: Roles): boolean {
    return this.roles()?.some(({ role_id }) => role_id === role) ?? false;
  }
}
