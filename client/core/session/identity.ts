import { Service, computed, inject } from '@angular/core';

import { JwtUtils } from '../utils/web/jwt-utils';
import { SessionStore } from './session-store';

/** Who is signed in, and in which org. A guest in a connected org has an id of their own there. */
@Service()
export class Identity {
  private readonly session = inject(SessionStore);
  private readonly metadata = computed(() => this.session.user()?.trusted_metadata);

  readonly userId = computed(() => this.session.connectedUserId() ?? this.metadata()?.user_id);
  readonly orgId = computed(() => this.session.guestOrgId() ?? this.metadata()?.org_id);
  readonly primaryOrgId = computed(() => this.session.organization()?.trusted_metadata.org_id ?? '');
  readonly email = computed(() => this.session.user()?.email_address);
  readonly personId = computed(() => JwtUtils.getPersonId(this.session.sessionToken()));

  /** The authentication vendor's ids of the person and the org. */
  readonly stytchMemberId = computed(() => this.session.user()?.member_id);
  readonly stytchOrgId = computed(() => this.session.user()?.organization_id);
}
