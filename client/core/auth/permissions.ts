import { Service, Signal, computed, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { patchState, signalState } from '@ngrx/signals';
import { merge } from 'rxjs';

import { Permission, ScopedRole } from '@common/protocol/permission';

import { UserApi } from '../api/user-api';
import { AuthBusEvents } from '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';
import { Generation } from '../facade/generation';
import { Loader } from '../facade/loader';
import { AskedAhead } from '../http/asked-ahead';
import { isTransientFailure } from '../http/http-errors';
import { LoggerService } from '../logging/logger.service';
import { Identity } from '../session/identity';
import { SessionStore } from '../session/session-store';
import { OrgRoles } from './org-roles';

const PERMISSION_RETRY_DELAYS_MS = [1000, 2000, 4000];

const UUIDS = /[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}/gi;
const MOCK_ORG_ID = 'MOCK_ORG_ID';

/** The id of the entity that a role applies to: the last one in its scope. */
function entityIdOf(scope: string): string | undefined {
  return scope.match(UUIDS)?.at(-1) ?? (scope.includes(MOCK_ORG_ID) ? MOCK_ORG_ID : undefined);
}

function permissionsByEntity(roles: readonly ScopedRole[]): Readonly<Record<string, readonly string[]>> {
  return Object.fromEntries(
    roles.flatMap(({ scope, role }) => {
      const entityId = entityIdOf(scope);
      return entityId ? [[entityId, role.permissions]] : [];
    }),
  );
}

interface PermissionState {
  /** The user whose permissions these are; a person is another user in each org. */
  readonly userId: string | undefined;
  readonly permissions: readonly string[] | undefined;
  /** Whether the permissions couldn't be read, because the service refused or kept failing. */
  readonly areUnknown: boolean;
  /** What a role on one org, space or channel grants there, by its id. */
  readonly scopedPermissions: Readonly<Record<string, readonly string[]>>;
}

interface ScopedRoles {
  readonly userId: string;
  readonly roles: readonly ScopedRole[];
}

const NONE: PermissionState = {
  userId: undefined,
  permissions: undefined,
  areUnknown: false,
  scopedPermissions: {},
};

/**
 * What the signed-in person may do, in the org and on its single spaces and channels. Read again after each gap in
 * the connection: no event tells later what changed meanwhile.
 */
@Service()
export class Permissions {
  private readonly api = inject(UserApi);
  private readonly identity = inject(Identity);
  private readonly session = inject(SessionStore);
  private readonly bus = inject(ServiceBus);
  private readonly logger = inject(LoggerService);
  private readonly ahead = inject(AskedAhead);

  private readonly orgRoles = inject(OrgRoles);
  /** Needs no reset at a switch of orgs: the user id in the state tells then that the permissions are old. */
  private readonly generation = new Generation();

  private readonly state = signalState(NONE);
  private readonly orgWide = new Loader<string, readonly string[]>(
    {
      read: ([userId = '']) => this.readOrgWide(userId),
      write: (permissions, [userId]) => {
        if (userId === this.identity.userId()) {
          patchState(this.state, { userId, permissions, areUnknown: false });
        }
      },
      // The service refuses people their own permissions only where they may no longer be: the visit or the session has
      // ended.
      onRefusal: ([userId = '']) =>
        this.giveUp(userId, this.session.guestOrgId() ? 'VisitEnded' : 'FailedToAuthenticate'),
      mostKeys: 1,
    },
    this.generation,
  );
  private readonly scoped = new Loader<string, ScopedRoles>(
    {
      read: async ([scope = '']) => {
        const userId = this.identity.userId() ?? '';
        return { userId, roles: await this.api.getUserScopedRoles(scope, userId) };
      },
      write: ({ userId, roles }, [scope]) => {
        if (userId === this.identity.userId()) {
          const loaded = permissionsByEntity(roles);
          this.mergeScoped(loaded, scope === this.orgScope());
        }
      },
      mostKeys: 1,
    },
    this.generation,
  );

  /** The org-wide permissions; nothing while they aren't loaded. */
  readonly permissions = computed(() =>
    this.state.userId() === this.identity.userId() ? this.state.permissions() : undefined,
  );

  readonly areUnknown = computed(
    () => this.state.userId() === this.identity.userId() && this.state.areUnknown(),
  );

  constructor() {
    this.bus
      .on(AuthBusEvents.Logout)
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        this.generation.onReset();
        patchState(this.state, NONE);
      });
    merge(this.bus.on('BackOnline'), this.bus.on('FirstSocketConnected'))
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.readAgain());
  }

  readonly hasPermission = (permission: Permission): Signal<boolean> =>
    computed(() => this.permissions()?.includes(permission) ?? false);

  /**
   * Whether a role on this entity grants the permission. Org-wide permissions don't count; for them the org
   * itself is the entity.
   */
  readonly hasScopedPermission = <T extends object>(
    entity: Signal<T | string | null | undefined>,
    permission: Permission,
    idKey: keyof T | 'id' = 'id',
  ): Signal<boolean> =>
    computed(() => {
      const value = entity();
      const id = typeof value === 'object' ? (value as Record<PropertyKey, unknown> | null)?.[idKey] : value;
      return this.state.scopedPermissions()[String(id)]?.includes(permission) ?? false;
    });

  /**
   * Resolves to true once the permissions are in place, and to false when a newer run or another session has
   * taken over.
   */
  readonly getPermissions = async (userId: string, isCurrent = () => true): Promise<boolean> => {
    const belongs = () => isCurrent() && this.identity.userId() === userId;
    void this.orgRoles.load();
    if (this.session.sessionToken()) {
      await this.orgWide.refresh(userId);
    }
    if (belongs() && this.orgWide.status(userId) === 'failed') {
      this.goOnWithLast(this.orgWide.errorOf(userId), userId);
    }
    return belongs();
  };

  /** Asks for what a sign-in reads here. It counts only once the service has accepted the session. */
  readonly askAhead = (userId: string): void => {
    void this.ahead.ask(() => this.api.getUserPermissions(userId));
    void this.ahead.ask(() => this.api.getUserScopedRoles(this.orgScope(), userId));
  };

  /** Loads the person's roles on a scope and on everything below it. */
  readonly loadUserScopedRoles = async (scope: string): Promise<void> => {
    if (this.identity.userId()) {
      await this.scoped.refresh(scope);
    }
  };

  readonly orgScope = (): string => `orgs/${this.identity.orgId()}`;

  readonly removeScopedPermission = (scope: string): void => {
    const entityId = entityIdOf(scope);
    if (entityId) {
      this.mergeScoped({ [entityId]: [] });
      this.scoped.changed(scope, this.orgScope());
    }
  };

  /** Reads the org-wide permissions, several times if necessary: a short outage must not end a sign-in. */
  private async readOrgWide(userId: string): Promise<readonly string[]> {
    for (const delay of PERMISSION_RETRY_DELAYS_MS) {
      try {
        return await this.api.getUserPermissions(userId);
      } catch (error) {
        if (!isTransientFailure(error)) {
          throw error;
        }
        this.logger.warn(`[AuthFacade] Permissions request failed (${error.status}), retrying in ${delay}ms`);
        await new Promise((resolve) => setTimeout(resolve, delay));
        if (this.identity.userId() !== userId) {
          throw error;
        }
      }
    }
    return this.api.getUserPermissions(userId);
  }

  /** After an outage the person keeps the permissions that they had before; they are read again later. */
  private goOnWithLast(error: unknown, userId: string): void {
    if (!isTransientFailure(error)) {
      throw error;
    }
    if (!this.permissions()) {
      this.orgWide.forget();
      this.giveUp(userId, 'FailedToAuthenticate');
      throw error;
    }
    this.logger.warn('[AuthFacade] Permissions unavailable after retries, keeping last set');
  }

  private giveUp(userId: string, event: 'FailedToAuthenticate' | 'VisitEnded'): void {
    if (userId === this.identity.userId()) {
      patchState(this.state, { userId, permissions: undefined, areUnknown: true });
      this.bus.publish(event);
    }
  }

  /** If the permissions are still on their way when the connection opens, they are new enough. */
  private readAgain(): void {
    const userId = this.identity.userId();
    if (userId && this.permissions()) {
      void this.loadUserScopedRoles(this.orgScope());
      this.getPermissions(userId).catch((error: unknown) =>
        this.logger.warn('[AuthFacade] Failed to read the rights again', error),
      );
    }
  }

  private mergeScoped(loaded: PermissionState['scopedPermissions'], areAll = false): void {
    patchState(this.state, ({ scopedPermissions }) => ({
      scopedPermissions: areAll ? loaded : { ...scopedPermissions, ...loaded },
    }));
  }
}
