import { HttpClient } from '@angular/common/http';
import { Service, computed, effect, inject, signal } from '@angular/core';
import { Subject, firstValueFrom } from 'rxjs';

import { WindowToken } from '../environment/window-token';
import { Port } from '../features/port';
import { withRetry } from '../http/retry-context';
import { WritingGate } from './writing-gate';

export type BrowserOS = 'windows' | 'mac' | 'linux' | 'unknown';

export type NotificationOverride = (
  id: string,
  title: string,
  body: string,
  onClick?: () => void,
  icon?: string,
) => void;

const POLL_INTERVAL_MS = 5000;
const ONLINE_SETTLE_MS = 2000;
const SOFT_REFRESH_MS = 200;
const MAX_BODY_LENGTH = 100;

/** The client's view of its own window: online or not, focus, wake-ups, notifications. */
@Service()
export class BrowserWindowService {
  private readonly window = inject(WindowToken);
  private readonly http = inject(HttpClient);
  private readonly writing = inject(WritingGate);

  private readonly online = signal(this.window.navigator.onLine);
  private readonly active = signal(this.window.document.hasFocus());
  private readonly wakeUp = new Subject<void>();

  readonly isOnline = this.online.asReadonly();
  readonly windowIsActive = this.active.asReadonly();
  readonly onWakeUp$ = this.wakeUp.asObservable();
  /** True during the 200 ms of a soft refresh. */
  isRefreshingPage = false;

  readonly browserOS = signal(operatingSystem(this.window.navigator.userAgent)).asReadonly();
  readonly isMac = computed(() => this.browserOS() === 'mac');
  readonly isWindows = computed(() => this.browserOS() === 'windows');
  readonly isLinux = computed(() => this.browserOS() === 'linux');

  private apiUrl: string | undefined;
  private readonly notificationOverride = new Port<NotificationOverride>();
  private pollTimer: ReturnType<typeof setInterval> | undefined;
  private settleTimer: ReturnType<typeof setTimeout> | undefined;
  private isFirstOnlineEvent = true;
  /** The service may answer where the browser knows no network, as one on the same computer does. */
  private hasAnswered = false;
  private willAsk = false;

  constructor() {
    this.window.addEventListener('focus', () => {
      this.active.set(true);
      this.wakeUp.next();
    });
    this.window.addEventListener('blur', () => this.active.set(false));
    this.window.document.addEventListener('visibilitychange', () => {
      if (this.window.document.visibilityState === 'visible') {
        this.wakeUp.next();
      }
    });
    this.window.addEventListener('online', () => this.onNetworkBack());
    this.window.addEventListener('offline', () => {
      clearTimeout(this.settleTimer);
      this.online.set(false);
      this.hasAnswered = false;
    });
    effect(() => {
      if (this.isOnline()) {
        this.stopOnlinePolling();
      }
    });
  }

  registerApiUrl(apiUrl: string): void {
    this.apiUrl = apiUrl;
  }

  /** Replaces the browser's notifications, as the desktop app does. */
  registerNotificationOverride(show: NotificationOverride): void {
    this.notificationOverride.register(show);
  }

  /** Lets every store reload by going offline and online again, without reloading the page. */
  refreshPage(): void {
    if (this.isRefreshingPage) {
      return;
    }
    this.isRefreshingPage = true;
    this.online.set(false);
    setTimeout(() => {
      // Without a network the client stays offline, so that the return of the network is a change which everybody
      // notices.
      this.online.set(this.window.navigator.onLine || this.hasAnswered);
      this.isRefreshingPage = false;
    }, SOFT_REFRESH_MS);
  }

  /** Asks the service every 5 s whether it answers; `onAnswer` runs after each answer. */
  startOnlinePolling(onAnswer: () => void): void {
    this.stopOnlinePolling();
    this.pollTimer = setInterval(() => void this.poll(onAnswer), POLL_INTERVAL_MS);
  }

  stopOnlinePolling(markOnline = false): void {
    clearInterval(this.pollTimer);
    this.pollTimer = undefined;
    if (markOnline && this.window.navigator.onLine) {
      this.online.set(true);
    }
  }

  async pingApi(): Promise<boolean> {
    try {
      return Boolean(
        await firstValueFrom(this.http.get<unknown>('api/deployment', { context: withRetry(false) })),
      );
    } catch {
      return false;
    }
  }

  showNotification(id: string, title: string, body: string, onClick?: () => void, icon?: string): void {
    if (!('Notification' in this.window)) {
      console.warn('This browser does not support desktop notification');
      return;
    }
    const clicked =
      onClick &&
      (() => {
        this.writing.leadOn();
        onClick();
      });
    const show = () => this.sendNotification(id, title, body, clicked, icon);
    if (this.window.Notification.permission === 'granted') {
      show();
      return;
    }
    console.log('Notification Permission: ', this.window.Notification.permission);
    void this.window.Notification.requestPermission().then((permission) => {
      if (permission === 'granted') {
        show();
      } else if (permission !== this.window.Notification.permission) {
        this.askAtNextClick();
      }
    });
  }

  /** Safari asks only right after a click. At other times it refuses without leaving it at that. */
  private askAtNextClick(): void {
    if (!this.willAsk) {
      this.willAsk = true;
      const ask = () => void this.window.Notification.requestPermission();
      this.window.document.addEventListener('click', ask, { once: true, capture: true });
    }
  }

  private sendNotification(
    id: string,
    title: string,
    fullBody: string,
    onClick?: () => void,
    icon?: string,
  ): void {
    const body = fullBody.length > MAX_BODY_LENGTH ? `${shortened(fullBody)}...` : fullBody;
    const override = this.notificationOverride.now;
    if (override) {
      override(id, title, body, onClick, icon);
      return;
    }
    try {
      const notification = new this.window.Notification(title, {
        body,
        tag: body,
        requireInteraction: false,
        silent: true,
        ...(icon && { icon }),
      });
      notification.onclick = () => {
        this.window.focus();
        onClick?.();
        notification.close();
      };
    } catch (error) {
      console.error('Something went wrong pushing the notification', error);
    }
  }

  private async poll(onAnswer: () => void): Promise<void> {
    if (!this.apiUrl) {
      return;
    }
    const timer = this.pollTimer;
    const answers = await this.pingApi();
    if (timer !== this.pollTimer) {
      // Another check has stopped this polling meanwhile.
      return;
    }
    this.hasAnswered = answers;
    this.online.set(answers);
    if (answers) {
      onAnswer();
    }
  }

  private onNetworkBack(): void {
    this.stopOnlinePolling();
    if (!this.isFirstOnlineEvent) {
      this.online.set(false);
    }
    clearTimeout(this.settleTimer);
    this.settleTimer = setTimeout(() => {
      this.online.set(true);
      this.isFirstOnlineEvent = false;
    }, ONLINE_SETTLE_MS);
  }
}

/** The beginning of a text, without half an emoji at its end. */
function shortened(text: string): string {
  return text.slice(0, MAX_BODY_LENGTH).replace(/[\uD800-\uDBFF]$/, '');
}

function operatingSystem(userAgent: string): BrowserOS {
  if (userAgent.includes('Win')) {
    return 'windows';
  }
  if (userAgent.includes('Mac')) {
    return 'mac';
  }
  return userAgent.includes('Linux') ? 'linux' : 'unknown';
}
