import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRouteSnapshot, Data, NavigationEnd, Params, Router } from '@angular/router';
import { patchState, signalState } from '@ngrx/signals';

interface RouterState {
  readonly url: string;
  /** The parameters of all active routes; children override their parents. */
  readonly params: Params;
  readonly queryParams: Params;
  readonly data: Data;
}

function merged(route: ActivatedRouteSnapshot, key: 'params' | 'data', inherited: Data = {}): Data {
  const own = { ...inherited, ...route[key] };
  return route.children.reduce((result, child) => ({ ...result, ...merged(child, key, own) }), own);
}

/** The current route for classes that aren't routed components. */
@Service()
export class RouterStore {
  private readonly router = inject(Router);
  readonly state = signalState<RouterState>(this.read(this.router.url));

  constructor() {
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationEnd) {
        patchState(this.state, this.read(event.urlAfterRedirects));
      }
    });
  }

  private read(url: string): RouterState {
    const { root } = this.router.routerState.snapshot;
    return {
      url,
      params: merged(root, 'params'),
      queryParams: this.router.parseUrl(url).queryParams,
      data: merged(root, 'data'),
    };
  }
}
