import { Service, computed, effect, inject, linkedSignal } from '@angular/core';
import { Params, Router } from '@angular/router';

import { RouterStore } from '@client/core/router-state/router.store';

const filtered = (params: Params, isWanted: (name: string) => boolean): Params =>
  Object.fromEntries(Object.entries(params).filter(([name]) => isWanted(name)));

/**
 * Parameters of the address that make the shell do something once, such as "jumpToMessageId". Code that carries one
 * out takes it, which also removes it from the address; several in one turn cause only one navigation.
 */
@Service()
export class QueryOrders {
  private readonly router = inject(Router);
  private readonly address = inject(RouterStore).state.queryParams;

  /**
   * The parameters that were taken, but are still in the address: other navigations may carry them along for a while.
   */
  private readonly taken = linkedSignal<Params, Params>({
    source: this.address,
    computation: (address, previous) => {
      const taken = previous?.value ?? {};
      return filtered(taken, (name) => taken[name] === address[name]);
    },
  });
  readonly params = computed(() => {
    // Read for every address, also for one without parameters: otherwise the same order couldn't come again.
    const taken = this.taken();
    return filtered(this.address(), (name) => !(name in taken));
  });

  private removal: Params | undefined;

  constructor() {
    // Follows each change of the address, also while nobody reads the orders: the same one may come again later.
    effect(() => void this.taken());
  }

  take(...names: readonly string[]): void {
    const orders = filtered(this.address(), (name) => names.includes(name));
    this.taken.update((taken) => ({ ...taken, ...orders }));
    if (!this.removal) {
      setTimeout(() => this.removeTaken());
    }
    this.removal = { ...this.removal, ...Object.fromEntries(names.map((name) => [name, null])) };
  }

  private removeTaken(): void {
    const queryParams = this.removal;
    this.removal = undefined;
    void this.router.navigate([], { queryParams, queryParamsHandling: 'merge', replaceUrl: true });
  }
}
