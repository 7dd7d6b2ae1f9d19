import { Service, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';
import { Subscription } from 'rxjs';

import { ServiceBus } from '@client/core/bus/service-bus';
import { ElectronBusEvents } from '@client/core/desktop-bridge/electron-bus-events';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';

import { CallStore } from '../call-store';

/** The desktop app's question which screen or window to share, which the screen of the call asks. */
@Service()
export class ScreenChoice {
  private readonly state = inject(CallStore).state;
  private readonly bus = inject(ServiceBus);
  private readonly desktop = inject(ElectronServiceBus);

  /** Without an id the person has cancelled. */
  readonly selectScreenShareSource = (sourceId?: string): void => {
    patchState(this.state, { screenShareSources: undefined });
    this.desktop.selectScreenShareSource(sourceId);
  };

  follow(): Subscription {
    const following = this.bus
      .on(ElectronBusEvents.ReceiveScreenShareSources)
      .subscribe((screenShareSources) => patchState(this.state, { screenShareSources }));
    // The app waits for an answer, also when the call has ended.
    following.add(() => this.selectScreenShareSource());
    return following;
  }
}
