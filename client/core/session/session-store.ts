import { inject } from '@angular/core';
import { patchState, signalStore, withMethods, withState } from '@ngrx/signals';

import { LocationConfigService } from '../location/location-config.service';
import { AuthMember, AuthOrganization, MemberSession, MfaConfig } from '../records/auth-records';
import { BrowserStorageService } from '../storage/browser-storage.service';
import { JwtUtils } from '../utils/web/jwt-utils';
import { AuthContext, soundAuthContext } from './auth-context';

interface SessionState {
  readonly session: MemberSession | undefined;
  readonly user: AuthMember | undefined;
  readonly sessionToken: string | undefined;
  readonly refreshToken: string | undefined;
  /** What the computer's clock is ahead of the service's, in milliseconds: it may be off by hours. */
  readonly clockLead: number;
  readonly organization: AuthOrganization | undefined;
  /** The user and the org of a session that visits a connected org as a guest. */
  readonly connectedUserId: string | undefined;
  readonly guestOrgId: string | undefined;
  /** Set while a second factor is outstanding. */
  readonly mfaConfig: MfaConfig | undefined;
  /** The primary factor lets its owner into the app: an e-mail code or link alone doesn't. */
  readonly hasAppAllowedPrimaryAuth: boolean;

  /** A sign-in result has been applied and judged. */
  readonly hasTriedToAuthenticate: boolean;
  /** The attempt to resume a session has settled: guards needn't wait longer. */
  readonly hasTriedToRefreshToken: boolean;
  readonly isRegistering: boolean;
  /** The result just applied is followed by a switch to another org. */
  readonly isSwitchingToGuestOrg: boolean;
  /** A fresh sign-in is being completed. */
  readonly isLoggingIn: boolean;
  /** A refresh or an org exchange is under way. */
  readonly isExchangingSession: boolean;
  /** Offline since the last successful update. */
  readonly hasGoneOffline: boolean;
  /** The service refuses the tokens that an embedding page gave: only that page can give others. */
  readonly embedAuthError: boolean;
}

const NOBODY = {
  session: undefined,
  user: undefined,
  sessionToken: undefined,
  refreshToken: undefined,
  organization: undefined,
  connectedUserId: undefined,
  guestOrgId: undefined,
  mfaConfig: undefined,
  hasAppAllowedPrimaryAuth: false,
  isRegistering: false,
  isSwitchingToGuestOrg: false,
  isLoggingIn: false,
  isExchangingSession: false,
} satisfies Partial<SessionState>;

/** After a log-out no guard has a session to wait for. */
const SIGNED_OUT = { ...NOBODY, hasTriedToRefreshToken: true };

/** These outlive the page, so that a reload or a new window resumes the session. */
const STORAGE_KEYS = {
  session: 'stytch_session',
  user: 'stytch_member',
  sessionToken: 'stytch_token',
  refreshToken: 'stytch_refresh_token',
} as const;
type StoredField = keyof typeof STORAGE_KEYS;
const STORED_FIELDS = Object.keys(STORAGE_KEYS) as StoredField[];

export const MEMBER_STORAGE_KEY = STORAGE_KEYS.user;

/** The session that this page holds, and how far its sign-in has come. */
export const SessionStore = signalStore(
  { providedIn: 'root', protectedState: false },
  withState((): SessionState => ({
    ...NOBODY,
    hasTriedToAuthenticate: false,
    hasTriedToRefreshToken: false,
    hasGoneOffline: false,
    embedAuthError: false,
    clockLead: 0,
  })),
  withState(() => ({
    authContext: {
      isElectronAuth: false,
      nextRoute: '/',
      prNumber: '',
      electronProtocol: inject(LocationConfigService).electronProtocol,
    } as AuthContext,
  })),
  withMethods((store, location = inject(LocationConfigService)) => {
    let storage: 'apart' | 'followed' | 'of another session' = 'apart';

    /** Takes new values into the page and, when they differ, into the storage. */
    const hold = (values: Partial<SessionState>) => {
      const changed = STORED_FIELDS.filter((field) => field in values && values[field] !== store[field]());
      patchState(store, values);
      if (storage === 'followed') {
        changed.forEach((field) => writeToStorage(field, store[field]()));
      } else if (storage === 'of another session' && store.sessionToken()) {
        storage = 'followed';
        STORED_FIELDS.forEach((field) => writeToStorage(field, store[field]()));
      }
    };

    return {
      hold,

      /** Goes on with the stored session. From now on the storage follows this one. */
      restore(): void {
        storage = 'followed';
        patchState(store, readFromStorage());
      },

      /** Begins without a session. The stored one stays until there is another: a mere link ends nobody's. */
      beginAnew(): void {
        storage = 'of another session';
      },

      /** Another tab has a session of somebody else now: the storage is theirs. */
      forget: () => patchState(store, SIGNED_OUT),

      clear: () => hold(SIGNED_OUT),

      /** Makes room for a new sign-in. The refresh token stays. */
      clearStorageValues: () =>
        hold({
          session: undefined,
          user: undefined,
          sessionToken: undefined,
          mfaConfig: undefined,
          guestOrgId: undefined,
          connectedUserId: undefined,
          isRegistering: false,
        }),

      /** Somebody who has begun another sign-in has given the session up, though its refresh token stays. */
      holdsSessionOf: (refreshToken: string) =>
        store.refreshToken() === refreshToken && Boolean(store.sessionToken()),

      /** By the service's clock, now or within some seconds. */
      isTokenExpired: (withinS = 0) =>
        JwtUtils.isExpiredOrAboutToExpire(store.sessionToken(), withinS, Date.now() - store.clockLead()),

      isEmpty: () => STORED_FIELDS.every((field) => !store[field]()),

      registerAuthContext: (context: AuthContext) =>
        patchState(store, { authContext: soundAuthContext(context, location.electronProtocol) }),
    };
  }),
);
export type SessionStore = InstanceType<typeof SessionStore>;

function writeToStorage(field: StoredField, value: SessionState[StoredField]): void {
  if (value) {
    const text = typeof value === 'string' ? value : JSON.stringify(value);
    BrowserStorageService.setLocalStorageItem(STORAGE_KEYS[field], text);
  } else {
    BrowserStorageService.removeLocalStorageItem(STORAGE_KEYS[field]);
  }
}

function readFromStorage(): Pick<SessionState, StoredField> {
  const read = (field: StoredField) =>
    BrowserStorageService.getLocalStorageItem(STORAGE_KEYS[field]) ?? undefined;
  return {
    session: parsed<MemberSession>(read('session')),
    user: parsed<AuthMember>(read('user')),
    sessionToken: read('sessionToken'),
    refreshToken: read('refreshToken'),
  };
}

function parsed<T>(json: string | undefined): T | undefined {
  try {
    return json ? (JSON.parse(json) as T) : undefined;
  } catch {
    return undefined;
  }
}
