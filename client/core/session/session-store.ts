import { inject } from '@angular/core';
import { patchState, signalStore, withMethods, withState } from '@ngrx/signals';

import { AuthMember, AuthOrganization, MemberSession, MfaConfig } from '@common/protocol/auth-records';

import { LocationConfigService } from '../location/location-config.service';
import { BrowserStorageService } from '../storage/browser-storage.service';
import { JwtUtils } from '../utils/web/jwt-utils';
import { AuthContext, soundAuthContext } from './auth-context';
import { isPrimaryAuthAllowed } from './primary-factor';

interface SessionState {
  readonly session: MemberSession | undefined;
  readonly user: AuthMember | undefined;
  readonly sessionToken: string | undefined;
  readonly refreshToken: string | undefined;
  /** How far the computer's clock is ahead of the service's, in milliseconds. It may be wrong by hours. */
  readonly clockLead: number;
  readonly organization: AuthOrganization | undefined;
  /** User and org of a session that is in a connected org as a guest. */
  readonly connectedUserId: string | undefined;
  readonly guestOrgId: string | undefined;
  /** Set while a second factor is missing. */
  readonly mfaConfig: MfaConfig | undefined;
  /** Whether the primary factor lets the person into the app, which an e-mail code or link alone doesn't. */
  readonly hasAppAllowedPrimaryAuth: boolean;

  /** True once the answer of a sign-in has been applied. */
  readonly hasTriedToAuthenticate: boolean;
  /** True once the attempt to resume a stored session has ended, so that guards needn't wait any longer. */
  readonly hasTriedToRefreshToken: boolean;
  readonly isRegistering: boolean;
  /** Whether a switch to another org follows the answer that was just applied. */
  readonly isSwitchingToGuestOrg: boolean;
  /** True while a new sign-in is being completed. */
  readonly isLoggingIn: boolean;
  /** Whether a refresh or an org exchange is under way. */
  readonly isExchangingSession: boolean;
  /** Whether the client has been offline since the last successful update. */
  readonly hasGoneOffline: boolean;
  /** Whether the service refuses the tokens of an embedding page, which only that page can renew. */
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

/** The state after a log-out. There is nothing to resume, so guards don't wait. */
const SIGNED_OUT = { ...NOBODY, hasTriedToRefreshToken: true };

/** The keys of values that are stored, so that a reload or a new window resumes the session. */
const STORAGE_KEYS = {
  session: 'stytch_session',
  user: 'stytch_member',
  sessionToken: 'stytch_token',
  refreshToken: 'stytch_refresh_token',
} as const;
type StoredField = keyof typeof STORAGE_KEYS;
type StoredSession = Pick<SessionState, StoredField>;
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

    /**
     * Whether the session is only there for a registration. That isn't worth storing, since it doesn't lead
     * into the app.
     */
    const isRegistration = () => store.session() !== undefined && !isPrimaryAuthAllowed(store.session());

    /** Whether new pages would resume another session than this one. */
    const isOtherStored = () => {
      const stored = readFrom(ofNewPages).refreshToken;
      return storage === 'followed' && stored !== undefined && stored !== store.refreshToken();
    };

    /**
     * Changes the page's session, and the storage if the values are new. New pages go on with that of the tab where
     * the person was last, whichever tab renews its own.
     */
    const hold = (values: Partial<SessionState>, isLogOut = false) => {
      const changed = STORED_FIELDS.filter((field) => field in values && values[field] !== store[field]());
      const isNewMember = values.user && values.user.member_id !== store.user()?.member_id;
      const isForNewPages = isLogOut || isNewMember || !changed.length || !isOtherStored();
      patchState(store, values);
      if (storage === 'followed') {
        changed.forEach((field) => writeToStorage(field, store[field](), isForNewPages));
      } else if (storage === 'of another session' && store.sessionToken() && !isRegistration()) {
        storage = 'followed';
        STORED_FIELDS.forEach((field) => writeToStorage(field, store[field]()));
      }
    };

    /** Drops only this page's session. What other tabs have stored stays. */
    const forget = () => {
      STORED_FIELDS.forEach((field) => BrowserStorageService.removeSessionStorageItem(STORAGE_KEYS[field]));
      patchState(store, SIGNED_OUT);
    };

    return {
      hold: (values: Partial<SessionState>) => hold(values),

      /** Resumes the stored session. From now on its changes are stored. */
      restore(): void {
        storage = 'followed';
        patchState(store, readFromStorage());
      },

      /**
       * Starts without a session. The stored one is kept until a new one replaces it, since merely opening a
       * link must not end it.
       */
      beginAnew(): void {
        storage = 'of another session';
        patchState(store, NOBODY);
      },

      /** The member who is signed in in this browser, also while this page has begun anew. */
      signedInMember(): AuthMember | undefined {
        if (storage === 'of another session') {
          return readFromStorage().user;
        }
        return store.refreshToken() ? store.user() : undefined;
      },

      /** Whether a sign-in or log-out in another tab is also one in this page. */
      sharesSession: () => storage === 'followed',

      /** Lets new pages begin with this session instead of one that the same person has, or had, in another tab. */
      offerToNewPages(): void {
        const { user, refreshToken } = readFrom(ofNewPages);
        const isOther = refreshToken !== store.refreshToken();
        if (storage === 'followed' && isOther && isSamePerson(store.user(), user)) {
          STORED_FIELDS.forEach((field) => writeToStorage(field, store[field]()));
        }
      },

      isOtherStored,

      forget,

      /**
       * Drops a session that is over, also for new pages. The member stays stored: other tabs take its removal for a
       * log-out, but their sessions in other orgs go on.
       */
      abandon(): void {
        if (storage === 'followed' && !isOtherStored()) {
          BrowserStorageService.removeLocalStorageItem(STORAGE_KEYS.sessionToken);
          BrowserStorageService.removeLocalStorageItem(STORAGE_KEYS.refreshToken);
        }
        forget();
      },

      clear: () => hold(SIGNED_OUT, true),

      /** Clears the session for a new sign-in, but keeps the refresh token. */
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

      /**
       * Whether the page still has the session of this refresh token. After another sign-in has begun only
       * the refresh token is left, which doesn't count.
       */
      holdsSessionOf: (refreshToken: string) =>
        store.refreshToken() === refreshToken && Boolean(store.sessionToken()),

      /** Whether the token has expired by the service's clock, or will within some seconds. */
      isTokenExpired: (withinS = 0) =>
        JwtUtils.isExpiredOrAboutToExpire(store.sessionToken(), withinS, Date.now() - store.clockLead()),

      isEmpty: () => STORED_FIELDS.every((field) => !store[field]()),

      /** An embed's pop-up stays one when its person starts again at a sign-in page that doesn't know of it. */
      registerAuthContext(context: AuthContext): void {
        const { isEmbedPopup, embedChannelId } = store.authContext();
        const ofPopup = isEmbedPopup && embedChannelId ? { isEmbedPopup, embedChannelId } : {};
        const authContext = soundAuthContext({ ...context, ...ofPopup }, location.electronProtocol);
        patchState(store, { authContext });
      },
    };
  }),
);
export type SessionStore = InstanceType<typeof SessionStore>;

/**
 * Stores a value for this tab and, unless told otherwise, for new pages. The tab keeps its org when others go on in
 * another one.
 */
function writeToStorage(field: StoredField, value: SessionState[StoredField], isForNewPages = true): void {
  const key = STORAGE_KEYS[field];
  const text = typeof value === 'object' ? JSON.stringify(value) : value;
  if (text) {
    BrowserStorageService.setSessionStorageItem(key, text);
  } else {
    BrowserStorageService.removeSessionStorageItem(key);
  }
  if (isForNewPages && text) {
    BrowserStorageService.setLocalStorageItem(key, text);
  } else if (isForNewPages) {
    BrowserStorageService.removeLocalStorageItem(key);
  }
}

/** The session that this tab had, unless somebody has logged out or in as another person since. */
function readFromStorage(): Partial<StoredSession> {
  const [own, shared] = [readFrom(ofThisTab), readFrom(ofNewPages)];
  const session = isSamePerson(own.user, shared.user) ? own : shared;
  // The member alone is what `abandon` has left.
  return session.refreshToken ? session : {};
}

const ofThisTab = (key: string) => BrowserStorageService.getSessionStorageItem(key);
const ofNewPages = (key: string) => BrowserStorageService.getLocalStorageItem(key);

function readFrom(itemOf: (key: string) => string | null): StoredSession {
  const read = (field: StoredField) => itemOf(STORAGE_KEYS[field]) ?? undefined;
  return {
    session: parsed<MemberSession>(read('session')),
    user: parsed<AuthMember>(read('user')),
    sessionToken: read('sessionToken'),
    refreshToken: read('refreshToken'),
  };
}

/** A person is another member in each of their orgs, with the same address. */
export function isSamePerson(one: AuthMember | undefined, other: AuthMember | undefined): boolean {
  return one !== undefined && one.email_address === other?.email_address;
}

function parsed<T>(json: string | undefined): T | undefined {
  try {
    return json ? (JSON.parse(json) as T) : undefined;
  } catch {
    return undefined;
  }
}
