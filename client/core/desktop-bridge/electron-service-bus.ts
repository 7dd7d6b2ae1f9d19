import { Service, WritableSignal, computed, inject, signal } from '@angular/core';
import { Subject } from 'rxjs';

import { CallLink, parseDeepLink } from '@common/desktop/deep-links';
import {
  ContextMenuData,
  DesktopBridge,
  HistorySnapshot,
  LogLevel,
  SnapMediaStatus,
  UnreadCounts,
} from '@common/desktop/desktop-bridge';
import { withoutSearch } from '@common/menu/app-menu';

import { ServiceBus } from '../bus/service-bus';
import { environment } from '../environment/environment';
import { BrowserStorageService } from '../storage/browser-storage.service';
import { desktopBridge } from './desktop-bridge-of-page';
import { ElectronBusEvents } from './electron-bus-events';
import { ExpectedSignIn } from './expected-sign-in';
import { plainData } from './plain-data';

const TARGETS_BLUE_API = 'targets-blue-api';

/** A sign-in made in the browser for this app. */
export interface DesktopAuthInfo {
  readonly token: string;
  readonly trustedLogins: string;
  readonly refreshToken: string;
  /** True if this app has sent the person to the browser to sign in. */
  readonly isExpected: boolean;
}

/**
 * The client's side of the desktop bridge: what the host reports as signals, and the calls into it. In a
 * page without a host the signals keep their defaults and every call does nothing.
 */
@Service()
export class ElectronServiceBus {
  private readonly environment = inject(environment);
  private readonly bus = inject(ServiceBus);
  readonly productName = this.environment.productName;

  private readonly platform = signal<string | undefined>(undefined);
  readonly osPlatform = this.platform.asReadonly();
  readonly isMacElectronApp = computed(() => this.runsOn('darwin'));
  readonly isWindowsElectronApp = computed(() => this.runsOn('win') && !this.isMacElectronApp());
  readonly isLinuxElectronApp = computed(() => this.runsOn('linux'));

  private readonly handedOverSignIn = signal<DesktopAuthInfo | undefined>(undefined);
  readonly authInfo = this.handedOverSignIn.asReadonly();

  private readonly callLink = signal<CallLink | undefined>(undefined);
  /** A link that asks to join a call. */
  readonly deepLink = this.callLink.asReadonly();

  private readonly level = signal<LogLevel | undefined>(undefined);
  readonly logLevel = this.level.asReadonly();
  private readonly suspended = signal(false);
  readonly isSuspended = this.suspended.asReadonly();
  private readonly locked = signal(false);
  readonly isLocked = this.locked.asReadonly();
  private readonly windowVisible = signal(true);
  readonly isWindowVisible = this.windowVisible.asReadonly();
  private readonly updateVersion = signal<string | undefined>(undefined);
  readonly pendingUpdateVersion = this.updateVersion.asReadonly();
  private readonly mediaStatus = signal<SnapMediaStatus | undefined>(undefined);
  readonly snapMediaStatus = this.mediaStatus.asReadonly();
  private readonly historySnapshot = signal<HistorySnapshot>({ entries: [], activeIndex: 0 });
  readonly history = this.historySnapshot.asReadonly();
  private readonly searchEnabled = signal(false);
  readonly isSearchEnabled = this.searchEnabled.asReadonly();

  /** The menus that the title bar draws. */
  readonly menuItems = computed(() => {
    const menus = this.bridge?.getMenu() ?? [];
    return this.searchEnabled()
      ? menus
      : menus.map((menu) => ({ ...menu, submenu: withoutSearch(menu.submenu) }));
  });

  /** Developers' switch between the primary and the alternate backend. */
  private readonly blueApi = signal(BrowserStorageService.getLocalStorageItem(TARGETS_BLUE_API) === 'true');
  readonly targetsBlueApi = this.blueApi.asReadonly();

  private readonly back = new Subject<void>();
  readonly goBack$ = this.back.asObservable();
  private readonly forward = new Subject<void>();
  readonly goForward$ = this.forward.asObservable();

  constructor() {
    if (this.bridge) {
      this.follow(this.bridge);
    }
  }

  get isElectronApp(): boolean {
    return this.bridge !== undefined;
  }

  /** Call this before sending somebody to the browser to sign in. */
  expectSignIn(): void {
    ExpectedSignIn.begin();
  }

  clearAuthInfo(): void {
    this.handedOverSignIn.set(undefined);
  }

  clearDeepLink(): void {
    this.callLink.set(undefined);
  }

  /** Takes effect at once, although the host also restarts the app. */
  swapBlueGreenApi(): void {
    this.blueApi.update((targetsBlue) => !targetsBlue);
    BrowserStorageService.setLocalStorageItem(TARGETS_BLUE_API, String(this.blueApi()));
  }

  goBack(): void {
    this.back.next();
  }

  goForward(): void {
    this.forward.next();
  }

  setUnreadCounts(counts: UnreadCounts): void {
    this.bridge?.setUnreadCounts(counts);
  }

  /** The desktop menu offers "Search" only while its feature is on. */
  setSearchEnabled(isEnabled: boolean): void {
    this.searchEnabled.set(isEnabled);
    this.bridge?.setSearchEnabled(isEnabled);
  }

  quitAndInstallUpdate(): void {
    this.bridge?.quitAndInstall();
  }

  restartApp(): void {
    this.bridge?.restartApp();
  }

  /** Brings the main window to the front, even when called from another window. */
  focusWindow(): void {
    this.bridge?.focusWindow();
  }

  minimizeWindow(): void {
    this.bridge?.minimize();
  }

  maximizeWindow(): void {
    this.bridge?.maximize();
  }

  closeWindow(): void {
    this.bridge?.close();
  }

  logDebug(...values: unknown[]): void {
    this.bridge?.logDebug(...plainData(values));
  }

  logInfo(...values: unknown[]): void {
    this.bridge?.logInfo(...plainData(values));
  }

  logWarn(...values: unknown[]): void {
    this.bridge?.logWarn(...plainData(values));
  }

  logError(...values: unknown[]): void {
    this.bridge?.logError(...plainData(values));
  }

  setLogLevel(level: LogLevel): void {
    this.bridge?.setLogLevel(level);
  }

  /** Keeps the display awake until as many calls have ended as have started. */
  callStart(): void {
    void this.bridge?.callStart();
  }

  callEnd(): void {
    void this.bridge?.callEnd();
  }

  async getHistory(): Promise<void> {
    if (this.bridge) {
      this.historySnapshot.set(await this.bridge.getHistory());
    }
  }

  /** `history` changes at once, although the page arrives a moment later. */
  async goToHistoryIndex(index: number): Promise<void> {
    this.historySnapshot.update((history) => ({ ...history, activeIndex: index }));
    await this.bridge?.goToHistoryIndex(index);
  }

  clearHistory(): void {
    void this.bridge?.clearHistory();
  }

  /** Without an id the person has cancelled. */
  selectScreenShareSource(sourceId?: string): void {
    this.bridge?.screenShareSourceSelected(sourceId);
  }

  onContextMenuData(callback: (data: ContextMenuData) => void): void {
    this.bridge?.onContextMenuData(callback);
  }

  replaceMisspelling(suggestion: string): void {
    this.bridge?.replaceMisspelling(suggestion);
  }

  addToDictionary(word: string): void {
    this.bridge?.addToDictionary(word);
  }

  copyImageAt(x: number, y: number): void {
    this.bridge?.copyImageAt(x, y);
  }

  private get bridge(): DesktopBridge | undefined {
    return desktopBridge();
  }

  private runsOn(system: string): boolean {
    return this.platform()?.toLowerCase().includes(system) ?? false;
  }

  private follow(bridge: DesktopBridge): void {
    void bridge.getOSPlatform().then((platform) => this.platform.set(platform));
    void bridge.getLogLevel().then((level) => this.level.set(level));
    bridge.changeLogLevel((level) => this.level.set(level));
    bridge.getSnapMediaStatus().then(
      (status) => this.mediaStatus.set(status),
      () => this.mediaStatus.set(undefined),
    );
    bridge.onSnapMediaStatus((status) => this.mediaStatus.set(status));
    bridge.authenticate((query) => this.handleAuthenticateQuery(query));
    bridge.onDeepLink((url) => this.handleIncomingDeepLink(url));
    // Comes after the handlers above, because this call tells the host that the page listens.
    void this.takePendingLinks(bridge);
    bridge.onWindowVisibility((isVisible) => this.windowVisible.set(isVisible));
    bridge.sendUpdateNotification((version) => this.updateVersion.set(version));
    bridge.screenShareSources((sources) =>
      this.bus.publish(ElectronBusEvents.ReceiveScreenShareSources, sources),
    );
    const note = (state: WritableSignal<boolean>, value: boolean, text: string) => () => {
      state.set(value);
      this.logDebug(`Power Monitor: ${text}`);
    };
    bridge.suspend(note(this.suspended, true, 'System is suspending'));
    bridge.resume(note(this.suspended, false, 'System has resumed'));
    bridge.lockScreen(note(this.locked, true, 'Screen is locked'));
    bridge.unlockScreen(note(this.locked, false, 'Screen is unlocked'));
  }

  private async takePendingLinks(bridge: DesktopBridge): Promise<void> {
    try {
      for (const { channel, payload } of (await bridge.getPendingDeepLinks()) ?? []) {
        if (channel === 'authenticate') {
          this.handleAuthenticateQuery(payload);
        } else {
          this.handleIncomingDeepLink(payload);
        }
      }
    } catch (error) {
      this.logError('Failed to read pending deep links', error);
    }
  }

  private handleIncomingDeepLink(url: string): void {
    const link = parseDeepLink(url, this.environment.uri.electronProtocol);
    if (link?.kind === 'Call') {
      this.callLink.set(link);
    } else if (link) {
      this.handleAuthenticateQuery(link.query);
    } else {
      this.logWarn('Ignoring unrecognised deep link');
    }
  }

  /** Takes a sign-in only when it is complete. */
  private handleAuthenticateQuery(query: string): void {
    const values = new URLSearchParams(query);
    const token = values.get('stytch_token');
    const trustedLogins = values.get('trusted_logins');
    const refreshToken = values.get('refresh_token');
    if (token && trustedLogins && refreshToken) {
      const isExpected = ExpectedSignIn.take();
      this.handedOverSignIn.set({ token, trustedLogins, refreshToken, isExpected });
    }
  }
}
