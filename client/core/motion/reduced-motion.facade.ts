import { DestroyRef, Service, computed, inject, signal } from '@angular/core';

import { WindowToken } from '../environment/window-token';

/** Whether long animations should stop, by the system's setting or the person's own. */
@Service()
export class ReducedMotionFacade {
  private readonly query = inject(WindowToken).matchMedia('(prefers-reduced-motion: reduce)');

  private readonly userSetting = signal(false);
  private readonly osPrefersReduce = signal(this.query.matches);

  readonly isActive = computed(() => this.userSetting() || this.osPrefersReduce());

  constructor() {
    const follow = ({ matches }: MediaQueryListEvent) => this.osPrefersReduce.set(matches);
    this.query.addEventListener('change', follow);
    inject(DestroyRef).onDestroy(() => this.query.removeEventListener('change', follow));
  }

  setUserSetting(isReduced: boolean): void {
    this.userSetting.set(isReduced);
  }
}
