import { DestroyRef, Directive, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';

/** Base of routed pages that load their data themselves: once at first, again after each return online. */
@Directive()
export abstract class BasePageComponent {
  constructor() {
    let isDestroyed = false;
    inject(DestroyRef).onDestroy(() => (isDestroyed = true));
    const load = () => {
      if (!isDestroyed) {
        this.initializePageData();
      }
    };
    queueMicrotask(load);
    inject(ServiceBus)
      .on('BackOnline')
      .pipe(takeUntilDestroyed())
      .subscribe(() => setTimeout(load));
  }

  protected abstract initializePageData(): void;
}
