import { Service, computed, inject, signal } from '@angular/core';

import { UserApi } from '../api/user-api';
import { Retries } from '../facade/retries';
import { AuthMember } from '../records/auth-records';
import { Roles } from '../records/people-records';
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
  private readonly retries = new Retries();
  private readonly visitor = signal<{ readonly id: string; readonly roles: MemberRoles } | undefined>(
    undefined,
  );

  readonly roles = computed((): MemberRoles | undefined => {
    const visitorId = this.session.connectedUserId();
    if (!visitorId) {
      return this.session.user()?.roles;
    }
    const visitor = this.visitor();
    return visitor?.id === visitorId ? visitor.roles : undefined;
  });
  readonly isOwner = computed(() => this.has(Roles.OrgOwner));
  readonly isOwnerOrAdmin = computed(() => this.has(Roles.OrgOwner) || this.has(Roles.OrgAdmin));

  readonly load = async (): Promise<void> => {
    const id = this.session.connectedUserId();
    if (!id) {
      return;
    }
    try {
      const { roles = [] } = await this.api.getUser(id);
      this.visitor.set({ id, roles: roles.map(({ role }) => ({ role_id: role })) });
      this.retries.end();
    } catch (error) {
      this.retries.after(error, this.load);
    }
  };

  private has(role: Roles): boolean {
    return this.roles()?.some(({ role_id }) => role_id === role) ?? false;
  }
}
