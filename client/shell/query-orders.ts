import { Service, inject } from '@angular/core';
import { Params, Router } from '@angular/router';

import { RouterStore } from '@client/core/router-state/router.store';

/**
 * Parameters of the address that make the shell do something once, such as "jumpToMessageId". Code that has
 * carried one out removes it with `take`; several removals in one turn cause only one navigation.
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
