import { Service, inject } from '@angular/core';
import { Params, Router } from '@angular/router';

import { RouterStore } from '@client/core/router-state/router.store';

/**
 * Parameters of the address that tell the shell to do something once, such as "jumpToMessageId". Whoever carries
 * one out takes it from the address; those taken in the same turn leave in one navigation.
 */
@Service()
export class QueryOrders {
  private readonly router = inject(Router);
  readonly params = inject(RouterStore).state.queryParams;

  private taken: Params | undefined;

  take(...names: readonly string[]): void {
    if (!this.taken) {
      setTimeout(() => this.removeTaken());
    }
    this.taken = { ...this.taken, ...Object.fromEntries(names.map((name) => [name, null])) };
  }

  private removeTaken(): void {
    const queryParams = this.taken;
    this.taken = undefined;
    void this.router.navigate([], { queryParams, queryParamsHandling: 'merge', replaceUrl: true });
  }
}
