import { Signal, computed, effect, inject, linkedSignal } from '@angular/core';

import { OrgsFacade } from '@client/orgs/org/orgs.facade';

/** Closes a card that asks for an answer as soon as somebody has given it, here or elsewhere. */
export function closeWhenAnswered(connectionId: Signal<string | undefined>, close: () => void): void {
  const waiting = inject(OrgsFacade).connectionsNeedingAttention;
  const isWaiting = computed(() => waiting().some(({ id }) => id === connectionId()));
  const hasWaited = linkedSignal<boolean, boolean>({
    source: isWaiting,
    computation: (isNow, previous) => isNow || previous?.value === true,
  });
  effect(() => {
    if (hasWaited() && !isWaiting()) {
      close();
    }
  });
}
