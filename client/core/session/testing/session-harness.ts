import { Location } from '@angular/common';
import { provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { Provider, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AuthMember, AuthStateResponse, MemberSession } from '@common/protocol/auth-records';

import { BusEventName, ServiceBus } from '../../bus/service-bus';
import { ElectronServiceBus } from '../../desktop-bridge/electron-service-bus';
import { Environment, environment } from '../../environment/environment';
import { WindowToken } from '../../environment/window-token';
import { provideFeedbackRecorder } from '../../feedback/testing/feedback-recorder';
import { apiInterceptor } from '../../http/api.interceptor';
import { toBase64Url } from '../../utils/web/base64url';
import { BrowserWindowService } from '../../window/browser-window.service';

export const ANN = 'member-ann';

let issued = 0;

/** A token that the client reads like the service's own. */
export function tokenFor({
  issuedAt = Date.now() / 1000,
  expiresInS = 3600,
  personId = 'person-ann',
} = {}): string {
  const iat = Math.floor(issuedAt);
  const payload = { iat, exp: iat + expiresInS, person_id: personId, jti: ++issued };
  return `head.${toBase64Url(new TextEncoder().encode(JSON.stringify(payload)).buffer)}.signature`;
}

export function memberSession(type = 'password'): MemberSession {
  return { organization_id: 'vendor-org-1', authentication_factors: [{ sequence_order: 'PRIMARY', type }] };
}

export function member(memberId = ANN, metadata: Partial<AuthMember['trusted_metadata']> = {}): AuthMember {
  return {
    member_id: memberId,
    email_address: `${memberId}@northwind.example`,
    organization_id: 'vendor-org-1',
    roles: [{ role_id: 'Member' }],
    trusted_metadata: { user_id: `user-of-${memberId}`, org_id: 'org-1', ...metadata },
  };
}

/** A complete answer of a sign-in, with what a test wants to differ. */
export function authAnswer(changes: Partial<AuthStateResponse> = {}): AuthStateResponse {
  return {
    session_token: tokenFor(),
    refresh_token: `refresh-${++issued}`,
    member_session: memberSession(),
    member: member(),
    organization: {
      organization_id: 'vendor-org-1',
      organization_name: 'Northwind',
      trusted_metadata: { org_id: 'org-1' },
    },
    ...changes,
  };
}

export interface SessionHarness {
  readonly http: HttpTestingController;
  readonly isOnline: ReturnType<typeof signal<boolean>>;
  readonly isLocked: ReturnType<typeof signal<boolean>>;
  readonly isApiUp: ReturnType<typeof signal<boolean>>;
  /** The names of all bus events so far. */
  readonly events: string[];
  /** Lets timers, promises and effects run for this long. */
  pass(ms?: number): Promise<void>;
  answer(path: string, body: object | string | null, status?: number): Promise<void>;
  /** How many requests to a path are waiting for an answer. */
  waiting(path: string): number;
}

const WATCHED: readonly BusEventName[] = [
  'Logout',
  'ResetData',
  'BackOnline',
  'RefreshData',
  'TokenReceived',
  'ElectronAuthCompleted',
  'FailedToAuthenticate',
  'VisitEnded',
];

/** A page at `route` whose network, host and time the test controls. */
export function startPage(
  route = '/',
  stored: Readonly<Record<string, string>> = {},
  providers: readonly Provider[] = [],
): SessionHarness {
  vi.useFakeTimers();
  localStorage.clear();
  sessionStorage.clear();
  for (const [key, value] of Object.entries(stored)) {
    localStorage.setItem(`halvio-ui-${key}`, value);
  }
  const isOnline = signal(true);
  const isLocked = signal(false);
  const isApiUp = signal(true);
  const uri = { apiBase: '/', blueApiBase: '/', webSocket: '', electronProtocol: 'halvio' };
  TestBed.configureTestingModule({
    providers: [
      { provide: environment, useValue: { uri } as Environment },
      { provide: WindowToken, useValue: window },
      { provide: Location, useValue: { path: () => route } },
      {
        provide: BrowserWindowService,
        useValue: { isOnline, pingApi: async () => isApiUp(), registerApiUrl: () => undefined },
      },
      {
        provide: ElectronServiceBus,
        useValue: {
          isElectronApp: false,
          isSuspended: signal(false),
          isLocked,
          authInfo: signal(undefined),
          targetsBlueApi: signal(false),
          expectSignIn: () => undefined,
          logDebug: () => undefined,
          logInfo: () => undefined,
          logWarn: () => undefined,
          logError: () => undefined,
          setSearchEnabled: () => undefined,
        },
      },
      provideFeedbackRecorder(),
      provideHttpClient(withInterceptors([apiInterceptor])),
      provideHttpClientTesting(),
      ...providers,
    ],
  });
  for (const level of ['debug', 'warn', 'error'] as const) {
    vi.spyOn(console, level).mockReturnValue();
  }
  const http = TestBed.inject(HttpTestingController);
  const events: string[] = [];
  for (const name of WATCHED) {
    TestBed.inject(ServiceBus)
      .on(name)
      .subscribe(() => events.push(name));
  }

  const pass = async (ms = 0) => {
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(ms);
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(0);
  };
  return {
    http,
    isOnline,
    isLocked,
    isApiUp,
    events,
    pass,
    waiting: (path) => http.match(({ url }) => url.includes(path)).length,
    answer: async (path, body, status = 200) => {
      const request = http.expectOne(({ url }) => url.includes(path));
      if (status === 0) {
        request.error(new ProgressEvent('error'));
      } else {
        request.flush(body, { status, statusText: String(status) });
      }
      await pass();
    },
  };
}

/** What an earlier visit has left in the storage. */
export function storedSession(token = tokenFor(), refreshToken = 'stored-refresh'): Record<string, string> {
  return {
    stytch_session: JSON.stringify(memberSession()),
    stytch_member: JSON.stringify(member()),
    stytch_token: token,
    stytch_refresh_token: refreshToken,
  };
}
