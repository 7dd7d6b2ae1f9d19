import { Service, Signal, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { ServiceBus } from '../bus/service-bus';
import { ElectronServiceBus } from '../desktop-bridge/electron-service-bus';
import { FeatureFlag, FlagBusEvents, FlagValues } from './feature-flag';
import { LaunchDarklyApiService } from './launch-darkly-api.service';

/** Which features are on for the signed-in person. */
@Service()
export class LaunchDarklyFacade {
  private readonly api = inject(LaunchDarklyApiService);
  private readonly loaded = signal<FlagValues | undefined>(undefined);

  readonly allFeatureFlags = computed(() => this.loaded() ?? {});
  /**
   * True once the service has named the flags. Until then those of the last visit are used, which may be
   * outdated.
   */
  readonly hasLoadedFlags = this.api.hasAnswered.asReadonly();
  readonly hasAskedForFlags = this.api.hasAsked.asReadonly();

  constructor() {
    const desktop = inject(ElectronServiceBus);
    inject(ServiceBus)
      .on(FlagBusEvents.FlagsLoaded)
      .pipe(takeUntilDestroyed())
      .subscribe((flags) => {
        desktop.setSearchEnabled(Boolean(flags[FeatureFlag.EnableSearch]));
        this.loaded.set(flags);
      });
  }

  initialize(key: string, orgId: string, email: string): Promise<void> {
    return this.api.loadFlags(key, orgId, email);
  }

  /** Stops following the flags; the last values stay. */
  close(): void {
    this.api.close();
  }

  hasFlag(flag: FeatureFlag): Signal<boolean> {
    return computed(() => Boolean(this.loaded()?.[flag]));
  }

  flagValue(flag: FeatureFlag): Signal<unknown> {
    return computed(() => this.loaded()?.[flag]);
  }
}
