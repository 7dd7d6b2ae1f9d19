import { Injector, Signal, computed, inject, runInInjectionContext } from '@angular/core';

/** The entries of a place that show for the subject. Use it in a field of the component that shows them. */
export function shownEntries<
  Entry extends { readonly isShown?: (subject: Subject) => boolean },
  Subject = void,
>(entries: Signal<readonly Entry[]>, subject: () => Subject): Signal<readonly Entry[]> {
  const injector = inject(Injector);
  return computed(() => {
    const current = subject();
    return runInInjectionContext(injector, () =>
      entries().filter(({ isShown }) => isShown?.(current) ?? true),
    );
  });
}
