import { Location } from '@angular/common';
import { DestroyRef, Service, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject, filter, merge, throttleTime } from 'rxjs';

import { AuthFacade } from '../auth/auth.facade';
import '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';
import { ElectronServiceBus } from '../desktop-bridge/electron-service-bus';
import { environment } from '../environment/environment';
import { WindowToken } from '../environment/window-token';
import { LocationConfigService } from '../location/location-config.service';
import { LoggerService } from '../logging/logger.service';
import { isCallPage, pageRoute } from '../router-state/page-route';
import { RouterStore } from '../router-state/router.store';
import { BrowserWindowService } from '../window/browser-window.service';
import { FrameBuffer } from './frame-buffer';
import { Returns } from './returns';
import { SocketConnection, TestConnection, WebSocketConnection } from './socket-connection';

const MAX_RETRY_ATTEMPTS = 10;
const MAX_RETRY_DELAY_MS = 30_000;
const RESEND_MS = 500;
const PING_MS = 30_000;
const ANSWER_MS = 5000;
/** The service answers each ping, so a socket that was silent for this long has lost its network. */
const SILENCE_MS = 90_000;

/** A message of the client; the service adds who has sent it. */
export interface OutgoingFrame {
  readonly type: string;
  readonly id?: number;
  readonly [field: string]: unknown;
}

/**
 * Keeps the page's one live connection to the service and puts every message on the bus. It recovers from
 * lost networks, sleep and expired tokens. After each gap `BackOnline` lets the stores catch up; data that
 * was loaded before the first connection is read again on `FirstSocketConnected`.
 */
@Service()
export class WebSocketService {
  private readonly bus = inject(ServiceBus);
  private readonly auth = inject(AuthFacade);
  private readonly logger = inject(LoggerService);
  private readonly window = inject(WindowToken);
  private readonly browserWindow = inject(BrowserWindowService);
  private readonly desktop = inject(ElectronServiceBus);
  private readonly locationConfig = inject(LocationConfigService);
  private readonly routerStore = inject(RouterStore);
  private readonly isProduction = inject(environment).isProduction;
  private readonly destroyRef = inject(DestroyRef);

  private readonly connected = signal(true);
  /** Whether the client counts as connected. A soft refresh doesn't change that. */
  readonly hasSocketConnection = this.connected.asReadonly();

  /** The socket in use. A new one replaces it once it is open. */
  private current: SocketConnection | undefined;
  private opening: SocketConnection | undefined;
  /** True from the sign-in until the end of the session. */
  private isWanted = false;
  private shouldBeConnected = false;
  private hasBeenConnected = false;

  private retryAttempts = 0;
  private sendId = 0;
  private lastFrameAt = 0;
  private reconnectTimer: ReturnType<typeof setTimeout> | undefined;
  private answerTimer: ReturnType<typeof setTimeout> | undefined;
  private pingTimer: ReturnType<typeof setInterval> | undefined;

  private readonly healthRequests = new Subject<void>();
  private readonly returns = inject(Returns);
  private readonly frames = new FrameBuffer((message) => this.bus.publish('MessageReceived', message));

  constructor() {
    if (isCallPage(pageRoute(inject(Location)))) {
      return;
    }
    const lossTimer = setInterval(() => this.noteLostConnection(), PING_MS);
    this.destroyRef.onDestroy(() => {
      clearInterval(lossTimer);
      clearInterval(this.pingTimer);
      clearTimeout(this.answerTimer);
      this.dropAll();
    });
    merge(this.browserWindow.onWakeUp$, this.healthRequests)
      .pipe(
        filter(() => !this.isElectronInactive()),
        throttleTime(1000),
        takeUntilDestroyed(),
      )
      .subscribe(() => void this.checkSocketHealth());
    this.followDesktopActivity();
    effect(() => {
      const isOnline = this.browserWindow.isOnline();
      untracked(() => (isOnline ? this.onOnline() : this.onOffline()));
    });
    effect(() => {
      // An embedded page keeps the session that the service has refused.
      if (this.auth.embedAuthError()) {
        untracked(() => this.end());
      }
    });
    this.window.addEventListener('pagehide', () => this.dropAll());
  }

  /** Called once by the root component. */
  init(): void {
    const whileAlive = takeUntilDestroyed(this.destroyRef);
    merge(this.bus.on('SessionAccepted'), this.bus.on('TokenReceived'))
      .pipe(whileAlive)
      .subscribe(() => {
        this.isWanted = true;
        this.connect();
      });
    this.bus
      .on('Logout')
      .pipe(whileAlive)
      .subscribe(() => this.end());
    this.bus
      .on('ResetData')
      .pipe(whileAlive)
      .subscribe(() => {
        this.forget();
        if (this.isWanted) {
          // A switch of orgs may fail, and then no sign-in follows that would connect again.
          this.browserWindow.startOnlinePolling(() => void this.checkSocketHealth());
        }
      });
  }

  /** Closes the connection until the next sign-in. */
  private end(): void {
    this.isWanted = false;
    this.forget();
  }

  /** Drops the connection and all it has brought, since the next session may be in another org. */
  private forget(): void {
    this.shouldBeConnected = false;
    this.hasBeenConnected = false;
    this.dropAll();
    this.frames.clear();
    this.returns.cancel();
    this.connected.set(true);
  }

  /** Opens a socket, unless there is one with the current token already. */
  connect(): void {
    const token = this.auth.sessionToken();
    if (this.isElectronInactive()) {
      this.logger.debug('Electron app is locked or suspended, not connecting WebSocket');
      return;
    }
    if (!token) {
      return;
    }
    if (!this.isProduction && !this.current && token.startsWith('e2e_')) {
      this.connectTestSocket(token);
      return;
    }
    if ([this.opening, this.current].some((known) => known?.isAlive && known.token === token)) {
      return;
    }
    void this.drop(this.opening);
    try {
      this.opening = this.open(token);
    } catch (failure) {
      // Logs only the name of the failure, because its message contains the address with the token.
      this.logger.error('Error creating WebSocket', (failure as Error).name);
      this.onLost();
    }
  }

  /** Sends a message, or tries again later while no socket is open. */
  send(frame: OutgoingFrame): void {
    if (this.destroyRef.destroyed) {
      return;
    }
    if (!this.current?.isOpen) {
      setTimeout(() => this.send(frame), RESEND_MS);
      return;
    }
    const id = frame.id || this.sendId;
    const orgId = this.auth.currentOrgId() || undefined;
    const userId = this.auth.currentUserId() || undefined;
    this.current.send(JSON.stringify({ ...frame, id, orgId, userId }));
    this.sendId++;
  }

  isElectronInactive(): boolean {
    // Reads both signals, so that an effect follows both of them.
    const [isLocked, isSuspended] = [this.desktop.isLocked(), this.desktop.isSuspended()];
    return isLocked || isSuspended;
  }

  private open(token: string): SocketConnection {
    const connection = new WebSocketConnection(this.locationConfig.socketUrl, token, {
      onOpen: () => this.onOpen(connection),
      onMessage: (message) => {
        this.lastFrameAt = Date.now();
        clearTimeout(this.answerTimer);
        this.frames.add(message);
      },
      onLost: () => this.onLost(connection),
      onNote: (text) => this.logger.warn(text, new Date()),
    });
    return connection;
  }

  private onOpen(connection: SocketConnection): void {
    this.logger.warn('opened connection: ', new Date());
    this.browserWindow.stopOnlinePolling(true);
    this.connected.set(true);
    const previous = this.current;
    const missedNothing = previous?.isOpen && Date.now() - this.lastFrameAt < SILENCE_MS;
    const isFirst = !this.hasBeenConnected;
    this.current = connection;
    this.opening = undefined;
    this.lastFrameAt = Date.now();
    this.startPing();
    clearTimeout(this.reconnectTimer);
    this.retryAttempts = 0;
    this.shouldBeConnected = true;
    this.hasBeenConnected = true;
    this.bus.publish('SocketConnected');
    if (isFirst) {
      this.bus.publish('FirstSocketConnected');
    } else if (!missedNothing) {
      this.returns.ofConnection();
    }
    if (previous) {
      this.logger.warn('destroying old socket', new Date());
      void previous.shutDown();
    }
  }

  /** Handles a socket that the service or the network has closed, or that couldn't be created. */
  private onLost(connection?: SocketConnection): void {
    this.logger.warn('closed connection: ', new Date());
    if (connection === this.opening) {
      this.opening = undefined;
    }
    if (connection === this.current) {
      this.current = undefined;
    }
    if (!this.current?.isOpen) {
      this.markDisconnected();
      this.bus.publish('SocketError');
      clearInterval(this.pingTimer);
      this.browserWindow.startOnlinePolling(() => void this.checkSocketHealth());
    }
    this.reconnect();
  }

  /** Closes a socket without telling the stores. */
  private async drop(connection: SocketConnection | undefined): Promise<void> {
    if (connection === this.current) {
      this.current = undefined;
    }
    if (connection === this.opening) {
      this.opening = undefined;
    }
    await connection?.shutDown();
  }

  private dropAll(): void {
    clearTimeout(this.reconnectTimer);
    void this.drop(this.opening);
    void this.drop(this.current);
  }

  private connectTestSocket(token: string): void {
    this.connected.set(true);
    this.window.mockWebSocket = new TestConnection(token, {
      onMessage: (message) => this.bus.publish('MessageReceived', message),
      onLost: () => this.bus.publish('SocketError'),
    });
    this.current = this.window.mockWebSocket;
  }

  private reconnect(): void {
    if (!this.window.navigator.onLine && !this.browserWindow.isOnline()) {
      return;
    }
    if (!this.shouldBeConnected || this.retryAttempts >= MAX_RETRY_ATTEMPTS) {
      this.logger.warn('Max retry attempts reached. Giving up.');
      return;
    }
    const delay = Math.min(1000 * 2 ** this.retryAttempts, MAX_RETRY_DELAY_MS);
    this.logger.warn(`Reconnecting in ${delay / 1000} seconds...`);
    clearTimeout(this.reconnectTimer);
    this.reconnectTimer = setTimeout(() => {
      this.logger.warn('Reconnecting...', this.retryAttempts);
      this.retryAttempts++;
      this.connect();
    }, delay);
  }

  private onOnline(): void {
    this.logger.warn('Network online, attempting to reconnect');
    this.retryAttempts = 0;
    if (this.isWanted) {
      // At once: whatever the stores read before it is open, they have to read again.
      this.connect();
    }
  }

  private onOffline(): void {
    this.markDisconnected();
    this.logger.warn('Network offline, disconnecting WebSocket');
    void this.drop(this.current);
    this.browserWindow.startOnlinePolling(() => void this.checkSocketHealth());
  }

  /** A locked or sleeping machine needs no connection; when it is used again, the connection is checked. */
  private followDesktopActivity(): void {
    let wasInactive = false;
    effect(() => {
      const isInactive = this.isElectronInactive();
      untracked(() => {
        if (isInactive) {
          this.logger.debug('Electron app is locked or suspended, destroying WebSocket');
          this.dropAll();
        } else if (wasInactive) {
          this.logger.debug('System unlocked or resumed, verifying socket connection');
          this.healthRequests.next();
        }
        wasInactive = isInactive;
      });
    });
  }

  /**
   * Checks the connection when the person returns to the page, and when the service answers again after a
   * loss.
   */
  private async checkSocketHealth(): Promise<void> {
    const isOnSignInPage = this.routerStore.state.data()['redirectOnLogin'] === true;
    if (this.isElectronInactive() || isOnSignInPage || !this.isWanted) {
      return;
    }
    this.retryAttempts = 0;
    const token = this.auth.sessionToken();
    if (!token) {
      return;
    }
    this.logger.debug('Checking socket health');
    if (this.auth.isTokenExpired()) {
      await this.reconnectWithFreshToken();
    } else if (!this.opening?.isAlive && !this.current?.isAlive) {
      this.logger.warn('Socket not open on focus, will reconnect');
      this.browserWindow.refreshPage();
    } else if (this.current) {
      this.expectAnswer();
    }
  }

  private async reconnectWithFreshToken(): Promise<void> {
    this.logger.warn('Session token expired on wake-up, attempting token refresh');
    try {
      await this.auth.verifyToken();
    } catch (failure) {
      this.logger.error('Token refresh failed during socket health check', failure);
    }
    const token = this.auth.sessionToken();
    if (!token || this.auth.isTokenExpired()) {
      this.logger.warn('Token refresh unsuccessful, falling back to page refresh');
      this.browserWindow.refreshPage();
      return;
    }
    this.logger.warn('Token refreshed successfully, reconnecting socket');
    if (this.current?.token !== token) {
      await this.drop(this.current);
    }
    this.connect();
  }

  private expectAnswer(): void {
    clearTimeout(this.answerTimer);
    const asked = this.current;
    this.answerTimer = setTimeout(() => {
      if (this.current === asked) {
        this.logger.warn('Ping timeout — socket unresponsive, reconnecting');
        this.browserWindow.refreshPage();
      }
    }, ANSWER_MS);
    this.logger.debug('Sending immediate ping to check socket health');
    this.sendPing();
  }

  private startPing(): void {
    this.sendPing();
    clearInterval(this.pingTimer);
    this.pingTimer = setInterval(() => {
      if (this.current && Date.now() - this.lastFrameAt >= PING_MS) {
        // The last ping has got no answer. By itself the browser may need a quarter of an hour to notice
        // that.
        this.expectAnswer();
      } else if (this.current) {
        this.sendPing();
      }
    }, PING_MS);
  }

  private sendPing(): void {
    this.send({
      type: 'ping',
      isActive: !this.isElectronInactive(),
      source: this.desktop.isElectronApp ? 'Desktop' : 'Browser',
    });
  }

  private noteLostConnection(): void {
    if (this.shouldBeConnected && !this.current?.isOpen) {
      this.logger.warn('Socket health check failed — forcing connection state to false');
      this.markDisconnected();
    }
  }

  /** Shows the connection as lost, but only after a sign-in and outside a soft refresh. */
  private markDisconnected(): void {
    if (this.isWanted && !this.browserWindow.isRefreshingPage) {
      this.connected.set(false);
    }
  }
}
