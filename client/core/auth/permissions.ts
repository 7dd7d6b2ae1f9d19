import { Service, Signal, computed, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { patchState, signalState } from '@ngrx/signals';
import { merge } from 'rxjs';

import { UserApi } from '../api/user-api';
import { AuthBusEvents } from '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';
import { Retries } from '../facade/retries';
import { isTransientFailure } from '../http/http-errors';
import { LoggerService } from '../logging/logger.service';
import { Permission, ScopedRole } from '../records/permission';
import { Identity } from '../session/identity';
import { SessionStore } from '../session/session-store';
import { OrgRoles } from './org-roles';

const PERMISSION_RETRY_DELAYS_MS = [1000, 2000, 4000];

const UUIDS = /[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}/gi;
const MOCK_ORG_ID = 'MOCK_ORG_ID';

/** What a role's scope is about: the last id in its path. */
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
  /** Whose permissions they are: the person is another user in each org. */
  readonly userId: string | undefined;
  readonly permissions: readonly string[] | undefined;
  /** The service refuses to name them, or is in too much trouble. */
  readonly areUnknown: boolean;
  /** What a role on one org, space or channel grants there, by its id. */
  readonly scopedPermissions: Readonly<Record<string, readonly string[]>>;
}

const NONE: PermissionState = {
  userId: undefined,
  permissions: undefined,
  areUnknown: false,
  scopedPermissions: {},
};

const ORG_WIDE = 'org-wide';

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

  private readonly orgRoles = inject(OrgRoles);
  private readonly retries = new Retries();

  private readonly state = signalState(NONE);
  /** None while they aren't loaded. */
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
        this.retries.endAll();
        patchState(this.state, NONE);
      });
    merge(this.bus.on('BackOnline'), this.bus.on('FirstSocketConnected'))
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.readAgain());
  }

  readonly hasPermission = (permission: Permission): Signal<boolean> =>
    computed(() => this.permissions()?.includes(permission) ?? false);

  /** Org-wide permissions don't count here: for them the org itself is the entity. */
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

  /** True once they are in place, false when a newer run or another session has taken over. */
  readonly getPermissions = async (userId: string, isCurrent = () => true): Promise<boolean> => {
    const belongs = () => isCurrent() && this.identity.userId() === userId;
    const retryDelays = PERMISSION_RETRY_DELAYS_MS.values();
    void this.orgRoles.load();
    while (belongs()) {
      try {
        const permissions = this.session.sessionToken() && (await this.api.getUserPermissions(userId));
        if (permissions && belongs()) {
          patchState(this.state, { userId, permissions, areUnknown: false });
          this.retries.end(ORG_WIDE);
        }
        break;
      } catch (error) {
        if (!belongs()) {
          break;
        }
        const delay = retryDelays.next().value;
        if (delay === undefined || !isTransientFailure(error)) {
          return this.goOnWithLast(error, userId);
        }
        this.logger.warn(`[AuthFacade] Permissions request failed (${error.status}), retrying in ${delay}ms`);
        await new Promise((resolve) => setTimeout(resolve, delay));
      }
    }
    return belongs();
  };

  /** On the scope and on everything below it. */
  readonly loadUserScopedRoles = async (scope: string): Promise<void> => {
    const userId = this.identity.userId();
    if (!userId) {
      return;
    }
    const belongs = () => this.identity.userId() === userId;
    try {
      const loaded = permissionsByEntity(await this.api.getUserScopedRoles(scope, userId));
      if (belongs() && scope === this.orgScope()) {
        patchState(this.state, { scopedPermissions: loaded });
      } else if (belongs()) {
        this.mergeScoped(loaded);
      }
      this.retries.end(scope);
    } catch (error) {
      if (belongs()) {
        this.retries.after(error, async () => belongs() && this.loadUserScopedRoles(scope), scope);
      }
      throw error;
    }
  };

  readonly orgScope = (): string => `orgs/${this.identity.orgId()}`;

  readonly removeScopedPermission = (scope: string): void => {
    const entityId = entityIdOf(scope);
    if (entityId) {
      this.mergeScoped({ [entityId]: [] });
    }
  };

  /** An outage takes no rights away that were there before it. */
  private goOnWithLast(error: unknown, userId: string): boolean {
    if (isTransientFailure(error) && this.permissions()) {
      this.logger.warn('[AuthFacade] Permissions unavailable after retries, keeping last set');
      this.retries.after(error, () => this.getPermissions(userId), ORG_WIDE);
      return true;
    }
    patchState(this.state, { userId, permissions: undefined, areUnknown: true });
    this.bus.publish(AuthBusEvents.FailedToAuthenticate);
    throw error;
  }

  private readAgain(): void {
    const userId = this.identity.userId();
    if (userId && this.permissions()) {
      const rights = [this.getPermissions(userId), this.loadUserScopedRoles(this.orgScope())];
      Promise.all(rights).catch((error: unknown) =>
        this.logger.warn('[AuthFacade] Failed to read the rights again', error),
      );
    }
  }

  private mergeScoped(loaded: PermissionState['scopedPermissions']): void {
    patchState(this.state, ({ scopedPermissions }) => ({
      scopedPermissions: { ...scopedPermissions, ...loaded },
    }));
  }
}
