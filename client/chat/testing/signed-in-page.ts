import {
  HttpErrorResponse,
  HttpInterceptorFn,
  provideHttpClient,
  withInterceptors,
} from '@angular/common/http';
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { throwError } from 'rxjs';
// The `WebSocket` of jsdom can't open a connection.
import { WebSocket } from 'ws';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { Environment, environment } from '@client/core/environment/environment';
import { WindowToken } from '@client/core/environment/window-token';
import { FeedbackRecorder, provideFeedbackRecorder } from '@client/core/feedback/testing/feedback-recorder';
import { LaunchDarklyApiService } from '@client/core/flags/launch-darkly-api.service';
import { apiInterceptor } from '@client/core/http/api.interceptor';
import { etagInterceptor } from '@client/core/http/etag.interceptor';
import { retryInterceptor } from '@client/core/http/retry.interceptor';
import { LoggerService } from '@client/core/logging/logger.service';
import { WebSocketService } from '@client/core/socket/web-socket.service';
import { BrowserWindowService } from '@client/core/window/browser-window.service';

import { RunningService } from './running-service';

/**
 * The global that Vitest offers in its jsdom environment. It can change the address of the page
 * without a navigation, which jsdom doesn't carry out.
 */
declare const jsdom: { reconfigure(options: { url: string }): void };

/**
 * The routes need a component, but tests look only at the address.
 */
@Component({ template: '' })
class EmptyPage {}

/** jsdom has no media queries. */
const noMatch = () => Object.assign(new EventTarget(), { matches: false });

const nothing = () => undefined;
const SILENT = { debug: nothing, info: nothing, warn: nothing, error: nothing };

/** A page of the client that speaks with a running service: real session, real requests, real socket. */
export class SignedInPage {
  readonly feedback = new FeedbackRecorder();
  /** Requests whose address contains the text fail with this status. */
  readonly failures = new Map<string, number>();

  /** Notifications of the system, as "title: text". */
  readonly notifications: string[] = [];

  /**
   * The order matters: address, storage and globals are prepared before the first `inject`,
   * because services may read them as soon as they are created.
   */
  static async open(service: RunningService, email: string): Promise<SignedInPage> {
    const page = new SignedInPage();
    const { member_session, member, session_token, refresh_token } = await service.signIn(email);
    const stored = {
      stytch_session: JSON.stringify(member_session),
      stytch_member: JSON.stringify(member),
      stytch_token: session_token,
      stytch_refresh_token: refresh_token,
    };
    // The page has the same address as the service, as in a real browser.
    jsdom.reconfigure({ url: service.url });
    // Has to be in place before the socket service connects, or its socket would be missing from
    // the list that `goOffline` waits for.
    vi.stubGlobal('WebSocket', page.socketClass);
    // Storage belongs to the origin, so it is cleared and filled only after the address has been
    // changed. Clearing removes the session of the page before.
    localStorage.clear();
    Object.entries(stored).forEach(([key, value]) => localStorage.setItem(`halvio-ui-${key}`, value ?? ''));
    // Replacing 'http' by 'ws' also turns 'https' into 'wss', as only the first occurrence is
    // replaced and the 's' stays.
    const uri = {
      apiBase: `${service.url}/`,
      blueApiBase: `${service.url}/`,
      webSocket: service.url.replace('http', 'ws'),
      blueWebSocket: service.url.replace('http', 'ws'),
      stytchApi: service.url,
      flags: service.url,
      flagEvents: service.url,
      electronProtocol: 'halvio',
    };
    vi.stubGlobal('matchMedia', noMatch);
    TestBed.configureTestingModule({
      providers: [
        { provide: environment, useValue: { uri, ldClientId: 'test' } as Environment },
        { provide: WindowToken, useValue: window },
        { provide: LoggerService, useValue: SILENT },
        {
          provide: LaunchDarklyApiService,
          useValue: {
            hasAnswered: signal(true),
            hasAsked: signal(true),
            loadFlags: async () => undefined,
            close: nothing,
          },
        },
        provideFeedbackRecorder(page.feedback),
        provideRouter([
          { path: '', pathMatch: 'full', component: EmptyPage },
          { path: ':channelId', component: EmptyPage },
          { path: ':channelId/threads/:threadId', component: EmptyPage },
        ]),
        provideHttpClient(
          withInterceptors([retryInterceptor, apiInterceptor, etagInterceptor, page.network]),
        ),
      ],
    });
    // Only the permission is needed, since the override below takes the notifications and notes
    // them down.
    vi.stubGlobal('Notification', { permission: 'granted' });
    TestBed.inject(BrowserWindowService).registerNotificationOverride((_id, title, body) =>
      page.notifications.push(`${title}: ${body}`),
    );
    // Subscribed before `init`, so that a quick connection isn't missed.
    let isConnected = false;
    TestBed.inject(ServiceBus)
      .on('SocketConnected')
      .subscribe(() => (isConnected = true));
    TestBed.inject(WebSocketService).init();
    await vi.waitFor(() => {
      TestBed.tick();
      expect(isConnected).toBe(true);
    }, 10_000);
    return page;
  }

  /**
   * Must stay above `socketClass`: fields are initialised from top to bottom, and the class is
   * given this very array.
   */
  private readonly sockets: WebSocket[] = [];
  private readonly socketClass = trackedSocket(this.sockets);

  /** Cuts the connection: events from now on don't reach the page. */
  async goOffline(): Promise<void> {
    // The client itself has to close its sockets on this event; here it is only awaited. With no
    // socket at all the check holds at once.
    window.dispatchEvent(new Event('offline'));
    await vi.waitFor(() => {
      TestBed.tick();
      expect(this.sockets.every(({ readyState }) => readyState === WebSocket.CLOSED)).toBe(true);
    });
  }

  goOnline(): void {
    window.dispatchEvent(new Event('online'));
  }

  get userId(): string {
    return TestBed.inject(AuthFacade).currentUserId() ?? '';
  }

  /**
   * The last of the interceptors, so the others see a forced failure just as they would see one
   * from the network. If several entries match, the one that was set first decides.
   */
  private readonly network: HttpInterceptorFn = (request, next) => {
    const [, status] = [...this.failures].find(([part]) => request.urlWithParams.includes(part)) ?? [];
    return status ? throwError(() => new HttpErrorResponse({ status, url: request.url })) : next(request);
  };
}

/**
 * Closed sockets stay in the list, and a reconnection adds another one.
 */
function trackedSocket(sockets: WebSocket[]) {
  return class extends WebSocket {
    constructor(url: string) {
      super(url);
      sockets.push(this);
    }
  };
}
