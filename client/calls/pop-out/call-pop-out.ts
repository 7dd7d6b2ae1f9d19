import { Service, effect, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { patchState, watchState } from '@ngrx/signals';
import { filter, fromEvent, interval } from 'rxjs';

import { ServiceBus } from '@client/core/bus/service-bus';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { WindowToken } from '@client/core/environment/window-token';
import { LocationConfigService } from '@client/core/location/location-config.service';
import '@client/orgs/org/org-bus-events';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

import { CallStore } from '../state/call-store';
import { CallNotices } from './call-notices';
import { CallWindow, POP_OUT_CLOSED } from './call-window';
import { CallsBroadcastChannel } from './calls-broadcast-channel';

const CLOSED_CHECK_MS = 500;

/**
 * Opens a window for the call and closes it. The call itself stays in this window, with its sound, so nobody misses
 * a word while it moves.
 */
@Service()
export class CallPopOut {
  private readonly state = inject(CallStore).state;
  private readonly channel = inject(CallsBroadcastChannel);
  private readonly page = inject(WindowToken);
  private readonly desktop = inject(ElectronServiceBus);
  private readonly locations = inject(LocationConfigService);
  private readonly notifications = inject(NotificationService);

  /** The call's own window. It stays here after the window has said goodbye, since it may only be loading again. */
  private popOutWindow: Window | undefined;

  constructor() {
    inject(CallNotices).popOutWindow = () => this.readyWindow;
    inject(ServiceBus)
      .on('OrgSwitchInitiated')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.state.call() && !this.state.isPoppedOut() && this.popOut());
    fromEvent<MessageEvent<Partial<typeof POP_OUT_CLOSED> | undefined>>(this.page, 'message')
      .pipe(
        filter(({ source, data }) => source === this.popOutWindow && data?.type === POP_OUT_CLOSED.type),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.setDocked());
    fromEvent(this.page, 'pagehide')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.dockCall());
    watchState(this.state, ({ call }) => call ?? this.dockCall());
    effect((onCleanup) => {
      if (this.state.isPoppedOut()) {
        // A window that is closed before it has loaded doesn't say goodbye.
        const watch = interval(CLOSED_CHECK_MS)
          .pipe(filter(() => !!this.popOutWindow?.closed))
          .subscribe(() => this.setDocked());
        onCleanup(() => watch.unsubscribe());
      }
    });
  }

  /** Opens the window. Browsers allow it only right after a click. */
  readonly popOut = (): void => {
    const call = this.state.call();
    if (!call) {
      throw new Error('No active call to pop out');
    }
    const name = `halvio-call-${call.id}`;
    const popOutWindow = this.page.open(this.addressOf(call.id), name, 'width=800,height=600');
    if (popOutWindow) {
      this.popOutWindow = popOutWindow;
      this.channel.init(call.id);
      patchState(this.state, { isPoppedOut: true });
    } else {
      this.notifications.showError('Your browser keeps the call from opening a window. Allow pop-ups here.');
    }
  };

  readonly dockCall = (): void => this.popOutWindow?.close();

  /** The call's own window, while it is open and its page has loaded. */
  get readyWindow(): CallWindow | undefined {
    try {
      const { popOutWindow } = this;
      return this.state.isPoppedOut() && popOutWindow && 'acceptParticipants' in popOutWindow
        ? (popOutWindow as Window & CallWindow)
        : undefined;
    } catch {
      // The browser shows its own page about a lost connection there, which nobody may look into.
      return undefined;
    }
  }

  /** Called when the window asks for the call: it has loaded, perhaps for the second time. */
  welcome(): void {
    patchState(this.state, ({ call }) => ({ isPoppedOut: !!call && this.popOutWindow?.closed === false }));
  }

  private setDocked(): void {
    patchState(this.state, { isPoppedOut: false });
  }

  /** The desktop app has its routes after the "#", since its pages can be files. */
  private addressOf(callId: string): string {
    if (this.desktop.isElectronApp) {
      const address = new URL(this.page.location.href);
      address.search = '';
      address.hash = `/calls/${encodeURIComponent(callId)}`;
      return address.href;
    }
    return `${this.locations.callStandaloneBase}/${encodeURIComponent(callId)}`;
  }
}
