import { signal } from '@angular/core';
import { Observable, Subscription, filter, tap } from 'rxjs';

import { LoggerService } from '@client/core/logging/logger.service';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

export type DeviceKind = 'camera' | 'microphone' | 'speaker';

/** A device of a call, as far as it can be chosen. */
interface Selectable {
  readonly devices$: Observable<readonly MediaDeviceInfo[]>;
  select(deviceId: string): Promise<void> | void;
}

const isChosen = (id: string) => id !== '' && id !== 'default';

/**
 * The camera, microphone or speaker that the person wants, which may be unplugged. The call uses another one then and
 * returns to it as soon as it is back.
 */
export class ChosenDevice {
  private readonly idKey: string;
  private readonly labelKey: string;
  private readonly chosen = signal('');
  private available: readonly MediaDeviceInfo[] = [];
  private isReplaced = false;

  /** Empty if the choice is left to the browser. */
  readonly id = this.chosen.asReadonly();

  constructor(
    private readonly kind: DeviceKind,
    private readonly logger: LoggerService,
  ) {
    this.idKey = `call-${kind}`;
    this.labelKey = `${this.idKey}-label`;
    this.chosen.set(BrowserStorageService.getLocalStorageItem(this.idKey) ?? '');
  }

  choose(id: string): void {
    this.chosen.set(id);
    BrowserStorageService.setLocalStorageItem(this.idKey, id);
    const label = this.available.find(({ deviceId }) => deviceId === id)?.label;
    if (!isChosen(id)) {
      BrowserStorageService.removeLocalStorageItem(this.labelKey);
    } else if (label) {
      BrowserStorageService.setLocalStorageItem(this.labelKey, label);
    }
  }

  /** Keeps the device of a call with the choice while others come and go. */
  follow(device: Selectable): Subscription {
    this.isReplaced = false;
    return this.learn(device).subscribe(() => this.reconcile(device));
  }

  /** Notes the devices' names, so that one which is chosen among them is found again later. */
  learn({ devices$ }: Pick<Selectable, 'devices$'>): Observable<unknown> {
    return devices$.pipe(
      // Until the person allows media, browsers hide labels and ids.
      filter((devices) => devices.length > 0 && devices.every(({ label }) => label !== '')),
      tap((devices) => (this.available = devices)),
    );
  }

  private reconcile(device: Selectable): void {
    const id = this.chosen();
    if (!isChosen(id)) {
      return;
    }
    const label = BrowserStorageService.getLocalStorageItem(this.labelKey);
    const present =
      this.available.find(({ deviceId }) => deviceId === id) ??
      this.available.find((one) => one.label === label);
    if (!present) {
      this.note('preferred device absent; using session default', id, label);
      this.isReplaced = true;
      this.steer(device, '');
    } else if (this.isReplaced || present.deviceId !== id) {
      this.note('preferred device returned; restoring selection', present.deviceId);
      this.isReplaced = false;
      this.choose(present.deviceId);
      this.steer(device, present.deviceId);
    }
  }

  private async steer(device: Selectable, id: string): Promise<void> {
    try {
      await device.select(id);
    } catch (error) {
      this.note('failed to select the device', id, error);
    }
  }

  private note(text: string, ...details: readonly unknown[]): void {
    this.logger.debug(`[CallDevices] ${text}`, this.kind, ...details);
  }
}
