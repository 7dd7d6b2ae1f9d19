import { Service, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { LDClient, LDContext } from 'launchdarkly-js-client-sdk';
import { merge } from 'rxjs';

import { DataBusEvents } from '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';
import { ElectronServiceBus } from '../desktop-bridge/electron-service-bus';
import { environment } from '../environment/environment';
import { FirstScreen } from '../first-screen/first-screen';
import { LocationConfigService } from '../location/location-config.service';
import { AppVersionService } from '../logging/app-version.service';
import { LoggerService } from '../logging/logger.service';
import { ServerEvents } from '../socket/server-events';
import { BrowserStorageService } from '../storage/browser-storage.service';
import { FlagBusEvents, FlagValues } from './feature-flag';

const FLUSH_MS = 30_000;
const STORAGE_KEY = 'feature-flags';

/** Runs the flag service's client kit for one person at a time, and publishes what it says. */
@Service()
export class LaunchDarklyApiService {
  private readonly environment = inject(environment);
  private readonly location = inject(LocationConfigService);
  private readonly appVersion = inject(AppVersionService);
  private readonly desktop = inject(ElectronServiceBus);
  private readonly bus = inject(ServiceBus);
  private readonly logger = inject(LoggerService);
  private readonly firstScreen = inject(FirstScreen);

  /** True once the service has named this person's flags; until then those of the last visit hold. */
  readonly hasAnswered = signal(false);
  /** True once the service has been asked for this person's flags, or can't be asked. */
  readonly hasAsked = signal(false);

  private lastPerson: string | undefined;
  /** The person whose flags are followed. `client` is missing until the kit has loaded. */
  private current: { readonly person: string; client?: LDClient } | undefined;

  constructor() {
    merge(inject(ServerEvents).of('FeatureFlagsChanged'), this.bus.on(DataBusEvents.BackOnline))
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.askAgain());
  }

  /** Called each time the session is renewed. The running client stays while person and org are the same. */
  async loadFlags(key: string, orgId: string, email: string): Promise<void> {
    const { ldClientId, uri } = this.environment;
    if (!ldClientId) {
      throw new Error('LaunchDarkly client ID is not defined in the environment.');
    }
    const person = JSON.stringify([key, orgId, email]);
    if (this.current?.person === person) {
      return;
    }
    this.close();
    if (this.lastPerson !== person) {
      this.lastPerson = person;
      this.hasAnswered.set(false);
      this.hasAsked.set(false);
    }
    const mine: typeof this.current = { person };
    this.current = mine;
    const known = readFlags(key);
    if (known) {
      this.updateFlags(known);
      await this.firstScreen.idle();
      if (this.current !== mine) {
        return;
      }
    }
    const { basicLogger, initialize } = await import('launchdarkly-js-client-sdk').catch((error: unknown) => {
      this.hasAsked.set(true);
      this.forget(mine);
      throw error;
    });
    if (this.current !== mine) {
      return;
    }

    const client = initialize(ldClientId, this.context(key, orgId, email), {
      baseUrl: uri.flags,
      eventsUrl: uri.flagEvents,
      // Browsers open six connections to a host, for all tabs together. The web socket tells of changes instead.
      streaming: false,
      // The kit's default would look every two seconds whether there is something to send.
      flushInterval: FLUSH_MS,
      // The client takes part in no experiments of the flag service, and its kit needn't report on itself.
      fetchGoals: false,
      diagnosticOptOut: true,
      // Below this level the kit logs addresses that contain the person's data.
      logger: basicLogger({ level: 'warn' }),
    });
    mine.client = client;
    this.hasAsked.set(true);
    const publish = () => {
      if (this.current === mine) {
        const flags = client.allFlags();
        BrowserStorageService.setLocalStorageItem(STORAGE_KEY, JSON.stringify(flags), key);
        this.hasAnswered.set(true);
        this.updateFlags(flags);
      }
    };
    client.on('initialized', publish);
    client.on('change', publish);
    client.on('error', (error) => this.logger.error('LaunchDarkly error', JSON.stringify(error)));
    client.on('failed', (error) => {
      this.logger.error('LaunchDarkly failed', JSON.stringify(error));
      // The kit doesn't try again by itself, so it is started anew when the session is next renewed.
      this.forget(mine);
    });
  }

  close(): void {
    this.current?.client?.close().catch(() => undefined);
    this.current = undefined;
  }

  private askAgain(): void {
    const client = this.current?.client;
    // The kit reports a failure by its event.
    client?.identify(client.getContext()).catch(() => undefined);
  }

  private forget(client: typeof this.current): void {
    if (this.current === client) {
      this.close();
    }
  }

  updateFlags(flags: FlagValues): void {
    this.bus.publish(FlagBusEvents.FlagsLoaded, flags);
  }

  private context(key: string, orgId: string, email: string): LDContext {
    const appVersion = this.appVersion.clientVersion();
    if (!appVersion) {
      this.logger.warn('LaunchDarkly: app version not yet available; using "unknown".');
    }
    return {
      kind: 'user',
      anonymous: false,
      key,
      orgId,
      prEnv: this.location.prNumber,
      isLocalhost: this.location.isLocalhost,
      appVersion: appVersion ?? 'unknown',
      email,
      appMode: this.desktop.isElectronApp ? 'electron' : 'browser',
    };
  }
}

/** The flags that were stored for this key. A person has another key in each org. */
function readFlags(key: string): FlagValues | undefined {
  try {
    const stored = BrowserStorageService.getLocalStorageItem(STORAGE_KEY, key);
    return stored ? (JSON.parse(stored) as FlagValues) : undefined;
  } catch {
    return undefined;
  }
}
